import type { OperatorV2, SubFunctionV2 } from '@/core/database';
import { multiply } from '@/core/money';
import { DISCOUNT } from '@/sales/rules/linePricing';

/** The `funcId` of the back office's item discounts. */
export const ITEM_DISCOUNTS = 24;

export type DiscountOption = Pick<SubFunctionV2, 'subFuncId' | 'funcTitle' | 'feature' | 'parameter'>;
type DiscountRights = Partial<Pick<OperatorV2, 'ableDiscAmt' | 'ableDiscPercent'>> | null | undefined;

export const mayDiscount = (operator: DiscountRights) => Boolean(operator?.ableDiscAmt || operator?.ableDiscPercent);

/** Its value is typed on the keypad. */
export const isCustomDiscount = (option: DiscountOption) => option.parameter === 0;

/** Those that the operator may give, without amounts above all that can be discounted. */
export function offeredDiscounts(options: readonly DiscountOption[], operator: DiscountRights, discountable: number) {
  return options.filter(({ feature, parameter }) => {
    if (feature === DISCOUNT.percentage) return operator?.ableDiscPercent;
    return feature === DISCOUNT.amount && operator?.ableDiscAmt && parameter <= Math.max(0, discountable);
  });
}

/** Modifiers do not count. */
export const highestItemDiscount = (line: { price: number }, units: number) => multiply(line.price, units);
