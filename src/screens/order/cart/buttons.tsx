/*
 * Holds the action buttons that the forms of the cart share. Each button gets its own actions from
 * hooks, so a cart only places it and passes a few options. Hold and checkout run through
 * `attempt` and show a notice when the order hook returns a falsy result. Printing is handed in
 * from outside, because the cart that owns the printing hook also has to draw its modal.
 */
import { useNavigation } from '@react-navigation/core';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { OrderInfoLegend } from '@/components/bill';
import { Button, IconButton, PrimaryButton } from '@/components/buttons';
import { InfoModal } from '@/components/dialogs';
import { swallowSecondTap } from '@/components/gestures';
import { showNotice } from '@/core/notices';
import { useHasOpenLines } from '@/ordering/hooks/useOpenBill';
import { useOrderActions } from '@/ordering/hooks/useOrderActions';
import { AppIcon } from '@/resources/icons';
import { attempt } from '@/sales/hooks/attempt';
import { useCartListItem } from '@/sales/hooks/useCart';
import { OrderFunctionMenu } from '../options/OrderFunctionMenu';
import styles from './parts.module.css';

export function HoldButton() {
  const { t } = useTranslation();
  const { holdOrder } = useOrderActions();
  // A falsy result of `holdOrder` means that there was nothing to hold, and it is answered with a
  // warning instead of an error. `swallowSecondTap` comes first, so it has run whatever the
  // outcome.
  const hold = () => {
    swallowSecondTap();
    if (!holdOrder()) showNotice({ title: t('quickService.nothingToHold'), alertType: 'warn' });
  };
  return (
    <Button variant="tinted" icon="Undo2" className={styles.hold} onClick={() => attempt(hold)}>
      {t('itemDetails.hold')}
    </Button>
  );
}

interface CheckoutButtonProps {
  emptyText?: 'itemDetails.cartEmptyDesc' | 'itemDetails.empty';
  /** Payments entered on an earlier visit to the checkout stay. */
  keepsPayments?: boolean;
}

export function CheckoutButton({ emptyText = 'itemDetails.cartEmptyDesc', keepsPayments }: CheckoutButtonProps) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const { prepareCheckout } = useOrderActions();
  // This one flag decides the text, the icon and whether the button can be pressed. Without lines
  // the button shows `emptyText` and is disabled.
  const hasLines = useHasOpenLines();
  const checkOut = () => {
    swallowSecondTap();
    // The order is prepared before the screen changes, and navigation depends on the result. The
    // check is needed although the button is disabled without lines, since `prepareCheckout` gives
    // its own answer at the moment of the tap.
    if (prepareCheckout({ keepsPayments })) navigation.navigate('CheckoutScreen');
    else showNotice({ title: t('notifier.noItemInCart'), alertType: 'error' });
  };
  return (
    <PrimaryButton
      buttonText={t(hasLines ? 'itemDetails.checkout' : emptyText)}
      faIcon={hasLines && <AppIcon icon="HandCoins" size={20} />}
      disabled={!hasLines}
      className={styles.checkout}
      buttonAction={() => attempt(checkOut)}
    />
  );
}

export function ClearCartButton() {
  const { t } = useTranslation();
  const { deleteAllCartItems } = useCartListItem();
  // The notice is reached only when the deletion returns without throwing.
  const clear = () => {
    deleteAllCartItems();
    showNotice({ title: t('notifier.clearedCart'), alertType: 'warn' });
  };
  return (
    <IconButton icon="Trash2" label={t('menuFuncOptions.clearCartTitle')} className={styles.danger} onClick={clear} />
  );
}

interface PrintingProps {
  /** None when the operator may not print the bill. */
  onPrintBill: (() => void) | undefined;
}

/**
 * Without `onPrintBill` the button keeps its place in the row but is disabled.
 */
export function PrintBillButton({ onPrintBill }: PrintingProps) {
  const { t } = useTranslation();
  return (
    <IconButton
      icon="Printer"
      label={t('menuFuncOptions.preSettlementBillTitle')}
      className={styles.neutral}
      disabled={!onPrintBill}
      onClick={onPrintBill}
    />
  );
}

export function OptionsButton({ onPrintBill }: PrintingProps) {
  const { t } = useTranslation();
  // The menu is mounted only while this is true, so any state inside it starts anew at each
  // opening. The missing print function is passed on to it as it is.
  const [isOpen, setOpen] = useState(false);
  const label = t('menuFuncOptions.mainTitle');
  return (
    <>
      <IconButton icon="Ellipsis" label={label} className={styles.neutral} onClick={() => setOpen(true)} />
      {isOpen && <OrderFunctionMenu onPrintBill={onPrintBill} onClose={() => setOpen(false)} />}
    </>
  );
}

export function LegendButton() {
  const { t } = useTranslation();
  // Unlike the options menu, `InfoModal` stays mounted and is shown or hidden through `isOpen`.
  const [isOpen, setOpen] = useState(false);
  const title = t('menuScreenInfo.title');
  return (
    <>
      <IconButton icon="Info" label={title} className={styles.quiet} onClick={() => setOpen(true)} />
      <InfoModal isOpen={isOpen} onClose={() => setOpen(false)} title={title} description={<OrderInfoLegend />} />
    </>
  );
}
