/*
 * Pays bills on test terminals, then refunds them, corrects their payment or gives money back, and
 * checks the result in the bill, the till entries and the cake stock. Most checks go through the
 * till entries: one helper lists them as booked, another sums them up per payment method. A
 * refusal comes back as a reason and a success as undefined, so the tests compare return values as
 * well as money. The tests with two terminals push and pull in a fixed order, because that order
 * decides whose payment the bill keeps and which till owes money back. Amounts are in cents.
 */
import { CAKE_STOCK, CARD, CASH, openTestTill, order, pay, setUpCafe } from '@tests/support/cafe';
import { addOperator } from '@tests/support/operators';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { sampleOutlet, samplePaymentMethod } from '@tests/support/sampleRecords';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { pull, push, withSharedBill } from '@tests/support/twoTerminals';
import { expect, test } from 'vitest';
import type { Write } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { SET_OUTLET, SET_POSID } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { deleteTransItem } from '@/sales/operations/orderLines';
import { costOfItems } from '@/sync/rules/paymentNotes';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { summariseTillEntries } from '@/till/rules/tillSummary';
import {
  confirmReturn,
  correctPayment,
  moneyToHandOver,
  paymentsToReturn,
  refundBill,
  refundPlanOf,
  settleSurplus,
  surplusToSettle,
} from './paidBills';

/**
 * With `hasChange` a voucher may be overpaid and the difference is handed out in cash, so one sale
 * moves two methods: the voucher up and the drawer down.
 */
const VOUCHER = { ...CARD, quarnSubFuncId: 3, titleName: 'Gift RM20', hasChange: true };

/** 43.50, paid with 50.00 in cash. */
async function withPaidBill() {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  const sessionId = openTestTill(terminal);
  // The price is set before the order, so that the line is rung up at 4350. The 5000 in cash then
  // gives 650 change, and the sale entry holds 4350.
  terminal.db.write((tx) => tx.update('ItemV2', 'cake', { price: 4350 }));
  order(terminal, 1, { itemId: 'cake', qty: 1 });
  return { terminal, sessionId, billId: pay(terminal, CASH, 5000).id };
}

/**
 * `payments` is stored as JSON text, so it is parsed here to let the tests match single amounts.
 */
const entriesOf = ({ db }: TestTerminal) =>
  db
    .query('TillEntryV2')
    .all()
    .map(({ entryType, cashAmount, payments }) => ({ entryType, cashAmount, payments: JSON.parse(payments) }));
const cakeStock = ({ db }: TestTerminal) => db.get('ItemStockV2', 'cake-stock')?.stock_qty;

test('cash corrected to card is refunded to the card, once', async () => {
  const { terminal, billId } = await withPaidBill();
  expect(correctPayment(terminal, billId, CARD)).toBeUndefined();
  // The corrected payment is the exact total: the 5000 tendered and its 650 change are gone, since
  // the card is charged 4350.
  const byCard = { payments: [{ payMethodName: 'Card', payAmt: 4350 }], totalPayAmt: 4350, changeAmt: 0 };
  expect(terminal.db.get('TransactionV2', billId)).toMatchObject(byCard);
  expect(refundBill(terminal, billId, 'Wrong order')).toBeUndefined();
  // The first refund has set the status to Refunded, so a second refund and a correction both meet
  // `notPaid` and book nothing. The three entries expected below prove that.
  expect(refundBill(terminal, billId, 'Other')).toBe('notPaid');
  expect(correctPayment(terminal, billId, CASH)).toBe('notPaid');

  const card = { method: 'Card', amount: 4350 };
  // The correction carries signed amounts: 4350 leaves cash and the same goes onto the card. The
  // refund entry lists its amount as positive, and its `cashAmount` is 0 because the drawer is not
  // touched.
  expect(entriesOf(terminal)).toMatchObject([
    { entryType: 'sale', cashAmount: 4350 },
    { entryType: 'payment_change', cashAmount: -4350, payments: [{ method: 'Cash', amount: -4350 }, card] },
    { entryType: 'refund', cashAmount: 0, payments: [card] },
  ]);
  expect(terminal.db.get('TransactionV2', billId)).toMatchObject({ status: 'Refunded', refundRemarks: 'Wrong order' });
  // The order took one cake from stock and the refund has put it back.
  expect(cakeStock(terminal)).toBe(CAKE_STOCK);
});

