import { stopAll } from '@/core/stopAll';
import { createDebouncer } from '@/core/timers';
import { readBillFamily } from '@/sales/operations/billFamily';
import { successorIdOf } from '@/sync/rules/strandedLines';
import { currentBillOf, lookupLine, lookupOrder } from '../../rules/billFamily';
import { pendingAgain } from '../../rules/outbox';
import { lineIdsOf, readTicketPayload } from '../../rules/ticket';
import { reviseTicket } from '../../rules/ticketBuilding';
import { recentRows, rowsOf, type Sender, unconfirmed } from './outbox';

/** A burst of changes to a bill makes one revision. */
const QUIET_MS = 300;

/** Brings the bill's tickets up to date. Gives whether any changed for its screen, and the bills that it looked at. */
export function refreshTransaction({ db, now }: Sender, billId: string) {
  const family = readBillFamily(db, billId);
  const records = rowsOf(db, billId);
  const moved = records.flatMap((record) => {
    const { bill } = currentBillOf(family, billId, lineIdsOf(record));
    return bill && bill.id !== (record.foundOn || billId) ? { id: record.id, foundOn: bill.id } : [];
  });
  if (moved.length > 0) {
    db.write((tx) => {
      for (const { id, foundOn } of moved) tx.update('KdsOutboxV2', id, { foundOn });
    });
  }
  const revisions = records.flatMap((record) => {
    const ticket = readTicketPayload(record);
    const order = lookupOrder(family, billId, lineIdsOf(record));
    const revised = ticket && reviseTicket(ticket, (lineId) => lookupLine(family, lineId), order);
    return revised ? { id: record.id, rev: revised.rev, payload: JSON.stringify(revised) } : [];
  });
  if (revisions.length > 0) {
    db.write((tx) => {
      for (const { id, ...revision } of revisions) {
        tx.update('KdsOutboxV2', id, { ...revision, ...pendingAgain(now()), updatedAt: now() });
      }
    });
  }
  return { isRevised: revisions.length > 0 || moved.length > 0, family };
}

/** Follows the bills that have recent or unconfirmed tickets, whoever changes them: this terminal or a pull. */
export class BillWatch {
  /** For each watched bill, the ids of the bills whose changes concern its tickets. */
  readonly #families = new Map<string, Set<string>>();
  readonly #refreshes = createDebouncer(QUIET_MS);
  readonly #stopListening: () => void;

  constructor(
    private readonly terminal: Sender,
    private readonly onRevised: (billId: string) => void,
  ) {
    const { db } = terminal;
    this.#stopListening = stopAll(
      db.onChange('TransactionV2', (ids) => this.#changed(ids)),
      db.onChange('TransItemV2', (ids) => this.#changed(ids?.map((id) => db.get('TransItemV2', id)?.transactionId))),
    );
    // Nobody was looking until now.
    for (const billId of this.#watchIds()) this.add(billId);
  }

  add(billId: string): void {
    if (!this.#families.has(billId)) this.#families.set(billId, new Set([billId]));
    this.#refreshes.schedule(billId, () => this.#refresh(billId));
  }

  forgetOldBills(): void {
    const wanted = this.#watchIds();
    for (const billId of this.#families.keys()) if (!wanted.has(billId)) this.#families.delete(billId);
  }

  stop(): void {
    this.#stopListening();
    this.#refreshes.cancelAll();
  }

  #watchIds(): Set<string> {
    const rows = [recentRows(this.terminal), unconfirmed(this.terminal.db)];
    return new Set(rows.flatMap((query) => query.select(['transactionId']).all()).map((row) => row.transactionId));
  }

  /** Without ids, any bill may have changed. */
  #changed(billIds: readonly (string | undefined)[] | undefined): void {
    const changed = [...new Set(billIds)];
    for (const [billId, family] of this.#families) {
      if (!billIds || changed.some((id) => id && family.has(id))) this.add(billId);
    }
  }

  #refresh(billId: string): void {
    const { isRevised, family } = refreshTransaction(this.terminal, billId);
    // The bills that are still to come belong to it too: lines arrive on them without touching the old one.
    const next = [...family.bills.values()]
      .filter(({ status }) => status !== 'Unpaid')
      .flatMap(({ id, transferredToTransId }) => [successorIdOf(id), transferredToTransId ?? id]);
    this.#families.set(billId, new Set([billId, ...family.bills.keys(), ...next]));
    if (isRevised) this.onRevised(billId);
  }
}
