import type { TransactionStatus, TransactionV2, TransItemV2 } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { awaitsSettlement } from '@/sales/rules/billStatus';
import { uuidOf } from '@/sales/rules/derivedIds';
import { sumQuantities } from '@/sales/rules/quantities';
import { paidUnitsOf, placePartUnits, unitsLeft } from '@/sales/rules/splitBill';

/** The lines of a "Split" bill stay unpaid for good: their copies were paid. */
export const STRANDING_STATUSES: TransactionStatus[] = ['Paid', 'Voided', 'Refunded', 'Transferred'];

/** Whether nobody would ever be asked to pay a line that only this terminal knows, if it stayed on this bill. */
export function strandsUnsentLines(bill: TransactionV2): boolean {
  // The back end marks a gateway payment before this terminal completes the bill, lines included.
  return STRANDING_STATUSES.includes(bill.status) && !(bill.gatewayAttempt && awaitsSettlement(bill, 1));
}

/** A void stamps bill and lines with one time, which tells its lines from those voided one by one before. */
function wasClosedWith(bill: TransactionV2, line: TransItemV2): boolean {
  if (line.status !== bill.status) return false;
  return bill.status !== 'Voided' || line.endDatetime.getTime() === bill.endDatetime.getTime();
}

/**
 * The unpaid lines that the closing of a bill has missed, as the back end holds both. A gateway or the back office may
 * close a bill and leave its lines for later, or for good; so unless this terminal closed it, the closed lines
 * must cover its amount, and either one of them closed with it or this terminal's own upload crossed with the closing.
 */
export function linesLeftBehind(bill: TransactionV2, lines: readonly TransItemV2[]): TransItemV2[] {
  if (!STRANDING_STATUSES.includes(bill.status)) return [];
  const closed = lines.filter(({ status }) => status !== 'Unpaid');
  const awaitsCompletion = awaitsSettlement(bill, 1) && !closed.some(({ status }) => status === 'Paid');
  const isAmountCovered = sumBy(closed, ({ subtotal }) => subtotal) >= bill.subtotal;
  const isFinished = isAmountCovered && (bill.awaitsLineSearch || closed.some((line) => wasClosedWith(bill, line)));
  return (bill.wasClosedHere || isFinished) && !awaitsCompletion
    ? lines.filter(({ status }) => status === 'Unpaid')
    : [];
}

/** A part's bill goes up before its lines. */
export function hasArrived(part: TransactionV2 | undefined, lines: readonly TransItemV2[]): boolean {
  return !!part && lines.length > 0 && sumBy(lines, ({ subtotal }) => subtotal) >= part.subtotal;
}

/** What a part has paid before the void of its table was known: it pays for that, and for no newer dish like it. */
export const voidedWithTable = ({ status }: TransactionV2, lines: readonly TransItemV2[]) =>
  status === 'Voided' ? lines.filter((line) => line.status === 'Voided') : [];

/**
 * Whether the part has paid for its dishes. So it has when it was taken back after the bill had closed; until then it
 * leaves the bill's list, and the dishes are to pay again.
 */
export const hasSettled = (bill: TransactionV2, { status, transactionId }: TransItemV2) =>
  status === 'Paid' || (bill.status !== 'Unpaid' && bill.paidSplitTransIds.includes(transactionId));

/** The unpaid ones among all `lines` of a bill that its parts do not pay in full. */
export function linesWithUnitsLeft(
  bill: TransactionV2,
  lines: readonly TransItemV2[],
  partLines: readonly TransItemV2[],
): TransItemV2[] {
  const unpaid = lines.filter(({ status }) => status === 'Unpaid');
  // What was paid as a whole too, and what a merge took along: a part for that has paid for no other dish.
  const others = lines.filter(({ status }) => status === 'Paid' || status === 'Transferred');
  const settled = partLines.filter((line) => bill.status !== 'Split' || hasSettled(bill, line));
  const paid = paidUnitsOf([...unpaid, ...others, ...voidedWithTable(bill, lines)], settled);
  return unpaid.filter((line) => !paid.has(line.id) || unitsLeft(line, paid) > 0);
}

/**
 * Of the lines that may have paid for a bill's dishes `elsewhere`, the newest, as far as dishes were paid more often than
 * ordered: in two parts, or in one and as a whole, here or before a merge. A merge's copy that was withdrawn counts as
 * ordered.
 */
export function unitsPaidTwice(
  lines: readonly TransItemV2[],
  elsewhere: readonly TransItemV2[],
  orderedUnitsOf: (line: TransItemV2) => number,
): { line: TransItemV2; units: number }[] {
  const isPaid = ({ status }: TransItemV2) => status === 'Paid';
  // The same ones for every terminal, also of one instant.
  const paying = elsewhere
    .filter(isPaid)
    .toSorted((a, b) => a.endDatetime.getTime() - b.endDatetime.getTime() || (a.id < b.id ? -1 : 1));
  const ordered = lines.map((line) => ({
    ...line,
    qty: sumQuantities(orderedUnitsOf(line), isPaid(line) ? -line.qty : 0),
  }));
  const { placed } = placePartUnits(ordered, paying);
  return placed.filter(({ line }) => !line).map(({ partLine, qty }) => ({ line: partLine, units: qty }));
}

/** The id of the bill that takes over from a closed one. Terminals that both make it thus make the same bill. */
export function successorIdOf(billId: string): string {
  return uuidOf(`after ${billId}`);
}
