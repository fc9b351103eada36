/*
 * Shows the webhook log as an ordered list, or a short text when it has no lines. The lines and
 * the functions behind the reset and refresh buttons all come from useWebhookLog; the card keeps
 * nothing itself.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { SettingsSection } from '@/components/settings';
import { useWebhookLog } from '@/integrations/hooks/useWebhookLog';
import styles from './integrations.module.css';

export function WebhookLogCard() {
  const { t } = useTranslation();
  // Lines carry no id, and two may share time and text, so the position serves as key. That works
  // because the rows hold no state that could end up on another line.
  const { lines, refresh, reset } = useWebhookLog();
  return (
    <SettingsSection
      title={t('integrationSettings.webhookLogs')}
      action={
        <div className={styles.actions}>
          <Button variant="dangerTinted" onClick={reset}>
            {t('actions.reset')}
          </Button>
          <Button variant="tinted" icon="RefreshCw" onClick={refresh}>
            {t('actions.refresh')}
          </Button>
        </div>
      }
    >
      {lines.length === 0 ? (
        <p className={styles.none}>{t('integrationSettings.webhookLogsEmpty')}</p>
      ) : (
        <ol className={styles.log}>
          {lines.map(({ time, text }, index) => (
            <li key={index}>
              <time>{time}</time>
              <span>{text}</span>
            </li>
          ))}
        </ol>
      )}
    </SettingsSection>
  );
}
