import { changePaidAmount, clearPayments } from '@/checkout/operations/payments';
import type { Database, TransactionV2, TransItemV2, Write } from '@/core/database';
import {
  ADD_SPLIT_TRANSITEM,
  type AppStore,
  LOGIN_USER,
  RESET_PAID_AMOUNT,
  SET_COMPANY_SCHEMA,
  SET_IS_SPLIT,
  SET_OUTLET,
  SET_POSID,
} from '@/core/store';
import { knownPaymentMethods } from '@/payments/operations/paymentMethods';
import type { PaymentMethod } from '@/payments/rules/paymentMethods';
import type { Seller } from '@/sales/operations/bills';
import { addToCart, type ItemChoice, submitCart } from '@/sales/operations/cart';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { openBillId, openTrans } from '@/sales/operations/openBill';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { readTillContext } from '@/till/operations/openSession';
import { fromTillSessionRow } from '@/till/rules/tillRows';
import { sampleItem, sampleOutlet, samplePaymentMethod, samplePos } from './sampleRecords';

// A small catalogue with round figures, and the steps of a sale, for tests that need bills made by the real engine.

/** Item ids are these keys, and their PLU codes the same in capitals. */
const MENU = {
  rice: { titleName: 'Fried Rice', price: 1000 },
  tea: { titleName: 'Tea', price: 333 },
  cake: { titleName: 'Cake', price: 1200, hasStockCount: true },
  beer: { titleName: 'Beer', price: 550, isDiscountable: false, excludedTaxId: ['service'] },
  fish: { titleName: 'Fish by Weight', price: 5000, isOpenQuantity: true },
};
export const CAKE_STOCK = 10;

/** By `modifierNo`, from 1. Two share a name. */
const MODIFIERS = [
  ['Egg', 150],
  ['Spicy', 0],
  ['Large', 100],
  ['Large', 300],
] as const;

/** Lines are untaxed unless they are given this sales category: 10 % service charge on the nett, and 6 % tax. */
export const TAXED = 2;

export const CASH = { quarnSubFuncId: 1, titleName: 'Cash', quarnFuncId: 1, hasChange: true };
export const CARD = { quarnSubFuncId: 2, titleName: 'Card', quarnFuncId: 2, hasChange: false };

function storeCatalogue(tx: Write, outletId: string): void {
  tx.create('CategoryV2', { id: 'food', categoryNo: 1, titleName: 'Food', categorySortingNo: 1 });
  for (const [id, item] of Object.entries(MENU))
    tx.create('ItemV2', sampleItem({ id, pluNo: id.toUpperCase(), ...item }));
  const stock = { id: 'cake-stock', item_id: 'cake', outlet_id: outletId, stock_qty: CAKE_STOCK, seenQty: CAKE_STOCK };
  tx.create('ItemStockV2', { ...stock, synced: true });
  for (const [index, [modifierName, modifierPrice]] of MODIFIERS.entries()) {
    const modifierNo = index + 1;
    tx.create('ModifierV2', {
      id: `modifier-${modifierNo}`,
      modifierNo,
      modifierName,
      modifierName_CN: '',
      modifierPrice,
    });
  }
  const tax = { isInclusive: false, isAppliedToNett: false, isDiscInclusive: true };
  tx.create('TaxV2', { ...tax, id: 'service', taxCode: 1, titleName: 'Service', taxRate: 10, isAppliedToNett: true });
  tx.create('TaxV2', { ...tax, id: 'sst', taxCode: 2, titleName: 'SST', taxRate: 6 });
  const flags = { isActive: true, isStayOn: false, isPrintCustomer: false, isHomeDelivery: false, hasTimeFrame: false };
  const category = { ...flags, categoryName_cn: '' };
  tx.create('SalesCategoryV2', { ...category, categoryID: 1, categoryName: 'Takeaway' });
  tx.create('SalesCategoryV2', { ...category, categoryID: TAXED, categoryName: 'Dine In', taxCode: [1, 2] });
  for (const method of [CASH, CARD]) tx.create('PaymentMethodV2', samplePaymentMethod(method));
}

