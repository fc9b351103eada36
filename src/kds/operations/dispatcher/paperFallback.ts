/*
 * Prints the kitchen dockets of tickets in the outbox, by itself when a screen stays silent or
 * because staff ask. Both ways meet in `printRow`, which holds the bill, lets `#print` do the work
 * and turns an error into a remembered failure. `#print` notes in the row which dockets came out,
 * so a later try can leave them out. Failures live in memory only, by record id; they delay the
 * next automatic try and mark it as a repeat.
 */
import { type KdsOutboxV2, newRecordId, type TransactionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { printKpReceipt } from '@/printing/operations/kitchenPrinting';
import { groupLinesByKpNo, type KitchenPrintResult, type KpGroups } from '@/printing/rules/kitchenRouting';
import { currentBillOf } from '../../rules/billFamily';
import { type KdsPrintInput, missingDockets, printInputOf } from '../../rules/outbox';
import { lineIdsOf, liveItemsOf, readTicketPayload } from '../../rules/ticket';
import { refreshTransaction } from './billWatch';
import { rowsOf } from './outbox';

/**
 * Holds back automatic tries only; a print that staff ask for goes ahead at once.
 */
const PAUSE_AFTER_FAILURE_MS = 60_000;

/** The dockets' lines as the ticket has them now. */
function groupsOf({ db }: Terminal, record: KdsOutboxV2, dockets: KdsPrintInput): KpGroups {
  // The ticket has no sales category, so that comes from the stored line, with 0 and an empty name
  // when the line is gone.
  const lines = liveItemsOf(readTicketPayload(record)).map(({ lineId, itemId = '', name, qty, note, modifiers }) => {
    const { salesCategoryId = 0, salesCategoryName = '' } = db.get('TransItemV2', lineId) ?? {};
    const dish = { itemId, titleName: name, qty, noteRemarks: note, modifiers: modifiers.map(({ name }) => name) };
    return { lineId, ...dish, salesCategoryId, salesCategoryName };
  });
  return new Map(
    dockets.flatMap(({ kpNo, lineIds }) => {
      const own = lines.filter(({ lineId }) => lineIds.includes(lineId));
      // The docket's own number is forced on its lines, whatever kitchen printers their items are
      // assigned to now.
      return [...groupLinesByKpNo(own, () => [kpNo])];
    }),
  );
}

/** Prints what a screen has not confirmed. A record counts as printed only when all of it has come out. */
export class PaperFallback {
  /** One print a bill at a time, so that two dead screens do not both print the same line. */
  readonly #busyBills = new Set<string>();
  /**
   * Times from `performance.now()`, which a change of the system clock does not move.
   */
  readonly #failedAt = new Map<string, number>();

  constructor(
    private readonly terminal: Terminal,
    private readonly onChange: () => void,
  ) {}

  hasFailed(recordId: string): boolean {
    return this.#failedAt.has(recordId);
  }

  forgetAllBut(recordIds: readonly string[]): void {
    for (const id of this.#failedAt.keys()) if (!recordIds.includes(id)) this.#failedAt.delete(id);
  }

  printFallback(record: KdsOutboxV2): void {
    // Without a failure the first try goes at once. After one at 10,000 ms, the next may start
    // from 70,000 ms.
    const failedAt = this.#failedAt.get(record.id) ?? -Infinity;
    if (performance.now() - failedAt >= PAUSE_AFTER_FAILURE_MS) void this.printRow(record, 'fallback');
  }

  async printRow({ id, transactionId }: KdsOutboxV2, why: 'fallback' | 'manual'): Promise<void> {
    if (this.#busyBills.has(transactionId)) return;
    // Added before anything is awaited, so no second call can slip in between the check and this.
    this.#busyBills.add(transactionId);
    try {
      await this.#print(id, transactionId);
      this.#failedAt.delete(id);
    } catch (error) {
      console.warn(`[kds] ${why} print failed:`, error);
      this.#failedAt.set(id, performance.now());
    }
    // Reached after a failure too, since the catch above does not rethrow; otherwise the bill
    // could not print again.
    this.#busyBills.delete(transactionId);
    this.onChange();
  }

  async #print(recordId: string, billId: string): Promise<void> {
    const { terminal } = this;
    const { db } = terminal;
    // The watch waits for quiet, and is off once the last screen is gone.
    const { family } = refreshTransaction(terminal, billId);
    const record = db.get('KdsOutboxV2', recordId);
    if (!record) return;
    const { bill } = currentBillOf(family, billId, lineIdsOf(record));
    const dockets = missingDockets(record, rowsOf(db, billId));
    // With no bill or nothing missing, the outcomes stay empty. Nothing is then missing below, and
    // the row counts as done without any paper.
    const { outcomes, deliveries }: KitchenPrintResult =
      bill && dockets.length > 0
        ? await this.#printDockets(record, bill, groupsOf(terminal, record, dockets))
        : { outcomes: new Map(), deliveries: [] };
    const endedAs = (...ends: string[]) => [...outcomes].flatMap(([kpNo, end]) => (ends.includes(end) ? kpNo : []));
    const missing = endedAs('failed', 'no printer');

    // Checked again, because during the print the database may have closed or staff may have
    // discarded the row.
    if (!db.isOpen || !db.get('KdsOutboxV2', recordId)) return;
    // If number 1 printed, 2 is unknown and 3 failed, then 1 and 2 are marked, 3 is not, and
    // `fallbackPrintedAt` stays null.
    const printInput = printInputOf(record).map((docket) =>
      endedAs('printed', 'unknown').includes(docket.kpNo) ? { ...docket, isPrinted: true } : docket,
    );
    const fallbackPrintedAt = missing.length > 0 ? null : terminal.now();
    db.write((tx) => {
      tx.update('KdsOutboxV2', recordId, { printInput: JSON.stringify(printInput), fallbackPrintedAt });
      // It may have come out, so printing it again is for staff to decide.
      for (const { fate, kpNos, roles } of deliveries) {
        const unsure = dockets.filter(({ kpNo }) => kpNos.includes(kpNo) && outcomes.get(kpNo) === 'unknown');
        if (fate !== 'unknown' || unsure.length === 0) continue;
        // A line can stand on several dockets, but is listed once.
        const lineIds = [...new Set(unsure.flatMap((docket) => docket.lineIds))];
        const found = { transactionId: bill?.id ?? billId, createdAt: terminal.now() };
        tx.create('WaitingDocket', { id: newRecordId(), ...found, state: fate, lineIds, roles });
      }
    });
    // Thrown only after the write, so the dockets that did come out stay marked while `printRow`
    // records the failure.
    if (missing.length > 0) throw new Error(`No printer took kitchen-printer number ${missing.join(', ')}`);
  }

  async #printDockets(record: KdsOutboxV2, bill: TransactionV2, groups: KpGroups) {
    const order = { table: bill, covers: bill.headCount, status: '', billId: bill.id } as const;
    // An earlier failure is forgotten only after a print succeeds, so it is still known here
    // during the next try.
    return printKpReceipt(this.terminal, groups, { ...order, isRepeat: this.hasFailed(record.id) });
  }
}
