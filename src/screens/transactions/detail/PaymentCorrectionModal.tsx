/*
 * Lets staff pick another payment method for a bill and hands the choice to correctPayment. State
 * holds just the chosen id; the method is looked up in the current list at each render, and that
 * result drives the highlighted card, the confirm button and the value sent.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { usePaidBillActions } from '@/afterSale/hooks/usePastBill';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { PaymentMethodCard, TileGrid } from '@/components/payments';
import { EmptyState } from '@/components/surfaces';
import type { TransactionV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import { usePaymentMethods } from '@/payments/hooks/usePaymentMethods';

/** Mount it while it is open. It stays when the correction is refused. */
export function PaymentCorrectionModal({ bill, onClose }: { bill: TransactionV2; onClose(): void }) {
  const { t } = useTranslation();
  const { correctPayment } = usePaidBillActions();
  const { methods, companyCurrency } = usePaymentMethods();
  // Undefined at first, so no card is preselected and staff must choose before they can confirm. A
  // fresh mount for each opening also means that an earlier choice doesn't linger.
  const [chosenId, setChosenId] = useState<number>();
  // If the chosen method drops out of the list, this becomes undefined and the confirm button is
  // disabled again.
  const chosen = methods.find(({ quarnSubFuncId }) => quarnSubFuncId === chosenId);

  // A falsy result keeps the dialog open with the choice intact, so staff can pick another method.
  function confirm() {
    if (chosen && correctPayment(bill.id, chosen)) onClose();
  }

  return (
    <Dialog
      isOpen
      size="large"
      title={t('transaction.paymentCorrection')}
      description={`${bill.receiptNo} · ${formatMoney(bill.grandTotal, bill.currency)}`}
      onClose={onClose}
      actions={
        <Button large disabled={!chosen} onClick={confirm}>
          {t('actions.confirm')}
        </Button>
      }
    >
      {methods.length === 0 && <EmptyState icon="Drumstick" title={t('checkout.noPaymentMethod')} />}
      <TileGrid>
        {methods.map((method) => (
          <PaymentMethodCard
            key={method.quarnSubFuncId}
            method={method}
            companyCurrency={companyCurrency}
            imageUrl={method.imageUrl}
            isSelected={method === chosen}
            handleOnPress={() => setChosenId(method.quarnSubFuncId)}
          />
        ))}
      </TileGrid>
    </Dialog>
  );
}
