/*
 * Plays seeded random runs of sales operations on a test terminal and checks at intervals that
 * bills, payments, till and stock still agree. One order is taken first so that there is a bill to
 * pick; after that each step opens a picked bill, runs one random operation on it and leaves it
 * again. An operation may refuse with a SalesError, and the books must agree after a refusal too.
 * Steps share the terminal's database and store, while the check of the books reads the database
 * alone.
 */
import { CARD, CASH, openTestTill, pay, setUpCafe, TAXED, table } from '@tests/support/cafe';
import { type SeededRandom, seededRandom } from '@tests/support/seededRandom';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it, onTestFinished, vi } from 'vitest';
import { type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import {
  ADD_SPLIT_TRANSITEM,
  SET_BILL_DISC,
  SET_CASHBACK_DISCOUNT_CENTS,
  SET_IS_SPLIT,
  SET_MEMBERSHIP_POINTS_DISCOUNT,
  SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS,
  SET_VOUCHER_DISCOUNT_CENTS,
} from '@/core/store';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { summariseTillEntries } from '@/till/rules/tillSummary';
import { SalesError } from '../rules/salesError';
import { type BillRow, type MemberRow, memberRows, openBillRows, storedBillRows } from '../rules/totalRows';
import { updateTransactionPayment } from './billCorrections';
import { updateTransactionStatus } from './billReversal';
import type { Seller } from './bills';
import { addToCart, submitCart } from './cart';
import { leaveBill, openTrans, switchOpenTrans } from './openBill';
import { deleteTransItem, updateTransItem, updateTransItemStatus } from './orderLines';
import { isPaidUpInParts, leftToPay } from './paidParts';
import { currentPriceSummary } from './priceSummaryUpdater';
import { mergeTransactionTable, updateTransactionTable } from './tableMoves';

// Unlike the busy day, these steps do not ask whether they make sense: any of them may hit any recent bill.

const SEEDS = Array.from({ length: Number(process.env.SALES_SEEDS ?? 4) }, (_, seed) => seed);
const STEPS = 400;
/**
 * Too much to run out: at most 401 orders of at most 4 cakes take 1,604, so a lack of stock never
 * hides another fault.
 */
const OPENING_STOCK = 100_000;

type Shop = Seller & SeededRandom;
type Step = (shop: Shop, bill: TransactionV2, line: TransItemV2) => unknown;

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);
const someTable = (shop: Shop) => table(shop.between(1, 5));
/**
 * Feature 1 takes off an amount, which may exceed the price of the line, and feature 2 a
 * percentage.
 */
const someDiscount = ({ between, pick }: Shop) =>
  pick([
    [0, 0],
    [1, between(1, 3000)],
    [2, between(1, 100)],
  ] as const);

function takeOrder(shop: Shop): void {
  const { billId } = openTrans(shop, someTable(shop));
  // Cake is in each order because the stock check counts cakes, and because playStep needs a line
  // to pick.
  for (const itemId of ['cake', 'tea', 'beer', 'fish'].filter((id) => id === 'cake' || shop.chance(0.3))) {
    const [itemDiscFeat, itemDiscParam] = someDiscount(shop);
    const qty = itemId === 'fish' ? shop.between(1, 999) / 1000 : shop.between(1, 4);
    addToCart(shop, { itemId, qty, itemDiscFeat, itemDiscParam, salesCategoryId: shop.pick([1, TAXED]) });
  }
  submitCart(shop, billId);
}

/** What is in the prices already is no part of the sum. A total in between is that of the rows above it. */
function expectRowsToAddUp(rows: readonly (BillRow | MemberRow)[]): void {
  let total = 0;
  for (const row of rows) {
    // A total is compared, not added. Rows of 1000, -200, an inclusive tax of 50 and an added tax
    // of 80 must show 880.
    if (row.kind === 'grandTotal' || row.kind === 'finalTotal') expect(row.amount).toBe(total);
    else if (row.kind !== 'tax' || !row.isInclusive) total += row.amount;
  }
  expect(rows.at(-1)?.kind).toMatch(/Total$/);
}

function takePayment(shop: Shop): void {
  const [billDiscFeat, billDiscParam] = someDiscount(shop);
  const { dispatch } = shop.store;
  const sometimes = (most: number) => (shop.chance(0.2) ? shop.between(0, most) : 0);
  dispatch(SET_BILL_DISC({ billDiscFeat, billDiscParam }));
  // The limit is read after the bill discount is dispatched, since the discount can change what
  // the voucher may cover.
  dispatch(SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS(sometimes(currentPriceSummary(shop).voucherBaseBeforeTaxCents)));
  dispatch(SET_VOUCHER_DISCOUNT_CENTS(sometimes(3000)));
  dispatch(SET_MEMBERSHIP_POINTS_DISCOUNT(sometimes(3000)));
  dispatch(SET_CASHBACK_DISCOUNT_CENTS(sometimes(3000)));
  const summary = currentPriceSummary(shop);
  expectRowsToAddUp([...openBillRows(summary, { billDiscFeat, billDiscParam }), ...memberRows(summary)]);
  // Nothing is tendered yet, so the change is what is owed, below zero: -1250 means 1250 due.
  const due = -summary.change;
  if (shop.chance(0.5)) pay(shop, CARD, due);
  else pay(shop, CASH, due + shop.between(-100, 2000));
}

const payPart: Step = (shop, bill) => {
  shop.store.dispatch(SET_IS_SPLIT(true));
  for (const line of transItemsOf(shop.db, bill.id).all()) {
    // Whole quantities ignore what the line still has, so a part may ask for too much. A weighed
    // line goes in undivided.
    const qty = Number.isInteger(line.qty) ? shop.between(1, 4) : line.qty;
    if (shop.chance(0.6)) shop.store.dispatch(ADD_SPLIT_TRANSITEM({ ...line, qty }));
  }
  takePayment(shop);
};

