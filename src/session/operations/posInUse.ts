/*
 * Finds out from the back end whether a POS has lately made bills that this terminal did not make.
 * The local records tell own bills from foreign ones. For bills from before a logout, noteOwnSales
 * leaves the start of the latest own sale per outlet and POS in SoldAs, and lastForeignBill
 * searches only after that mark.
 */
import dayjs from 'dayjs';
import type { Terminal } from '@/core/terminal';
import { askInTime } from '@/sync/operations/foundations/askInTime';
import { rowsOf } from '@/sync/operations/foundations/fetchPaged';

const BILLS = 'transactions';
const LATEST = 50;

const dayBefore = ({ now }: Pick<Terminal, 'now'>) => dayjs(now()).subtract(1, 'day').toDate();
const placeOf = (outletId: string | null, posId: string | null) => `${outletId} ${posId}`;

/** For a logout: pulled again later, this terminal's own bills look like another's. */
export function noteOwnSales(terminal: Pick<Terminal, 'db' | 'now'>): void {
  terminal.db.write((tx) => {
    // The ascending order matters, as the last upsert for a place wins: own bills of 10:00 and
    // 11:00 leave 11:00.
    const own = tx.query('TransactionV2').where('endDatetime >= $0 AND wasSoldHere == true', dayBefore(terminal));
    for (const { outletId, posId, startDatetime } of own.sort('startDatetime').all())
      tx.upsert('SoldAs', { place: placeOf(outletId, posId), until: startDatetime });
  });
}

/** When this POS last made a bill that is not known as this terminal's own, within a day; null when it has not. */
export function lastForeignBill(terminal: Terminal, outletId: string, posId: string): Promise<Date | null> {
  const { db } = terminal;
  const noted = db.get('SoldAs', placeOf(outletId, posId))?.until;
  // The later of the two limits counts; the extra millisecond leaves out the noted bill itself.
  const since = new Date(Math.max(dayBefore(terminal).getTime(), noted ? noted.getTime() + 1 : 0));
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
    // The newest bills come first, so the first match is the latest foreign one.
    const foreign = rowsOf(BILLS, bills).find(({ transaction_id }) => {
      const local = db.get('TransactionV2', String(transaction_id));
      return !local || local.wasSoldHere === false;
    });
    return foreign ? new Date(String(foreign.created_at)) : null;
  });
}
