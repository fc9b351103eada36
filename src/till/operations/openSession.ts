import type { DatabaseReader, TillSessionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { type TillContext, tillFactsOf, toTillContext } from '../rules/tillContext';

export function readTillContext({ db, store }: Pick<Terminal, 'db' | 'store'>): TillContext {
  const facts = tillFactsOf(store.getState());
  return toTillContext(facts, db.get('TillSettingsV2', facts.outletId));
}

/** Two terminals can open one till while offline; the later opening then counts. */
export function findOpenTillSession(
  db: DatabaseReader,
  { companySchema, outletId, posId }: Pick<TillContext, 'companySchema' | 'outletId' | 'posId'>,
): TillSessionV2 | undefined {
  return db
    .query('TillSessionV2')
    .where(
      "status == 'open' AND companySchema == $0 AND outletId == $1 AND posId == $2",
      companySchema,
      outletId,
      posId,
    )
    .sort('openedAt', 'desc')
    .first();
}
