/*
 * Takes what the kitchen screens report, a ticket's status or a dish's availability, and passes it
 * on to the other screens and the till. A status goes into the outbox rows first; then the bill's
 * rows are read back, progress is sent from them, and the order may be announced as ready. The
 * rows carry all the state between calls, so each step can be repeated from what is stored.
 * Messages about statuses leave only after the write that stored them.
 */
import type { KdsOutboxV2 } from '@/core/database';
import { SoundPlayer } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { ORDER_ALERT_SOUND } from '@/resources/sounds';
import { i18n } from '@/resources/texts';
import { markSoldOut } from '@/sync/operations/masterData/soldOut';
import type { KdsAvailability, KdsStatus } from '../../rules/bodies';
import { outboxIdOf } from '../../rules/outbox';
import { buildProgress, isReadyToAnnounce, reportedStatusOf } from '../../rules/progress';
import { makeKdsMessage } from '../../rules/protocol';
import { readTicketPayload, stringifyLineStatuses } from '../../rules/ticket';
import { rowsOf } from './outbox';
import type { ScreenLinks } from './screenLinks';

/**
 * The same ticket, queued for another screen: a row's id is made of screen and ticket, so twins
 * share the ticket id but not the row id.
 */
const isTwin = (record: KdsOutboxV2, other: KdsOutboxV2) =>
  other.ticketId === record.ticketId && other.id !== record.id;

/** What a terminal does with its screens' reports: it tells the other screens, and the people at the till. */
export class KitchenNews {
  constructor(
    private readonly terminal: Terminal,
    private readonly links: ScreenLinks,
  ) {}

  /** Takes those that are newer than what is known, in one write. */
  onStatuses(statuses: readonly KdsStatus[], kdsId: string): void {
    // A set, so that several statuses for one bill lead to one round of progress messages.
    const billIds = new Set<string>();
    this.terminal.db.write((tx) => {
      for (const status of statuses) {
        const record = tx.get('KdsOutboxV2', outboxIdOf(kdsId, status.ticketId));
        const kdsStatusAt = new Date(status.at);
        // Equal times are skipped too, so a report that comes twice changes nothing. With 12:05
        // stored, 12:04 and 12:05 are dropped and 12:06 is taken. A ticket whose row is gone is
        // ignored.
        if (!record || (record.kdsStatusAt && record.kdsStatusAt >= kdsStatusAt)) continue;
        const twins = rowsOf(tx, record.transactionId).filter((other) => isTwin(record, other));
        const reported = { kdsStatus: status.status, kdsStatusAt, kdsItemStatus: stringifyLineStatuses(status.items) };
        // Twins get the time as well, so an older report from the twin's own screen cannot
        // overwrite this one later.
        for (const { id } of [record, ...twins]) tx.update('KdsOutboxV2', id, reported);
        for (const twin of twins) tx.afterCommit(() => this.#tell(twin.kdsId, 'ticket.status', status));
        billIds.add(record.transactionId);
      }
    });
    // Outside the write above, because the ready alert opens a write of its own.
    for (const billId of billIds) this.onBillChange(billId);
  }

  /** A status or a revision may have changed what expo and pickup show, or completed the order. */
  onBillChange(billId: string): void {
    const records = rowsOf(this.terminal.db, billId);
    for (const record of records) this.#forwardProgress(record, records);
    this.#maybeAlertReady(records);
  }

  /** Nothing answers a status or a progress, so a screen that may have missed them gets them again. */
  catchUp(record: KdsOutboxV2): void {
    const records = rowsOf(this.terminal.db, record.transactionId);
    if (!records.some(({ kdsStatusAt }) => kdsStatusAt)) return;
    // Without a twin, the status can only have come from this very screen, which needs no reminder
    // of it.
    const status = records.some((other) => isTwin(record, other)) && reportedStatusOf(record);
    if (status) this.#tell(record.kdsId, 'ticket.status', status);
    this.#forwardProgress(record, records);
  }

  onAvailability(availability: KdsAvailability, kdsId: string): void {
    const { itemId, name, soldOut } = availability;
    markSoldOut(this.terminal, itemId, soldOut);
    showNotice({
      title: i18n.t(soldOut ? 'kds.soldOut.nowSoldOut' : 'kds.soldOut.backInStock', { name }),
      alertType: soldOut ? 'warn' : 'success',
    });
    for (const other of this.links.destinations) {
      // The screen that reported it is left out.
      if (other.kdsId !== kdsId) this.#tell(other.kdsId, 'item.availability', availability);
    }
  }

  #tell(kdsId: string, type: string, body: object): void {
    this.links.deliver(makeKdsMessage(type, body, { to: kdsId }));
  }

  #forwardProgress(record: KdsOutboxV2, records: readonly KdsOutboxV2[]): void {
    if (record.role === 'prep') return;
    this.#tell(record.kdsId, 'ticket.progress', buildProgress(records, record, this.terminal.now()));
  }

  #maybeAlertReady(records: readonly KdsOutboxV2[]): void {
    const { db, store } = this.terminal;
    if (!records[0] || !isReadyToAnnounce(records)) return;
    db.write((tx) => {
      // Marked before the setting is read, so an order that became ready while alerts were off
      // carries the mark too.
      for (const { id } of records) tx.update('KdsOutboxV2', id, { readyAlerted: true });
    });
    if (!store.getState().kds.readyAlerts) return;
    const label = readTicketPayload(records[0])?.order.label ?? '';
    showNotice({ title: i18n.t('kds.ready.title', { label }), alertType: 'success' });
    SoundPlayer.playAsset(ORDER_ALERT_SOUND);
  }
}
