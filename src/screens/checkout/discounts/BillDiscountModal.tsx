/*
 * Offers the bill discounts that the current operator may give on this amount and reports the
 * chosen one as a feature and parameter pair. A fixed option is reported at once, while a custom
 * one first opens a keypad for its value. Both ways end in the same callback.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BILL_DISCOUNTS, type BillDiscount, sortBillDiscounts } from '@/checkout/rules/billDiscounts';
import { DiscountAmountKeypadModal, DiscountOptions } from '@/components/bill';
import { Dialog } from '@/components/dialogs';
import { useQuery } from '@/core/database';
import { type DiscountOption, isCustomDiscount, offeredDiscounts } from '@/ordering/rules/discountOffer';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';

interface BillDiscountModalProps {
  /** Minor units. */
  discountable: number;
  /**
   * The receiver must also close the dialog, since a choice does not call onClose.
   */
  setBillDisc(discount: BillDiscount): void;
  onClose(): void;
}

/** The back office's bill discounts. Mount it while it is open. */
export function BillDiscountModal({ discountable, setBillDisc, onClose }: BillDiscountModalProps) {
  const { t } = useTranslation();
  const { effectiveOperator } = useActiveOperator();
  const options = useQuery((db) =>
    db.query('SubFunctionV2').where('funcId == $0 AND isActive == true', BILL_DISCOUNTS),
  );
  // Feature of the custom option being keyed in. It is compared with undefined, so a feature of 0
  // would open the keypad too.
  const [customKind, setCustomKind] = useState<number>();

  // Also handed to the keypad as its setAmount, so the order of the two arguments matters: feature
  // first, then parameter.
  const apply = (billDiscFeat: number, billDiscParam: number) => setBillDisc({ billDiscFeat, billDiscParam });
  const pick = (option: DiscountOption) =>
    isCustomDiscount(option) ? setCustomKind(option.feature) : apply(option.feature, option.parameter);

  // Closing the keypad clears customKind alone and leads back to the options. The discountable
  // amount is its maximum for both percentages and amounts.
  return (
    <Dialog isOpen onClose={onClose} title={t('discount.title')} description={t('discount.description')}>
      <DiscountOptions
        options={sortBillDiscounts(offeredDiscounts(options, effectiveOperator, discountable))}
        onPick={pick}
      />
      {customKind !== undefined && (
        <DiscountAmountKeypadModal
          amountType={customKind === DISCOUNT.percentage ? 'percent' : 'amount'}
          maxAmount={discountable}
          setAmount={apply}
          onClose={() => setCustomKind(undefined)}
        />
      )}
    </Dialog>
  );
}