/** What the open till should hold, method by method. */
function booksOf({ db }: TestTerminal) {
  // With an opening float of 0, `expectedCash` is just the net cash movement, so it may be
  // negative.
  const entries = db.query('TillEntryV2').all().map(tillEntryAsRow);
  const { expectedCash, methods } = summariseTillEntries(entries, { openingFloat: 0 });
  return { expectedCash, ...Object.fromEntries(methods.map(({ name, expected }) => [name, expected])) };
}

test('change for something else than cash leaves the drawer, and a refund puts none back', async () => {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  openTestTill(terminal);
  terminal.db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod(VOUCHER)));
  const methods = () => booksOf(terminal);
  const payWithVoucher = () => {
    order(terminal, 1, { itemId: 'rice', qty: 1 });
    return pay(terminal, VOUCHER, 2000);
  };
  const refunded = payWithVoucher();
  // Rice costs 1000 and the voucher is 2000: the voucher counts in full, and 1000 of change leaves
  // the drawer.
  expect(methods()).toEqual({ 'Gift RM20': 2000, Cash: -1000, expectedCash: -1000 });
  // What goes back is the payment less its change, 2000 - 1000, and on the voucher, not in cash.
  expect(moneyToHandOver(terminal.db, refunded)).toMatchObject([{ method: 'Gift RM20', amount: 1000 }]);
  refundBill(terminal, refunded.id, 'Cold');
  // The refund lowers the voucher from 2000 to 1000. The change stays with the guest, so cash
  // remains at -1000.
  expect(methods()).toEqual({ 'Gift RM20': 1000, Cash: -1000, expectedCash: -1000 });

  // What was rung up as a voucher took no change from the drawer if it was a card.
  const { id } = payWithVoucher();
  // The second sale brings the voucher to 3000 and cash to -2000. The correction takes back both
  // halves, voucher -2000 and cash +1000, and books 1000 on the card.
  correctPayment(terminal, id, CARD);
  expect(methods()).toEqual({ 'Gift RM20': 1000, Card: 1000, Cash: -1000, expectedCash: -1000 });
  correctPayment(terminal, id, CASH);
  // From card to cash, 1000 moves over: the card ends at 0, and cash rises from -1000 to 0.
  expect(methods()).toEqual({ 'Gift RM20': 1000, Card: 0, Cash: 0, expectedCash: 0 });
});

test('a payment is corrected also where only its name differs, and a new name moves no money', async () => {
  const { terminal, billId } = await withPaidBill();
  const payment = () => terminal.db.get('TransactionV2', billId)?.payments[0];
  const { quarnSubFuncId } = CASH;
  correctPayment(terminal, billId, CARD);
  // Other programs leave the id as it was.
  terminal.db.write((tx) => tx.update('TransactionV2', billId, { quarnSubFuncId: [quarnSubFuncId] }));
  // The bill now has the id of cash but the name of the card. Comparing ids alone would take this
  // for no change and leave the 4350 on the card.
  correctPayment(terminal, billId, CASH);
  expect([payment(), booksOf(terminal)]).toMatchObject([{ payMethodName: 'Cash' }, { Card: 0, expectedCash: 4350 }]);

  const titleName = 'Tunai';
  terminal.db.write((tx) => tx.update('PaymentMethodV2', quarnSubFuncId, { titleName }));
  // Same id, new title: the name on the bill is replaced, while the expected cash stays at 4350.
  correctPayment(terminal, billId, { ...CASH, titleName });
  expect([payment(), booksOf(terminal)]).toMatchObject([{ payMethodName: titleName }, { expectedCash: 4350 }]);
});

type Ids = { billId: string; sessionId: string };
/**
 * Returns a function so that these rows have the same shape as the ones that change the session or
 * the outlet.
 */
const withStatus =
  (status: 'Unpaid' | 'Voided') =>
  (tx: Write, { billId }: Ids) =>
    tx.update('TransactionV2', billId, { status });

