import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';

/** Staff must act on it, and may be away from the screen. */
const BANNER_MS = 60_000;

/** Tells staff what is left to do for a bill that another terminal has paid, or changed, as well. */
export function warnOfBill(
  { receiptNo }: { receiptNo: string | null },
  description: string,
  what: 'paidElsewhere' | 'changedTwice' = 'paidElsewhere',
): void {
  const title = i18n.t(`notifier.${what}`, { receiptNo: receiptNo ?? '' });
  showNotice({ title, description, alertType: 'warn', duration: BANNER_MS });
}
