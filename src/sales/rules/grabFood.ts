import type { TaxDtlsV2 } from '@/core/database';
import { divide, multiply } from '@/core/money';
import { sumBy } from '@/core/numbers';
import { uuidOf } from './derivedIds';

export const GRABFOOD = 'GrabFood';

/** The forwarder sends ids and codes as texts or as numbers. */
type Code = string | number;

interface GrabFoodChoice {
  readonly plu_number?: Code | null;
}

export interface GrabFoodItem extends GrabFoodChoice {
  readonly quantity: number;
  readonly price: number;
  readonly item_remark?: string | null;
  /** The chosen modifiers. */
  readonly sub_items?: readonly GrabFoodChoice[] | null;
}

/** What selling reads of the forwarder's order. The bill keeps the whole record. */
export interface GrabFoodOrder {
  readonly order_id: Code;
  readonly order_number?: Code | null;
  readonly external_outlet_id: Code;
  readonly order_items: readonly GrabFoodItem[];
  readonly other_info: {
    readonly price: { readonly subtotal: number; readonly tax?: number | null };
    readonly currency?: { readonly code?: string | null } | null;
  };
}

export const pluOf = ({ plu_number }: GrabFoodChoice) => String(plu_number ?? '');

/** Two terminals that take the same order write the same bill and lines, and so the same kitchen ticket. */
export const grabFoodBillIdOf = (orderId: Code) => uuidOf(`${GRABFOOD} order ${orderId}`);
export const grabFoodLineIdOf = (orderId: Code, position: number) =>
  uuidOf(`${GRABFOOD} line ${position} of ${orderId}`);

/** The forwarder's `price` is that of a unit when the order adds up that way, else that of the whole line. */
export function grabFoodItemAmounts(order: GrabFoodOrder, { price, quantity }: GrabFoodItem) {
  const byUnit = sumBy(order.order_items, (item) => multiply(item.price, item.quantity));
  if (byUnit === order.other_info.price.subtotal) return { price, subtotal: multiply(price, quantity) };
  return { price: quantity > 0 ? divide(price, quantity) : price, subtotal: price };
}

export function includedTax(taxableAmt: number, amount: number): TaxDtlsV2 {
  const flags = { isInclusive: true, isAppliedToNett: true, isDiscInclusive: true };
  return { taxCode: 0, taxRate: 0, titleName: 'Tax', taxableAmt, amount, ...flags };
}
