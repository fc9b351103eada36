/*
 * Shows what a past bill did to its member's credit and points, with a link to the journal entry
 * behind it. The bill's journal entries are queried, one is picked as the entry of its payment,
 * and that entry leads to the member. The panel appears once both the entry and the member are
 * found.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { Chip } from '@/components/choices';
import { Card } from '@/components/surfaces';
import { useQuery, useRecord } from '@/core/database';
import { entriesOfBill } from '@/members/operations/memberRecords';
import { entryOfPayment } from '@/members/rules/billEntry';
import styles from '../../transactions/detail/detail.module.css';
import { MovementRows } from './MovementRows';

/** On a past bill; nothing where it had no member. */
export function BillMemberPanel({ billId }: { billId: string }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const bill = useRecord('TransactionV2', billId, ['status', 'endDatetime', 'transactionRemark']);
  const entries = useQuery((db) => entriesOfBill(db, billId));
  // Picking the entry needs the bill's own fields, so it waits for the bill's record.
  const entry = bill && entryOfPayment(bill, entries);
  // Hooks must run on every render, so this one is called even without an entry, and the early
  // return has to stay below it.
  const member = useRecord('Membership', entry?.memberId, ['name']);
  if (!entry || !member) return null;
  return (
    <Card title={t('transaction.membership')} description={member.name || t('member.member')}>
      <MovementRows entry={entry} showsPoints />
      <div className={styles.links}>
        <p>{t('transaction.memberTransactions2')}</p>
        <Chip
          icon="ReceiptText"
          label={entry.receiptNo}
          onPress={() => navigation.navigate('MemberTransactionScreen', { id: entry.id })}
        />
      </div>
    </Card>
  );
}
