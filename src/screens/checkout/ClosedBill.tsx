/*
 * Tells staff what became of a closed bill and what to do with the money entered for it. It
 * follows the bill to the one that took over from it, whose status decides between entering the
 * money there and the text for money that was not booked. The button only hands control back to
 * the caller.
 */
import { useTranslation } from 'react-i18next';
import { useMoneyInHand } from '@/checkout/hooks/usePayments';
import { Button } from '@/components/buttons';
import { EmptyState } from '@/components/surfaces';
import { type TransactionV2, useDatabase, useRecord } from '@/core/database';
import { billTakingOver } from '@/sales/operations/bills';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { statusText } from '../transactions/statusLooks';

/** The bill was closed elsewhere, while staff may have money for it in hand. */
export function ClosedBill({ bill, onBack }: { bill?: TransactionV2; onBack(): void }) {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  const db = useDatabase();
  const payment = useMoneyInHand();
  const successor = useRecord('TransactionV2', bill && billTakingOver(db, bill).id);
  // Both must hold. Once the bill that took the dishes is paid too, nothing can be entered there,
  // so the view changes to its status and the other text.
  const isMerged = bill?.status === 'Transferred' && successor?.status === 'Unpaid';
  const fate = isMerged
    ? t('checkout.dishesMoved', { table: tableLabel(!successor.isAutoTable, successor.tableName) })
    : successor && `${t('transaction.status.title')}: ${statusText(successor.status, t)}`;
  return (
    <EmptyState
      icon="Lock"
      title={t('refusal.billClosed')}
      description={
        <>
          <span>{fate}</span>
          <br />
          {payment && t(`checkout.${isMerged ? 'enterThere' : 'notBooked'}`, { payment })}
        </>
      }
      action={
        <Button large onClick={onBack}>
          {t('actions.back')}
        </Button>
      }
    />
  );
}
