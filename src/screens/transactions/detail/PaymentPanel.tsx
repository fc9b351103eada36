/*
 * Gathers the payment side of a bill in one card: the status, then warnings, then the amounts paid
 * and the change. OpenRefunds and MoneyOwed get the whole bill and decide for themselves whether
 * they have anything to show. The payment rows and the change are worded in the bill's currency.
 */
import { useTranslation } from 'react-i18next';
import { AmountRow } from '@/components/amounts';
import { BillEinvoiceChip } from '@/components/invoice';
import { Card, Notice } from '@/components/surfaces';
import type { TransactionV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import { tellsOfMoney } from '@/gateways/rules/attempt';
import { missingPaymentOf, walletOf } from '@/gateways/rules/billFields';
import { paymentTitle } from '@/payments/rules/paymentMethods';
import { gatewayStatusText, statusText, statusTone, transactionStatusIcon } from '../statusLooks';
import styles from './detail.module.css';
import { MoneyOwed } from './MoneyOwed';
import { OpenRefunds } from './OpenRefunds';

export function PaymentPanel({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  // A voided bill lists no payments even if its record still holds some. Otherwise entries without
  // a method name are dropped: one named "Cash" and one with no name give a single row.
  const payments = bill.status === 'Voided' ? [] : bill.payments.filter(({ payMethodName }) => payMethodName);
  const missing = missingPaymentOf(bill);
  // A missing status becomes a string for the check below. Its line also needs a gateway
  // transaction id, so a status alone doesn't show.
  const gatewayStatus = bill.paymentGatewayTransStatus ?? '';

  // The wallet goes in brackets after the title, and the user's name follows in a muted tone. That
  // name belongs to the bill, so when a bill has several payments each row carries the same one.
  const paymentLabel = (name: string, wallet?: string) => (
    <>
      {paymentTitle(name, t)}
      {wallet && ` (${wallet})`}
      {bill.paymentUserName && <span className={styles.muted}>{` - ${bill.paymentUserName}`}</span>}
    </>
  );

  // Payment rows are keyed by position, since two of them may share both method and amount. The
  // change row is left out only when the change is exactly 0.
  return (
    <Card title={t('transaction.payment')} action={<BillEinvoiceChip transactionId={bill.id} />}>
      <Notice tone={statusTone(bill.status)} icon={transactionStatusIcon(bill.status)}>
        <p>{`${t('transaction.status.title')}: ${statusText(bill.status, t)}`}</p>
        {bill.refundRemarks && <p>{`${t('transaction.refundReason')}: ${bill.refundRemarks}`}</p>}
        {bill.paymentGatewayTransId && tellsOfMoney(gatewayStatus) && (
          <p>{`${t('transaction.paymentGatewayStatus')}: ${gatewayStatusText(gatewayStatus, t)}`}</p>
        )}
      </Notice>
      {missing && (
        <Notice tone="warn">
          <p>{t('gateway.neverPaid')}</p>
          <p>{`${missing.payMethodName} · ${formatMoney(missing.payAmt, bill.currency)} · ${bill.paymentGatewayTransId}`}</p>
        </Notice>
      )}
      <OpenRefunds bill={bill} />
      <MoneyOwed bill={bill} />
      {payments.map((payment, place) => (
        <AmountRow
          key={place}
          emphasis="strong"
          label={paymentLabel(payment.payMethodName, walletOf(bill, payment))}
          amount={formatMoney(payment.payAmt, bill.currency)}
        />
      ))}
      {bill.changeAmt !== 0 && (
        <AmountRow label={t('payment.change')} amount={formatMoney(bill.changeAmt, bill.currency)} />
      )}
    </Card>
  );
}
