import { transItemsOf } from '@/core/database';
import {
  CLEAR_CART_ITEM,
  CLEAR_DISCOUNT_CENTS,
  CLEAR_VOUCHER_SUMMARY,
  clearOpenTrans,
  RESET_MEMBERSHIP_SESSION,
  RESET_PAID_AMOUNT,
  SET_CART_OWNER,
  SET_OPEN_TRANSACTION,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { type BillTable, createTransaction } from './billCreation';
import { openBillsOnTable, type Seller } from './bills';
import { deleteEmptyAutoTableDraft, findEmptyAutoTableDraft, nextOrderNumber } from './quickDrafts';

export interface OpenedBill {
  billId: string;
  /** The cart held another bill's lines and was emptied. */
  clearedCart: boolean;
}

export const openBillId = ({ store }: Seller) => store.getState().openTrans.transactionId;

/** The one way out of a bill, whether it is held, paid, voided or closed elsewhere. The cart stays tied to it. */
export function leaveBill({ store }: Pick<Terminal, 'store'>): void {
  store.dispatch(RESET_PAID_AMOUNT());
  clearOpenTrans(store);
}

/** Takes vouchers, points, cashback and credit off the open bill. Its member stays logged in. */
export function dropMemberChoices({ store: { dispatch } }: Pick<Terminal, 'store'>): void {
  dispatch(CLEAR_VOUCHER_SUMMARY());
  dispatch(RESET_MEMBERSHIP_SESSION());
  dispatch(CLEAR_DISCOUNT_CENTS());
}

function enterBill(terminal: Seller, billId: string, { takesCart = false } = {}): OpenedBill {
  const { cartItems, transactionId: ownerId } = terminal.store.getState().cartList;
  const { dispatch } = terminal.store;
  const clearedCart = !takesCart && ownerId !== billId && terminal.db.get('TransactionV2', ownerId) !== undefined;
  if (openBillId(terminal) !== billId) dispatch(RESET_PAID_AMOUNT());
  if (cartItems.length > 0) dispatch(clearedCart ? CLEAR_CART_ITEM() : SET_CART_OWNER({ transactionId: billId }));
  dispatch(SET_OPEN_TRANSACTION({ transactionId: billId }));
  return { billId, clearedCart };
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
  if (!billId || billId === previousId) return { billId: previousId, clearedCart: false };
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
