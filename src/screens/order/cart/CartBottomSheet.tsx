/*
 * Draws the cart inside a `RestingSheet`: a bar with the summary and the main buttons, and beneath
 * it the lines, the totals and a second row of buttons. The sheet hands its expand function to the
 * bar, so a tap on the summary raises the sheet. The bar also watches the open quantity, and a
 * rise puts an animation in the place of the number for a while.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AnimationView } from '@/components/animation';
import { OrderHeading } from '@/components/bill';
import { usePreSettlementBill } from '@/components/printing';
import { useOpenQuantity } from '@/ordering/hooks/useOpenBill';
import { CART_BUMP_LOTTIE_DARK, CART_BUMP_LOTTIE_LIGHT } from '@/resources/animations';
import { MemberStrip } from '../../membership/MemberStrip';
import { CheckoutButton, ClearCartButton, HoldButton, LegendButton, OptionsButton } from './buttons';
import styles from './carts.module.css';
import { CartLines, CartSummary, CartTotals, SalesCategorySelect } from './parts';
import { RestingSheet } from './RestingSheet';

const BUMP_MS = 3000;

/** Counts the rises of the quantity, and is 0 again a while after the latest. */
function useBump(quantity: number): number {
  const [bump, setBump] = useState(0);
  const last = useRef(quantity);
  // The ref starts at the first quantity, so mounting with a filled cart counts no bump. From 2 to
  // 3 adds one; from 3 to 1 adds none but moves the mark down, so that a later 2 counts again.
  useEffect(() => {
    if (quantity > last.current) setBump((count) => count + 1);
    last.current = quantity;
  }, [quantity]);
  // Every new bump clears the running timer and starts the 3000 ms afresh, so the badge outlasts a
  // run of quick taps. The reset to 0 runs this effect once more, and then no timer is set.
  useEffect(() => {
    if (bump === 0) return;
    const timer = setTimeout(() => setBump(0), BUMP_MS);
    return () => clearTimeout(timer);
  }, [bump]);
  return bump;
}

function CartSheetBar({ onExpand }: { onExpand: () => void }) {
  const { t } = useTranslation();
  const quantity = useOpenQuantity();
  const badge = useBump(quantity) > 0 && (
    <AnimationView
      source={CART_BUMP_LOTTIE_LIGHT}
      darkSource={CART_BUMP_LOTTIE_DARK}
      style={{ width: 56, height: 56 }}
      speed={0.7}
      autoPlay
    />
  );
  return (
    <div className={styles.bar}>
      <CartSummary quantity={quantity} label={t('payment.grandTotal')} badge={badge} onPress={onExpand} />
      <ClearCartButton />
      <HoldButton />
      <CheckoutButton emptyText="itemDetails.empty" keepsPayments />
    </div>
  );
}

/** For portrait screens: the cart rests at the lower edge and is pulled up. */
export function CartBottomSheet() {
  const { t } = useTranslation();
  const { printPreSettlementBill, preSettlementModal } = usePreSettlementBill();
  return (
    <RestingSheet label={t('transaction.order')} renderBar={(expand) => <CartSheetBar onExpand={expand} />}>
      <div className={styles.row}>
        <OrderHeading />
        <SalesCategorySelect />
      </div>
      <MemberStrip />
      <CartLines />
      <CartTotals />
      <div className={styles.bar}>
        <LegendButton />
        <OptionsButton onPrintBill={printPreSettlementBill} />
        <ClearCartButton />
        <HoldButton />
        <CheckoutButton keepsPayments />
      </div>
      {preSettlementModal}
    </RestingSheet>
  );
}