test.each([
  ['notPaid', withStatus('Unpaid')],
  ['notPaid', withStatus('Voided')],
  ['tillLocked', (tx: Write, { sessionId }: Ids) => tx.update('TillSessionV2', sessionId, { status: 'closed' })],
  ['noRight', (tx: Write) => tx.update('OutletV2', 'outlet-1', { isEnableOperator: true })],
])('both are refused as %s when that has come about meanwhile', async (reason, change) => {
  const { terminal, ...ids } = await withPaidBill();
  // The operator lacks the right to refund in every row, but that counts only in the last one,
  // where the outlet starts to ask for operators.
  addOperator(terminal.db, { pin: '1', operatorNo: 1, isManager: false, ableRefunds: false });
  terminal.db.write((tx) => change(tx, ids));
  const before = terminal.db.get('TransactionV2', ids.billId);
  expect([refundBill(terminal, ids.billId, 'Other'), correctPayment(terminal, ids.billId, CARD)]).toEqual([
    reason,
    reason,
  ]);
  // `toBe` compares identity, so this also fails if the row was written again with equal values.
  expect(terminal.db.get('TransactionV2', ids.billId)).toBe(before);
});

test('an outlet that asks for no PINs changes no bill of another', async () => {
  const { terminal, billId } = await withPaidBill();
  // The bill belongs to the first outlet. Without the outlet check, switching the terminal to one
  // without operators would be a way round the rights asked for there.
  terminal.db.write((tx) => tx.create('OutletV2', sampleOutlet({ id: 'kiosk', isEnableOperator: false })));
  terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id: 'kiosk', selectedOutlet_name: 'Kiosk' }));
  expect(refundBill(terminal, billId, 'Other')).toBe('otherOutlet');
  expect(correctPayment(terminal, billId, CARD)).toBe('otherOutlet');
  expect(terminal.db.get('TransactionV2', billId)?.status).toBe('Paid');
});

test('a payment is corrected at the till that took it, whose books it changes', async () => {
  const { terminal, billId } = await withPaidBill();
  terminal.store.dispatch(SET_POSID({ isSelected_POSID: 'POS2', isSelected_POSTitle: 'Bar' }));
  // The second till is opened too, so that a locked till cannot be the reason for the refusal.
  openTestTill(terminal);
  expect(correctPayment(terminal, billId, CARD)).toBe('otherTill');
  // With the till switched off there are no books to keep apart, so the same correction from the
  // same terminal goes through.
  terminal.db.write((tx) => tx.update('TillSettingsV2', 'outlet-1', { settings: '{"enabled":false}' }));
  expect(correctPayment(terminal, billId, CARD)).toBeUndefined();
});

// The last two columns are the cash in the second drawer after its payment and after the return.
// In cash: 2000 less 1000 change is 1000, then 0. With a voucher: the change makes it -1000, and
// it stays there because the voucher itself is handed back.
test.each([
  ['in cash', CASH, 1000, 0],
  ['with a voucher', VOUCHER, -1000, -1000],
  ['at a table that a phone has opened', CASH, 1000, 0],
] as const)(
  'a second payment %s leaves the till when staff say so, and the first stays refundable',
  async (...story) => {
    const [how, method, taken, left] = story;
    const { a, b, world, company, billId } = await withSharedBill();
    // A bill opened by a phone names no terminal on the server.
    if (how.includes('phone')) world.update(company, 'transactions', { transaction_id: billId }, { pos_id: null });
    for (const terminal of [a, b]) {
      await pull(terminal);
      openTestTill(terminal);
    }
    b.db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod(VOUCHER)));
    const cash = () => [a, b].map((terminal) => sumBy(entriesOf(terminal), ({ cashAmount }) => cashAmount));
    pay(a);
    pay(b, method, 2000);
    // The first terminal pushes first, so its payment is the one the bill keeps. It syncs once
    // more at the end to learn of the second payment.
    for (const terminal of [a, b, a]) {
      await push(terminal);
      await pull(terminal);
    }
    const owed = (terminal: Terminal) => paymentsToReturn(terminal, terminal.db.get('TransactionV2', billId)!);
    expect([cash(), owed(a), owed(b).length]).toEqual([[1000, taken], [], 1]);
    // The payment on the bill was taken by the other till, so it cannot be corrected here,
    // although this till still owes money.
    expect(correctPayment(b, billId, CARD)).toBe('otherTill');
    // The repeated press and the till that owes nothing are not refused, but they book nothing
    // either: `confirmReturn` stops when there is nothing to return.
    for (const terminal of [b, b, a]) expect(confirmReturn(terminal, billId)).toBeUndefined();
    expect([cash(), owed(b)]).toEqual([[1000, left], []]);
    expect(refundBill(b, billId, 'Cold')).toBeUndefined();
    // The refund gives back the first payment of 1000 from the drawer where it is pressed, so the
    // first till keeps its 1000.
    expect(cash()).toEqual([1000, left - 1000]);
  },
);

