import type { DatabaseReader, ItemStockV2, TransactionV2, Write } from '@/core/database';
import { itemStockOf } from '@/core/database';
import { moveCount } from '../rules/stock';

export function findItemStock(db: DatabaseReader, itemId: string, outletId: string): ItemStockV2 | undefined {
  return itemStockOf(db, itemId, outletId).first();
}

/** A sale is a negative `qty`. The count is marked unsynced, which is all that its upload needs. */
export function adjustStock(tx: Write, bill: TransactionV2, itemId: string, qty: number): void {
  const stock = bill.isTest || qty === 0 ? undefined : findItemStock(tx, itemId, bill.outletId);
  if (!stock) return;
  tx.update('ItemStockV2', stock.id, { ...moveCount(stock, qty), synced: false });
}
