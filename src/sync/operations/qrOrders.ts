import { SoundPlayer } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { ORDER_ALERT_SOUND } from '@/resources/sounds';
import { sendLines } from '@/sales/operations/announcements';
import { tableWordFor } from '@/tables';
import { describeQrOrder, type QrOrder } from '../rules/realtimePayloads';
import { syncBillsOfLines, syncTransactionsSupa_byId } from './billPull';
import { createDebouncer, QUIET_MS } from './debouncer';
import { billIdsOf } from './strandedLines';
import { logFailure } from './syncFailures';

/** The QR orders of one outlet, from their notice until this terminal has handed them to the kitchen. */
export interface QrOrderQueue {
  receive(order: QrOrder): void;
  /** Stops the timers and keeps the orders. */
  pause(): void;
  /** Gives every waiting order a run. */
  resume(): void;
}

const RETRY_MS = 5000;
const NOT_TO_COOK = ['Voided', 'Refunded'];

function showQrOrderNotification({ db, store }: Terminal, order: QrOrder): void {
  const { generalSetting, displaySettings } = store.getState();
  const bill = db.get('TransactionV2', order.transactionId);
  const known = {
    ...order,
    outletName: order.outletName || bill?.outletName || generalSetting.selectedOutlet_name,
    tableName: order.tableName || bill?.tableName || '',
    receiptNo: order.receiptNo || bill?.receiptNo || '',
  };
  const tableWord = tableWordFor(displaySettings.activeTableWording ?? {}, 'en') ?? 'Table';
  showNotice({ ...describeQrOrder(known, tableWord), alertType: 'info' });
}

/** Goes by `kitchenSentAt`, not by which lines are new here: any other pull may have brought them first. */
function handToKitchen(terminal: Terminal, lineIds: string[]): void {
  const { db, store } = terminal;
  if (!store.getState().generalSetting.isEnabled_printKp_QrOrdering) return;
  const waiting = db
    .query('TransItemV2')
    .where('id IN $0 AND kitchenSentAt == nil AND NOT status IN $1', lineIds, NOT_TO_COOK);
  const bills = billIdsOf(waiting.all()).flatMap((id) => db.get('TransactionV2', id) ?? []);
  for (const bill of bills) sendLines(terminal, bill, waiting.where('transactionId == $0', bill.id).keys(), 'qr');
  if (bills.length > 0) SoundPlayer.playAsset(ORDER_ALERT_SOUND);
}

/** It begins paused. */
export function createQrOrderQueue(terminal: Terminal): QrOrderQueue {
  const lineIdsByBill = new Map<string, Set<string>>();
  const debouncer = createDebouncer();
  const shownAt = new Map<string, number>();
  let isPaused = true;

  function enqueue(billId: string, lineIds: string[]) {
    lineIdsByBill.set(billId, new Set([...(lineIdsByBill.get(billId) ?? []), ...lineIds]));
  }

  function schedule(billId: string, delayMs?: number) {
    if (!isPaused) debouncer.schedule(billId, () => void run(billId), delayMs);
  }

  async function run(billId: string) {
    // Taken out now, so that an order arriving during the pull waits for a run of its own.
    const lineIds = [...(lineIdsByBill.get(billId) ?? [])];
    if (!lineIdsByBill.delete(billId)) return;
    const missing = () => lineIds.filter((id) => !terminal.db.get('TransItemV2', id));
    try {
      await syncTransactionsSupa_byId(terminal, billId);
      // The lines may have moved on, when another terminal closed the bill without them.
      await syncBillsOfLines(terminal, missing());
      handToKitchen(terminal, lineIds);
      // Lines that the back end does not show yet wait for the bill's next run.
      if (missing().length > 0) enqueue(billId, missing());
    } catch (error) {
      logFailure('QR order import failed:', error);
      enqueue(billId, lineIds);
      schedule(billId, RETRY_MS);
    }
  }

  function isRepeat({ transactionId, itemIds }: QrOrder): boolean {
    const [key, now] = [`${transactionId}:${itemIds.toSorted().join(',')}`, performance.now()];
    for (const [earlier, time] of shownAt) if (now - time >= QUIET_MS) shownAt.delete(earlier);
    if (shownAt.has(key)) return true;
    shownAt.set(key, now);
    return false;
  }

  return {
    receive(order) {
      if (!order.transactionId) return;
      if (order.itemIds.length > 0 && !isRepeat(order)) showQrOrderNotification(terminal, order);
      enqueue(order.transactionId, order.itemIds);
      schedule(order.transactionId);
    },
    pause() {
      isPaused = true;
      debouncer.cancelAll();
    },
    resume() {
      isPaused = false;
      for (const billId of lineIdsByBill.keys()) schedule(billId);
    },
  };
}
