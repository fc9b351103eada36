/*
 * Shows the app's version and update status, and the device's name, time zone and clock. It is
 * also where bills can be deleted: taps on the application section's title are counted, the right
 * tap by a manager opens a confirmation, and confirming starts the deletion. The update status and
 * the clock keep their state in components of their own, so a tick of the clock doesn't re-render
 * the whole page.
 */
import dayjs from 'dayjs';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LoadingModal, useSmallConfirmationModal } from '@/components/dialogs';
import { InfoRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import { useEverySecond } from '@/components/useEverySecond';
import { APP_INFO, desktopOtaUpdates, deviceInfo, orDash } from '@/core/desktop';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { useBillDeletion } from '@/settings/hooks/useBillDeletion';
import { createTapCounter, isEmbeddedBundle, shortHash } from '@/settings/rules/about';

function UpdateRow() {
  const { t } = useTranslation();
  // Each status is the end of a text key, as in 'aboutSettings.otaUpToDate', so renaming one means
  // renaming its text.
  const [status, setStatus] = useState<'Checking' | 'UpdateAvailable' | 'UpToDate' | 'StatusUnavailable'>('Checking');
  // Checks once per mount. The second function given to then turns a failed check into a status
  // instead of an unhandled rejection.
  useEffect(() => {
    desktopOtaUpdates.checkForUpdate().then(
      (update) => setStatus(update ? 'UpdateAvailable' : 'UpToDate'),
      () => setStatus('StatusUnavailable'),
    );
  }, []);

  const bundleId = orDash(desktopOtaUpdates.getBundleId);
  const lines = [
    `${t('aboutSettings.otaAppVersion')}: ${orDash(desktopOtaUpdates.getAppVersion)}`,
    `${t('aboutSettings.otaChannel')}: ${orDash(desktopOtaUpdates.getChannel)}`,
    `${t('aboutSettings.otaBundle')}: ${isEmbeddedBundle(bundleId) ? t('aboutSettings.otaEmbedded') : bundleId}`,
    `${t('aboutSettings.otaFingerprint')}: ${shortHash(orDash(desktopOtaUpdates.getBundleHash))}`,
    t(`aboutSettings.ota${status}`),
  ];
  return <InfoRow faIcon="RefreshCw" title={t('aboutSettings.otaUpdate')} description={lines.join('\n')} />;
}

function TimeRows() {
  const { t } = useTranslation();
  const time = useEverySecond((now) => new Date(now).toLocaleString());
  // Worked out again whenever the clock's text changes, so a shift to summer time shows without
  // reopening the page. An example is 'GMT+02:00 (Europe/Berlin)'.
  const zone = `GMT${dayjs().format('Z')} (${Intl.DateTimeFormat().resolvedOptions().timeZone})`;
  return (
    <>
      <InfoRow faIcon="Globe" title={t('aboutSettings.timeZone')} description={zone} />
      <InfoRow faIcon="Clock" title={t('aboutSettings.dateAndTime')} description={time} />
    </>
  );
}

export function AboutSettingScreen() {
  const { t } = useTranslation();
  const { effectiveOperator } = useActiveOperator();
  const { isDeleting, deleteBills } = useBillDeletion();
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();
  // React calls createTapCounter once and stores the function it returns, which keeps the count
  // across renders. Creating it in the body would start a new count at each render.
  const [isTenthTap] = useState(createTapCounter);

  function countTap() {
    // The tap is counted before the role is checked, so taps count whoever is signed in, and
    // without an operator nothing opens. performance.now() never runs backwards, so a corrected
    // system clock can't distort the time between taps.
    if (isTenthTap(performance.now()) && effectiveOperator?.isManager) showSmallConfirmationModal();
  }

  function confirm() {
    hideSmallConfirmationModal();
    // Keeps a second confirmation from starting another deletion while one is running.
    if (!isDeleting) void deleteBills();
  }

  return (
    <SettingsPage title={t('aboutSettings.title')}>
      <SettingsSection title={t('aboutSettings.application')} onTitleTap={countTap}>
        <InfoRow
          faIcon="Info"
          title={t('aboutSettings.version')}
          description={`${APP_INFO.name} V${APP_INFO.version}`}
        />
        <UpdateRow />
      </SettingsSection>
      <SettingsSection title={t('aboutSettings.device')}>
        <InfoRow faIcon="Laptop" title={t('aboutSettings.deviceName')} description={deviceInfo.getDeviceNameSync()} />
        <TimeRows />
      </SettingsSection>
      <SmallConfirmationModal
        title={t('outletAuth.clearDataWarning')}
        isDestructive
        onConfirm={confirm}
        onClose={hideSmallConfirmationModal}
      />
      <LoadingModal isOpen={isDeleting} />
    </SettingsPage>
  );
}
