/*
 * Builds a varied set of sales for report tests by running them through the real selling
 * operations. The catalogue and two taxed sales categories are stored first, then each bill is
 * seated at a new table, changed or discounted, and paid. All steps share one database, one store
 * and its single open bill, so their order matters: payments act on whichever bill was seated
 * last.
 */
import dayjs from 'dayjs';
import { transItemsOf } from '@/core/database';
import { ENABLE_TESTING_MODE, SET_BILL_DISC } from '@/core/store';
import { updateTransactionPayment } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import type { Seller } from '@/sales/operations/bills';
import { addToCart, type ItemChoice, submitCart } from '@/sales/operations/cart';
import { leaveBill, openTrans } from '@/sales/operations/openBill';
import { updateTransItem } from '@/sales/operations/orderLines';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { CARD, CASH, pay, payPart, table } from './cafe';
import { sampleItem, samplePaymentMethod } from './sampleRecords';

/** As rows: a terminal that syncs keeps only the items that its back end has. */
export const REPORT_DAY_ITEMS = [
  { id: 'Tea', title_name: 'Tea', price: 500, production_cost: 100 },
  { id: 'Rice', title_name: 'Rice', price: 1200, production_cost: 400 },
  { id: 'Cake', title_name: 'Cake', price: 800, production_cost: 0 },
];

function storeCatalogue({ db }: Seller) {
  return db.write((tx) => {
    for (const { id, price, production_cost: productionCost } of REPORT_DAY_ITEMS) {
      // The item may already be there from a sync, hence the upsert.
      tx.upsert('ItemV2', sampleItem({ id, pluNo: id, titleName: id, price, productionCost }));
    }
    for (const method of [CASH, CARD]) tx.upsert('PaymentMethodV2', samplePaymentMethod(method));
    const taxed = (name: string, taxCode: number, taxRate: number, isInclusive: boolean) => {
      const tax = { id: name, titleName: `${name} tax`, taxCode, taxRate };
      tx.create('TaxV2', { ...tax, isInclusive, isDiscInclusive: isInclusive, isAppliedToNett: false });
      // The sales categories must exist before this runs; they are looked up by name and only
      // given their tax.
      const { categoryID } = tx.query('SalesCategoryV2').where('categoryName == $0', name).first()!;
      return tx.update('SalesCategoryV2', categoryID, { taxCode: [taxCode] }).categoryID;
    };
    return { dineIn: taxed('Dine In', 91, 10, false), takeaway: taxed('Takeaway', 92, 6, true) };
  });
}

/** Sells, through the engine, a day with all that a report can get wrong. Gives the two sales categories' ids. */
export function sellReportDay(today: Seller) {
  const { db, store } = today;
  // Only the clock differs: this seller writes to the same database and store as today's.
  const yesterday = { ...today, now: () => dayjs(today.now()).subtract(1, 'day').toDate() };
  const { dineIn, takeaway } = storeCatalogue(today);
  let tables = 0;

  function seat(seller: Seller, headCount: number, ...items: ItemChoice[]) {
    leaveBill(seller);
    const { billId } = openTrans(seller, { ...table(++tables), headCount });
    // The item is spread last, so its own sales category replaces the dine-in default.
    for (const item of items) addToCart(seller, { salesCategoryId: dineIn, ...item });
    submitCart(seller, billId);
    return transItemsOf(db, billId).all();
  }

  // Two teas and one rice come to 2 × 500 + 1200 = 2200 before the bill discount and the tax, so
  // 5000 in cash leaves change.
  seat(today, 4, { itemId: 'Tea', qty: 2 }, { itemId: 'Rice', qty: 1 });
  store.dispatch(SET_BILL_DISC({ billDiscFeat: DISCOUNT.percentage, billDiscParam: 10 }));
  pay(today, CASH, 5000);

  const less100 = { itemDiscFeat: DISCOUNT.amount, itemDiscParam: 100 };
  // The cake costs 800 - 100 = 700 with its 6 % tax already inside the price.
  seat(today, 1, { itemId: 'Cake', qty: 1, salesCategoryId: takeaway, ...less100 });
  // Paid in cash, then corrected to card, so the payment method changes after completion.
  updateTransactionPayment(today, pay(today, CASH, 1000).id, CARD);

  const [shared] = seat(today, 3, { itemId: 'Rice', qty: 3 });
  // Each pass pays one unit of the same line, so one order of three ends as three card payments of
  // 1200 before tax.
  for (let guest = 0; guest < 3; guest++) payPart(today, [{ ...shared!, qty: 1 }], CARD);

  const [, tea] = seat(yesterday, 2, { itemId: 'Rice', qty: 1 }, { itemId: 'Tea', qty: 1 });
  // The tea is set to zero before payment, leaving the rice alone to be paid.
  updateTransItem(yesterday, { ...tea!, qty: 0 });
  // Sold on yesterday's clock but refunded on today's, so the sale and its reversal fall on
  // different days.
  updateTransactionStatus(today, pay(yesterday, CARD).id, 'Refunded');

  // The mode lives in the shared store, so it is on before the bill is opened and off again once
  // it is paid; otherwise it would carry over to whatever the test sells next.
  store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode: true }));
  seat(today, 2, { itemId: 'Tea', qty: 1 });
  pay(today);
  store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode: false }));
  leaveBill(today);
  return { dineIn, takeaway };
}
