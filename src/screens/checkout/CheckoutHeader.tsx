/*
 * Draws the header of the checkout and puts a question before the way back while a bill discount
 * is entered. Accepting removes the discount through the payment hook.
 */
import { useTranslation } from 'react-i18next';
import { useChangePaidAmount } from '@/checkout/hooks/usePayments';
import { ScreenHeader } from '@/components/header';
import { useAppSelector } from '@/core/store';

/** Going back loses an entered bill discount, so with one it asks first. */
export function CheckoutHeader() {
  const { t } = useTranslation();
  const { removeBillDiscount } = useChangePaidAmount();
  // A discount of 0 counts as none, so going back then asks nothing.
  const hasDiscount = useAppSelector(({ paymentPaidAmount }) => paymentPaidAmount.billDiscFeat > 0);
  return (
    <ScreenHeader
      screenTitle={t('checkout.title')}
      hasConfirmation={hasDiscount}
      confirmationHeader={t('checkout.cancelConfirmation')}
      confirmationDesc={t('checkout.cancelDiscountConfirmationDesc')}
      onAccept={() => removeBillDiscount()}
    />
  );
}
