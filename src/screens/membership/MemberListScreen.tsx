/*
 * Lists the members under a header that holds the registration cards and the search field. The
 * search text drives the query, whose matches give the list its row count and ids, and each
 * MemberCard then reads its own record. Pressing a row opens the profile and does not log the
 * member in; that goes through the login dialog in the header.
 */
import { useNavigation } from '@react-navigation/core';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { Button } from '@/components/buttons';
import { TextField } from '@/components/fields';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { useCount, useQuery } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useLoggedInMember } from '@/members/hooks/useMembers';
import { searchMembers } from '@/members/operations/memberRecords';
import { ActionCard } from './ActionCard';
import { LoginMemberModal } from './dialogs/LoginMemberModal';
import { MemberCard } from './MemberCard';
import styles from './members.module.css';

/**
 * VirtualList takes this as the height of a row, so it belongs together with the styles of the
 * card and its spaced wrapper.
 */
const ROW_HEIGHT = 72;

function Registration() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const member = useLoggedInMember();
  const { logoutMember } = useMemberChoices();
  const [asksPhone, setAsksPhone] = useState(false);

  // Logs out straight from the card, without asking first.
  function logout() {
    logoutMember();
    showNotice({ title: t('membershipSettings.notifierMemberLoggedOut'), alertType: 'success' });
  }

  // This name is also part of the translation keys: loginMember leads to
  // membershipSettings.loginMember and membershipSettings.loginMemberDesc, so it cannot be renamed
  // alone.
  const action = member ? 'logoutMember' : 'loginMember';
  // The dialog is mounted only while asksPhone is set, which gives it an empty phone entry at each
  // opening.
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
  const navigation = useNavigation();
  const [search, setSearch] = useState('');
  // Counts all members whatever is typed, so the label keeps the total while the matches shrink.
  const count = useCount((db) => db.query('Membership'));
  // Only the ids of the matches are used here, as the cards read the fields that they draw.
  const matches = useQuery((db) => searchMembers(db, search).select([]));

  // This is an element and not a component declared inside the screen. Such a component would be a
  // new type at each render, and the search field would be remounted and lose focus while someone
  // types.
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
  // An index past the end of the matches becomes an empty id, for which the card draws nothing.
  // The empty text depends on the search: with text typed it says that nothing was found, without
  // it that there are no members.
  return (
    <VirtualList
      label={t('memberReport.memberListTitle')}
      className={styles.page}
      header={header}
      count={matches.length}
      rowHeight={ROW_HEIGHT}
      renderItem={(index) => (
        <div className={styles.spaced}>
          <MemberCard
            id={matches[index]?.id ?? ''}
            onPress={(memberId) => navigation.navigate('MemberProfile', { memberId })}
          />
        </div>
      )}
      empty={<EmptyState icon="Users" title={t(search ? 'member.notFound' : 'memberReport.noMembersFound')} />}
    />
  );
}
