import { useEffect, useMemo, useState } from 'react';
import { useNetworkStatus } from '@/core/backend';
import { useTerminal } from '@/core/terminal';
import { createFirstSync, NO_FIRST_SYNC } from '../operations/runs/firstSync';

/** Runs the first sync as soon as, and whenever again, the terminal is online, until it is complete. */
export function useFirstSync() {
  const terminal = useTerminal();
  const { isOnline } = useNetworkStatus();
  const [state, setState] = useState(NO_FIRST_SYNC);
  const attempt = useMemo(
    () => createFirstSync(terminal, (changes) => setState((before) => ({ ...before, ...changes }))),
    [terminal],
  );
  useEffect(() => {
    if (isOnline) void attempt();
  }, [isOnline, attempt]);
  return { ...state, isOnline, retry: attempt };
}
