/*
 * Lays out the checkout by the orientation of the screen. In landscape the bill stands beside the
 * payment panel; in portrait the panel stands alone and carries the heading of the bill in its own
 * header, next to the split button.
 */
import { OrderHeading } from '@/components/bill';
import { useIsLandscape } from '@/resources/theme';
import { CheckoutCartSide } from './CheckoutCartSide';
import { CheckoutPaymentPanel } from './CheckoutPaymentPanel';
import styles from './checkout.module.css';
import { SplitButton } from './split/SplitButton';
import { useSplitRedirect } from './split/useSplitRedirect';
import { useLeaveForNextOrder } from './useLeaveForNextOrder';

export function CheckoutScreen() {
  // Called with the paid bill after a payment, and with nothing when the bill was closed
  // elsewhere.
  const leaveForNextOrder = useLeaveForNextOrder();
  const isLandscape = useIsLandscape();
  useSplitRedirect();
  return (
    <div className={styles.screen}>
      {isLandscape && <CheckoutCartSide />}
      <CheckoutPaymentPanel
        headerAction={
          <>
            {!isLandscape && <OrderHeading />}
            <SplitButton />
          </>
        }
        onDone={leaveForNextOrder}
      />
    </div>
  );
}
