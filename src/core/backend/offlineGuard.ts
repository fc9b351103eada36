import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';

/** Thrown, before any request, by work that makes no sense without a network. */
export class OfflineGuardError extends Error {
  override readonly name = 'OfflineGuardError';

  constructor(message = 'OFFLINE') {
    super(message);
  }
}

export function showNoInternetWarning(title: string = i18n.t('network.noInternet')): void {
  showNotice({ title, alertType: 'warn' });
}
