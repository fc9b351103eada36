/*
 * Draws one member as a button, starting from the id alone: the card reads the record itself, so a
 * caller needs no member data. Credit passes through toUnitString while points are shown as
 * stored, and the points column goes away when the store disables points.
 */
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { useRecord } from '@/core/database';
import { toUnitString } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { AppIcon } from '@/resources/icons';
import styles from './members.module.css';

/** One member to choose, with what they hold. */
export function MemberCard({ id, onPress }: { id: string; onPress(id: string): void }) {
  const { t } = useTranslation();
  const member = useRecord('Membership', id, ['name', 'phone', 'memberCredit', 'memberPoints']);
  const showsPoints = useAppSelector((state) => !state.membership.isDisablePoints);
  // An id without a record draws nothing, which MemberListScreen counts on when it passes an empty
  // id. The check has to stay below the hooks.
  if (!member) return null;
  return (
    <button type="button" className={styles.card} onClick={() => onPress(id)}>
      <AppIcon icon="User" size={22} />
      <span className={styles.texts}>
        <strong>{member.name || t('member.noName')}</strong>
        <span>{member.phone || '-'}</span>
      </span>
      <span className={styles.column}>
        <Amount className={styles.figure}>{toUnitString(member.memberCredit)}</Amount>
        {t('checkoutMembership.credit')}
      </span>
      {showsPoints && (
        <span className={styles.column}>
          <Amount className={styles.figure}>{member.memberPoints}</Amount>
          {t('checkoutMembership.points')}
        </span>
      )}
    </button>
  );
}
