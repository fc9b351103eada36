/*
 * Turns a stored bill into the text rows of its totals, from subtotal to grand total. The amounts
 * are taken from the bill and only formatted here; the item lines serve just to decide whether the
 * discount rate is printed.
 */
import type { LineText } from '@/components/bill';
import type { TransactionV2, TransItemV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import { isDiscountRateExact } from '@/sales/rules/billPricing';
import { DISCOUNT } from '@/sales/rules/linePricing';

/** How a stored bill comes to its total. */
export function totalLines(bill: TransactionV2, lines: readonly TransItemV2[], t: Translate): LineText[] {
  // The sign is put in front of the formatted amount, so deductions are passed in as positive
  // numbers.
  const line = (label: string, amount: number, sign = ''): LineText => ({
    type: 'Normal',
    label,
    value: sign + formatMoney(amount, bill.currency),
  });
  // Returns a list so that it can be spread below: null or 0 adds no row.
  const voucher = (amount: number | null) =>
    amount !== null && amount > 0 ? [line(t('checkout.voucherDiscount'), amount, '-')] : [];
  // A percentage of 10 is shown as "10 %" after the title, but only if isDiscountRateExact
  // confirms it for these lines.
  const hasRate = bill.billDiscFeat === DISCOUNT.percentage && isDiscountRateExact(bill.billDiscParam, lines);
  const discountLabel = t('checkout.billDiscountTitle') + (hasRate ? ` ${bill.billDiscParam} %` : '');
  return [
    line(t('payment.subtotal'), bill.subtotal),
    ...(bill.billDiscFeat > 0 ? [line(discountLabel, bill.billDiscAmount, '-')] : []),
    ...voucher(bill.voucherDiscBeforeTax),
    ...bill.taxDtls.map(({ titleName, amount }) => line(titleName, amount)),
    ...voucher(bill.voucherDiscAfterTax),
    { type: 'Divider' },
    line(t('payment.roundOff'), bill.roundOff),
    { ...line(t('payment.grandTotal'), bill.grandTotal), type: 'Bold' },
  ];
}
