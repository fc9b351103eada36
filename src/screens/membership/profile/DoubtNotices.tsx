/*
 * Shows one warning for each change that may be missing from a member's balance, with two answers
 * for staff. The doubts are worked out from the member on each render, so nothing is stored here,
 * and an answer goes straight to the member operations.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { swallowSecondTap } from '@/components/gestures';
import { Notice } from '@/components/surfaces';
import type { Membership } from '@/core/database';
import { useMemberOperations } from '@/members/hooks/useMembers';
import { type Balance, doubtsOf } from '@/members/rules/balance';
import { wordBalance } from '@/members/rules/wordBalance';
import styles from '../members.module.css';

/** What this terminal changed and the balance may lack. Staff decide, without booking a second payment. */
export function DoubtNotices({ member }: { member: Membership }) {
  const { t } = useTranslation();
  const { settleDoubt } = useMemberOperations();

  function settle(doubt: Balance, isMissing: boolean) {
    swallowSecondTap();
    // True says the change is missing and has to be booked; false says the balance is already
    // right. The doubt itself is passed along to tell which one was answered.
    settleDoubt(member.id, doubt, isMissing);
  }

  return doubtsOf(member).map((doubt, place) => (
    <Notice key={place} tone="warn">
      <p>{t('member.inDoubt', { change: wordBalance(doubt, t) })}</p>
      <div className={styles.answers}>
        <Button variant="tinted" onClick={() => settle(doubt, true)}>
          {t('member.bookMissing')}
        </Button>
        <Button variant="tinted" onClick={() => settle(doubt, false)}>
          {t('member.balanceIsRight')}
        </Button>
      </div>
    </Notice>
  ));
}
