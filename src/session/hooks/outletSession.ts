import { useState } from 'react';
import { runAfterFrames } from '@/core/idle';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { wordFailure } from '@/core/wordFailure';
import { i18n } from '@/resources/texts';
import { useUnsentSales } from '@/sync/hooks/useUnsentSales';
import { type Credentials, loginOutlet, requestPasswordReset } from '../operations/outletLogin';
import { logoutOutlet } from '../operations/outletLogout';
import { signUp } from '../operations/signUp';
import type { Registration } from '../rules/registration';

const DIALOG_FADE_MS = 250;
/** Whoever logs out must tell the owner. */
const WAITING_NOTICE_MS = 20_000;

/** A request to the account service. `run` says whether it went through; `error` holds at most one message. */
function useRequest() {
  const [isLoading, setLoading] = useState(false);
  const [error, setError] = useState<string[]>([]);

  async function run(request: () => Promise<void>): Promise<boolean> {
    setLoading(true);
    setError([]);
    try {
      await request();
      return true;
    } catch (failure) {
      setError([wordFailure(failure)]);
      return false;
    } finally {
      setLoading(false);
    }
  }
  return { run, isLoading, error };
}

export function useOutletLogin() {
  const terminal = useTerminal();
  const { run, ...state } = useRequest();
  return { ...state, loginOutlet: (credentials: Credentials) => run(() => loginOutlet(terminal, credentials)) };
}

export function usePasswordReset() {
  const terminal = useTerminal();
  const { run, ...state } = useRequest();
  return { ...state, requestPasswordReset: (email: string) => run(() => requestPasswordReset(terminal, email)) };
}

export function useSignUp() {
  const terminal = useTerminal();
  const { run, ...state } = useRequest();
  return {
    ...state,
    /** `onAnswer` gets the new user's id, or null for an e-mail that is taken. */
    signUp: (registration: Registration, onAnswer: (userId: string | null) => void) =>
      run(() => signUp(terminal, registration).then(onAnswer)),
  };
}

function wordsOfUnsent(count: number, account: string) {
  return {
    title: i18n.t('outletAuth.unsentSales', { count }),
    description: i18n.t('outletAuth.unsentWait', { account }),
  };
}

/** `warning` names the sales that the logout would leave here unsent. */
export function useOutletLogout() {
  const terminal = useTerminal();
  const account = useAppSelector((state) => state.outletAuth.outletName);
  const [isLoading, setLoading] = useState(false);
  const unsent = useUnsentSales();
  return {
    isLoading,
    warning: unsent > 0 ? wordsOfUnsent(unsent, account) : undefined,
    async logoutOutlet() {
      setLoading(true);
      // Deleting years of bills holds the page up, so the dialog has to be on the screen before.
      await new Promise<void>((resolve) => runAfterFrames(resolve, DIALOG_FADE_MS));
      try {
        const left = await logoutOutlet(terminal);
        if (left > 0) showNotice({ ...wordsOfUnsent(left, account), alertType: 'warn', duration: WAITING_NOTICE_MS });
      } catch (error) {
        console.error('Logout error:', error);
        showNotice({ title: wordFailure(error), alertType: 'error' });
      }
      setLoading(false);
    },
  };
}
