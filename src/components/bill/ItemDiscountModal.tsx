/*
 * Walks staff through discounting one line: choose the units, pick an option, and for a custom
 * option key in the value. Options come from the database and are narrowed by operator and
 * discountable subtotal before they are shown. Each pick resets the payments first. A fixed option
 * then goes straight to `apply`, while a custom one opens the keypad, which ends in the same
 * `apply`.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useChangePaidAmount } from '@/checkout/hooks/usePayments';
import { useQuery } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import type { CartListRow } from '@/ordering/rules/cartRows';
import {
  type DiscountOption,
  highestItemDiscount,
  ITEM_DISCOUNTS,
  isCustomDiscount,
  offeredDiscounts,
} from '@/ordering/rules/discountOffer';
import { attempt } from '@/sales/hooks/attempt';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { Dialog } from '../dialogs';
import { QtyStepper } from '../fields';
import { DiscountAmountKeypadModal } from './DiscountAmountKeypadModal';
import { DiscountOptions } from './DiscountOptions';
import styles from './discounts.module.css';

/** Gives a line, or some of its units, one of the outlet's item discounts. */
export function ItemDiscountModal({ line, onClose }: { line: CartListRow; onClose: () => void }) {
  const { t } = useTranslation();
  const { resetPayments, discountItem } = useChangePaidAmount();
  const { effectiveOperator } = useActiveOperator();
  const options = useQuery((db) =>
    db.query('SubFunctionV2').where('funcId == $0 AND isActive == true', ITEM_DISCOUNTS),
  );
  const discountable = useAppSelector((state) => state.priceSummary.discountableSubt);
  const hasBillDiscount = useAppSelector((state) => state.paymentPaidAmount.billDiscFeat > 0);
  // Holds the wish of the staff, not the number that is used. With 4 of 5 units chosen and the
  // line lowered to 3, `units` is 3, and it returns to 4 if the line grows again.
  const [chosenUnits, setChosenUnits] = useState(line.qty);
  // The kind of custom discount being keyed in. Undefined means that the keypad is not mounted, so
  // each opening starts with an empty entry.
  const [customKind, setCustomKind] = useState<number>();
  // Another terminal may lower the line meanwhile.
  const units = Math.min(chosenUnits, line.qty);

  function apply(itemDiscFeat: number, itemDiscParam: number) {
    // The dialog closes before the work starts and does not wait for its outcome. `line` and
    // `units` are those of the render that made this function, so closing does not change them.
    onClose();
    attempt(() => discountItem(line, { itemDiscFeat, itemDiscParam }, units));
  }

  // A bill discount cannot stay beside a newly picked item discount, so staff are warned when one
  // is set. The reset runs for every pick, with or without that warning.
  function pick(option: DiscountOption) {
    if (hasBillDiscount) showNotice({ title: t('discount.billDiscountRemoved'), alertType: 'warn' });
    resetPayments();
    if (isCustomDiscount(option)) setCustomKind(option.feature);
    else apply(option.feature, option.parameter);
  }

  const quantityLabel = t('itemDetails.inputQuantity');
  return (
    <Dialog isOpen onClose={onClose} title={t('discount.title')} description={t('discount.description')}>
      <div className={styles.line}>
        <p>
          <span className={styles.name}>{line.titleName}</span>
          {line.qty > 1 && quantityLabel}
        </p>
        {line.qty > 1 && (
          <QtyStepper label={quantityLabel} value={units} onChange={setChosenUnits} minimum={1} maximum={line.qty} />
        )}
      </div>
      <DiscountOptions options={offeredDiscounts(options, effectiveOperator, discountable)} onPick={pick} />
      {customKind !== undefined && (
        <DiscountAmountKeypadModal
          amountType={customKind === DISCOUNT.percentage ? 'percent' : 'amount'}
          maxAmount={highestItemDiscount(line, units)}
          setAmount={apply}
          onClose={() => setCustomKind(undefined)}
        />
      )}
    </Dialog>
  );
}
