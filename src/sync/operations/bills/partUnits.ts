import { type TransItemV2, transactionOf, transItemsOf, type Write } from '@/core/database';
import { groupBy } from '@/core/lists';
import { sumBy } from '@/core/numbers';
import { adjustStock } from '@/sales/operations/stockCounts';
import { isLive } from '@/sales/rules/billStatus';
import { isDividedFrom } from '@/sales/rules/derivedIds';
import { sumQuantities } from '@/sales/rules/quantities';
import { warnOfVoidedAndPaid } from './overruledBills';

/** Units that another terminal has taken off lines, by line id. */
export type LostUnits = Map<string, number>;

const liveUnits = (line: TransItemV2) => (isLive(line) || line.status === 'Transferred' ? line.qty : 0);

export function noteLostUnits(lost: LostUnits, before: TransItemV2, now: TransItemV2): void {
  const units = sumQuantities(liveUnits(before), -liveUnits(now));
  if (units > 0) lost.set(now.id, units);
}

/**
 * What a part has paid for is sold, also when another terminal has voided it on the main bill, or refunded that. Only the
 * terminal that took the part knows which lines it pays, so it alone takes those units from stock again.
 */
export function keepUnitsOfParts(tx: Write, lost: LostUnits): void {
  const parts = tx.query('TransItemV2').where('splitFromId != nil AND splitFromId IN $0', [...lost.keys()]);
  const paid = parts.all().filter(({ status }) => status === 'Paid');
  const voided: TransItemV2[] = [];
  for (const [lineId, paying] of groupBy(paid, ({ splitFromId }) => splitFromId ?? '')) {
    const line = tx.get('TransItemV2', lineId);
    const bill = line && transactionOf(tx, line);
    if (!line || !bill) continue;
    const isPart = isDividedFrom(lineId);
    const family = transItemsOf(tx, bill.id)
      .all()
      .filter(({ id }) => id === lineId || isPart(id));
    const held = sumBy(family.filter(isLive), ({ qty }) => qty);
    const missing = sumQuantities(
      sumBy(paying, ({ qty }) => qty),
      -held,
    );
    const units = Math.min(missing, lost.get(lineId) ?? 0);
    if (units <= 0) continue;
    adjustStock(tx, bill, line.itemId, -units);
    if (bill.status !== 'Refunded') voided.push(line);
  }
  warnOfVoidedAndPaid(tx, voided);
}
