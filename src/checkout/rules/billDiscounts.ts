/*
 * Judges a typed promo code for the bill and puts bill discounts in order. judgePromoCode looks
 * the text up, has discountOf translate the stored type and value, then checks range and period.
 * The time is passed in by the caller.
 */
import type { PromoCodeV2 } from '@/core/database';
import { fractionOf, times } from '@/core/money';
import { type DiscountOption, isCustomDiscount } from '@/ordering/rules/discountOffer';
import { DISCOUNT } from '@/sales/rules/linePricing';

/** The `funcId` of the back office's bill discounts. */
export const BILL_DISCOUNTS = 25;

export interface BillDiscount {
  billDiscFeat: number;
  /** Minor units, or percent. */
  billDiscParam: number;
}

/** Those whose value staff type come first. */
export function sortBillDiscounts(options: readonly DiscountOption[]): DiscountOption[] {
  return options.toSorted(
    (a, b) => Number(isCustomDiscount(b)) - Number(isCustomDiscount(a)) || a.subFuncId - b.subFuncId,
  );
}

/** Both ends count, and either may be missing. */
export function isPromoCodeInPeriod(code: PromoCodeV2 | undefined, now: Date): boolean {
  // Without an enabled period the dates are ignored, even one long past; a missing code is never
  // in period.
  if (!code?.is_period_enabled) return code !== undefined;
  return !(code.start_date && now < code.start_date) && !(code.end_date && now > code.end_date);
}

function discountOf(code: PromoCodeV2): BillDiscount {
  // Any other type counts as an amount, null included.
  if (code.discount_type !== 'Percentage')
    return { billDiscFeat: DISCOUNT.amount, billDiscParam: code.discount_amount };
  // 0.07 * 100 is 7.000000000000001.
  const { numerator, denominator } = times(fractionOf(code.discount_percentage), fractionOf(100));
  return { billDiscFeat: DISCOUNT.percentage, billDiscParam: Number(numerator) / Number(denominator) };
}

type PromoResult = { isValid: true; title: string; discount: BillDiscount } | { isValid: false };

/** Nothing for a code that is unknown or switched off. */
export function judgePromoCode(codes: readonly PromoCodeV2[], text: string, now: Date): PromoResult | undefined {
  // Of duplicates the last one counts, even if it is switched off and an earlier one is not. Empty
  // text matches nothing.
  const code = text ? codes.findLast(({ promo_code }) => promo_code === text) : undefined;
  if (!code?.is_discount_active) return undefined;
  const discount = discountOf(code);
  // A stored 15 becomes 1500 percent and is turned down, while an amount has no upper limit here.
  const highest = discount.billDiscFeat === DISCOUNT.percentage ? 100 : Infinity;
  const isPossible = discount.billDiscParam >= 0 && discount.billDiscParam <= highest;
  return isPossible && isPromoCodeInPeriod(code, now)
    ? { isValid: true, title: code.title, discount }
    : { isValid: false };
}
