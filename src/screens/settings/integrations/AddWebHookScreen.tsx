/*
 * Adds a webhook or edits an existing one, depending on the route parameters. The form works on a
 * draft held by useWebhookForm: each field reads from it and reports changes to it, and isMissing
 * marks the fields that still need a value. The JSON fields appear only once a trigger is chosen.
 * Submitting calls save, and the screen goes back only if that succeeds; duplicating dispatches
 * directly and goes back at once.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { Button, PrimaryButton } from '@/components/buttons';
import { DropdownSelect, TextField } from '@/components/fields';
import { SettingSwitchRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import type { RouteParams } from '@/core/navigation';
import { showNotice } from '@/core/notices';
import { DUPLICATE_WEBHOOK_ITEM, useAppDispatch } from '@/core/store';
import { useWebhookForm } from '@/integrations/hooks/useWebhookForm';
import { completeAddress, looksLikeAddress, WEBHOOK_METHODS, WEBHOOK_TRIGGERS } from '@/integrations/rules/webhookForm';
import styles from './integrations.module.css';
import { WebhookFieldRow } from './WebhookFieldRow';

/**
 * The value doubles as its own label. The type parameter keeps the literal type, so a select built
 * from these options hands back one of the listed values and not just any string.
 */
const optionOf = <Value extends string>(value: Value) => ({ label: value, value });

export function AddWebHookScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const dispatch = useAppDispatch();
  const { params } = useRoute<RouteProp<{ page: RouteParams['AddWebHookScreen'] }>>();
  // The index is the webhook's position in the stored list. Newness is tested against undefined
  // because 0 is a valid index: with mode 'edit' and index 0 the first webhook is edited, where a
  // truthiness test would take it for a new one.
  const index = params?.mode === 'edit' ? params.index : undefined;
  const isNew = index === undefined;
  // The JSON rows are keyed by propertyTitle, so titles must be unique within one draft.
  const { draft, change, chooseTrigger, changeField, isMissing, save } = useWebhookForm(index);

  const title = t(isNew ? 'integrationSettings.addWebhook' : 'integrationSettings.editWebhook');
  const required = t('integrationSettings.requiredLabel');
  // Computed from the draft on each render, so the label changes between the required mark and the
  // error while the user types. Typed text is trimmed at once, but completeAddress runs only on
  // blur, as completing the address earlier would alter it under the cursor. The hint itself does
  // not block submitting.
  const addressHint = looksLikeAddress(draft.urlLink) ? required : t('integrationSettings.invalidUrlError');

  // A failed save keeps the screen and its draft open, so nothing typed is lost, and a warning is
  // shown whose wording depends on whether the webhook is new.
  function submit() {
    if (save()) return navigation.goBack();
    const text = isNew ? 'integrationSettings.fillInfo' : 'integrationSettings.missedInfo';
    showNotice({ title: t(text), alertType: 'warn' });
  }

  // Only the index is sent, so the copy is made without the unsaved changes in the draft. The
  // button is rendered only when editing, which is what guarantees that index is defined here.
  function duplicate(index: number) {
    dispatch(DUPLICATE_WEBHOOK_ITEM({ index }));
    navigation.goBack();
  }

  return (
    <SettingsPage
      hasBackButton
      title={title}
      footer={
        <>
          {!isNew && (
            <Button variant="tinted" onClick={() => duplicate(index)}>
              Duplicate Webhook (for dev)
            </Button>
          )}
          <PrimaryButton buttonText={title} buttonAction={submit} />
        </>
      }
    >
      <SettingsSection>
        <div className={styles.form}>
          <TextField
            label={`${t('integrationSettings.name')} ${required}`}
            placeholder={t('integrationSettings.webhookNamePlaceholder')}
            aria-invalid={isMissing('titleName')}
            value={draft.titleName}
            onChangeText={(titleName) => change({ titleName })}
          />
          <div className={styles.address}>
            <DropdownSelect
              className={isMissing('urlType') ? styles.missing : undefined}
              options={WEBHOOK_METHODS.map(optionOf)}
              placeholder={t('displaySettings.pleaseSelect2')}
              value={draft.urlType}
              onValueChange={(urlType) => change({ urlType })}
            />
            <TextField
              label={`${t('integrationSettings.url')} ${addressHint}`}
              inputMode="url"
              placeholder="http://192.168.1.20:8080/item/add"
              aria-invalid={isMissing('urlLink')}
              value={draft.urlLink}
              onChangeText={(text) => change({ urlLink: text.trim() })}
              onBlur={() => change({ urlLink: completeAddress(draft.urlLink) })}
            />
          </div>
          <DropdownSelect
            className={isMissing('triggerType') ? styles.missing : undefined}
            label={t('integrationSettings.triggers')}
            options={WEBHOOK_TRIGGERS.map(optionOf)}
            placeholder={t('displaySettings.pleaseSelect2')}
            value={draft.triggerType}
            onValueChange={chooseTrigger}
          />
        </div>
        <SettingSwitchRow
          title={t('integrationSettings.active')}
          faIcon="Power"
          isSwitchOn={draft.isActive}
          onToggle={(isActive) => change({ isActive })}
        />
      </SettingsSection>
      {draft.triggerType && (
        <SettingsSection title={`JSON format ${required}`}>
          {draft.jsonSettings.map((field) => (
            <WebhookFieldRow key={field.propertyTitle} field={field} onChange={changeField} />
          ))}
        </SettingsSection>
      )}
    </SettingsPage>
  );
}
