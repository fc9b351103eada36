/*
 * Runs one checkout visit: the visit names the bill, the completion is built on that visit, and
 * its phase steers what is shown. While the bill is open, the panel holds the tabs, the payment
 * methods or the membership, the discounts, the totals and the action button. Once it is closed,
 * an end state takes their place. The completion modals stand outside both, so they outlast that
 * change and can still offer the receipt of the bill that was just closed.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useCheckoutVisit } from '@/checkout/hooks/useCheckoutVisit';
import { useCompletion } from '@/checkout/hooks/useCompletion';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { useIsBillClosed } from '@/checkout/hooks/usePayments';
import { Segmented } from '@/components/choices';
import { EmptyState } from '@/components/surfaces';
import { type TransactionV2, useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { CheckoutMembership } from '../membership/checkout/CheckoutMembership';
import { MemberStrip } from '../membership/MemberStrip';
import { CheckoutActionButton } from './CheckoutActionButton';
import { CheckoutVouchersSection } from './CheckoutVouchersSection';
import { ClosedBill } from './ClosedBill';
import { CompletionModals } from './CompletionModals';
import styles from './checkout.module.css';
import { DoubtfulPayments } from './DoubtfulPayments';
import { CheckoutDiscountSection } from './discounts/CheckoutDiscountSection';
import { PaymentMethodGrid } from './PaymentMethodGrid';
import { CheckoutTotals } from './tickets';

interface CheckoutPaymentPanelProps {
  /** Beside the title. */
  headerAction?: ReactNode;
  /** Staff are through with the bill or part that was paid, its receipt included; without one, it was closed elsewhere. */
  onDone(paid?: TransactionV2): void;
}

type Tab = 'payment' | 'membership';

/** Back among the payment methods, credit no longer pays; points and cashback stay. */
function CheckoutTabs({ activeTab, onTabChange }: { activeTab: Tab; onTabChange(tab: Tab): void }) {
  const { t } = useTranslation();
  const { selectCredit } = useMemberChoices();
  return (
    <Segmented<Tab>
      label={t('checkout.title')}
      className={styles.tabs}
      value={activeTab}
      options={[
        { value: 'payment', label: t('checkout.payment') },
        { value: 'membership', label: t('checkoutMembership.checkoutMembershipTitle') },
      ]}
      onChange={(tab) => {
        // Done in the handler and not in an effect on the tab: a panel that falls back to the
        // payment tab because membership was switched off leaves the credit as it is.
        if (tab === 'payment') selectCredit(false);
        onTabChange(tab);
      }}
    />
  );
}

/** `tabs` stand in the title's place. */
function PanelHeader({ tab, tabs, children }: { tab: Tab; tabs: ReactNode; children: ReactNode }) {
  const { t } = useTranslation();
  const isSplit = useAppSelector((state) => state.paymentPaidAmount.isSplit);
  // The split text wins on either tab. Without a split, the hint shows on the payment tab, and the
  // paragraph stays empty on the membership tab.
  return (
    <div className={styles.panelHeader}>
      {tabs || <h2>{t('checkout.payment')}</h2>}
      <p>{isSplit ? t('checkout.splitBillDesc') : tab === 'payment' && t('checkout.holdToType')}</p>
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
  const [chosenTab, setTab] = useState<Tab>('payment');
  // The choice is overruled, not overwritten, while membership is disabled. The tabs are hidden
  // then, so staff could not leave a membership tab by themselves; once it is enabled again, the
  // earlier choice counts again.
  const tab = isMembershipEnabled ? chosenTab : 'payment';

  // The entry is inert in each phase but idle, a failed one included, so it can be used again only
  // when the completion is back at idle. Totals and action button lie outside that block; the
  // button shows itself busy during the check.
  const entry = (
    <>
      {/* What is being checked must not change under the check. */}
      <div className={styles.entry} inert={phase !== 'idle'}>
        <PanelHeader tab={tab} tabs={isMembershipEnabled && <CheckoutTabs activeTab={tab} onTabChange={setTab} />}>
          {headerAction}
        </PanelHeader>
        <DoubtfulPayments billId={visit.billId} />
        <MemberStrip />
        {tab === 'membership' ? (
          <CheckoutMembership voucherHook={voucherHook} isTestBill={bill?.isTest === true} />
        ) : (
          <PaymentMethodGrid
            footer={isMembershipEnabled && !bill?.isTest && <CheckoutVouchersSection voucherHook={voucherHook} />}
          />
        )}
        <CheckoutDiscountSection />
      </div>
      <CheckoutTotals />
      <CheckoutActionButton billId={visit.billId} completion={completion} />
    </>
  );
  // A completed phase means that this panel closed the bill itself. In any other phase the bill
  // was closed elsewhere, so going back calls onDone without a paid bill. A paid part that leaves
  // the bill open does not get here, as isClosed is false and the entry stays.
  const closed =
    phase === 'completed' ? (
      <EmptyState icon="CircleCheck" title={t('completeOrder.title')} />
    ) : (
      <ClosedBill bill={bill} onBack={() => onDone()} />
    );

  return (
    <section aria-label={t('checkout.payment')} className={styles.panel}>
      {isClosed ? closed : entry}
      <CompletionModals billId={visit.billId} completion={completion} onDone={onDone} />
    </section>
  );
}
