import type { Membership } from '@/core/database';
import { showNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import type { Balance } from '@/members/rules/balance';
import { wordBalance } from '@/members/rules/wordBalance';
import { i18n } from '@/resources/texts';
import { logWarningActivity } from '../activity/activityLog';

/** Staff must act on it, and may be away from the screen. */
const WARNING_MS = 60_000;

type Reason = 'unexplained' | 'shortfall' | 'cashbackShortfall';

/** Names in a banner and in the activity log what a member's balance may lack, or what was taken beyond it. */
export function warnOfBalance(terminal: Terminal, member: Membership, reason: Reason, change: Balance): void {
  const amount = wordBalance(change, i18n.t);
  const title = i18n.t('member.checkBalance', { name: `${member.name} (${member.phone})` });
  const description = i18n.t(`member.${reason}`, { amount });
  showNotice({ title, description, alertType: 'warn', duration: WARNING_MS });
  const { outletAuth, generalSetting } = terminal.store.getState();
  void logWarningActivity(terminal, {
    authUserId: outletAuth.userId,
    companyId: outletAuth.companyId,
    outletId: generalSetting.selectedOutlet_id,
    errorCode: `member_balance_${reason}`,
    message: `${title}: ${description}`,
    metadata: { memberId: member.id, ...change },
  });
}
