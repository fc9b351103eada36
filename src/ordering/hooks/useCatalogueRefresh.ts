/*
 * Gives a screen a function that pulls the items and a flag that is true while the pull runs. A
 * failure is worded and shown as a notice, so the caller has no error to catch.
 */
import { useState } from 'react';
import { useNetworkStatus } from '@/core/backend';
import { useTerminal } from '@/core/terminal';
import { wordFailure } from '@/core/wordFailure';
import { showSyncFailedNotice } from '@/sync/operations/foundations/syncFailures';
import { syncItemsSupa } from '@/sync/operations/masterData/itemPull';

/** Pulls all items, which can take minutes. Offline it does nothing. */
export function useCatalogueRefresh() {
  const terminal = useTerminal();
  const { isOnline } = useNetworkStatus();
  const [isRefreshing, setRefreshing] = useState(false);

  async function refresh() {
    if (!isOnline) return;
    setRefreshing(true);
    try {
      await syncItemsSupa(terminal);
    } catch (error) {
      showSyncFailedNotice(wordFailure(error));
    } finally {
      // Runs after a failure too, so the flag can't stay true.
      setRefreshing(false);
    }
  }

  return { isRefreshing, refresh };
}
