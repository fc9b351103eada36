import { type TransactionV2, transItemsOf } from '@/core/database';
import {
  type CartLine,
  CLEAR_CART_ITEM,
  CLEAR_DISCOUNT_CENTS,
  CLEAR_VOUCHER_SUMMARY,
  clearOpenBillState,
  RESET_MEMBERSHIP_SESSION,
  RESET_PAID_AMOUNT,
  SET_CART_OWNER,
  SET_OPEN_TRANSACTION,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { type BillTable, createTransaction } from './billCreation';
import { billTakingOver, openBillsOnTable, type Seller } from './bills';
import { deleteEmptyAutoTableDraft, findEmptyAutoTableDraft, nextOrderNumber } from './quickDrafts';

/** Dishes that were never sent, and the bill that they were chosen for. */
export interface UnsentDishes {
  bill: TransactionV2;
  lines: readonly CartLine[];
}

interface LeftBill {
  kept?: UnsentDishes;
  dropped?: UnsentDishes;
  /** With nothing in the cart. */
  closed?: TransactionV2;
}

export interface OpenedBill {
  billId: string;
  /** What the cart held for another bill. It is on no bill now, so staff must hear of it. */
  dropped?: UnsentDishes;
}

export const openBillId = ({ store }: Seller) => store.getState().openTrans.transactionId;

/** The one way out of a bill, whether it is held, paid, voided or closed elsewhere. The cart stays tied to it. */
export function leaveBill({ store }: Pick<Terminal, 'store'>): void {
  store.dispatch(RESET_PAID_AMOUNT());
  clearOpenBillState(store);
}

/** Takes vouchers, points, cashback and credit off the open bill. Its member stays logged in. */
export function dropMemberChoices({ store: { dispatch } }: Pick<Terminal, 'store'>): void {
  dispatch(CLEAR_VOUCHER_SUMMARY());
  dispatch(RESET_MEMBERSHIP_SESSION());
  dispatch(CLEAR_DISCOUNT_CENTS());
}

function enterBill(terminal: Seller, billId: string, { takesCart = false } = {}): OpenedBill {
  const { cartItems: lines, transactionId: ownerId } = terminal.store.getState().cartList;
  const { dispatch } = terminal.store;
  const owner = takesCart ? undefined : terminal.db.get('TransactionV2', ownerId);
  const dropped = owner && billTakingOver(terminal.db, owner).id !== billId ? { bill: owner, lines } : undefined;
  if (openBillId(terminal) !== billId) dispatch(RESET_PAID_AMOUNT());
  if (lines.length > 0) dispatch(dropped ? CLEAR_CART_ITEM() : SET_CART_OWNER({ transactionId: billId }));
  dispatch(SET_OPEN_TRANSACTION({ transactionId: billId }));
  return { billId, dropped };
}

/**
 * Leaves the open bill when it was paid, voided, merged or deleted meanwhile, and opens the one that it was merged into.
 * Dishes in its cart go along, or to the next quick order. Else they are dropped.
 */
export function leaveClosedBill(terminal: Seller): LeftBill {
  const { db, store } = terminal;
  const billId = openBillId(terminal);
  const bill = db.get('TransactionV2', billId);
  if (!billId || bill?.status === 'Unpaid') return {};
  const { cartList, generalSetting } = store.getState();
  leaveBill(terminal);
  if (!bill) return {};
  const unsent = { bill, lines: cartList.cartItems };
  const successor = billTakingOver(db, bill);
  const isMerged = successor.status === 'Unpaid';
  if (isMerged) enterBill(terminal, successor.id);
  if (unsent.lines.length === 0) return isMerged ? {} : { closed: bill };
  if (isMerged || generalSetting.isEnabled_quickServiceMode) return { kept: unsent };
  store.dispatch(CLEAR_CART_ITEM());
  return { dropped: unsent };
}

/** A start begins without an open bill, unless dishes were being chosen for one: it comes back with them. */
export function returnToCart(terminal: Pick<Terminal, 'db' | 'store'>): void {
  const { transactionId } = terminal.store.getState().cartList;
  if (terminal.db.get('TransactionV2', transactionId)) terminal.store.dispatch(SET_OPEN_TRANSACTION({ transactionId }));
}

/** Opens the table's unpaid bill, or a new one. A member who was logged in beforehand stays. */
export function openTrans(terminal: Seller, table: BillTable): OpenedBill {
  const bills = openBillsOnTable(terminal.db, table.tableId);
  const isTesting = terminal.store.getState().generalSetting.isEnabled_testingMode;
  const held = (isTesting ? bills : bills.where('isTest != true')).first();
  return enterBill(terminal, (held ?? createTransaction(terminal, table)).id);
}

export function openQuickBill(terminal: Seller): OpenedBill {
  const table = { tableId: crypto.randomUUID(), headCount: 1, ...nextOrderNumber(terminal) };
  const draft = createTransaction(terminal, table, { isAutoTable: true, deferUpload: true });
  return enterBill(terminal, draft.id, { takesCart: true });
}

export function switchOpenTrans(terminal: Seller, billId: string): OpenedBill {
  const previousId = openBillId(terminal);
  if (!billId || billId === previousId) return { billId: previousId };
  deleteEmptyAutoTableDraft(terminal.db, previousId);
  if (previousId) leaveBill(terminal);
  return enterBill(terminal, billId);
}

/** Leaves and deletes the open bill when it is an empty draft, and says whether it was. */
export function resetEmptyQuickDraft(terminal: Seller, { onlyIfBefore }: { onlyIfBefore?: Date } = {}): boolean {
  const draft = findEmptyAutoTableDraft(terminal.db, openBillId(terminal));
  if (!draft || (onlyIfBefore && draft.startDatetime >= onlyIfBefore)) return false;
  leaveBill(terminal);
  return deleteEmptyAutoTableDraft(terminal.db, draft.id);
}

/** True when a quick-service order has nothing to hold. One whose guest orders by phone may still be empty. */
export function isEmptyQuickHold({ db, store }: Seller, billId: string): boolean {
  const { generalSetting, cartList } = store.getState();
  const hasLinkOut = db.get('TransactionV2', billId)?.hasLinkOut;
  const isEmpty = cartList.cartItems.length === 0 && !hasLinkOut && !transItemsOf(db, billId).exists();
  return generalSetting.isEnabled_quickServiceMode && isEmpty;
}
