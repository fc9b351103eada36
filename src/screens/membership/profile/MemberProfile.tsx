/*
 * Renders the profile page of one member, whose id comes from the route. MemberProfile looks the
 * member up and shows either the page or a not-found state, so the parts below it can take a
 * Membership for granted. ProfilePage stacks the sections and hands them to the transaction
 * journal as its header. The sections get the member as a prop and don't write to it here; the
 * voucher section only keeps which way its dialog was opened.
 */
import { type RouteProp, useRoute } from '@react-navigation/core';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ScreenHeader } from '@/components/header';
import { InfoRow } from '@/components/rows';
import { Card, EmptyState } from '@/components/surfaces';
import type { Membership } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { RouteParams } from '@/core/navigation';
import { useTerminal } from '@/core/terminal';
import { useMemberVouchers, useRefreshedMember } from '@/members/hooks/useMembers';
import { birthdayText } from '@/members/rules/dates';
import { memberVoucherDisplayStatus } from '@/members/rules/memberVouchers';
import type { IconName } from '@/resources/icons';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { ActionCard } from '../ActionCard';
import { MemberVouchersModal } from '../dialogs/MemberVouchersModal';
import { MemberJournal } from '../journal/MemberJournal';
import styles from '../members.module.css';
import { DoubtNotices } from './DoubtNotices';
import { StoredItemsSection } from './StoredItemsSection';
import { TopUpSection } from './TopUpSection';

/**
 * Stands in for a missing name, phone, mail or birthday. The lookups use ||, so an empty string
 * shows the dash as well.
 */
const MISSING = '—';

function MemberInformation({ member }: { member: Membership }) {
  const { t } = useTranslation();
  // The icon is also the React key of its row, so a new fact needs an icon that no other row uses.
  // The first row has no description because the name itself is its title.
  const facts: [icon: IconName, title: string, description?: string][] = [
    ['User', member.name || MISSING],
    ['Phone', t('membershipSettings.memberPhone'), member.phone || MISSING],
    ['Mail', t('membershipSettings.memberEmail'), member.email || MISSING],
    ['Cake', t('membershipSettings.memberBirthday'), member.dob ? birthdayText(member.dob) : MISSING],
    ['Wallet', t('membershipSettings.memberCreditBalance'), formatMoney(member.memberCredit)],
    ['Star', t('membershipSettings.memberPointsBalance'), `${member.memberPoints} ${t('transaction.points')}`],
  ];
  return (
    <Card title={t('membershipSettings.memberInformation')}>
      <div className={styles.facts}>
        {facts.map(([icon, title, description]) => (
          <InfoRow key={icon} faIcon={icon} title={title} description={description} />
        ))}
      </div>
    </Card>
  );
}

function VouchersSection({ member }: { member: Membership }) {
  const { t } = useTranslation();
  const { now } = useTerminal();
  // With no effective operator this is undefined, which hides the card for giving vouchers just as
  // it does for an operator who is not a manager.
  const isManager = useActiveOperator().effectiveOperator?.isManager;
  // Only copies whose status is active at the terminal's present time are counted. The clock is
  // read on render, so a voucher that runs out while the page stands still leaves the count at the
  // next render.
  const ready = useMemberVouchers(member.id).filter((copy) => memberVoucherDisplayStatus(copy, now()) === 'active');
  // Undefined means the dialog is closed. Both cards open the same dialog, and 'give' only makes
  // it start at picking a voucher.
  const [mode, setMode] = useState<'list' | 'give'>();
  return (
    <section className={styles.section}>
      <h2>{t('memberVouchersPos.tile')}</h2>
      <div className={styles.cards}>
        <ActionCard
          icon="Tag"
          title={t('memberVouchersPos.view')}
          description={t('memberVouchersPos.readyCount', { count: ready.length })}
          onPress={() => setMode('list')}
        />
        {isManager && (
          <ActionCard
            icon="Gift"
            title={t('memberVouchersPos.give')}
            description={t('memberVouchersPos.giveDesc')}
            onPress={() => setMode('give')}
          />
        )}
      </div>
      {mode && (
        <MemberVouchersModal member={member} startPicking={mode === 'give'} onClose={() => setMode(undefined)} />
      )}
    </section>
  );
}

function ProfilePage({ member }: { member: Membership }) {
  const { t } = useTranslation();
  // The history heading closes the header so that it introduces the journal's entries.
  const sections = (
    <div className={styles.sections}>
      <DoubtNotices member={member} />
      <MemberInformation member={member} />
      <TopUpSection member={member} />
      <StoredItemsSection member={member} />
      <VouchersSection member={member} />
      <h2>{t('membershipSettings.transactionHistory')}</h2>
    </div>
  );
  return (
    <MemberJournal
      memberId={member.id}
      header={sections}
      className={styles.page}
      emptyText={t('membershipSettings.noTransactionHistory')}
    />
  );
}

export function MemberProfile() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<Pick<RouteParams, 'MemberProfile'>>>();
  // The result can be empty, and then the not-found state shows. The page is keyed by member id,
  // so a switch to another member mounts it afresh: an open dialog, a chosen payment method or a
  // keyed amount can't carry over to the wrong person.
  const member = useRefreshedMember(params.memberId);
  return (
    <>
      <ScreenHeader screenTitle={t('membershipSettings.memberProfile')} />
      {member ? (
        <ProfilePage key={member.id} member={member} />
      ) : (
        <EmptyState icon="User" title={t('member.notFound')} />
      )}
    </>
  );
}
