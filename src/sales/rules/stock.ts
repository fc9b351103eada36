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
