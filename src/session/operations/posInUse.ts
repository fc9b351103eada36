import dayjs from 'dayjs';
import type { Terminal } from '@/core/terminal';
import { askInTime } from '@/sync/operations/foundations/askInTime';
import { rowsOf } from '@/sync/operations/foundations/fetchPaged';

const BILLS = 'transactions';
const LATEST = 50;

/**
 * When this POS last made a bill that is not known as this terminal's own, within a day; null when it has not. Before
 * its first sale since a sign-in, a terminal cannot tell its own earlier ones from another's.
 */
export function lastForeignBill(terminal: Terminal, outletId: string, posId: string): Promise<Date | null> {
  const { db } = terminal;
  const since = dayjs(terminal.now()).subtract(1, 'day').toDate();
  const [firstOwn] = db
    .query('TransactionV2')
    .where('outletId == $0 AND startDatetime >= $1 AND posId == $2 AND wasSoldHere == true', outletId, since, posId)
    .sort('startDatetime')
    .slice(0, 1)
    .values('startDatetime');

  return askInTime(terminal, async (scope) => {
    const bills = await scope
      .selectOwned(BILLS, 'transaction_id, created_at')
      .eq('outlet_id', outletId)
      .eq('pos_id', posId)
      .gte('created_at', (firstOwn ?? since).toISOString())
      .order('created_at', { ascending: false })
      .limit(LATEST);
    const foreign = rowsOf(BILLS, bills).find(({ transaction_id }) => {
      const local = db.get('TransactionV2', String(transaction_id));
      return !local || local.wasSoldHere === false;
    });
    return foreign ? new Date(String(foreign.created_at)) : null;
  });
}
