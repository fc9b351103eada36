import { useTranslation } from 'react-i18next';
import { ScreenHeader } from '@/components/header';
import { REMOVE_BILL_DISC, useAppDispatch, useAppSelector } from '@/core/store';

/** Going back loses an entered bill discount, so with one it asks first. */
export function CheckoutHeader() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const hasDiscount = useAppSelector(({ paymentPaidAmount }) => paymentPaidAmount.billDiscFeat > 0);
  return (
    <ScreenHeader
      screenTitle={t('checkout.title')}
      hasConfirmation={hasDiscount}
      confirmationHeader={t('checkout.cancelConfirmation')}
      confirmationDesc={t('checkout.cancelDiscountConfirmationDesc')}
      onAccept={() => dispatch(REMOVE_BILL_DISC())}
    />
  );
}
