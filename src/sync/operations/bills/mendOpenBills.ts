import {
  billsListing,
  type DatabaseReader,
  type TransItemV2,
  transactionOf,
  transItemsOf,
  type Write,
} from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { announce } from '@/sales/operations/announcements';
import { changeBill } from '@/sales/operations/bills';
import { updateLine } from '@/sales/operations/orderLines';
import {
  completeSplitTransaction,
  isPaidUpInParts,
  missingPartIds,
  paidPartsOf,
  partLinesFor,
  partLinesOf,
} from '@/sales/operations/paidParts';
import { mergedCopyIdOf, mergedFromIdOf } from '@/sales/rules/derivedIds';
import { repriceLine } from '@/sales/rules/linePricing';
import { paidUnitsOf, unitsLeft } from '@/sales/rules/splitBill';
import type { Versions } from '../../rules/billMerge';
import { hasSettled } from '../../rules/strandedLines';
import { recentWindowStart } from './billTraffic';

// An open bill must not ask for what was paid or voided elsewhere. The rows that tell so arrive in any order and on any
// terminal, so the open bills are looked through whenever bills have travelled.

const SPENT_STATUSES: TransItemV2['status'][] = ['Paid', 'Voided', 'Refunded'];

/** Few lines are copies, and one query tells which. */
function copiesAmong(db: DatabaseReader, lineIds: readonly string[]): string[] {
  const wanted = lineIds.flatMap((id) => mergedFromIdOf(id) ?? []);
  return db.query('TransItemV2').where('id IN $0', wanted).keys().map(mergedCopyIdOf);
}

/** The line that this one was copied from, that one's original, and so on. */
export function originalsOf(db: DatabaseReader, lineId: string): TransItemV2[] {
  const original = db.get('TransItemV2', mergedFromIdOf(lineId));
  return original ? [original, ...originalsOf(db, original.id)] : [];
}

/** The units of an original that its copy may still ask for, when that is not all. */
function unitsStillOwed(db: DatabaseReader, original: TransItemV2): number | undefined {
  // An unsent change may yet be overruled.
  if (original.synced && SPENT_STATUSES.includes(original.status)) return 0;
  const bill = transactionOf(db, original);
  // The merge itself is yet to come, and with it what has become of the parts.
  if (!bill || bill.status === 'Unpaid') return undefined;
  const paying = partLinesOf(db, bill).filter((line) => hasSettled(bill, line));
  if (paying.length === 0) return undefined;
  // A line that came too late for the merge stays there, if it was paid.
  const statuses = [original.status, 'Unpaid', 'Paid'];
  const held = transItemsOf(db, original.transactionId).where('status IN $0', statuses).all();
  return unitsLeft(original, paidUnitsOf(held, paying));
}

/** The units that a merge's copy may still ask for. Any other line may ask for all it has. */
const mostOwedOn = (db: DatabaseReader, lineId: string) =>
  Math.min(...originalsOf(db, lineId).flatMap((original) => unitsStillOwed(db, original) ?? []));

/** A merge came too late for this line's original, or for some of its units. Gives the bill, if that changed. */
function withdrawSpentCopy(terminal: Terminal, tx: Write, lineId: string): string[] {
  const qty = mostOwedOn(tx, lineId);
  const before = qty < Infinity ? tx.get('TransItemV2', lineId) : undefined;
  const bill = before && transactionOf(tx, before);
  if (!before || !bill || qty >= before.qty) return [];
  const line = updateLine(tx, lineId, qty > 0 ? repriceLine(before, { qty }) : { status: 'Transferred' });
  announce(terminal, { type: 'lineChanged', origin: 'pos', bill, before, line });
  return [bill.id];
}

/**
 * The version that both knew, without the units that were withdrawn here. Each terminal that hears of a part withdraws
 * them by itself, and nobody took off others.
 */
export function withoutSpentUnits({ known, mine }: Versions<TransItemV2>, db: DatabaseReader): TransItemV2 {
  const qty = mostOwedOn(db, mine.id);
  return mine.qty <= qty && qty < known.qty ? repriceLine(known, { qty }) : known;
}

/** The line that a part pays has moved to a successor. */
function listPart(terminal: Terminal, tx: Write, partLine: TransItemV2): string[] {
  const { status, splitFromId, transactionId: partId } = partLine;
  const before = tx.get('TransactionV2', tx.get('TransItemV2', splitFromId)?.transactionId);
  if (status !== 'Paid' || !before || before.paidSplitTransIds.includes(partId)) return [];
  if (!billsListing(tx, partId).exists()) return [];
  changeBill(terminal, before, 'paidParts', { paidSplitTransIds: [...before.paidSplitTransIds, partId] });
  return [before.id];
}

/**
 * Two terminals have each taken the last part that they knew of, and the one that sends later closes the bill. To any
 * other, a void that is half sent looks the same; and a part that is not listed can have been refunded elsewhere. A line
 * that is paid itself tells of another closing.
 */
function closePaidUp(terminal: Terminal, tx: Write, billId: string): string[] {
  const bill = tx.get('TransactionV2', billId);
  if (!bill || (bill.synced && !bill.awaitsLineSearch)) return [];
  if (bill.paidSplitTransIds.length === 0 || missingPartIds(tx, bill).length > 0) return [];
  if (paidPartsOf(tx, bill).some(({ id }) => !bill.paidSplitTransIds.includes(id))) return [];
  if (transItemsOf(tx, billId).where("status == 'Paid'").exists() || !isPaidUpInParts(tx, bill)) return [];
  completeSplitTransaction(terminal, billId);
  return [billId];
}

/** Takes off merged tables, of these lines, what was spent elsewhere. Gives the ids of the bills that changed. */
export function withdrawSpentCopies(terminal: Terminal, lineIds: readonly string[]): string[] {
  return terminal.db.write((tx) => copiesAmong(tx, lineIds).flatMap((id) => withdrawSpentCopy(terminal, tx, id)));
}

/** Gives the ids of the bills that changed. */
export function mendOpenBills(terminal: Terminal): string[] {
  return terminal.db.write((tx) => {
    const since = recentWindowStart(terminal.now()).toDate();
    const openIds = tx.query('TransactionV2').where("status == 'Unpaid' AND startDatetime >= $0", since).keys();
    const lineIds = tx.query('TransItemV2').where("transactionId IN $0 AND status == 'Unpaid'", openIds).keys();
    return [
      ...withdrawSpentCopies(terminal, lineIds),
      ...partLinesFor(tx, lineIds).flatMap((partLine) => listPart(terminal, tx, partLine)),
      ...openIds.flatMap((id) => closePaidUp(terminal, tx, id)),
    ];
  });
}
