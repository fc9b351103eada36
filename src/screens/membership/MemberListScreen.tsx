import { useNavigation } from '@react-navigation/core';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { Amount } from '@/components/amounts';
import { Button } from '@/components/buttons';
import { TextField } from '@/components/fields';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { useCount, useQuery, useRecord } from '@/core/database';
import { toUnitString } from '@/core/money';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useLoggedInMember } from '@/members/hooks/useMembers';
import { searchMembers } from '@/members/operations/memberRecords';
import { AppIcon } from '@/resources/icons';
import { ActionCard } from './ActionCard';
import { LoginMemberModal } from './dialogs/LoginMemberModal';
import styles from './members.module.css';

const ROW_HEIGHT = 72;

function MemberRow({ id }: { id: string }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const member = useRecord('Membership', id, ['name', 'phone', 'memberCredit', 'memberPoints']);
  const showsPoints = useAppSelector((state) => !state.membership.isDisablePoints);
  if (!member) return null;
  return (
    <div className={styles.spaced}>
      <button
        type="button"
        className={styles.card}
        onClick={() => navigation.navigate('MemberProfile', { memberId: id })}
      >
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
    </div>
  );
}

function Registration() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const member = useLoggedInMember();
  const { logoutMember } = useMemberChoices();
  const [asksPhone, setAsksPhone] = useState(false);

  function logout() {
    logoutMember();
    showNotice({ title: t('membershipSettings.notifierMemberLoggedOut'), alertType: 'success' });
  }

  const action = member ? 'logoutMember' : 'loginMember';
  return (
    <section className={styles.section}>
      <h2>{t('membershipSettings.registration')}</h2>
      <div className={styles.cards}>
        <ActionCard
          icon="UserPlus"
          title={t('membershipSettings.registerNewMember')}
          description={t('membershipSettings.addNewMember')}
          onPress={() => navigation.navigate('MemberRegistration')}
        />
        <ActionCard
          icon={member ? 'UserMinus' : 'UserCheck'}
          title={t(`membershipSettings.${action}`)}
          description={t(`membershipSettings.${action}Desc`)}
          onPress={member ? logout : () => setAsksPhone(true)}
        />
      </div>
      {member && (
        <Button
          variant="tinted"
          icon="UserCheck"
          onClick={() => navigation.navigate('MemberProfile', { memberId: member.id })}
        >
          {`${t('membershipSettings.loginMember')}: ${member.name}${member.phone && ` (${member.phone})`}`}
        </Button>
      )}
      {asksPhone && <LoginMemberModal onClose={() => setAsksPhone(false)} />}
    </section>
  );
}

export function MemberListScreen() {
  const { t } = useTranslation();
  const [search, setSearch] = useState('');
  const count = useCount((db) => db.query('Membership'));
  const matches = useQuery((db) => searchMembers(db, search).select([]));

  const header = (
    <div className={styles.sections}>
      <h1>{t('memberReport.memberListTitle')}</h1>
      <Registration />
      <TextField
        icon="Search"
        inputMode="search"
        className={styles.search}
        label={t('membershipSettings.memberList', { count })}
        placeholder={t('membershipSettings.searchMembers')}
        value={search}
        onChangeText={setSearch}
      />
    </div>
  );
  return (
    <VirtualList
      label={t('memberReport.memberListTitle')}
      className={styles.page}
      header={header}
      count={matches.length}
      rowHeight={ROW_HEIGHT}
      renderItem={(index) => <MemberRow id={matches[index]?.id ?? ''} />}
      empty={<EmptyState icon="Users" title={t(search ? 'member.notFound' : 'memberReport.noMembersFound')} />}
    />
  );
}
