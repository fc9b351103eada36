import type { AuthError } from '@supabase/supabase-js';
import { type Backend, dataOrThrow, fetchUserCompany, OfflineGuardError, type UserCompany } from '@/core/backend';
import { type Database, dataOwnerOf, unsentOf } from '@/core/database';
import { HOUR_MS } from '@/core/durations';
import { currencyNumber, knownCurrency } from '@/core/money';
import { showNotice } from '@/core/notices';
import { companyWithOwnTables, SHARED_SCHEMA } from '@/core/sharedSchema';
import {
  LOGIN_OUTLET,
  SET_COMPANY_ID,
  SET_COMPANY_SCHEMA,
  SET_CURRENCY,
  SET_USER_ID,
  UPDATE_CURRENCY,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { forgetSyncCursors } from '@/sync/operations/foundations/syncCursors';
import { wordLosses } from '../rules/wordLosses';
import { holdsRecordsOfOthers, openRecords, type Regained } from './keptRecords';
import { logLogin } from './loginLog';
import { closeLastLogout, leaveAccount } from './outletLogout';
import { lossesAmong } from './setAsideRecords';
import { updateFirstSyncDue } from './workplace';

export interface Credentials {
  username: string;
  password: string;
}

interface Account {
  userId: string;
  outletName: string;
}

const FALLBACK_CURRENCY = 'MYR';

/** The online flag can be a minute old, so a request that got no answer at all has the network checked. */
export async function reasonFor(error: AuthError, backend: Backend): Promise<Error> {
  return error.status === 0 && !(await backend.checkNetwork()) ? new OfflineGuardError() : error;
}

async function openSession(backend: Backend, { username, password }: Credentials): Promise<Account> {
  const { data, error } = await backend.supabaseClient.auth.signInWithPassword({ email: username, password });
  if (error) {
    console.error('Login error:', error.message);
    throw await reasonFor(error, backend);
  }
  if (!data.user.id) throw new Error('The back end named no user for this sign-in.');
  return { userId: data.user.id, outletName: data.user.email || username };
}

export async function lookUpCompany(backend: Backend, userId: string): Promise<UserCompany | null> {
  const { data, error } = await fetchUserCompany(backend.supabaseClient, userId);
  if (!error) return data;
  console.error('Error fetching schema data:', error);
  throw error;
}

function storeAccount(terminal: Terminal, { userId, outletName }: Account, found: UserCompany | null): void {
  const { dispatch } = terminal.store;
  const company = found?.companies;
  const currency = knownCurrency(company?.currency) ?? FALLBACK_CURRENCY;
  dispatch(SET_USER_ID({ userId }));
  dispatch(SET_COMPANY_SCHEMA({ companySchema: found?.company_schema ?? '', companyName: company?.title ?? '' }));
  dispatch(SET_COMPANY_ID({ companyId: company?.id ?? '', companyShortId: company?.short_id ?? '' }));
  dispatch(SET_CURRENCY({ currency }));
  dispatch(UPDATE_CURRENCY({ currency_id: currencyNumber(currency), currency_name: currency }));
  updateFirstSyncDue(terminal);
  // Last: it turns the screen to the operator login, which needs all of the above.
  dispatch(LOGIN_OUTLET({ outletName, outletToken: userId }));
}

/**
 * Whose the records are in a database that does not say so. Earlier releases wrote it beside, but not while signed in,
 * and that file may be gone. Then it is this account if the back end lists their outlets among its own.
 */
async function unnamedOwnerOf({ db, storage, backend }: Terminal, { userId }: Account, found: UserCompany | null) {
  const stored = await storage.getItem('kept-bills-owner');
  const outletIds = [...db.query('OutletV2').keys(), ...unsentOf(db, 'TransactionV2').values('outletId')];
  if (dataOwnerOf(db) || stored || !found?.company_schema || outletIds.length === 0) return stored ?? '';
  const outlets = backend.supabaseClient.schema(found.company_schema).from('outlets').select('id');
  const own = found.company_schema === SHARED_SCHEMA ? outlets.eq('owned_user_id', userId) : outlets;
  return dataOrThrow('outlets', await own.in('id', [...new Set(outletIds)]))?.length ? userId : '';
}

/** What a logout had kept may have come out of a damaged file since. */
function nameLosses(db: Database, regained: Regained): void {
  const title = wordLosses(lossesAmong(db, regained), i18n.t);
  if (title) showNotice({ title, alertType: 'warn', duration: HOUR_MS });
}

/** Signs the outlet's account in. When it fails, the store is unchanged and no session is left. */
export async function loginOutlet(terminal: Terminal, credentials: Credentials): Promise<void> {
  const { backend, store } = terminal;
  if (!backend.isAppOnline()) throw new OfflineGuardError();
  try {
    const account = await openSession(backend, credentials);
    const company = await lookUpCompany(backend, account.userId);
    await closeLastLogout(terminal);
    const unnamedOwner = await unnamedOwnerOf(terminal, account, company);
    if (holdsRecordsOfOthers(terminal.db, account.userId, unnamedOwner)) {
      await forgetSyncCursors(terminal);
      leaveAccount(terminal, unnamedOwner);
    }
    const companyId = companyWithOwnTables(company?.company_schema ?? '', company?.companies?.id ?? '');
    nameLosses(terminal.db, openRecords(terminal.db, account.userId, unnamedOwner, companyId));
    storeAccount(terminal, account, company);
  } catch (error) {
    await backend.signOut();
    throw error;
  }
  const { companySchema, companyName, outletName } = store.getState().outletAuth;
  void logLogin(terminal, 'outlet', { metadata: { companySchema, companyName, outletName } });
}

/** Has the back end send the e-mail with which a new password can be set. */
export async function requestPasswordReset({ backend }: Pick<Terminal, 'backend'>, email: string): Promise<void> {
  if (!backend.isAppOnline()) throw new OfflineGuardError();
  const { error } = await backend.supabaseClient.auth.resetPasswordForEmail(email);
  if (error) throw await reasonFor(error, backend);
}
