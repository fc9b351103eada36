import { type TransactionV2, type TransItemV2, transactionOf, type Write } from '@/core/database';
import { groupBy } from '@/core/lists';
import { sumBy } from '@/core/numbers';
import { paidHereOf } from '@/sales/operations/paidParts';
import { adjustStock } from '@/sales/operations/stockCounts';
import { isLive } from '@/sales/rules/billStatus';
import { sumQuantities } from '@/sales/rules/quantities';
import { isSameOrder } from '@/sales/rules/splitBill';
import { originalsOf } from './mendOpenBills';
import { followMerges, partsOf } from './mergeLines';
import { warnOfVoidedAndPaid } from './overruledBills';

/** Units that another terminal has taken off lines, by line id. */
export type LostUnits = Map<string, number>;

/** A merged line counts until its copy is taken back. */
function liveUnits(tx: Write, line: TransItemV2): number {
  const holder = followMerges(tx, line);
  return isLive(holder) || holder.status === 'Transferred' ? line.qty : 0;
}

/** Nothing came before a merge's copy, which may have been voided by the time it arrives. */
export function noteLostUnits(tx: Write, lost: LostUnits, before: TransItemV2 | undefined, now: TransItemV2): void {
  const units = sumQuantities(before ? liveUnits(tx, before) : now.qty, -liveUnits(tx, now));
  if (units <= 0) return;
  // A part may have paid for the line that this one was copied from.
  for (const { id } of [now, ...originalsOf(tx, now.id)]) lost.set(id, units);
}

/** Units that another terminal's parts have paid as well. Whoever voided the line has left those where they were. */
function unitsPaidElsewhere(tx: Write, bill: TransactionV2, line: TransItemV2): number {
  const lines = tx.query('TransItemV2').where('transactionId IN $0 AND splitFromId == nil', bill.paidSplitTransIds);
  const paying = lines.all().filter((one) => one.status === 'Paid' && isSameOrder(one, line));
  return sumBy(paying, ({ qty }) => qty);
}

/**
 * What a part has paid for is sold, also when another terminal has voided it on the main bill, or refunded that. Only the
 * terminal that took the part knows which lines it pays, so it alone takes those units from stock again.
 */
export function keepUnitsOfParts(tx: Write, lost: LostUnits): void {
  const voided: TransItemV2[] = [];
  for (const [lineId, paying] of groupBy(paidHereOf(tx, [...lost.keys()]), ({ splitFromId }) => splitFromId ?? '')) {
    const line = tx.get('TransItemV2', lineId);
    const bill = line && transactionOf(tx, line);
    if (!line || !bill) continue;
    const held = sumBy([line, ...partsOf(tx, line)].filter(isLive), ({ qty }) => qty);
    const missing = sumQuantities(
      sumBy(paying, ({ qty }) => qty),
      -held,
    );
    const units = Math.min(missing, lost.get(lineId) ?? 0);
    if (units <= 0) continue;
    adjustStock(tx, bill, line.itemId, -Math.max(0, sumQuantities(units, -unitsPaidElsewhere(tx, bill, line))));
    if (bill.status !== 'Refunded') voided.push(line);
  }
  warnOfVoidedAndPaid(tx, voided);
}
