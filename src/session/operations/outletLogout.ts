import { dataOwnerOf, unsentSaleIds } from '@/core/database';
import { companyWithOwnTables } from '@/core/sharedSchema';
import {
  type AppStore,
  isOutletSignedIn,
  LOGOUT_OUTLET,
  LOGOUT_USER,
  RESET_REDUX,
  RESET_RESORT_ITEMS_LIST,
  SET_LANGUAGE,
  SET_OUTLET,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n, languageOf } from '@/resources/texts';
import { deleteEmptyAutoTableDraft } from '@/sales/operations/quickDrafts';
import { resetActivitySession } from '@/sync/operations/activity/activityLog';
import { currentOwnerId } from '@/sync/operations/foundations/companyScope';
import { endGeneration } from '@/sync/operations/foundations/generation';
import { forgetSyncCursors } from '@/sync/operations/foundations/syncCursors';
import { tryPush } from '@/sync/operations/runs/fullPush';
import { closeRecords, openRecords } from './keptRecords';
import { noteOwnSales } from './posInUse';
import { updateFirstSyncDue } from './workplace';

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

/** Empties database and store of the account that was here. May be done twice. */
export function leaveAccount(terminal: Terminal, unnamedOwner: string): void {
  // No waiting from here to the store's reset, or a late answer could write into the emptied database.
  endGeneration(terminal);
  noteOwnSales(terminal);
  closeRecords(terminal.db, unnamedOwner);
  resetActivitySession(terminal);
  resetStore(terminal.store);
}

/** The steps on the terminal itself. Each of them may be done twice. */
async function emptyTerminal(terminal: Terminal): Promise<void> {
  const { store, backend, storage } = terminal;
  try {
    leaveAccount(terminal, currentOwnerId(store.getState()));
  } catch (error) {
    await storage.removeItem(LOGOUT_UNDER_WAY_KEY);
    throw error;
  }
  await Promise.all([backend.signOut(), forgetSyncCursors(terminal)]);
  await closeLastLogout(terminal);
}

/**
 * Sends what can be sent, empties the terminal of all else, and signs it out. Only a failing disk makes it fail; if
 * that happens before the database is emptied, the terminal stays signed in and whole. Returns how many sales wait here.
 */
export async function logoutOutlet(terminal: Terminal): Promise<number> {
  const { db, store, storage } = terminal;
  deleteEmptyAutoTableDraft(db, store.getState().openTrans.transactionId);
  await tryPush(terminal);
  await storage.setItem(LOGOUT_UNDER_WAY_KEY, 'true');
  const unsentSales = unsentSaleIds(db).length;
  await emptyTerminal(terminal);
  return unsentSales;
}

/** At start, before any worker: neither a crash nor a damaged file may leave one account over another's records. */
export async function matchAccountToRecords(terminal: Terminal): Promise<void> {
  const { db, store, storage, backend } = terminal;
  if (await storage.getItem(LOGOUT_UNDER_WAY_KEY)) return emptyTerminal(terminal);
  const { outletAuth, generalSetting } = store.getState();
  if (!isOutletSignedIn(outletAuth)) return;
  const [userId, ownerId] = [currentOwnerId(store.getState()), dataOwnerOf(db)];
  if (ownerId && ownerId !== userId) {
    console.error('The stored sign-in is not that of the account whose records are here.');
    resetStore(store);
    await backend.signOut();
    return;
  }
  openRecords(db, userId, userId, companyWithOwnTables(outletAuth.companySchema, outletAuth.companyId));
  // Earlier releases named neither the owner nor the outlets that are complete.
  if (!ownerId && !outletAuth.newLogin)
    db.write((tx) => tx.upsert('SyncedOutlet', { outletId: generalSetting.selectedOutlet_id }));
  updateFirstSyncDue(terminal);
  // The settings were lost, and with them where this is. The login proposes an outlet and a POS, and staff confirm them.
  if (!generalSetting.selectedOutlet_id) store.dispatch(LOGOUT_USER());
}
