import { groupBy } from '@/core/lists';
import { perTerminal, type Terminal } from '@/core/terminal';
import { countDishes, type KdsSummary } from '../../rules/progress';

/** All that a summary depends on. `rev` stands for the ticket's dishes. */
const PROPERTIES = [
  'id',
  'transactionId',
  'foundOn',
  'rev',
  'ackedAt',
  'fallbackPrintedAt',
  'kdsStatus',
  'kdsItemStatus',
] as const;

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/**
 * The kitchen's progress on a bill, from one query for all tables. Only bills that are asked for are counted. A summary
 * is the same object until it changes.
 */
export const kitchenSummaries = perTerminal(({ db }: Pick<Terminal, 'db'>) => {
  const live = db.query('KdsOutboxV2').where("role == 'prep'").select(PROPERTIES).live();
  type Tickets = ReturnType<typeof live.current>;
  let seen: Tickets | undefined;
  let byBill = new Map<string, Tickets>();
  const counted = new Map<string, { tickets: Tickets; summary: KdsSummary }>();

  function look() {
    seen = live.current();
    byBill = groupBy(seen, ({ foundOn, transactionId }) => foundOn || transactionId);
    for (const billId of counted.keys()) if (!byBill.has(billId)) counted.delete(billId);
  }

  return (billId: string): KdsSummary | undefined => {
    if (seen !== live.current()) look();
    const tickets = byBill.get(billId);
    if (!tickets) return undefined;
    const known = counted.get(billId);
    if (known?.tickets === tickets) return known.summary;
    let summary = known?.summary;
    if (!summary || !isSame(known?.tickets, tickets)) {
      const fresh = countDishes(tickets.flatMap(({ id }) => db.get('KdsOutboxV2', id) ?? []));
      if (!isSame(summary, fresh)) summary = fresh;
    }
    counted.set(billId, { tickets, summary: summary as KdsSummary });
    return summary;
  };
});
