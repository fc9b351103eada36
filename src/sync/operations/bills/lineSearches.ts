import type { DatabaseReader, TransItemV2, Write } from '@/core/database';

export const billIdsOf = (lines: readonly TransItemV2[]) => [...new Set(lines.map((line) => line.transactionId))];

/**
 * Of two writes that cross, only the later one's sender is sure to see both, and the rows may not show that they
 * crossed. So its duty to search is stored, and outlives a lost request or a restart.
 */
export function oweLineSearch(tx: Write, billId: string): void {
  if (tx.get('TransactionV2', billId)) tx.update('TransactionV2', billId, { awaitsLineSearch: true });
}

export function billsAwaitingLineSearch(db: DatabaseReader, outletId: string) {
  return db.query('TransactionV2').where('outletId == $0 AND awaitsLineSearch == true', outletId);
}
