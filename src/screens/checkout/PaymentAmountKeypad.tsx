/*
 * Lets staff key in the amount for one payment method, with the total due and a cash drawer button
 * beside the keys. The keyed entry lives in local state and reaches the bill's payments only on
 * confirm, so closing the dialog drops it. Totals and currency are read from the store.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChangePaidAmount } from '@/checkout/hooks/usePayments';
import { checkoutFigures } from '@/checkout/rules/totals';
import { AmountRow } from '@/components/amounts';
import { Button } from '@/components/buttons';
import { formatMinorUnitsInput, KeypadDialog, readKeyedAmount } from '@/components/keypads';
import { keyAmount, presetAmount } from '@/components/keypads/keyedText';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { type PaymentMethod, paymentTitle } from '@/payments/rules/paymentMethods';
import { useEthernetPrinter } from '@/printing/hooks/useEthernetPrinter';
import { sellingCurrency } from '@/sales/operations/bills';
import styles from './checkout.module.css';

/** For the amount that a guest hands over. Mount it while it is open. */
export function PaymentAmountKeypad({ method, onClose }: { method: PaymentMethod; onClose(): void }) {
  const { t } = useTranslation();
  const currency = useAppSelector(sellingCurrency);
  const grandTotal = useAppSelector((state) => state.priceSummary.grandTotal);
  // Picking the number inside the selector means a new figures object with the same total causes
  // no render.
  const finalTotal = useAppSelector((state) => checkoutFigures(state).finalTotal);
  const { changePaidAmount } = useChangePaidAmount();
  const { openCashDrawers } = useEthernetPrinter();
  // The whole entry is kept although only its text is shown, because keyAmount works out the next
  // entry from the one before.
  const [{ text }, setEntry] = useState(() => presetAmount());

  // Points and cashback leave less to hand over than the grand total.
  const totalLabel = finalTotal === grandTotal ? 'payment.grandTotal' : 'checkout.finalTotal';

  // An empty entry is passed on as undefined, not as zero, and the total row is labelled as the
  // full amount in that case. The dialog closes right after the change is handed over.
  function confirm() {
    changePaidAmount({ type: 'typed', method, amount: text ? readKeyedAmount(text) : undefined });
    onClose();
  }

  return (
    <KeypadDialog
      title={`${t('payment.paymentAmount')} (${currency})`}
      description={paymentTitle(method.titleName, t)}
      value={formatMinorUnitsInput(text)}
      isEmpty={!text}
      setState={(edit) => setEntry((before) => keyAmount(before, edit))}
      onConfirm={confirm}
      onClose={onClose}
    >
      <AmountRow
        label={t(text ? totalLabel : 'actions.fullAmount')}
        amount={formatMoney(finalTotal)}
        emphasis="total"
      />
      <Button variant="tinted" icon="Vault" className={styles.drawer} onClick={() => void openCashDrawers()}>
        {t('actions.openCashDrawer')}
      </Button>
    </KeypadDialog>
  );
}
