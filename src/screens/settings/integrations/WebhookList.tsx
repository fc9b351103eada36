/*
 * Lists the stored webhooks with their trigger and a dot for active or inactive. Adding and
 * editing lead to AddWebHookScreen, which gets a mode and, for editing, the position of the
 * webhook; removing is dispatched from here directly.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { StatusDot } from '@/components/indicators';
import { SettingRow } from '@/components/rows';
import { SettingsSection } from '@/components/settings';
import { REMOVE_WEBHOOK_ITEM, useAppDispatch, useAppSelector } from '@/core/store';
import styles from './integrations.module.css';

export function WebhookList() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const dispatch = useAppDispatch();
  // A webhook is identified by its position alone: the row key, the remove action and the edit
  // route all use the same index. The list must therefore be rendered in store order and
  // unfiltered. With three webhooks, removing index 0 turns the former index 1 into index 0.
  const webhooks = useAppSelector(({ webHookData }) => webHookData.items);

  return (
    <SettingsSection
      title={t('integrationSettings.webhook')}
      action={
        <Button icon="SatelliteDish" onClick={() => navigation.navigate('AddWebHookScreen', { mode: 'add' })}>
          {t('actions.add')}
        </Button>
      }
    >
      {webhooks.length === 0 && <p className={styles.none}>{t('integrationSettings.webhookEmpty')}</p>}
      {webhooks.map(({ titleName, triggerType, isActive }, index) => (
        <SettingRow
          key={index}
          title={titleName}
          description={triggerType}
          faIcon={<StatusDot color={isActive ? 'var(--success)' : 'var(--error)'} />}
        >
          <Button
            variant="dangerTinted"
            // The second click of a double click would meet the next webhook, which has moved up.
            onClick={({ detail }) => detail < 2 && dispatch(REMOVE_WEBHOOK_ITEM(index))}
          >
            {t('actions.remove')}
          </Button>
          <Button variant="tinted" onClick={() => navigation.navigate('AddWebHookScreen', { mode: 'edit', index })}>
            {t('actions.edit')}
          </Button>
        </SettingRow>
      ))}
    </SettingsSection>
  );
}
