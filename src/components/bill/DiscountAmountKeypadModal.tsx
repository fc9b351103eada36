/*
 * Lets staff key in a percentage or an amount and hands it on as a number. The entry is kept as
 * text, and each key press is limited to the highest allowed value before it is stored, so the
 * display never runs past the limit. Confirming reports the value first and then closes.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatMoney } from '@/core/money';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { AmountRow } from '../amounts';
import { formatMinorUnitsInput, type KeyEdit, KeypadDialog, readKeyedAmount } from '../keypads';

const WHOLE = 100;

/**
 * Raises the first letter of each word, as in "enter discount" to "Enter Discount". `\p{L}` with
 * the `u` flag covers letters beyond ASCII too.
 */
const capitalized = (text: string) => text.replace(/(^|\s)\p{L}/gu, (start) => start.toUpperCase());

interface DiscountAmountKeypadModalProps {
  amountType: 'percent' | 'amount';
  /** Minor units. */
  maxAmount: number;
  /** With a kind of `DISCOUNT`, and whole percent or minor units. Not called for an empty entry. */
  setAmount: (kind: number, value: number) => void;
  onClose: () => void;
}

/** For a discount whose value staff type. Mount it while it is open. */
export function DiscountAmountKeypadModal(props: DiscountAmountKeypadModalProps) {
  const { amountType, maxAmount, setAmount, onClose } = props;
  const { t } = useTranslation();
  const [entry, setEntry] = useState('');
  const isPercent = amountType === 'percent';
  const highest = isPercent ? WHOLE : maxAmount;
  const read = (text: string) => Math.min(readKeyedAmount(text), highest);

  const press = (key: KeyEdit) =>
    setEntry((before) => {
      // An emptied entry stays '' instead of turning into '0', which keeps `isEmpty` true. With
      // percent, '15' followed by a 0 gives '150', which is stored as '100'.
      const text = key(before);
      return text && String(read(text));
    });

  function confirm() {
    // A keyed '0' is a non-empty string and is therefore passed on. Reading the entry again
    // applies the present limit, which may have dropped since the last key press.
    if (entry) setAmount(isPercent ? DISCOUNT.percentage : DISCOUNT.amount, read(entry));
    onClose();
  }

  return (
    <KeypadDialog
      title={capitalized(t('discount.enterDiscount', { amountType: t(`discount.${amountType}`) }))}
      value={isPercent ? `${read(entry)}%` : formatMinorUnitsInput(entry)}
      isEmpty={!entry}
      setState={press}
      onConfirm={confirm}
      onClose={onClose}
    >
      <AmountRow label={t('discount.maxLabel')} amount={isPercent ? `${WHOLE}%` : formatMoney(maxAmount)} />
    </KeypadDialog>
  );
}
