import {
  type AppStore,
  LOGOUT_OUTLET,
  RESET_REDUX,
  RESET_RESORT_ITEMS_LIST,
  SET_LANGUAGE,
  SET_OUTLET,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n, languageOf } from '@/resources/texts';
import { deleteEmptyAutoTableDraft } from '@/sales/operations/quickDrafts';
import { resetActivitySession } from '@/sync/operations/activity/activityLog';
import { endGeneration } from '@/sync/operations/foundations/generation';
import { forgetSyncCursors } from '@/sync/operations/foundations/syncCursors';
import { tryPush } from '@/sync/operations/runs/fullPush';
import { clearAllButUnsent, KEPT_BILLS_OWNER_KEY } from './keptRecords';

/** Database, session and the store's files change one after the other. While this entry stands, some may not have. */
const LOGOUT_UNDER_WAY_KEY = 'logout-under-way';

function resetStore({ dispatch }: AppStore): void {
  dispatch(LOGOUT_OUTLET());
  dispatch(SET_OUTLET({ selectedOutlet_id: '', selectedOutlet_name: '' }));
  dispatch(RESET_RESORT_ITEMS_LIST());
  dispatch(RESET_REDUX());
  // The screen stays in its language, so the next start must too.
  dispatch(SET_LANGUAGE({ language: languageOf(i18n.language).code }));
}

/** Marks the logout as complete, once the disk holds nothing more of the account's store. */
export async function closeLastLogout({ persistence, storage }: Terminal): Promise<void> {
  await persistence.flush();
  await storage.removeItem(LOGOUT_UNDER_WAY_KEY);
}

/** The steps on the terminal itself. Each of them may be done twice. */
async function emptyTerminal(terminal: Terminal): Promise<void> {
  const { db, store, backend, storage } = terminal;
  let hasKeptRecords: boolean;
  // No waiting from here to the store's reset, or a late answer could write into the emptied database.
  endGeneration(terminal);
  try {
    hasKeptRecords = clearAllButUnsent(db);
  } catch (error) {
    await storage.removeItem(LOGOUT_UNDER_WAY_KEY);
    throw error;
  }
  resetActivitySession(terminal);
  resetStore(store);

  await Promise.all([
    backend.signOut(),
    forgetSyncCursors(terminal),
    hasKeptRecords || storage.removeItem(KEPT_BILLS_OWNER_KEY),
  ]);
  await closeLastLogout(terminal);
}

/**
 * Sends what can be sent, empties the terminal of all else, and signs it out. Only a failing disk makes it fail; if
 * that happens before the database is emptied, the terminal stays signed in and whole.
 */
export async function logoutOutlet(terminal: Terminal): Promise<void> {
  const { db, store, storage } = terminal;
  const { outletAuth, openTrans } = store.getState();
  deleteEmptyAutoTableDraft(db, openTrans.transactionId);
  await tryPush(terminal);
  // Ahead of the clean-up: kept records without this entry would be thrown away at the next sign-in.
  if (outletAuth.userId) await storage.setItem(KEPT_BILLS_OWNER_KEY, outletAuth.userId);
  await storage.setItem(LOGOUT_UNDER_WAY_KEY, 'true');
  await emptyTerminal(terminal);
}

/** At start, before any worker: a crash must not leave the terminal signed in over an emptied database. */
export async function finishInterruptedLogout(terminal: Terminal): Promise<void> {
  if (await terminal.storage.getItem(LOGOUT_UNDER_WAY_KEY)) await emptyTerminal(terminal);
}
