/*
 * Draws the one button that ends the entry of a payment, and picks its text and its action from
 * the state of the payment. Where the main action is to proceed to a gateway, a dialog asks first
 * and its confirmation starts the payment; otherwise a press completes the order directly. The
 * button stays disabled until the amount counts as paid.
 */
import { useTranslation } from 'react-i18next';
import type { Completion } from '@/checkout/hooks/useCompletion';
import { isNothingChosen, useMainAction } from '@/checkout/hooks/usePayments';
import { PrimaryButton } from '@/components/buttons';
import { useSmallConfirmationModal } from '@/components/dialogs';
import { useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import styles from './checkout.module.css';

export function CheckoutActionButton({ billId, completion }: { billId: string; completion: Completion }) {
  const { t } = useTranslation();
  const { isPaid, change } = useAppSelector((state) => state.priceSummary);
  const isSplit = useAppSelector((state) => state.paymentPaidAmount.isSplit);
  const awaitsUnits = useAppSelector(isNothingChosen);
  const isTestBill = useRecord('TransactionV2', billId)?.isTest;
  // This outranks the paid and due texts below: with an amount still due, the button reads
  // proceedToPay, but cannot be pressed.
  const goesToGateway = useMainAction(billId) === 'proceedToPay';
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();

  // Serves the dialog's confirmation as well as the direct press for a test bill. The dialog goes
  // first, so that it does not stand over what the completion shows next.
  function proceed() {
    hideSmallConfirmationModal();
    void completion.proceedToPay();
  }

  const completeText = t(isSplit ? 'checkout.completeSplitBill' : 'checkout.completeOrder');
  const dueText = awaitsUnits
    ? t('checkout.selectItemsForPayment')
    : t('checkout.outstandingAmount', { change: formatMoney(change) });
  // A test bill is refused anyway, so nobody is asked first.
  const [buttonText, buttonAction] = goesToGateway
    ? [t('checkout.proceedToPay'), isTestBill ? proceed : showSmallConfirmationModal]
    : [isPaid ? completeText : dueText, completion.handleCompleteOrder];

  return (
    <>
      <PrimaryButton
        buttonText={buttonText}
        buttonAction={buttonAction}
        disabled={!isPaid}
        busy={completion.state.phase === 'checking'}
        className={styles.action}
      />
      <SmallConfirmationModal
        title={t('checkout.paymentConfirmation')}
        onConfirm={proceed}
        onClose={hideSmallConfirmationModal}
      />
    </>
  );
}
