import type { DatabaseReader, TillSessionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { SalesError } from '@/sales/rules/salesError';
import { type TillContext, tillFactsOf, toTillContext } from '../rules/tillContext';

export function readTillContext({ db, store }: Pick<Terminal, 'db' | 'store'>): TillContext {
  const facts = tillFactsOf(store.getState());
  return toTillContext(facts, db.get('TillSettingsV2', facts.outletId));
}

type TillKey = Pick<TillContext, 'companySchema' | 'outletId' | 'posId'>;

/** The sessions of one till, the latest opening first. */
export function tillSessionsOf(db: DatabaseReader, till: TillKey, status: 'open' | 'closed') {
  // The status is written out, since only then does the index of open sessions serve.
  return db
    .query('TillSessionV2')
    .where(`status == '${status}'`)
    .where('companySchema == $0 AND outletId == $1 AND posId == $2', till.companySchema, till.outletId, till.posId)
    .sort('openedAt', 'desc');
}

/** Two terminals can open one till while offline; the later opening then counts. */
export function findOpenTillSession(db: DatabaseReader, till: TillKey): TillSessionV2 | undefined {
  return tillSessionsOf(db, till, 'open').first();
}

export function isTillLocked(terminal: Pick<Terminal, 'db' | 'store'>): boolean {
  const context = readTillContext(terminal);
  return context.enabled && !findOpenTillSession(terminal.db, context);
}

/** Before money is taken or given back: beside a closed till it would leave no entry. */
export function requireOpenTill(terminal: Pick<Terminal, 'db' | 'store'>): void {
  if (isTillLocked(terminal)) throw new SalesError('tillClosed');
}
