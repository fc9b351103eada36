import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useCheckoutVisit } from '@/checkout/hooks/useCheckoutVisit';
import { useCompletion } from '@/checkout/hooks/useCompletion';
import { useIsBillClosed } from '@/checkout/hooks/usePayments';
import { Button } from '@/components/buttons';
import { EmptyState } from '@/components/surfaces';
import { type TransactionV2, useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { CheckoutActionButton } from './CheckoutActionButton';
import { CheckoutVouchersSection } from './CheckoutVouchersSection';
import { CompletionModals } from './CompletionModals';
import styles from './checkout.module.css';
import { CheckoutDiscountSection } from './discounts/CheckoutDiscountSection';
import { PaymentMethodGrid } from './PaymentMethodGrid';
import { CheckoutTotals } from './tickets';

interface CheckoutPaymentPanelProps {
  /** Beside the title. */
  headerAction?: ReactNode;
  /** Staff are through with the bill or part that was paid, its receipt included; without one, it was closed elsewhere. */
  onDone(paid?: TransactionV2): void;
}

function PanelHeader({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const isSplit = useAppSelector((state) => state.paymentPaidAmount.isSplit);
  return (
    <div className={styles.panelHeader}>
      <h2>{t('checkout.payment')}</h2>
      <p>{t(isSplit ? 'checkout.splitBillDesc' : 'checkout.holdToType')}</p>
      {children}
    </div>
  );
}

/** Takes the payment of the open bill or, in split mode, of the chosen part. */
export function CheckoutPaymentPanel({ headerAction, onDone }: CheckoutPaymentPanelProps) {
  const { t } = useTranslation();
  const { visit, voucherHook } = useCheckoutVisit();
  const completion = useCompletion(visit);
  const { phase } = completion.state;
  const bill = useRecord('TransactionV2', visit.billId);
  const isClosed = useIsBillClosed(visit.billId);
  const isMembershipEnabled = useAppSelector((state) => state.membership.isMembershipEnabled);

  const entry = (
    <>
      {/* What is being checked must not change under the check. */}
      <div className={styles.entry} inert={phase !== 'idle'}>
        <PanelHeader>{headerAction}</PanelHeader>
        <PaymentMethodGrid
          footer={isMembershipEnabled && !bill?.isTest && <CheckoutVouchersSection voucherHook={voucherHook} />}
        />
        <CheckoutDiscountSection />
      </div>
      <CheckoutTotals />
      <CheckoutActionButton billId={visit.billId} completion={completion} />
    </>
  );
  const closed =
    phase === 'completed' ? (
      <EmptyState icon="CircleCheck" title={t('completeOrder.title')} />
    ) : (
      <EmptyState
        icon="Lock"
        title={t('refusal.billClosed')}
        action={
          <Button large onClick={() => onDone()}>
            {t('actions.back')}
          </Button>
        }
      />
    );

  return (
    <section aria-label={t('checkout.payment')} className={styles.panel}>
      {isClosed ? closed : entry}
      <CompletionModals billId={visit.billId} completion={completion} onDone={onDone} />
    </section>
  );
}
