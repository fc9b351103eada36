import type { AuthError } from '@supabase/supabase-js';
import { type Backend, fetchUserCompany, OfflineGuardError, type UserCompany } from '@/core/backend';
import { currencyNumber } from '@/core/money';
import {
  type AppStore,
  LOGIN_OUTLET,
  SET_COMPANY_ID,
  SET_COMPANY_SCHEMA,
  SET_CURRENCY,
  SET_NEW_LOGIN,
  SET_USER_ID,
  UPDATE_CURRENCY,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { discardForeignKeptBills, forgetOwnerOnceSaved } from './keptRecords';
import { logLogin } from './loginLog';
import { closeLastLogout } from './outletLogout';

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

function storeAccount({ dispatch }: AppStore, { userId, outletName }: Account, found: UserCompany | null): void {
  const company = found?.companies;
  const currency = company?.currency || FALLBACK_CURRENCY;
  dispatch(SET_USER_ID({ userId }));
  dispatch(SET_COMPANY_SCHEMA({ companySchema: found?.company_schema ?? '', companyName: company?.title ?? '' }));
  dispatch(SET_COMPANY_ID({ companyId: company?.id ?? '', companyShortId: company?.short_id ?? '' }));
  dispatch(SET_CURRENCY({ currency }));
  dispatch(UPDATE_CURRENCY({ currency_id: currencyNumber(currency), currency_name: currency }));
  dispatch(SET_NEW_LOGIN({ newLogin: true }));
  // Last: it turns the screen to the operator login, which needs all of the above.
  dispatch(LOGIN_OUTLET({ outletName, outletToken: userId }));
}

/** Signs the outlet's account in. When it fails, the store is unchanged and no session is left. */
export async function loginOutlet(terminal: Terminal, credentials: Credentials): Promise<void> {
  const { backend, store } = terminal;
  if (!backend.isAppOnline()) throw new OfflineGuardError();
  try {
    const account = await openSession(backend, credentials);
    const company = await lookUpCompany(backend, account.userId);
    await closeLastLogout(terminal);
    await discardForeignKeptBills(terminal, account.userId);
    storeAccount(store, account, company);
  } catch (error) {
    await backend.signOut();
    throw error;
  }
  const { companySchema, companyName, outletName } = store.getState().outletAuth;
  void logLogin(terminal, 'outlet', { metadata: { companySchema, companyName, outletName } });
  // The account is in, whatever the disk says now; an entry that stays does no harm.
  await forgetOwnerOnceSaved(terminal).catch((error) => console.error('The sign-in could not be saved:', error));
}

/** Has the back end send the e-mail with which a new password can be set. */
export async function requestPasswordReset({ backend }: Pick<Terminal, 'backend'>, email: string): Promise<void> {
  if (!backend.isAppOnline()) throw new OfflineGuardError();
  const { error } = await backend.supabaseClient.auth.resetPasswordForEmail(email);
  if (error) throw await reasonFor(error, backend);
}
