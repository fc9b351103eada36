/*
 * Binds the sync runs to the current terminal and keeps their progress in React state. The data
 * sync and the bootstrap sync report partial changes, which are merged into that state; the item
 * list sync and the push are given no callback, so they leave it as it is.
 */
import { useMemo, useState } from 'react';
import { useTerminal } from '@/core/terminal';
import {
  type FullPullOptions,
  handleBootstrapAuthSyncSupabase,
  handleSyncDataSupabase,
  handleSyncItemListSupabase,
  NO_RUN,
  type RunOptions,
  type SyncRunState,
} from '../operations/runs/fullPull';
import { pushUnsyncedDataSupabase } from '../operations/runs/fullPush';

/** The runs of the sync for a screen that shows their progress. Each user of the hook has a state of its own. */
export function useSyncData() {
  const terminal = useTerminal();
  const [state, setState] = useState(NO_RUN);
  const operations = useMemo(() => {
    // The updater form merges into the latest state, so the memoised operations need not depend on
    // it.
    const onState = (changes: Partial<SyncRunState>) => setState((before) => ({ ...before, ...changes }));
    return {
      // Placed last, onState wins over one in the options.
      handleSyncDataSupabase: (options?: FullPullOptions) => handleSyncDataSupabase(terminal, { ...options, onState }),
      handleBootstrapAuthSyncSupabase: (options?: RunOptions) =>
        handleBootstrapAuthSyncSupabase(terminal, { ...options, onState }),
      handleSyncItemListSupabase: () => handleSyncItemListSupabase(terminal),
      pushUnsyncedDataSupabase: () => pushUnsyncedDataSupabase(terminal),
      setIsLoadingSync: (isLoadingSync: boolean) => onState({ isLoadingSync }),
    };
  }, [terminal]);
  return { ...state, ...operations };
}
