import { showNotice, withdrawNoticeWhen } from '@/core/notices';
import { stopAll } from '@/core/stopAll';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { paymentsOwedBy, surplusOwedBy } from '../../rules/paymentNotes';
import { logWarningActivity } from './activityLog';

/** Staff must act on it, and may be away from the screen. */
const WARNING_MS = 60_000;

interface Reminder {
  /** What to do, and for what: beside other banners there is room for little more. */
  title: string;
  description: string;
  /** Whether that is done, be it on another terminal. */
  isDone?(): boolean;
}

interface StaffWarning extends Reminder {
  errorCode: string;
  metadata: Record<string, unknown>;
}

/** In a banner, which leaves when it is done. */
export function remindStaff({ db }: Pick<Terminal, 'db'>, { title, description, isDone }: Reminder): void {
  const key = `${title} ${description}`;
  showNotice({ title, description, key, alertType: 'warn', duration: WARNING_MS });
  // What asks for nothing stays for its time.
  if (!isDone || isDone()) return;
  withdrawNoticeWhen(isDone, key, (listener) =>
    stopAll(db.onChange('TransactionV2', listener), db.onChange('TransItemV2', listener)),
  );
}

/** In a banner, and in the activity log. */
export function warnStaff(terminal: Terminal, { errorCode, metadata, ...reminder }: StaffWarning): void {
  remindStaff(terminal, reminder);
  const { outletAuth, generalSetting } = terminal.store.getState();
  void logWarningActivity(terminal, {
    authUserId: outletAuth.userId,
    companyId: outletAuth.companyId,
    outletId: generalSetting.selectedOutlet_id,
    errorCode,
    message: `${reminder.title}: ${reminder.description}`,
    metadata,
  });
}

/** Tells what is left to do for a bill that another terminal has paid, or changed, as well. */
export function warnOfBill(
  terminal: Terminal,
  { id, receiptNo }: { id: string; receiptNo: string | null },
  title: string,
  what: 'paidElsewhere' | 'changedTwice' = 'paidElsewhere',
): void {
  const reason = i18n.t(`notifier.${what}`, { receiptNo: receiptNo ?? '' });
  const description = `${reason} ${i18n.t('notifier.moreOnBill')}`;
  function isDone(): boolean {
    const bill = terminal.db.get('TransactionV2', id);
    const posId = terminal.store.getState().generalSetting.isSelected_POSID;
    return !bill || paymentsOwedBy(posId, bill.transactionRemark).length + surplusOwedBy(posId, bill).length === 0;
  }
  remindStaff(terminal, { title, description, isDone });
}
