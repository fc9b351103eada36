/*
 * Joins the choice of units to the checkout panel so that a bill can be paid part by part. In
 * landscape both sides stand next to each other; in portrait staff go from the selection to the
 * panel and back. When a payment is done, the panel reports to this screen, which begins the next
 * part or leaves for the next order.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useSplit, useSplitActions } from '@/afterSale/hooks/useSplit';
import { OrderHeading } from '@/components/bill';
import { Button, PrimaryButton } from '@/components/buttons';
import { classNames } from '@/components/classNames';
import type { TransactionV2 } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useIsLandscape } from '@/resources/theme';
import { CheckoutPaymentPanel } from '../CheckoutPaymentPanel';
import checkout from '../checkout.module.css';
import { BillSummary } from '../tickets';
import { useLeaveForNextOrder } from '../useLeaveForNextOrder';
import { SplitSelection } from './SplitSelection';
import styles from './split.module.css';

/** The open bill is paid in parts: staff choose units, and the ordinary panel takes the payment for them. */
export function SplitScreen() {
  const { t } = useTranslation();
  const split = useSplit();
  const { beginPart } = useSplitActions();
  const leaveForNextOrder = useLeaveForNextOrder();
  const hasSelection = useAppSelector((state) => state.paymentPaidAmount.splitTransItem.length > 0);
  const isLandscape = useIsLandscape();
  // Matters in portrait only, but is kept through a turn to landscape, so turning back shows the
  // same step.
  const [isCheckout, setIsCheckout] = useState(false);
  // A split that is no longer open shows the panel even in portrait, where the selection then
  // gives way to it.
  const showsPanel = isLandscape || isCheckout || !split.isOpen;

  // Another part begins only if a paid bill was passed and the split is still open; otherwise the
  // screen is left. Resetting the step brings portrait back to the selection for that part.
  function goOn(paid?: TransactionV2) {
    if (!paid || !split.isOpen) return leaveForNextOrder();
    beginPart();
    setIsCheckout(false);
  }

  // Is false in landscape, where the selection is already in view.
  const backToSelection = !isLandscape && (
    <Button variant="tinted" icon="ChevronLeft" onClick={() => setIsCheckout(false)}>
      {t('actions.back')}
    </Button>
  );

  return (
    <div className={checkout.screen}>
      {(isLandscape || !showsPanel) && (
        <section
          aria-label={t('checkout.split')}
          className={classNames(checkout.billSide, !isLandscape && styles.alone)}
        >
          <OrderHeading />
          <SplitSelection split={split} />
          <BillSummary />
          {!isLandscape && (
            <PrimaryButton
              buttonText={t('actions.next')}
              disabled={!hasSelection}
              className={styles.next}
              buttonAction={() => setIsCheckout(true)}
            />
          )}
        </section>
      )}
      {/* Hidden, not unmounted: a completion that is under way must outlast a turn of the screen. */}
      <div className={showsPanel ? styles.shown : styles.hidden}>
        <CheckoutPaymentPanel headerAction={backToSelection} onDone={goOn} />
      </div>
    </div>
  );
}
