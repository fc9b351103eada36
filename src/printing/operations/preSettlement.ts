import { preSettlementPresave } from '@/sales/operations/billCorrections';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { submitCart } from '@/sales/operations/cart';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import type { Printing } from './printContext';

/** Submits the cart and stores the open bill's totals on it. Gives its id, or nothing when there is nothing to pay. */
export function preparePreSettlementBill(terminal: Printing): string | undefined {
  const billId = terminal.store.getState().openTrans.transactionId;
  submitCart(terminal, billId);
  if (!unpaidLinesOf(terminal.db, billId).exists()) return undefined;
  preSettlementPresave(terminal, billId, currentPriceSummary(terminal));
  return billId;
}
