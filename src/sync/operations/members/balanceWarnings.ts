/*
 * Words two kinds of trouble with a member's balance as warnings to the staff: an amount that does
 * not add up, and a top-up refunded twice. Both hand `warnStaff` translated texts, an error code
 * and the ids and amounts as metadata; no balance is changed here.
 */
import type { Membership, MembershipTransaction } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Terminal } from '@/core/terminal';
import type { Balance } from '@/members/rules/balance';
import { wordBalance } from '@/members/rules/wordBalance';
import { i18n } from '@/resources/texts';
import { warnStaff } from '../activity/staffWarnings';

/**
 * Also part of the text key and the error code: 'shortfall' gives `member.shortfall` and
 * `member_balance_shortfall`, so a new reason needs a text of that name.
 */
type Reason = 'unexplained' | 'shortfall' | 'cashbackShortfall';

/** Names what a member's balance may lack, or what was taken beyond it. */
export function warnOfBalance(terminal: Terminal, member: Membership, reason: Reason, change: Balance): void {
  warnStaff(terminal, {
    title: i18n.t('member.checkBalance', { name: `${member.name} (${member.phone})` }),
    description: i18n.t(`member.${reason}`, { amount: wordBalance(change, i18n.t) }),
    errorCode: `member_balance_${reason}`,
    metadata: { memberId: member.id, ...change },
  });
}

/** Both terminals have handed the money over. */
export function warnOfSecondRefund(terminal: Terminal, topUp: MembershipTransaction): void {
  const { receiptNo, memberId, grandTotal, currency } = topUp;
  // The warning goes out even if the member has no local record, only without the name.
  const name = terminal.db.get('Membership', memberId)?.name ?? '';
  warnStaff(terminal, {
    title: i18n.t('member.refundedTwice', { receiptNo }),
    description: i18n.t('member.refundedTwiceHere', { name, amount: formatMoney(grandTotal, currency) }),
    errorCode: 'member_top_up_refunded_twice',
    metadata: { memberId, membershipTransactionId: topUp.id, amount: grandTotal },
  });
}
