import { useState } from 'react';
import { useNetworkStatus } from '@/core/backend';
import { wordFailure } from '@/core/wordFailure';
import { showSyncFailedNotice } from '@/sync/operations/foundations/syncFailures';
import { useLineActions } from './useLineActions';

/** Pulls the bills of the last days, for a list's `onRefresh`. Offline there is no `refresh`. */
export function useRecentBillsRefresh() {
  const { isOnline } = useNetworkStatus();
  const { refreshRecentBills } = useLineActions();
  const [isRefreshing, setRefreshing] = useState(false);

  async function refresh() {
    setRefreshing(true);
    await refreshRecentBills().catch((error) => showSyncFailedNotice(wordFailure(error)));
    setRefreshing(false);
  }

  return { isRefreshing, refresh: isOnline ? refresh : undefined };
}
