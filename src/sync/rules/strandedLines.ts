import type { TransactionStatus, TransactionV2, TransItemV2 } from '@/core/database';
import { proportion } from '@/core/money';
import { sumBy } from '@/core/numbers';
import { awaitsSettlement, isLive } from '@/sales/rules/billStatus';
import { uuidOf } from '@/sales/rules/derivedIds';
import { sumQuantities } from '@/sales/rules/quantities';
import { isSameOrder, paidUnitsOf, unitsLeft } from '@/sales/rules/splitBill';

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

/** The unpaid ones among all `lines` of a bill that its parts do not pay in full. A part counts also when refunded. */
export function linesWithUnitsLeft(lines: readonly TransItemV2[], partLines: readonly TransItemV2[]): TransItemV2[] {
  const unpaid = lines.filter(({ status }) => status === 'Unpaid');
  const paid = paidUnitsOf(unpaid, partLines);
  return unpaid.filter((line) => !paid.has(line.id) || unitsLeft(line, paid) > 0);
}

/**
 * Units of a bill's lines that were paid more often than they were ordered: in two parts, or in one and as a whole, here
 * or before a merge. `elsewhere` are the lines that may have paid them on other bills, whose price the amount goes by.
 */
export function unitsPaidTwice(
  lines: readonly TransItemV2[],
  elsewhere: readonly TransItemV2[],
  orderedUnitsOf: (line: TransItemV2) => number,
) {
  const live = lines.filter(isLive);
  return live.flatMap((line) => {
    const same = live.filter((one) => isSameOrder(one, line));
    // A discount has divided the order, which counts once.
    if (same[0] !== line) return [];
    const others = elsewhere.filter((one) => one.status === 'Paid' && isSameOrder(one, line));
    const qty = sumBy(others, (one) => one.qty);
    const paidHere = sumBy(same, (one) => (one.status === 'Paid' ? one.qty : 0));
    const units = Math.min(qty, sumQuantities(qty, paidHere, -sumBy(same, orderedUnitsOf)));
    const paid = sumBy(others, (one) => one.subtotal - one.itemDiscAmount - one.billDiscAmount);
    return units > 0 ? { line, units, amount: proportion(paid, units, qty) } : [];
  });
}

/** The id of the bill that takes over from a closed one. Terminals that both make it thus make the same bill. */
export function successorIdOf(billId: string): string {
  return uuidOf(`after ${billId}`);
}
