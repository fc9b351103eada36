/*
 * Changes a row of the cart list, whether it still lies in the cart or was sent already. The row's
 * isSent picks the operation, and both kinds take the same arguments, so callers need not tell
 * them apart.
 */
import type { Terminal } from '@/core/terminal';
import type { Seller } from '@/sales/operations/bills';
import { deleteCartListItem, updateCartListItem } from '@/sales/operations/cart';
import { updateTransItem, voidTransItem } from '@/sales/operations/orderLines';
import { type ItemDiscount, NO_ITEM_DISCOUNT } from '@/sales/rules/linePricing';
import { syncTransactionsSupa, syncTransItemsSupa } from '@/sync/operations/bills/billPull';
import type { CartListRow } from '../rules/cartRows';

/** Gives `units` of the line the discount; the others stay without one. */
export function discountLine(terminal: Seller, row: CartListRow, discount: ItemDiscount, units?: number): void {
  // The discount's fields are laid over the row's own, so a new discount replaces the earlier one.
  const update = row.isSent ? updateTransItem : updateCartListItem;
  update(terminal, { ...row, ...discount }, units);
}

export function removeLineDiscount(terminal: Seller, row: CartListRow): void {
  discountLine(terminal, row, NO_ITEM_DISCOUNT);
}

/** Voids a sent line, deletes one of the cart. */
export function removeLine(terminal: Seller, row: CartListRow): void {
  const remove = row.isSent ? voidTransItem : deleteCartListItem;
  remove(terminal, row);
}

export async function refreshRecentBills(terminal: Terminal): Promise<void> {
  // The pulls run in turn, and a failure here keeps the bills from being pulled.
  await syncTransItemsSupa(terminal, { recentOnly: true });
  await syncTransactionsSupa(terminal, { recentOnly: true });
}
