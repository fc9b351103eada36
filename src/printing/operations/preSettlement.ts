import { preSettlementPresave } from '@/sales/operations/billCorrections';
import { requireBill, unpaidLinesOf } from '@/sales/operations/bills';
import { submitCart } from '@/sales/operations/cart';
import { hasPaidParts } from '@/sales/operations/paidParts';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import type { Printing } from './printContext';

/** Submits the cart and stores the open bill's totals on it. Gives its id, or nothing when there is nothing to pay. */
export function preparePreSettlementBill(terminal: Printing): string | undefined {
  const billId = terminal.store.getState().openTrans.transactionId;
  submitCart(terminal, billId);
  if (!unpaidLinesOf(terminal.db, billId).exists()) return undefined;
  // A bill with paid parts keeps the totals of the whole; its paper is priced from what is left.
  if (!hasPaidParts(terminal.db, requireBill(terminal.db, billId)))
    preSettlementPresave(terminal, billId, currentPriceSummary(terminal));
  return billId;
}
