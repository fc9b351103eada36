/*
 * Renders the settings section where a media file for the customer display is picked or cleared.
 * Everything it shows comes from useDisplayMedia: the 'copying' state marks the add button as
 * busy, 'failed' opens the modal, and closing that modal calls dismissFailure.
 */
import { useTranslation } from 'react-i18next';
import { InfoModal } from '@/components/dialogs';
import { SettingButtonRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import { Notice } from '@/components/surfaces';
import { useDisplayMedia } from '@/settings/hooks/useDisplayMedia';

export function CustomerDisplayMedia() {
  const { t } = useTranslation();
  // An empty fileName means there is no media: remove is then disabled, and trim() cuts the line
  // break left at the end of the description. It has to be a string, as undefined would be printed
  // as text.
  const { fileName, state, pickExternalDisplayMedia, dismissFailure, remove } = useDisplayMedia();
  return (
    <SettingsSection title={t('displaySettings.customerDisplay')}>
      <Notice>{t('displaySettings.noCustomerDisplay')}</Notice>
      <SettingButtonRow
        faIcon="Monitor"
        title={t('displaySettings.customerDisplayMedia')}
        description={`${t('displaySettings.customerDisplayMediaDesc')}\n${fileName}`.trim()}
        variant="tinted"
        buttonText={t('actions.add')}
        busy={state === 'copying'}
        onPress={pickExternalDisplayMedia}
      />
      <SettingButtonRow
        faIcon="ImageOff"
        title={t('displaySettings.clearCustomerDisplayMedia')}
        variant="dangerTinted"
        buttonText={t('actions.remove')}
        disabled={!fileName}
        onPress={remove}
      />
      <InfoModal
        title={t('notice.title')}
        description={t('displaySettings.customerDisplayMediaFailed')}
        isOpen={state === 'failed'}
        onClose={dismissFailure}
      />
    </SettingsSection>
  );
}
