/*
 * Drives a full sync and a plain push from two buttons that share one `running` value, so that
 * neither starts while the other is at work. Both refuse to start offline.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { useSyncData } from '@/sync/hooks/useSyncData';

/** The two buttons of the Connectivity page. `progress` is for the sync's dialog. */
export function useManualSync() {
  const { t } = useTranslation();
  const { backend } = useTerminal();
  const { pushUnsyncedDataSupabase, handleSyncDataSupabase, ...progress } = useSyncData();
  const [running, setRunning] = useState<'sync' | 'push'>();

  const action = (name: 'sync' | 'push', work: () => Promise<void>) => async () => {
    // `running` is tested first, so a press during a run does not even ask about the network.
    if (running || !backend.requireOnline()) return;
    setRunning(name);
    await work();
    setRunning(undefined);
  };

  const sync = action('sync', async () => {
    // A failed push is only logged, and the sync goes on as long as the terminal is still online.
    // Pushing comes first so that local changes are offered before the full reconcile.
    await pushUnsyncedDataSupabase().catch((error) =>
      console.warn('[ConnectionSetting] push before sync failed:', error),
    );
    // The push may be how the terminal learns that it is offline.
    if (backend.requireOnline())
      await handleSyncDataSupabase({ keepModalOpenOnResult: true, forceFullReconcile: true });
  });

  const push = action('push', async () => {
    try {
      await pushUnsyncedDataSupabase();
      showNotice({ title: t('connectivitySettings.pushDataSuccess'), alertType: 'success' });
    } catch (error) {
      // Anything thrown that is not an `Error` gives a notice without a description.
      const description = error instanceof Error ? error.message : undefined;
      showNotice({ title: t('connectivitySettings.pushDataFailed'), description, alertType: 'error' });
    }
  });

  return { running, progress, sync, push };
}
