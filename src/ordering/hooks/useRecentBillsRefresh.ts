import { useState } from 'react';
import { useNetworkStatus } from '@/core/backend';
import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import { useLineActions } from './useLineActions';

/** Pulls the bills of the last days, for a list's `onRefresh`. Offline there is no `refresh`. */
export function useRecentBillsRefresh() {
  const { isOnline } = useNetworkStatus();
  const { refreshRecentBills } = useLineActions();
  const [isRefreshing, setRefreshing] = useState(false);

  async function refresh() {
    setRefreshing(true);
    await refreshRecentBills().catch(() => showNotice({ title: i18n.t('notifier.syncFailed'), alertType: 'error' }));
    setRefreshing(false);
  }

  return { isRefreshing, refresh: isOnline ? refresh : undefined };
}
