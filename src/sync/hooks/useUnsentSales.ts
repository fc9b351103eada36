/*
 * Counts the distinct bills that are unsent themselves or have unsent lines.
 */
import { unsentOf, useQuery } from '@/core/database';

/** How many `unsentSaleIds` gives, live. */
export function useUnsentSales(): number {
  const bills = useQuery((db) => unsentOf(db, 'TransactionV2').where("status != 'Unpaid'").select([]));
  const lines = useQuery((db) => unsentOf(db, 'TransItemV2').select(['transactionId']));
  // A bill found unsent with two unsent lines gives its id three times and counts once.
  return new Set([...bills.map(({ id }) => id), ...lines.map(({ transactionId }) => transactionId)]).size;
}
