/*
 * Ties a bill to the ones it was split into, split from or transferred to. Parts and the main bill
 * appear as chips that open their page, while the transfer target is named in plain text. Receipt
 * numbers are looked up by id, and an id without a record still shows, with the text for nothing
 * recorded.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { useMainBill } from '@/afterSale/hooks/usePastBill';
import { Chip } from '@/components/choices';
import { Card } from '@/components/surfaces';
import { type TransactionV2, useRecord } from '@/core/database';
import styles from './detail.module.css';

function BillLink({ id }: { id: string }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  // Only the fields needed are requested: the number to show and the _id that navigation takes
  // along with the id.
  const bill = useRecord('TransactionV2', id, ['_id', 'receiptNo']);
  return (
    <Chip
      icon="ReceiptText"
      label={bill?.receiptNo ?? t('transaction.noRecorded')}
      disabled={!bill}
      onPress={() => bill && navigation.navigate('SelectedTransactionScreen', { _id: bill._id, id })}
    />
  );
}

function BillLinks({ label, ids }: { label: string; ids: readonly string[] }) {
  return (
    <div className={styles.links}>
      <p>{label}</p>
      {ids.map((id) => (
        <BillLink key={id} id={id} />
      ))}
    </div>
  );
}

/** Nothing for a bill that was neither split nor merged. */
export function RelatedReceipts({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  const { paidSplitTransIds, transferredToTransId } = bill;
  const main = useMainBill(bill.id);
  // This lookup runs even without a target id, because hooks must be called in the same order at
  // each render. Keep it above the early return.
  const target = useRecord('TransactionV2', transferredToTransId, ['receiptNo']);
  if (paidSplitTransIds.length === 0 && !transferredToTransId && !main) return null;
  return (
    <Card title={t('transaction.relatedReceipts')}>
      {paidSplitTransIds.length > 0 && <BillLinks label={t('transaction.splitReceiptNo')} ids={paidSplitTransIds} />}
      {transferredToTransId && (
        <p>{`${t('transaction.transTransferredTo')}: ${target?.receiptNo ?? t('transaction.noRecorded')}`}</p>
      )}
      {main && <BillLinks label={t('transaction.mainReceiptNo')} ids={[main.id]} />}
    </Card>
  );
}
