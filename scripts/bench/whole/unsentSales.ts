import type { Database } from '@/core/database';
import { DAY_MS } from '@/core/durations';
import { NOW } from '../busyTerminal';

/** As if the network had been down for the last days. */
export function markRecentSalesUnsent(db: Database, days: number): void {
  const since = new Date(NOW - days * DAY_MS);
  db.write((tx) => {
    for (const type of ['TransactionV2', 'TransItemV2'] as const) {
      for (const id of tx.query(type).where('endDatetime >= $0', since).keys()) tx.update(type, id, { synced: false });
    }
  });
}
