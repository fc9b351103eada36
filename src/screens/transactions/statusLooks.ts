/*
 * Maps bill and gateway statuses to icons, tones and words, so that the list and the detail page
 * present them alike.
 */
import type { Tone } from '@/components/tones';
import { REFUND_STATUS, tellsOfRefund } from '@/gateways/rules/attempt';
import type { IconName } from '@/resources/icons';
import { dateText, hasText, type Translate } from '@/resources/texts';

/**
 * Statuses missing from these two tables fall back to the coin icon and the neutral tone.
 */
const ICONS: Record<string, IconName> = { Voided: 'Ban', Split: 'ArrowLeftRight', Transferred: 'Workflow' };
const TONES: Record<string, Tone> = { Paid: 'success', Voided: 'error', Refunded: 'error' };

export const transactionStatusIcon = (status: string): IconName => ICONS[status] ?? 'HandCoins';

export const statusTone = (status: string): Tone => TONES[status] ?? 'neutral';

export function statusText(status: string, t: Translate): string {
  // "Paid" looks up transaction.status.paid; a status without a text is shown as it stands.
  const key = `transaction.status.${status.toLowerCase()}`;
  return hasText(key) ? t(key) : status;
}

/** Each gateway has its own word for a refund. */
export function gatewayStatusText(status: string, t: Translate): string {
  // Checked first, so a failed refund can't be worded as refunded.
  if (status === REFUND_STATUS.failed) return t('gateway.refundFailed');
  return tellsOfRefund(status) ? t('transaction.status.refunded') : status;
}

export const timeText = (time: Date) => dateText(time, 'DD MMM YYYY, h:mm A');