const editLine: Step = (shop, _bill, line) => {
  const [itemDiscFeat, itemDiscParam] = someDiscount(shop);
  const edit = { ...line, qty: shop.pick([line.qty, shop.between(0, 3)]), itemDiscFeat, itemDiscParam };
  updateTransItem(shop, edit, shop.chance(0.3) ? undefined : shop.pick([1, edit.qty]));
};

/**
 * Repeated entries act as weights: takeOrder is 3 of the 16 entries, a merge is 1.
 */
const ALL_STEPS: Step[] = [
  ...[takeOrder, takeOrder, takeOrder, takePayment, takePayment, payPart, payPart, payPart, editLine, editLine],
  (shop, _bill, line) => deleteTransItem(shop, line),
  (shop, bill) => shop.chance(0.3) && updateTransItemStatus(shop, bill.id, 'Voided'),
  (shop, bill) => updateTransactionStatus(shop, bill.id, shop.pick(['Voided', 'Refunded'])),
  (shop, bill) => updateTransactionPayment(shop, bill.id, shop.pick([CASH, CARD])),
  (shop, bill) => updateTransactionTable(shop, bill.id, someTable(shop)),
  (shop, bill) => mergeTransactionTable(shop, [bill.id], someTable(shop).tableId),
];

function playStep(shop: Shop): void {
  const bills = shop.db.query('TransactionV2').all();
  // Closed bills stay among the choices so that refusals are tried. An unpaid bill among the last
  // four is listed twice.
  const bill = shop.pick([...bills.slice(-4), ...bills.filter(({ status }) => status === 'Unpaid')]);
  switchOpenTrans(shop, bill.id);
  try {
    shop.pick(ALL_STEPS)(shop, bill, shop.pick(transItemsOf(shop.db, bill.id).all()));
  } catch (error) {
    // Only a SalesError is a refusal. A failed expectation inside a step is another error, so it
    // still ends the test.
    if (!(error instanceof SalesError)) throw error;
  }
  leaveBill(shop);
}

function expectBillToAddUp(bill: TransactionV2, lines: readonly TransItemV2[]): void {
  expectRowsToAddUp(storedBillRows(bill, lines));
  const taxes = lines.flatMap(({ taxDtls }) => taxDtls);
  const costs = lines.map((l) => l.subtotal - l.itemDiscAmount - l.billDiscAmount - (l.voucherDiscAmount ?? 0));
  const added = sum(taxes.map((tax) => (tax.isInclusive ? 0 : tax.amount)));
  // For example, costs of 850, added tax of 85, a voucher of 30 after tax and a round-off of -5
  // make 900.
  expect(sum(costs) + added - (bill.voucherDiscAfterTax ?? 0) + bill.roundOff).toBe(bill.grandTotal);
  expect(sum(taxes.map(({ amount }) => amount))).toBe(sum(bill.taxDtls.map(({ amount }) => amount)));
  expect(sum(bill.payments.map(({ payAmt }) => payAmt)) - bill.changeAmt).toBe(bill.grandTotal);
}

function expectBooksToAgree({ db }: Shop): void {
  const bills = db.query('TransactionV2').all();
  const [paid, open] = ['Paid', 'Unpaid'].map((wanted) => bills.filter(({ status }) => status === wanted));
  const soldOn = ({ id }: TransactionV2) => transItemsOf(db, id).where("status == 'Paid'").all();
  for (const bill of paid!) expectBillToAddUp(bill, soldOn(bill));
  expect(open!.filter((bill) => isPaidUpInParts(db, bill))).toEqual([]);
  expect(new Set(bills.map(({ receiptNo }) => receiptNo)).size).toBe(bills.length);

  const { methods } = summariseTillEntries(db.query('TillEntryV2').all().map(tillEntryAsRow), { openingFloat: 0 });
  // Voided and refunded bills are not in this sum, so their till entries must cancel out.
  expect(sum(methods.map(({ expected }) => expected))).toBe(sum(paid!.map(({ grandTotal }) => grandTotal)));

  // Units paid in a part count with the paid bills. Of 3 ordered cakes with 1 paid, only 2 are
  // added here.
  const ordered = open!.flatMap((bill) => leftToPay(db, bill).map(({ line, qty }) => ({ ...line, qty })));
  const cakes = [...paid!.flatMap(soldOn), ...ordered].filter(({ itemId }) => itemId === 'cake');
  expect(db.get('ItemStockV2', 'cake-stock')?.stock_qty).toBe(OPENING_STOCK - sum(cakes.map(({ qty }) => qty)));
}

it.each(SEEDS)('lines, payments, till and stock agree after any run of operations (seed %i)', async (seed) => {
  // deleteTransItem logs each refusal, which would flood the output of a run.
  onTestFinished(vi.spyOn(console, 'error').mockImplementation(() => {}).mockRestore);
  const { db, store, now } = await createTestTerminal();
  const shop = { db, store, now, ...seededRandom(seed) };
  setUpCafe(shop);
  openTestTill(shop);
  db.write((tx) => tx.update('ItemStockV2', 'cake-stock', { stock_qty: OPENING_STOCK }));
  takeOrder(shop);

  for (let step = 1; step <= STEPS; step++) {
    playStep(shop);
    if (step % 20 === 0) expectBooksToAgree(shop);
  }
  // A run in which nearly all steps were refused would agree as well, but prove little.
  expect(db.query('TransactionV2').where("status == 'Paid'").count()).toBeGreaterThan(10);
});
