import { isOutletSignedIn, type PersistedStore, SET_NEW_LOGIN } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { forgetSyncCursors } from '@/sync/operations/foundations/syncCursors';

/**
 * Comes before a new database takes the place of the old one, so that a terminal never stands empty without a first
 * sync due. True when the terminal had finished its first sync.
 */
export async function expectEmptyDatabase(
  terminal: Pick<Terminal, 'storage'> & { persistence: PersistedStore },
): Promise<boolean> {
  const { store, flush } = terminal.persistence;
  const { outletAuth } = store.getState();
  await forgetSyncCursors(terminal);
  store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
  await flush();
  return isOutletSignedIn(outletAuth) && !outletAuth.newLogin;
}