/** Fills an empty terminal. After `signIn` it keeps that outlet and POS; otherwise it selects ones of its own. */
export function setUpCafe({ db, store }: { db: Database; store: AppStore }, posNumber = 1): void {
  if (!store.getState().generalSetting.selectedOutlet_id) {
    store.dispatch(SET_COMPANY_SCHEMA({ companySchema: 'cafe', companyName: 'Cafe' }));
    store.dispatch(SET_OUTLET({ selectedOutlet_id: 'outlet-1', selectedOutlet_name: 'Main Street' }));
    store.dispatch(SET_POSID({ isSelected_POSID: `POS${posNumber}`, isSelected_POSTitle: 'Counter' }));
    store.dispatch(LOGIN_USER({ userName: 'Aida', userToken: '1' }));
  }
  const { selectedOutlet_id, isSelected_POSID } = store.getState().generalSetting;
  db.write((tx) => {
    tx.create('OutletV2', sampleOutlet({ id: selectedOutlet_id }));
    tx.create('PosDetailsV2', samplePos({ POSID: isSelected_POSID, id_int: posNumber }));
    storeCatalogue(tx, selectedOutlet_id);
  });
}

/** Switches the till on and stores a newly opened session, which the back end has yet to get. Gives its id. */
export function openTestTill(terminal: Seller, openingFloat = 0): string {
  const context = readTillContext(terminal);
  const { outletId, posId, companySchema } = context;
  const row = { id: crypto.randomUUID(), outlet_id: outletId, pos_id: posId, opening_float: openingFloat };
  return terminal.db.write((tx) => {
    tx.upsert('TillSettingsV2', { outletId, companySchema, settings: '{"enabled":true}', fetchedAt: terminal.now() });
    const opening = { openedAt: terminal.now(), openedHere: true, openUploaded: false, closeUploaded: false };
    return tx.create('TillSessionV2', { ...fromTillSessionRow(row, context), ...opening }).id;
  });
}

export function table(number: number) {
  return { tableId: `table-${number}`, tableName: String(number), quarnTableId: number, headCount: 2 };
}

/** Opens the table, submits the items, and gives the id of its bill, which stays open. */
export function order(terminal: Seller, tableNumber: number, ...items: ItemChoice[]): string {
  const { billId } = openTrans(terminal, table(tableNumber));
  for (const item of items) addToCart(terminal, item);
  submitCart(terminal, billId);
  return billId;
}

type Method = Pick<PaymentMethod, 'quarnSubFuncId'>;

/** A tap on the method's tile, or an amount typed for it. */
export function enterPayment(terminal: Seller, { quarnSubFuncId }: Method, amount?: number): void {
  const method = knownPaymentMethods(terminal.db).find((known) => known.quarnSubFuncId === quarnSubFuncId);
  if (!method) throw new Error(`There is no payment method ${quarnSubFuncId}`);
  changePaidAmount(terminal, amount === undefined ? { type: 'tap', method } : { type: 'typed', method, amount });
}

export const checkOpenBill = (terminal: Seller) =>
  checkCompletion(terminal, openBillId(terminal), currentPriceSummary(terminal));

/** Enters one payment for the open bill, of all that is due unless an amount is given, and checks the completion. */
export function tender(terminal: Seller, method: Method = CASH, amount?: number) {
  clearPayments(terminal);
  enterPayment(terminal, method, amount);
  return checkOpenBill(terminal);
}

export function pay(terminal: Seller, method?: Method, amount?: number): TransactionV2 {
  return completeTransaction(terminal, tender(terminal, method, amount));
}

/** Pays these units of the open bill as a split part, and gives the part. */
export function payPart(terminal: Seller, units: readonly Pick<TransItemV2, '_id' | 'id' | 'qty'>[], method?: Method) {
  const { dispatch } = terminal.store;
  dispatch(RESET_PAID_AMOUNT());
  dispatch(SET_IS_SPLIT(true));
  for (const { _id, id, qty } of units) dispatch(ADD_SPLIT_TRANSITEM({ _id, id, qty }));
  try {
    return pay(terminal, method);
  } finally {
    dispatch(RESET_PAID_AMOUNT());
  }
}
