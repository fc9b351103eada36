import {
  CLEAR_CART_ITEM,
  ENABLE_AUTOTABLE_DAILY_SEQUENCE,
  ENABLE_QUICK_SERVICE_MODE,
  ENABLE_TESTING_MODE,
} from '@/core/store';
import type { Seller } from '@/sales/operations/bills';
import { leaveBill, resetEmptyQuickDraft } from '@/sales/operations/openBill';
import { findQuickDraft } from '@/sales/operations/quickDrafts';
import { choosePos } from '@/session/operations/workplace';

/** Left open, such a bill would take a real guest's payment, which is then never uploaded. */
function deleteOpenTestBills(terminal: Seller): void {
  const { db, store } = terminal;
  const { openTrans, cartList } = store.getState();
  const bills = db.query('TransactionV2').where("isTest == true AND status == 'Unpaid'");
  const billIds = bills.keys();
  db.write((tx) => {
    tx.deleteAll(tx.query('TransItemV2').where('transactionId IN $0', billIds));
    tx.deleteAll(bills);
  });
  const wasOpen = billIds.includes(openTrans.transactionId);
  if (wasOpen) leaveBill(terminal);
  if (wasOpen || billIds.includes(cartList.transactionId)) store.dispatch(CLEAR_CART_ITEM());
}

export function switchTestingMode(terminal: Seller, isOn: boolean): void {
  const { store } = terminal;
  if (!isOn) deleteOpenTestBills(terminal);
  store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode: isOn }));
  if (store.getState().generalSetting.isEnabled_quickServiceMode) resetEmptyQuickDraft(terminal);
}

export function switchQuickService(terminal: Seller, isOn: boolean): void {
  const { dispatch, getState } = terminal.store;
  // Dishes that are being chosen keep their order, or they would go to the next table.
  if (!isOn && getState().cartList.cartItems.length === 0) resetEmptyQuickDraft(terminal);
  dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: isOn }));
  // Else a number is free again once its guest has paid, while the kitchen still cooks.
  if (isOn) dispatch(ENABLE_AUTOTABLE_DAILY_SEQUENCE({ isEnabled_autoTableDailySequence: true }));
}

/** False, and nothing changes, while the operator has open bills at this outlet. An empty quick draft is none. */
export function switchPos(terminal: Seller, posId: string): boolean {
  const { db, store } = terminal;
  const { generalSetting, userAuth, openTrans } = store.getState();
  if (!posId || posId === generalSetting.isSelected_POSID) return true;
  const draft = findQuickDraft(terminal, openTrans.transactionId);
  const openBills = db
    .query('TransactionV2')
    .where("status == 'Unpaid' AND outletId == $0", generalSetting.selectedOutlet_id)
    .where('tableUserName == $0 AND id != $1', userAuth.userName, draft ? draft.id : '');
  if (openBills.exists()) return false;
  if (draft) resetEmptyQuickDraft(terminal);
  choosePos(terminal, posId);
  return true;
}
