import { useState } from 'react';
import { useNetworkStatus } from '@/core/backend';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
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
    } catch {
      showNotice({ title: i18n.t('notifier.syncFailed'), alertType: 'error' });
    } finally {
      setRefreshing(false);
    }
  }

  return { isRefreshing, refresh };
}
