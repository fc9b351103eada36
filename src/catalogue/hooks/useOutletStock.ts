import { itemStockOf, useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';

/** The item's count in the selected outlet; 0 where the outlet keeps none. */
export function useOutletStock(itemId: string): number {
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const [stock] = useQuery((db) => itemStockOf(db, itemId, outletId).select(['stock_qty']));
  return stock?.stock_qty ?? 0;
}
