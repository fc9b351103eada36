import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { logWarningActivity } from './activityLog';

/** Staff must act on it, and may be away from the screen. */
const WARNING_MS = 60_000;

interface StaffWarning {
  title: string;
  description: string;
  errorCode: string;
  metadata: Record<string, unknown>;
}

/** In a banner, and in the activity log. */
export function warnStaff(terminal: Terminal, { title, description, errorCode, metadata }: StaffWarning): void {
  showNotice({ title, description, alertType: 'warn', duration: WARNING_MS });
  const { outletAuth, generalSetting } = terminal.store.getState();
  void logWarningActivity(terminal, {
    authUserId: outletAuth.userId,
    companyId: outletAuth.companyId,
    outletId: generalSetting.selectedOutlet_id,
    errorCode,
    message: `${title}: ${description}`,
    metadata,
  });
}

/** Tells what is left to do for a bill that another terminal has paid, or changed, as well. */
export function warnOfBill(
  { receiptNo }: { receiptNo: string | null },
  description: string,
  what: 'paidElsewhere' | 'changedTwice' = 'paidElsewhere',
): void {
  const title = i18n.t(`notifier.${what}`, { receiptNo: receiptNo ?? '' });
  showNotice({ title, description, alertType: 'warn', duration: WARNING_MS });
}
