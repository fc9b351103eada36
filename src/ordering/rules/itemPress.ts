/*
 * Decides what a press on an item's tile leads to, and sums the quantities that its badge shows.
 */
import type { ItemV2 } from '@/core/database';
import { sumQuantities } from '@/sales/rules/quantities';

type PressedItem = Pick<ItemV2, 'isOpenItem' | 'isOpenQuantity'>;

export type ItemDialog = 'details' | 'price' | 'quantity';

/** A tap never opens the details, also not for an item with modifiers. */
export function outcomeOfTap(item: PressedItem, currentPrice: number): ItemDialog | 'add' {
  // Price goes before quantity: an item open in both asks for its price at 0, and for its quantity
  // once the price is above 0.
  if (item.isOpenItem && currentPrice <= 0) return 'price';
  return item.isOpenQuantity ? 'quantity' : 'add';
}

/**
 * Unlike a tap, this asks for an open price even when one is set, and never adds the item.
 */
export function outcomeOfLongPress(item: PressedItem, opensDetails: boolean): ItemDialog | undefined {
  if (opensDetails) return 'details';
  if (item.isOpenItem) return 'price';
  return item.isOpenQuantity ? 'quantity' : undefined;
}

/** What the tiles' badges show. */
export function quantitiesByItem(lines: readonly { itemId: string; qty: number }[]): Map<string, number> {
  const quantities = new Map<string, number>();
  for (const { itemId, qty } of lines) {
    const before = quantities.get(itemId);
    // Added by `sumQuantities`, since 0.1 + 0.2 must give 0.3.
    quantities.set(itemId, before === undefined ? qty : sumQuantities(before, qty));
  }
  return quantities;
}
