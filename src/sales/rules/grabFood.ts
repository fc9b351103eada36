import type { TaxDtlsV2 } from '@/core/database';
import { divide, multiply } from '@/core/money';

export const GRABFOOD = 'GrabFood';

export interface GrabFoodItem {
  readonly plu_number: string;
  readonly quantity: number;
  readonly price: number;
  readonly item_remark?: string | null;
}

/** What selling reads of the forwarder's order. The bill keeps the whole record. */
export interface GrabFoodOrder<Item extends GrabFoodItem = GrabFoodItem> {
  readonly external_outlet_id: string | number;
  readonly order_items: readonly Item[];
  readonly other_info: {
    readonly price: { readonly subtotal: number; readonly tax?: number };
    readonly currency?: { readonly code?: string };
  };
}

/** The forwarder's `price` is that of a unit when the order adds up that way, else that of the whole line. */
export function grabFoodItemAmounts(order: GrabFoodOrder, { price, quantity }: GrabFoodItem) {
  const byUnit = order.order_items.reduce((total, item) => total + multiply(item.price, item.quantity), 0);
  if (byUnit === order.other_info.price.subtotal) return { price, subtotal: multiply(price, quantity) };
  return { price: quantity > 0 ? divide(price, quantity) : price, subtotal: price };
}

export function includedTax(taxableAmt: number, amount: number): TaxDtlsV2 {
  const flags = { isInclusive: true, isAppliedToNett: true, isDiscInclusive: true };
  return { taxCode: 0, taxRate: 0, titleName: 'Tax', taxableAmt, amount, ...flags };
}
