/*
 * Draws the cart as one row of summary, hold and checkout. A tap on the summary sets the state
 * that opens a `BottomSheet`, in which the whole `SideCart` stands in its full-screen layout.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BottomSheet } from '@/components/dialogs';
import { useOpenQuantity } from '@/ordering/hooks/useOpenBill';
import { CheckoutButton, HoldButton } from './buttons';
import styles from './carts.module.css';
import { CartSummary } from './parts';
import { SideCart } from './SideCart';

/** For machines with little memory: no line is drawn until the cart is opened. */
export function CompactCartBar() {
  const { t } = useTranslation();
  const quantity = useOpenQuantity();
  const [isOpen, setOpen] = useState(false);
  // The label goes by the quantity, not by the total: at 0 it says that the cart is empty, from 1
  // on it names the grand total.
  const label = t(quantity > 0 ? 'payment.grandTotal' : 'itemDetails.cartEmpty');
  return (
    <section aria-label={t('transaction.order')} className={styles.compact}>
      <CartSummary quantity={quantity} label={label} onPress={() => setOpen(true)} />
      <HoldButton />
      <CheckoutButton emptyText="itemDetails.empty" />
      <BottomSheet
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        title={t('itemDetails.checkout')}
        className={styles.fullScreen}
      >
        <SideCart layoutMode="full-screen" />
      </BottomSheet>
    </section>
  );
}
