import { formatErrorMessage, isDiskFull } from '@/core/errors';
import type { TextKey, Translate } from '@/resources/texts';
import { SalesError } from './salesError';

function wordReason({ reason, message }: SalesError, t: Translate): string {
  switch (reason) {
    case 'outOfStock':
      return t('notifier.outOfStock');
    case 'tillClosed':
      return t('till.openTillFirst');
    case 'memberNotFound':
      return t('member.notFound');
    case 'mixesTestAndReal':
      return t('testingMode.cannotMerge');
    // Worded where the item's name is known.
    case 'soldOut':
      return message;
    default:
      return t(`refusal.${reason}`);
  }
}

/** What staff read when an operation on a bill has thrown. `fallback` serves a thrown value without a message. */
export function wordRefusal(error: unknown, t: Translate, fallback?: TextKey): string {
  if (error instanceof SalesError) return wordReason(error, t) + (error.subject ? ` (${error.subject})` : '');
  if (isDiskFull(error)) return t('failure.diskFull');
  return fallback && !(error instanceof Error && error.message) ? t(fallback) : formatErrorMessage(error);
}
