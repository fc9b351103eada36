/*
 * Gives the checkout its discount controls: two buttons that open the option list or the promo
 * code dialog, or the applied discount with a way to remove it. The store holds the discount, and
 * changes to it go through the payment hook. Both dialogs report to one apply function, so they
 * end the same way.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChangePaidAmount } from '@/checkout/hooks/usePayments';
import type { BillDiscount } from '@/checkout/rules/billDiscounts';
import { Button } from '@/components/buttons';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { mayDiscount } from '@/ordering/rules/discountOffer';
import { AppIcon } from '@/resources/icons';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { BillDiscountModal } from './BillDiscountModal';
import styles from './discounts.module.css';
import { PromoCodeModal } from './PromoCodeModal';

function AppliedDiscount({ billDiscFeat, billDiscParam }: BillDiscount) {
  const { t } = useTranslation();
  const { removeBillDiscount } = useChangePaidAmount();
  // A percentage of 10 gives the value 10 with the unit ' %'. Another kind is formatted as money
  // and gets no unit.
  const [value, unit] = billDiscFeat === DISCOUNT.percentage ? [billDiscParam, ' %'] : [formatMoney(billDiscParam), ''];
  return (
    <div className={styles.applied}>
      <AppIcon icon="BadgePercent" size={22} />
      <strong>{t('checkout.discountApplied')}</strong>
      <span>{t('checkout.discounted', { value, unit })}</span>
      <Button variant="plain" icon="X" onClick={() => removeBillDiscount()}>
        {t('actions.remove')}
      </Button>
    </div>
  );
}

export function CheckoutDiscountSection() {
  const { t } = useTranslation();
  const { effectiveOperator } = useActiveOperator();
  const discountable = useAppSelector((state) => state.priceSummary.discountableSubt);
  const { billDiscFeat, billDiscParam } = useAppSelector((state) => state.paymentPaidAmount);
  const { setBillDiscount } = useChangePaidAmount();
  // One state for both dialogs, so they cannot be open together.
  const [dialog, setDialog] = useState<'options' | 'promoCode'>();
  // Stands below the hooks, which React needs in the same order on each render. It comes before
  // the check for an applied discount, so that is hidden as well when the operator may not
  // discount or nothing is discountable.
  if (!mayDiscount(effectiveOperator) || discountable <= 0) return null;
  // A feature of 0 stands for no discount, so the choices return once it is removed.
  if (billDiscFeat > 0) return <AppliedDiscount billDiscFeat={billDiscFeat} billDiscParam={billDiscParam} />;

  const onClose = () => setDialog(undefined);
  // Closing matters even though the applied view replaces the dialogs: this state outlives them,
  // and a dialog left set would open again when the discount is removed.
  function apply(discount: BillDiscount) {
    setBillDiscount(discount);
    onClose();
  }

  return (
    <div className={styles.choices}>
      <Button variant="tinted" icon="BadgePercent" onClick={() => setDialog('options')}>
        {t('discount.billDiscountShort')}
      </Button>
      <Button variant="tinted" icon="Ticket" onClick={() => setDialog('promoCode')}>
        {t('discount.promoCodeShort')}
      </Button>
      {dialog === 'options' && <BillDiscountModal discountable={discountable} setBillDisc={apply} onClose={onClose} />}
      {dialog === 'promoCode' && <PromoCodeModal setBillDisc={apply} onClose={onClose} />}
    </div>
  );
}
