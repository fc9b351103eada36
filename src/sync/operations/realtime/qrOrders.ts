import { SoundPlayer } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import type { RootState } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { createDebouncer } from '@/core/timers';
import { ORDER_ALERT_SOUND } from '@/resources/sounds';
import { i18n } from '@/resources/texts';
import { sendLines } from '@/sales/operations/announcements';
import { tableWordFor } from '@/tables/rules/tableLabels';
import { describeQrOrder, type QrOrder, QUIET_MS, readQrOrder } from '../../rules/realtimePayloads';
import { syncBillsOfLines, syncTransactionsSupa_byId } from '../bills/billPull';
import { rescueStrandedLines } from '../bills/billUpload';
import { billIdsOf } from '../bills/lineSearches';
import { currentGeneration } from '../foundations/generation';
import type { CursorPlace } from '../foundations/syncCursors';
import { logFailure } from '../foundations/syncFailures';
import { checkGuestLines, NOT_TO_COOK } from './guestLines';
import { addQrLines, findUnnoticedOrders, type QrLines, readWaitingOrders, saveWaitingOrders } from './qrMemory';

/** The QR orders of one outlet, from their notice until this terminal has handed them to the kitchen. */
export interface QrOrderQueue {
  receive(order: QrOrder): void;
  /** Asks the back end for orders whose notice never came. Throws when it cannot. */
  receiveUnnoticed(): Promise<void>;
  /** Stops the timers and keeps the orders. */
  pause(): void;
  /** Gives every waiting order a run. */
  resume(): void;
}

const RETRY_MS = 5000;

export const feedsKitchen = ({ generalSetting, kds }: RootState) =>
  generalSetting.isEnabled_printKp_QrOrdering && kds.deviceMode === 'pos';

function showQrOrderNotification({ db, store }: Terminal, order: QrOrder): void {
  const { generalSetting, displaySettings } = store.getState();
  const bill = db.get('TransactionV2', order.transactionId);
  const known = {
    ...order,
    outletName: order.outletName || bill?.outletName || generalSetting.selectedOutlet_name,
    tableName: order.tableName || bill?.tableName || '',
    receiptNo: order.receiptNo || bill?.receiptNo || '',
  };
  const { t, language } = i18n;
  const tableWord = tableWordFor(displaySettings.activeTableWording ?? {}, language) ?? t('transaction.table');
  showNotice({ ...describeQrOrder(known, tableWord, t), alertType: 'info' });
}

/** Goes by `kitchenSentAt`, not by which lines are new here: any other pull may have brought them first. */
function handToKitchen(terminal: Terminal, lineIds: string[]): void {
  const { db, store } = terminal;
  if (!feedsKitchen(store.getState())) return;
  const waiting = db
    .query('TransItemV2')
    .where('id IN $0 AND kitchenSentAt == nil AND isUnchecked != true AND NOT status IN $1', lineIds, NOT_TO_COOK);
  const bills = billIdsOf(waiting.all()).flatMap((id) => db.get('TransactionV2', id) ?? []);
  for (const bill of bills) sendLines(terminal, bill, waiting.where('transactionId == $0', bill.id).keys(), 'qr');
  if (bills.length > 0) SoundPlayer.playAsset(ORDER_ALERT_SOUND);
}

/** It begins paused, with the orders that were waiting when the program last ran. */
export function createQrOrderQueue(terminal: Terminal, place: CursorPlace): QrOrderQueue {
  const waiting: QrLines = new Map();
  const debouncer = createDebouncer(QUIET_MS);
  const shownAt = new Map<string, number>();
  let isPaused = true;

  const restored = readWaitingOrders(terminal, place).then((orders) => {
    for (const [billId, lineIds] of orders) enqueue(billId, lineIds);
  });

  function save() {
    const generation = currentGeneration(terminal);
    void restored.then(() => generation.isCurrent() && saveWaitingOrders(terminal, place, waiting));
  }

  function enqueue(billId: string, lineIds: Iterable<string>) {
    addQrLines(waiting, billId, lineIds);
    schedule(billId);
  }

  function schedule(billId: string, delayMs?: number) {
    if (!isPaused) debouncer.schedule(billId, () => void run(billId), delayMs);
  }

  async function run(billId: string) {
    // A run answers for these alone: an order that arrives during the pull has a run of its own.
    const lineIds = [...(waiting.get(billId) ?? [])];
    const isHere = (id: string) => terminal.db.get('TransItemV2', id) !== undefined;
    try {
      await syncTransactionsSupa_byId(terminal, billId);
      // The lines may have moved on, when another terminal closed the bill without them.
      await syncBillsOfLines(
        terminal,
        lineIds.filter((id) => !isHere(id)),
      );
      await checkGuestLines(terminal, lineIds);
      handToKitchen(terminal, lineIds);
      // Lines that the back end does not show yet wait for the bill's next run.
      for (const id of lineIds.filter(isHere)) waiting.get(billId)?.delete(id);
      if (waiting.get(billId)?.size === 0) waiting.delete(billId);
      save();
      if (terminal.db.get('TransactionV2', billId)?.status !== 'Unpaid') await rescueStrandedLines(terminal);
    } catch (error) {
      logFailure('QR order import failed:', error);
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

  function receive(order: QrOrder) {
    if (!order.transactionId) return;
    if (order.itemIds.length > 0 && !isRepeat(order)) showQrOrderNotification(terminal, order);
    enqueue(order.transactionId, order.itemIds);
    save();
  }

  return {
    receive,
    async receiveUnnoticed() {
      await restored;
      if (!feedsKitchen(terminal.store.getState())) return;
      for (const [transactionId, lineIds] of await findUnnoticedOrders(terminal, place)) {
        const itemIds = [...lineIds].filter((id) => !waiting.get(transactionId)?.has(id));
        if (itemIds.length > 0) receive(readQrOrder({ transactionId, itemIds }));
      }
    },
    pause() {
      isPaused = true;
      debouncer.cancelAll();
    },
    resume() {
      isPaused = false;
      for (const billId of waiting.keys()) schedule(billId);
    },
  };
}
