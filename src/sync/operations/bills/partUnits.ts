import { type TransItemV2, transactionOf, type Write } from '@/core/database';
import { groupBy } from '@/core/lists';
import { sumBy } from '@/core/numbers';
import { partLinesFor } from '@/sales/operations/paidParts';
import { adjustStock } from '@/sales/operations/stockCounts';
import { sumQuantities } from '@/sales/rules/quantities';
import { hasSettled } from '../../rules/strandedLines';
import { originalsOf } from './mendOpenBills';
import { isHeld, surplusOfParts } from './mergeLines';

/** Units that another terminal has taken off lines, by line id. */
export type LostUnits = Map<string, number>;

const heldUnits = (tx: Write, line: TransItemV2) => (isHeld(tx, line) ? line.qty : 0);

/** Nothing came before a merge's copy, which may have been voided by the time it arrives. */
export function noteLostUnits(tx: Write, lost: LostUnits, before: TransItemV2 | undefined, now: TransItemV2): void {
  const units = sumQuantities(before ? heldUnits(tx, before) : now.qty, -heldUnits(tx, now));
  if (units <= 0) return;
  // A part may have paid for the line that this one was copied from.
  for (const { id } of [now, ...originalsOf(tx, now.id)]) lost.set(id, units);
}

/**
 * What a part has paid for is sold, also when another terminal has voided it on the main bill, or refunded that. The
 * terminal that took the part takes those units from stock again.
 */
export function keepUnitsOfParts(tx: Write, lost: LostUnits): void {
  const own = partLinesFor(tx, [...lost.keys()]).filter((partLine) => transactionOf(tx, partLine)?.wasSoldHere);
  for (const [lineId, ownLines] of groupBy(own, ({ splitFromId }) => splitFromId ?? '')) {
    const line = tx.get('TransItemV2', lineId);
    const bill = line && transactionOf(tx, line);
    if (!line || !bill) continue;
    const paying = ownLines.filter((partLine) => hasSettled(bill, partLine));
    const surplus = surplusOfParts(tx, bill).filter(({ partLine }) => partLine.splitFromId === lineId);
    const units = Math.min(
      lost.get(lineId) ?? 0,
      ...[surplus, paying].map((all) => sumBy<{ qty: number }>(all, ({ qty }) => qty)),
    );
    if (units > 0) adjustStock(tx, bill, line.itemId, -units);
  }
}
