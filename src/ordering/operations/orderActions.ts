import { RESET_PAID_AMOUNT } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { withVoidedTableDocket } from '@/printing/operations/kitchenPrinting';
import { preSettlementPresave } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { type Seller, unpaidLinesOf } from '@/sales/operations/bills';
import { deleteAllCartItems, submitCart } from '@/sales/operations/cart';
import { isEmptyQuickHold, leaveBill, openBillId, switchOpenTrans } from '@/sales/operations/openBill';
import { updateTransItemStatus } from '@/sales/operations/orderLines';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';

/** Sends the cart and leaves the bill. False when a quick-service order has nothing to hold. */
export function holdOrder(terminal: Seller): boolean {
  const billId = openBillId(terminal);
  if (isEmptyQuickHold(terminal, billId)) return false;
  submitCart(terminal, billId);
  leaveBill(terminal);
  return true;
}

/** Sends the cart. False when there is nothing to pay. */
export function prepareCheckout(terminal: Seller, { keepsPayments = false } = {}): boolean {
  const billId = openBillId(terminal);
  submitCart(terminal, billId);
  if (!unpaidLinesOf(terminal.db, billId).exists()) return false;
  if (!keepsPayments) terminal.store.dispatch(RESET_PAID_AMOUNT());
  return true;
}

/** The cart goes to the bill that it was filled for, so that nothing is lost by the switch. */
export function switchOrder(terminal: Seller, billId: string): void {
  const currentId = openBillId(terminal);
  if (currentId) submitCart(terminal, currentId);
  switchOpenTrans(terminal, billId);
}

/** The voided bill keeps all that was ordered on it, the cart included, and its totals. */
export function voidTable(terminal: Terminal): void {
  const billId = openBillId(terminal);
  submitCart(terminal, billId);
  preSettlementPresave(terminal, billId, currentPriceSummary(terminal));
  withVoidedTableDocket(terminal, billId, () => updateTransactionStatus(terminal, billId, 'Voided'));
  leaveBill(terminal);
}

/** The bill stays open, and the kitchen never hears of the cart. */
export function voidAllItems(terminal: Seller): void {
  updateTransItemStatus(terminal, openBillId(terminal), 'Voided');
  deleteAllCartItems(terminal);
}
