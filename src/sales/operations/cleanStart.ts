import { CLEAR_CART_ITEM, ENABLE_TESTING_MODE, REMOVE_CART_ITEM } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { leaveBill, returnToCart } from './openBill';
import { deleteEmptyAutoTableDraft } from './quickDrafts';

type Starting = Pick<Terminal, 'db' | 'store'>;

function tidyCart({ db, store }: Starting): void {
  const { cartList, generalSetting } = store.getState();
  const owner = db.get('TransactionV2', cartList.transactionId);
  if (owner ? owner.isTest : generalSetting.isEnabled_testingMode) store.dispatch(CLEAR_CART_ITEM());
  // The store's file lags behind the database: after a crash the cart may hold lines that were submitted.
  for (const { id } of cartList.cartItems) if (db.get('TransItemV2', id)) store.dispatch(REMOVE_CART_ITEM({ id }));
}

/**
 * Runs before any worker. Nothing is left of the last guest's checkout or of tests, and no bill is open but the one that
 * dishes in the cart wait for.
 */
export function cleanStart(terminal: Starting): void {
  const { db, store } = terminal;
  tidyCart(terminal);
  db.write((tx) => {
    const { openTrans, cartList } = store.getState();
    if (openTrans.transactionId !== cartList.transactionId) deleteEmptyAutoTableDraft(db, openTrans.transactionId);
    tx.deleteAll(tx.query('TransItemV2').where('isTest == true'));
    tx.deleteAll(tx.query('TransactionV2').where('isTest == true'));
    // An earlier release took such rates over from the back end, and no dish with that tax can be ordered.
    tx.deleteAll(tx.query('TaxV2').where('taxRate < 0 OR taxRate > 100'));
  });
  leaveBill(terminal);
  returnToCart(terminal);
  store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode: false }));
}
