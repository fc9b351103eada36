import { useState } from 'react';
import { formatErrorMessage } from '@/core/errors';
import { runAfterFrames } from '@/core/idle';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { type Credentials, loginOutlet, requestPasswordReset } from '../operations/outletLogin';
import { logoutOutlet } from '../operations/outletLogout';
import { signUp } from '../operations/signUp';
import type { Registration } from '../rules/registration';

const DIALOG_FADE_MS = 250;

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
      setError([formatErrorMessage(failure)]);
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

export function useOutletLogout() {
  const terminal = useTerminal();
  const [isLoading, setLoading] = useState(false);
  return {
    isLoading,
    async logoutOutlet() {
      setLoading(true);
      // Deleting years of bills holds the page up, so the dialog has to be on the screen before.
      await new Promise<void>((resolve) => runAfterFrames(resolve, DIALOG_FADE_MS));
      await logoutOutlet(terminal).catch((error) => {
        console.error('Logout error:', error);
        showNotice({ title: formatErrorMessage(error), alertType: 'error' });
      });
      setLoading(false);
    },
  };
}
