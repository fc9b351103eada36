import { createListeners } from '@/core/listeners';
import { stopAll } from '@/core/stopAll';
import { type RootState, watchStore } from '@/core/store';
import { perTerminal } from '@/core/terminal';
import { wordFailure } from '@/core/wordFailure';
import type { SyncTerminal } from '../foundations/tableTurns';
import { syncPromptsOf } from './syncPrompts';

type SignInRefusal = { reason: 'offline' | 'wrongAccount' } | { reason: 'failed'; message: string };

/** A logout ends the session a moment before the store knows. */
const SIGNED_OUT_GRACE_MS = 1000;

const restoreListenersOf = perTerminal(() => createListeners());

/** "" while nobody is signed in. */
const accountOf = ({ outletAuth }: RootState) => outletAuth.outletName && outletAuth.outletToken;

/**
 * Asks for the password when the signed-in account has no session any more, and says whether it did. No session with
 * an error only means that the stored one could not be renewed just now, as at every start without a network.
 */
export async function askIfSessionLost(terminal: SyncTerminal): Promise<boolean> {
  const { store, backend } = terminal;
  const account = accountOf(store.getState());
  if (!account) return false;
  const { data, error } = await backend.supabaseClient.auth.getSession();
  if (data.session || error || account !== accountOf(store.getState())) return false;
  syncPromptsOf(terminal).set({ isSessionExpired: true });
  return true;
}

export function dismissSessionPrompt(terminal: SyncTerminal): void {
  syncPromptsOf(terminal).set({ isSessionExpired: false });
}

export function startSessionWatch(terminal: SyncTerminal): () => void {
  const { store, backend } = terminal;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waitsForNetwork = false;
  /** Without a network no password can be tried, and staff are to sell. */
  async function check() {
    waitsForNetwork = !(await backend.checkNetwork());
    if (!waitsForNetwork) await askIfSessionLost(terminal);
  }
  void check();
  return stopAll(
    watchStore(store, accountOf, (account) => void (account ? check() : dismissSessionPrompt(terminal))),
    backend.onOnlineChange((isOnline) => void (isOnline && waitsForNetwork && check())),
    backend.onAuthEvent((event) => {
      if (event !== 'SIGNED_OUT') return;
      clearTimeout(timer);
      timer = setTimeout(check, SIGNED_OUT_GRACE_MS);
    }),
    () => clearTimeout(timer),
  );
}

export function onSessionRestored(terminal: SyncTerminal, listener: () => void): () => void {
  return restoreListenersOf(terminal).add(listener);
}

/** The password is tried on a client that stores nothing, so that no request ever runs as another account. */
async function takeOverSession({ store, backend }: SyncTerminal, password: string): Promise<boolean> {
  const { auth } = backend.createTransientClient();
  const { data, error } = await auth.signInWithPassword({ email: store.getState().outletAuth.outletName, password });
  if (error) throw error;
  if (data.user.id !== accountOf(store.getState())) {
    await auth.signOut({ scope: 'local' });
    return false;
  }
  const taken = await backend.supabaseClient.auth.setSession(data.session);
  if (taken.error) throw taken.error;
  return true;
}

/** Signs the outlet's account in again. Gives null when that worked, and never throws. */
export async function restoreSession(terminal: SyncTerminal, password: string): Promise<SignInRefusal | null> {
  if (!terminal.backend.isAppOnline()) return { reason: 'offline' };
  try {
    if (!(await takeOverSession(terminal, password))) return { reason: 'wrongAccount' };
  } catch (error) {
    return { reason: 'failed', message: wordFailure(error) };
  }
  dismissSessionPrompt(terminal);
  restoreListenersOf(terminal).tell();
  return null;
}
