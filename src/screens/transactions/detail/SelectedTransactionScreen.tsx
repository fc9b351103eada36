/*
 * Lays out the page of one bill, found by the id in the route's parameters. The operator's right
 * to view is checked first, then the presence of the record, and then the bill goes to the panels,
 * which look up related data themselves.
 */
import { type RouteProp, useRoute } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { Spinner } from '@/components/indicators';
import { ScrollArea } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { useRecord } from '@/core/database';
import type { RouteParams } from '@/core/navigation';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { BillMemberPanel } from '../../membership/journal/BillMemberPanel';
import { BillActions } from './BillActions';
import { BillHeading } from './BillHeading';
import { DetailsPanel } from './DetailsPanel';
import styles from './detail.module.css';
import { PaymentPanel } from './PaymentPanel';
import { RelatedReceipts } from './RelatedReceipts';

/** Everything that the terminal holds about one bill, and what can still be done with it. */
export function SelectedTransactionScreen() {
  const { t } = useTranslation();
  const { params } = useRoute<RouteProp<Pick<RouteParams, 'SelectedTransactionScreen'>>>();
  // Read ahead of the permission check because hooks can't be called conditionally. Nothing of the
  // bill is rendered until both checks below have passed.
  const bill = useRecord('TransactionV2', params.id);
  // Without an effective operator this is undefined, which counts as having no right.
  const canView = useActiveOperator().effectiveOperator?.ableViewTrans;
  // Comes before the record check, so an operator without the right sees the lock and not a
  // spinner.
  if (!canView) return <EmptyState icon="Lock" title={t('transaction.noPermission')} />;
  if (!bill) return <EmptyState icon={<Spinner />} title={t('transaction.loadingTransactions')} />;
  return (
    // Another bill starts at its top, and with no dialog open.
    <ScrollArea key={bill.id}>
      <article aria-label={`${t('transaction.order')} ${bill.receiptNo}`} className={styles.page}>
        <BillHeading bill={bill} />
        <BillActions bill={bill} />
        <PaymentPanel bill={bill} />
        <div className={styles.sideBySide}>
          <RelatedReceipts bill={bill} />
          <BillMemberPanel billId={bill.id} />
        </div>
        <DetailsPanel bill={bill} />
      </article>
    </ScrollArea>
  );
}
