/*
 * Holds the draft of a webhook while it is edited, apart from the store until `save` turns it into
 * an item and adds or replaces it there.
 */
import { useState } from 'react';
import {
  ADD_WEBHOOK_ITEM,
  UPDATE_WEBHOOK_ITEM,
  useAppDispatch,
  useAppSelector,
  type WebhookField,
  type WebhookTrigger,
} from '@/core/store';
import { EMPTY_DRAFT, fieldRowsFor, type WebhookDraft, webhookOf } from '../rules/webhookForm';

/** Edits the webhook at `index`, or without one a new webhook. */
export function useWebhookForm(index?: number) {
  const dispatch = useAppDispatch();
  const saved = useAppSelector(({ webHookData }) => (index === undefined ? undefined : webHookData.items[index]));
  // Rows start from the saved settings, so changing the trigger drops what was typed into them
  // since.
  const withTrigger = (triggerType: WebhookTrigger) => ({
    triggerType,
    jsonSettings: fieldRowsFor(triggerType, saved?.jsonSettings),
  });
  // Read once, on the first render: a later change of `index` or of the stored webhook does not
  // reach the draft.
  const [draft, setDraft] = useState(() => (saved ? { ...saved, ...withTrigger(saved.triggerType) } : EMPTY_DRAFT));
  const [wasRefused, setWasRefused] = useState(false);
  const change = (changes: Partial<WebhookDraft>) => setDraft((current) => ({ ...current, ...changes }));

  return {
    draft,
    change,
    chooseTrigger(trigger: WebhookTrigger) {
      if (trigger !== draft.triggerType) change(withTrigger(trigger));
    },
    // Keys count from 1, so the field with key 3 replaces the row at position 2.
    changeField: (field: WebhookField) => change({ jsonSettings: draft.jsonSettings.with(field.key - 1, field) }),
    // Marks appear only after a refused save, and each goes as soon as its entry is more than
    // spaces.
    isMissing: (name: 'titleName' | 'urlType' | 'urlLink' | 'triggerType') => wasRefused && !draft[name].trim(),
    /** False when a required entry is missing. */
    save(): boolean {
      const item = webhookOf(draft);
      if (item) dispatch(index === undefined ? ADD_WEBHOOK_ITEM(item) : UPDATE_WEBHOOK_ITEM({ index, item }));
      setWasRefused(!item);
      return item !== undefined;
    },
  };
}
