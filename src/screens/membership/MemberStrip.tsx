/*
 * Shows the name, credit and points of the logged-in member in one strip. It takes no props and
 * reads everything through hooks, so a parent can place it without checking for a member first.
 */
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { useLoggedInMember } from '@/members/hooks/useMembers';
import { AppIcon } from '@/resources/icons';
import styles from './members.module.css';

/** The member on the sale with their balances, in the carts and at the checkout; nothing without one. */
export function MemberStrip() {
  const { t } = useTranslation();
  const member = useLoggedInMember();
  const isEnabled = useAppSelector((state) => state.membership.isMembershipEnabled);
  // A logged-in member is not enough: the strip also stays hidden while membership is switched off
  // in the store.
  if (!member || !isEnabled) return null;
  return (
    <section aria-label={t('member.member')} className={styles.strip}>
      <AppIcon icon="UserCheck" size={18} />
      <span className={styles.stripName}>{member.name || t('member.member')}</span>
      <Amount>{formatMoney(member.memberCredit)}</Amount>
      <Amount>{`${member.memberPoints} ${t('transaction.points')}`}</Amount>
    </section>
  );
}
