/*
 * Lists a member's journal entries as cards in a virtual list and opens an entry's screen when its
 * card is tapped. The list itself knows little more than ids and their count; each card looks up
 * its own record. A tap travels from the card to the list, which first tells its host and then
 * navigates.
 */
import { useNavigation } from '@react-navigation/core';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { Badge } from '@/components/indicators';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { useQuery, useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { journalOf } from '@/members/operations/memberRecords';
import { isReversed } from '@/members/rules/balance';
import { dayText } from '@/members/rules/dates';
import { wordBalance } from '@/members/rules/wordBalance';
import { AppIcon } from '@/resources/icons';
import { statusText } from '../../transactions/statusLooks';
import styles from '../members.module.css';

/**
 * The list is given this one height for every row, whatever badges or earnings a card shows.
 */
const ROW_HEIGHT = 72;

function MemberTransactionCard({ id, onOpen }: { id: string; onOpen(id: string): void }) {
  const { t } = useTranslation();
  // Read per card, so the list's query doesn't have to carry the entries' fields.
  const entry = useRecord('MembershipTransaction', id);
  const showsPoints = useAppSelector((state) => !state.membership.isDisablePoints);
  if (!entry) return null;
  // With points switched off they count as 0 rather than being left out, because `wordBalance` is
  // given a whole balance.
  const points = showsPoints ? (entry.pointsEarned ?? 0) : 0;
  // An empty wording drops the "+" line, so a card doesn't end in a bare plus sign.
  const earned = wordBalance({ credit: entry.creditEarned ?? 0, points, items: [] }, t);
  return (
    <div className={styles.spaced}>
      <button type="button" className={styles.card} onClick={() => onOpen(id)}>
        <AppIcon icon="Receipt" size={22} />
        <span className={styles.texts}>
          <strong>{entry.receiptNo}</strong>
          <span>{dayText(entry.startDatetime)}</span>
        </span>
        {isReversed(entry) && <Badge tone="error">{statusText(entry.status, t)}</Badge>}
        <span className={styles.sums}>
          <Amount className={styles.figure}>{formatMoney(entry.grandTotal, entry.currency)}</Amount>
          {earned && <span>{`+ ${earned}`}</span>}
        </span>
      </button>
    </div>
  );
}

interface MemberJournalProps {
  memberId: string;
  emptyText: string;
  /** Scrolls with the entries. */
  header?: ReactNode;
  /**
   * Passed on to the list with `header` through the rest props, as is any further prop added here
   * that isn't picked out by name.
   */
  className?: string;
  /** Just before an entry's screen opens. */
  onOpen?(): void;
}

/** A member's entries, newest first. It fills the rest of a flex column. */
export function MemberJournal({ memberId, emptyText, onOpen, ...list }: MemberJournalProps) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  // Asks for no columns, since only the ids and the count are used here.
  const entries = useQuery((db) => journalOf(db, memberId).select([]));

  // The host is told first, so it can react while its own screen is still in front.
  function open(id: string) {
    onOpen?.();
    navigation.navigate('MemberTransactionScreen', { id });
  }

  return (
    <VirtualList
      {...list}
      label={t('membershipSettings.transactionHistory')}
      count={entries.length}
      rowHeight={ROW_HEIGHT}
      renderItem={(index) => <MemberTransactionCard id={entries[index]?.id ?? ''} onOpen={open} />}
      empty={<EmptyState icon="Receipt" title={emptyText} />}
    />
  );
}