test('what was paid beyond the order leaves the till when staff give it back, and a refund then gives the rest', async () => {
  const { a, b, billId } = await withSharedBill();
  for (const terminal of [a, b]) openTestTill(terminal);
  order(a, 1, { itemId: 'beer', qty: 2 }, { itemId: 'tea', qty: 1 });
  await push(a);
  await pull(b);
  const dish = (itemId: string) =>
    unpaidLinesOf(b.db, billId)
      .all()
      .find((line) => line.itemId === itemId)!;
  pay(a);
  // This terminal has not yet heard of the payment, so it can still delete lines that the other
  // one has just been paid for.
  for (const itemId of ['beer', 'tea']) deleteTransItem(b, dish(itemId));
  // Both push before either pulls, so that the payment and the deletions really cross.
  for (const terminal of [a, b]) await push(terminal);
  for (const terminal of [a, b]) await pull(terminal);

  const bill = () => a.db.get('TransactionV2', billId)!;
  const total = bill().grandTotal;
  const cash = () => sumBy(entriesOf(a), ({ cashAmount }) => cashAmount);
  const [items] = surplusToSettle(a, bill());
  expect(items).toMatch(/^1 × .*Tea \(.*\), 2 × Beer \(\$11\.00\)$/);
  // Only the till that took the money has something to settle, and until staff act its drawer
  // holds the full total.
  expect([surplusToSettle(b, b.db.get('TransactionV2', billId)!), cash()]).toEqual([[], total]);
  // The second tap finds no surplus left and so returns no money twice.
  for (let tap = 0; tap < 2; tap++) expect(settleSurplus(a, billId, false)).toBeUndefined();
  const returned = costOfItems(items!);
  // The beer alone is 1100, so a larger sum shows that the tea was counted as well.
  expect([surplusToSettle(a, bill()), cash(), returned > 1100]).toEqual([[], total - returned, true]);
  expect(refundPlanOf(a, bill()).byHand).toMatchObject([{ method: 'Cash', amount: total - returned }]);
  expect(refundBill(a, billId, 'Cold')).toBeUndefined();
  // The surplus and the refund together are exactly what was paid. A refund of the full total
  // would have left the drawer short by the surplus.
  expect(cash()).toBe(0);
});

// Each list of names is wrapped once more, because `test.each` spreads a row into arguments.
test.each([[[]], [['']], [['Cash', 'Card']], [['Credit']], [['POINTS']]])(
  'payments %j are not corrected',
  async (names) => {
    const { terminal, billId } = await withPaidBill();
    const payments = names.map((payMethodName) => ({ payMethodName, payAmt: 100 }));
    terminal.db.write((tx) => tx.update('TransactionV2', billId, { payments }));
    expect(correctPayment(terminal, billId, CARD)).toBe('notCorrectable');
  },
);

test('a refund that cannot be written gives nothing back', async () => {
  const { terminal, billId } = await withPaidBill();
  // The refusal hits the write that `changeUnless` opens around both the check and the change, so
  // everything inside it has to be undone together.
  refuseNextWrite(terminal);
  expect(() => refundBill(terminal, billId, 'Other')).toThrow();
  expect(terminal.db.get('TransactionV2', billId)?.status).toBe('Paid');
  // One entry, the sale, and one cake missing: neither the till nor the stock has kept a trace of
  // the failed refund.
  expect([entriesOf(terminal).length, cakeStock(terminal)]).toEqual([1, CAKE_STOCK - 1]);
});
