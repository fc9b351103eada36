import { formatErrorMessage } from '@/core/errors';
import { showNotice } from '@/core/notices';
import { i18n, type TextKey } from '@/resources/texts';

/** The banner of a step of the printer settings that failed: what was tried, and why not. */
export function showSetupFailure(step: TextKey, error: unknown): void {
  const description = `${i18n.t(step)} ${formatErrorMessage(error)}`;
  showNotice({ title: i18n.t('printingNotifier.error'), description, alertType: 'error' });
}
