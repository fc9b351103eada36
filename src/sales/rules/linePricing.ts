import type { TaxDtlsV2, TransItemV2 } from '@/core/database';
import { minorUnits, multiply, percentage, proportion } from '@/core/money';
import { clamp, sumBy } from '@/core/numbers';
import { sumQuantities } from './quantities';
import { SalesError } from './salesError';

/** What `itemDiscFeat` and `billDiscFeat` hold. */
export const DISCOUNT = { none: 0, amount: 1, percentage: 2 } as const;

export type ItemDiscount = Pick<TransItemV2, 'itemDiscFeat' | 'itemDiscParam'>;
export const NO_BILL_DISCOUNT = { billDiscFeat: DISCOUNT.none, billDiscParam: 0 };
export const NO_ITEM_DISCOUNT: ItemDiscount = { itemDiscFeat: DISCOUNT.none, itemDiscParam: 0 };

export type TaxTerms = Omit<TaxDtlsV2, 'taxableAmt' | 'amount'>;

type UnitPrice = Pick<TransItemV2, 'price' | 'modifiersSubtotal'>;
type LineTerms = UnitPrice & ItemDiscount & { readonly qty: number; readonly taxDtls: readonly TaxTerms[] };

/** The figures of a line that follow from its price, quantity, discount and taxes. */
interface LineAmounts {
  subtotal: number;
  itemDiscAmount: number;
  taxDtls: TaxDtlsV2[];
}

export function unitTotal(line: UnitPrice): number {
  return minorUnits(line.price) + minorUnits(line.modifiersSubtotal);
}

/** A discount takes away no more than there is. */
export function capDiscount(discount: number, base: number): number {
  return clamp(minorUnits(discount), 0, base);
}

/** The parameter is stored as a whole number: any other would pass in the cart and then block every submit. */
function itemDiscountOn(gross: number, { itemDiscFeat, itemDiscParam }: ItemDiscount): number {
  if (minorUnits(itemDiscParam) === 0 || !itemDiscFeat) return 0;
  return capDiscount(itemDiscFeat === DISCOUNT.amount ? itemDiscParam : percentage(gross, itemDiscParam), gross);
}

/** The taxes here are provisional: the bill's own discounts and rounding settle them at completion. */
function amountsOf(gross: number, itemDiscAmount: number, taxes: readonly TaxTerms[]): LineAmounts {
  const taxDtls = taxes.map(({ taxCode, taxRate, titleName, isInclusive, isAppliedToNett, isDiscInclusive }) => {
    const taxableAmt = Math.max(0, isDiscInclusive ? gross - itemDiscAmount : gross);
    const amount = percentage(taxableAmt, taxRate, 'HALF_AWAY_FROM_ZERO');
    return { taxCode, taxRate, taxableAmt, amount, titleName, isInclusive, isAppliedToNett, isDiscInclusive };
  });
  return { subtotal: gross, itemDiscAmount, taxDtls };
}

export function priceLine(line: LineTerms): LineAmounts {
  const gross = multiply(unitTotal(line), line.qty);
  return amountsOf(gross, itemDiscountOn(gross, line), line.taxDtls);
}

/** What the line adds to its paid bill, but for the rounding of the whole. */
export function totalOfLine({ subtotal, itemDiscAmount, billDiscAmount, taxDtls }: TransItemV2): number {
  const added = taxDtls.filter(({ isInclusive }) => !isInclusive);
  return subtotal - itemDiscAmount - billDiscAmount + sumBy(added, ({ amount }) => amount);
}

/** The line with another quantity or discount, at its own prices and under its own taxes. */
export function repriceLine<Line extends LineTerms>(line: Line, change: Partial<ItemDiscount> & { qty: number }) {
  const changed = { ...line, ...change };
  return { ...changed, ...priceLine(changed) };
}

/**
 * `qty` units of a line whose first `paidQty` are paid already. The item discount is cut so that the parts' shares add
 * up to it, in whatever steps the line is paid.
 */
export function splitLine<Line extends LineTerms & Pick<TransItemV2, 'itemDiscAmount'>>(
  line: Line,
  paidQty: number,
  qty: number,
) {
  const discount = capDiscount(line.itemDiscAmount, multiply(unitTotal(line), line.qty));
  const discountOn = (units: number) => proportion(discount, units, line.qty);
  const gross = multiply(unitTotal(line), qty);
  const share = capDiscount(discountOn(sumQuantities(paidQty, qty)) - discountOn(paidQty), gross);
  return { ...line, qty, ...amountsOf(gross, share, line.taxDtls) };
}

/**
 * How an edit divides a line. Discounting all units keeps them together; discounting some leaves the others without a
 * discount and gives `discounted` units a line of their own; without `discountQty` the discount is taken off.
 */
export function divideForDiscount(edited: ItemDiscount & { readonly qty: number }, discountQty: number | undefined) {
  const { qty, itemDiscFeat, itemDiscParam } = edited;
  if (discountQty === undefined) return { kept: { qty, ...NO_ITEM_DISCOUNT } };
  const discounted = { qty: discountQty, itemDiscFeat, itemDiscParam };
  if (discountQty === qty) return { kept: discounted };
  if (!(discountQty > 0 && discountQty < qty)) throw new SalesError('badQuantity');
  return { kept: { qty: sumQuantities(qty, -discountQty), ...NO_ITEM_DISCOUNT }, discounted };
}
