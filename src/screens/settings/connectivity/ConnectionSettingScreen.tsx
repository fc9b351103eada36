/*
 * Shows how the device is connected and lets the user sync or push data by hand. The page reads
 * the connection through one hook and shares it out: type and address go to the network section,
 * the MAC address to the hardware section. Online state and the realtime link come from separate
 * hooks, so one can be up while the other is down. The data section follows its own job and shows
 * the progress in modals.
 */
import { useTranslation } from 'react-i18next';
import { LoadingModal, SyncProgressModal, useIsScreenInFront } from '@/components/dialogs';
import { InfoRow, SettingButtonRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import { useNetworkStatus } from '@/core/backend';
import { deviceInfo } from '@/core/desktop';
import { useConnection, useIsRealtimeConnected } from '@/settings/hooks/useConnection';
import { useManualSync } from '@/settings/hooks/useManualSync';
import type { Connection } from '@/settings/rules/connection';
import { wordSyncFailure } from '../../sync/wordSyncFailure';

/**
 * Returns CSS variables, so the colours follow whatever the stylesheet defines.
 */
const colorOf = (isConnected: boolean) => (isConnected ? 'var(--fill-success)' : 'var(--error)');

/**
 * The props are partial because the caller spreads a connection that may be undefined. The default
 * then makes the text key 'connectivitySettings.unknown', and each other type needs a text under
 * its own name.
 */
function Network({ type = 'unknown', address }: Partial<Connection>) {
  const { t } = useTranslation();
  const { isOnline } = useNetworkStatus();
  const isLive = useIsRealtimeConnected();
  // Replaces an address that is missing or empty, and fills both cellular rows.
  const unknown = t('connectivitySettings.unknown');
  return (
    <SettingsSection title={t('connectivitySettings.network')}>
      <InfoRow
        faIcon={isOnline ? 'Wifi' : 'WifiOff'}
        title={t('connectivitySettings.connection')}
        description={`${t('connectivitySettings.type')}: ${t(`connectivitySettings.${type}`)}`}
        status={t(isOnline ? 'connectivitySettings.connected' : 'connectivitySettings.disconnected')}
        statusColor={colorOf(isOnline)}
      />
      {type === 'cellular' && (
        <>
          <InfoRow faIcon="Smartphone" title={t('connectivitySettings.cellularGen')} description={unknown} />
          <InfoRow faIcon="SatelliteDish" title={t('connectivitySettings.cellularCarrier')} description={unknown} />
        </>
      )}
      <InfoRow faIcon="Network" title={t('connectivitySettings.ipAddress')} description={address || unknown} />
      <InfoRow
        faIcon="Activity"
        title={t('connectivitySettings.realtimeConnections')}
        status={t(`connectivitySettings.realtimeConnection${isLive ? 'Connected' : 'Disconnected'}`)}
        statusColor={colorOf(isLive)}
      />
    </SettingsSection>
  );
}

function DataApi() {
  const { t } = useTranslation();
  // `running` names the job under way. During a sync its own button is busy and the push button is
  // disabled; during a push the loading modal is open. The sync modal depends on
  // progress.isLoadingSync instead, so closing it clears that flag and not `running`. The props
  // from wordSyncFailure are spread last and would override any of the same name before them.
  const { running, progress, sync, push } = useManualSync();
  return (
    <SettingsSection title={t('connectivitySettings.api')}>
      <SettingButtonRow
        faIcon="Download"
        title={t('connectivitySettings.syncData')}
        description={t('connectivitySettings.syncDataDescription')}
        variant="tinted"
        buttonText={t('connectivitySettings.sync')}
        busy={running === 'sync'}
        onPress={sync}
      />
      <SettingButtonRow
        faIcon="CloudUpload"
        title={t('connectivitySettings.pushData')}
        description={t('connectivitySettings.pushDataDescription')}
        variant="tinted"
        buttonText={t('connectivitySettings.push')}
        disabled={running === 'sync'}
        onPress={push}
      />
      <SyncProgressModal
        isOpen={progress.isLoadingSync}
        onClose={() => progress.setIsLoadingSync(false)}
        percentLoading={progress.percentLoadingSync}
        loadingMsg={t('sync.loading')}
        completeMsg={t('sync.completed')}
        hasError={progress.hasErrorSync}
        {...wordSyncFailure(progress, t)}
      />
      <LoadingModal isOpen={running === 'push'} />
    </SettingsSection>
  );
}

export function ConnectionSettingScreen() {
  const { t } = useTranslation();
  // The hook is told whether this screen is in front. Its result may be undefined, which both uses
  // below allow for: spreading undefined adds no props, and the optional chaining leaves the MAC
  // address undefined.
  const connection = useConnection(useIsScreenInFront());
  // Read at each render without any state. An empty part still leaves its separator, so a missing
  // brand gives two dashes in a row.
  const device = [deviceInfo.getDeviceType(), deviceInfo.getBrand(), deviceInfo.getModel()].join(' - ');
  return (
    <SettingsPage title={t('connectivitySettings.title')}>
      <Network {...connection} />
      <SettingsSection title={t('connectivitySettings.hardware')}>
        <InfoRow faIcon="Laptop" title={t('connectivitySettings.device')} description={device} />
        <InfoRow faIcon="IdCard" title={t('connectivitySettings.macAddress')} description={connection?.macAddress} />
      </SettingsSection>
      <DataApi />
    </SettingsPage>
  );
}
