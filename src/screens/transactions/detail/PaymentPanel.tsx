import { useTranslation } from 'react-i18next';
import { AmountRow } from '@/components/amounts';
import { BillEinvoiceChip } from '@/components/invoice';
import { Card, Notice } from '@/components/surfaces';
import type { TransactionV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import { statusText, statusTone, transactionStatusIcon } from '../statusLooks';
import styles from './detail.module.css';

export function PaymentPanel({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  const payments = bill.status === 'Voided' ? [] : bill.payments.filter(({ payMethodName }) => payMethodName);
  const gatewayMethod = bill.paymentGatewayTransId !== '' && bill.paymentGatewayPaymentMethod;

  const paymentLabel = (name: string) => (
    <>
      {name.toLowerCase() === 'cash' ? t('payment.cash') : name}
      {gatewayMethod && ` (${gatewayMethod})`}
      {bill.paymentUserName && <span className={styles.muted}>{` - ${bill.paymentUserName}`}</span>}
    </>
  );

  return (
    <Card title={t('transaction.payment')} action={<BillEinvoiceChip transactionId={bill.id} />}>
      <Notice tone={statusTone(bill.status)} icon={transactionStatusIcon(bill.status)}>
        <p>{`${t('transaction.status.title')}: ${statusText(bill.status, t)}`}</p>
        {bill.refundRemarks && <p>{`${t('transaction.refundReason')}: ${bill.refundRemarks}`}</p>}
        {bill.paymentGatewayTransId && (
          <p>{`${t('transaction.paymentGatewayStatus')}: ${bill.paymentGatewayTransStatus ?? ''}`}</p>
        )}
      </Notice>
      {payments.map(({ payMethodName, payAmt }, place) => (
        <AmountRow
          key={place}
          emphasis="strong"
          label={paymentLabel(payMethodName)}
          amount={formatMoney(payAmt, bill.currency)}
        />
      ))}
      {bill.changeAmt !== 0 && (
        <AmountRow label={t('payment.change')} amount={formatMoney(bill.changeAmt, bill.currency)} />
      )}
    </Card>
  );
}
