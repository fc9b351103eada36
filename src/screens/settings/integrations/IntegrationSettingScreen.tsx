/*
 * Shows the webhook list and its log when the terminal's configuration is 'development', and an
 * empty state otherwise.
 */
import { useTranslation } from 'react-i18next';
import { SettingsPage } from '@/components/settings';
import { EmptyState } from '@/components/surfaces';
import { useTerminal } from '@/core/terminal';
import { WebhookList } from './WebhookList';
import { WebhookLogCard } from './WebhookLogCard';

export function IntegrationSettingScreen() {
  const { t } = useTranslation();
  // The comparison is exact, so a missing APP_CONFIG or one spelled differently also leads to the
  // empty state.
  const { config } = useTerminal();
  return (
    <SettingsPage title={t('integrationSettings.title')} description={t('integrationSettings.description')}>
      {config.APP_CONFIG === 'development' ? (
        <>
          <WebhookList />
          <WebhookLogCard />
        </>
      ) : (
        <EmptyState
          icon="Grid2x2"
          title={t('integrationSettings.empty')}
          description={t('integrationSettings.emptyDesc')}
        />
      )}
    </SettingsPage>
  );
}
