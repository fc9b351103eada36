import type { Webhook, WebhookField, WebhookMethod, WebhookTrigger } from '@/core/store';
import { isWebAddress } from './addresses';
import { fieldNamesFor } from './webhookFields';

export const WEBHOOK_METHODS: readonly WebhookMethod[] = ['GET', 'POST', 'PUT', 'DELETE', 'PATCH', 'OPTIONS'];

export const WEBHOOK_TRIGGERS: readonly WebhookTrigger[] = [
  'Item created',
  'Item updated',
  'Item deleted',
  'Item voided',
  'Transaction created',
  'Transaction updated',
  'Transaction deleted',
  'Transaction voided',
];

export interface WebhookDraft extends Omit<Webhook, 'urlType' | 'triggerType'> {
  urlType: WebhookMethod | '';
  triggerType: WebhookTrigger | '';
}

export const EMPTY_DRAFT: WebhookDraft = {
  titleName: '',
  urlType: '',
  urlLink: '',
  isActive: false,
  triggerType: '',
  jsonSettings: [],
};

const HOST = String.raw`localhost|\d{1,3}(\.\d{1,3}){3}|\[[\da-f:]+\]|([a-z\d-]+\.)+[a-z]{2,}`;
const ADDRESS = new RegExp(String.raw`^(https?://)?(${HOST})(:\d{1,5})?(/[\w.-]+)*/?$`, 'i');

/** Only a hint: an address that looks wrong is saved all the same. */
export const looksLikeAddress = (text: string) => text === '' || ADDRESS.test(text);

/** For when the typing has ended: before that, "h" may yet become "http://". */
export function completeAddress(typed: string): string {
  const text = typed.trim();
  if (/^(https?:\/\/)?$/i.test(text)) return '';
  return isWebAddress(text) ? text : `https://${text}`;
}

/** A row for each field of the trigger's records, set as it was saved. */
export function fieldRowsFor(trigger: WebhookTrigger, saved: readonly WebhookField[] = []): WebhookField[] {
  return fieldNamesFor(trigger).map((propertyTitle, index) => {
    const { isEnable = false, value = '' } = saved.find((field) => field.propertyTitle === propertyTitle) ?? {};
    return { key: index + 1, propertyTitle, isEnable, value };
  });
}

/** Nothing while a required entry is missing. */
export function webhookOf(draft: WebhookDraft): Webhook | undefined {
  const { urlType, triggerType } = draft;
  const [titleName, urlLink] = [draft.titleName.trim(), completeAddress(draft.urlLink)];
  if (!titleName || !urlType || !urlLink || !triggerType) return undefined;
  return { ...draft, titleName, urlType, urlLink, triggerType };
}
