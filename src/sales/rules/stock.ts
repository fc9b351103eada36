import { sumQuantities } from './quantities';

interface StockedItem {
  readonly hasStockCount?: boolean;
  readonly stockQty?: number | null;
}

/** The outlet's own count when it has one, else the item's. */
export function availableStockQty(item: StockedItem | null | undefined, stockQty?: number | null): number {
  return stockQty ?? item?.stockQty ?? 0;
}

export function isOutOfStock(item: StockedItem | null | undefined, stockQty?: number | null): boolean {
  return item?.hasStockCount === true && availableStockQty(item, stockQty) <= 0;
}

/** The count after a sale (a negative change) or a return. It never shows less than nothing. */
export function moveCount({ stock_qty, oversold }: { stock_qty: number; oversold: number }, change: number) {
  const neverTaken = change > 0 ? Math.min(oversold, change) : 0;
  const total = sumQuantities(stock_qty, change, -neverTaken);
  return {
    stock_qty: Math.max(0, total),
    oversold: sumQuantities(oversold, -neverTaken, Math.max(0, -total)),
  };
}
