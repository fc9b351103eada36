/*
 * Checkout is exercised here from the order to the stored bill: whole bills, bills split into
 * parts, money and stock taken back, and GrabFood orders. Each test gets a new terminal with the
 * café's menu and an open till, takes orders, and then runs the real operations against its
 * database and store. A completion has two steps, a check that gives a plain value and a write
 * that prices that value again, so many tests change something between the two. Results are read
 * back from bills, lines, stock, till entries and the announcements collected in one shared list.
 * Amounts are whole cents.
 */
import {
  CAKE_STOCK,
  CARD,
  CASH,
  checkOpenBill,
  openTestTill,
  order,
  pay,
  setUpCafe,
  TAXED,
  table,
  tender,
} from '@tests/support/cafe';
import { sampleMember } from '@tests/support/sampleRecords';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { beforeEach, describe, expect, it } from 'vitest';
import { applyPointsRedemption, selectCredit } from '@/checkout/operations/memberChoices';
import { type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import {
  ADD_SPLIT_TRANSITEM,
  RESET_PAID_AMOUNT,
  SET_BILL_DISC,
  SET_CASHBACK_DISCOUNT_CENTS,
  SET_IS_SPLIT,
  SET_LOGGED_IN_MEMBER,
  SET_POINTS_REDEEM_RATE,
  SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS,
} from '@/core/store';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { type Announcement, onAnnouncements } from './announcements';
import { updateTransactionPayment } from './billCorrections';
import { updateTransactionStatus } from './billReversal';
import { addToCart } from './cart';
import { checkCompletion } from './checkout';
import { cleanStart } from './cleanStart';
import { completeTransaction } from './completion';
import { completeTransaction_grabfood } from './grabFood';
import { openTrans } from './openBill';
import { deleteTransItem, updateTransItem, updateTransItemStatus, voidTransItem } from './orderLines';
import { completeSplitTransaction, leftToPay } from './paidParts';
import { currentPriceSummary } from './priceSummaryUpdater';
import { mergeTransactionTable } from './tableMoves';

let terminal: TestTerminal;
let heard: Announcement[];

// The listener is added after the café and till are set up, so nothing announced during setup is
// collected. It reads the variable `heard` on each call, which is why a test may empty the list
// with `heard.length = 0` and keep listening.
beforeEach(async () => {
  terminal = await createTestTerminal();
  setUpCafe(terminal);
  openTestTill(terminal);
  heard = [];
  onAnnouncements(terminal, (announcement) => heard.push(announcement));
});

const billOf = (id: string) => terminal.db.get('TransactionV2', id)!;
/**
 * Voided lines stay in this list, so an index taken from the order of the dishes still fits after
 * a line has been deleted.
 */
const linesOf = (id: string) => transItemsOf(terminal.db, id).all();
const stock = () => terminal.db.get('ItemStockV2', 'cake-stock')!.stock_qty;
const till = () => terminal.db.query('TillEntryV2').all().map(tillEntryAsRow);
/**
 * Only the cash that a sale leaves in the drawer counts here: 5000 handed over for a bill of 1000
 * gives 1000, and a sale paid by credit gives 0.
 */
const cashFlow = () => till().map((entry) => [entry.entry_type, entry.cash_amount]);
const paymentsOf = (bill: TransactionV2) => bill.payments.map(({ payMethodName, payAmt }) => [payMethodName, payAmt]);
/**
 * Compares the `reason` of the error and not its message, so the wording for staff can change
 * without touching these tests.
 */
const refusal = (reason: string) => expect.objectContaining({ reason });
/**
 * Checks the bill without entering a payment first, which is how a free or an empty bill reaches
 * the check.
 */
const checkNow = (billId: string) => checkCompletion(terminal, billId, currentPriceSummary(terminal));
const rice = { itemId: 'rice', qty: 1 };
const cakes = { itemId: 'cake', qty: 3 };

describe('completing a bill', () => {
  it('stores totals, final line taxes, discount shares and the till entry', () => {
    // Feature 2 is a percentage, so 7 % comes off the two units: 2000 becomes 1860.
    const discounted = { ...rice, qty: 2, itemDiscFeat: 2, itemDiscParam: 7 };
    const items = [
      discounted,
      { itemId: 'tea', qty: 1 },
      { itemId: 'beer', qty: 1 },
      { ...discounted, itemId: 'cake' },
    ];
    const billId = order(terminal, 1, ...items.map((item) => ({ ...item, salesCategoryId: TAXED })));
    // The cake line is voided before the bill discount is set. It must keep the taxes of its own
    // net, 223 and 134 on 2232, and add nothing to the totals.
    deleteTransItem(terminal, linesOf(billId)[3]!);
    // Half a percent shows that amounts come from the exact parameter although the bill stores it
    // rounded, as 13. With 13 % the first line's share would be 242 and not 233.
    terminal.store.dispatch(SET_BILL_DISC({ billDiscFeat: 2, billDiscParam: 12.5 }));

    const bill = pay(terminal, CASH, 5000);

    // Nets 1860, 333 and 550; 12.5 % of the first two; service on 1627 and 291; 6 % on those and 550.
    expect(bill).toMatchObject({ status: 'Paid', subtotal: 2743, billDiscAmount: 275, billDiscParam: 13 });
    // 2743 − 275 + 192 + 148 makes 2808, and rounding adds 2. The change is counted from the
    // rounded total: 5000 − 2810 = 2190.
    expect(bill).toMatchObject({ grandTotal: 2810, roundOff: 2, totalPayAmt: 5000, changeAmt: 2190, synced: false });
    // Each bill tax is the sum of the rounded line taxes: 163 + 29 = 192 for service, and 98 + 17
    // + 33 = 148 for the other.
    expect(bill.taxDtls.map(({ amount }) => amount)).toEqual([192, 148]);
    expect(linesOf(billId).map((l) => [l.status, l.billDiscAmount, ...l.taxDtls.map((tax) => tax.amount)])).toEqual([
      ['Paid', 233, 163, 98],
      ['Paid', 42, 29, 17],
      ['Paid', 0, 33],
      ['Voided', 0, 223, 134],
    ]);
    // The till's discount joins both kinds: 275 off the bill and 140 off the rice, which is 7 % of
    // 2000. The voided cake's own discount is left out.
    expect(till()).toMatchObject([{ cash_amount: 2810, bill: { total: 2810, discount: 275 + 140, tax: 340 } }]);
  });

  it('stores points and credit so that the payments add up, and takes them from the member', () => {
    const { dispatch } = terminal.store;
    const member = sampleMember({ memberCredit: 1000, memberPoints: 30 });
    terminal.db.write((tx) => tx.create('Membership', member));
    order(terminal, 1, rice);
    dispatch(SET_POINTS_REDEEM_RATE(10));
    dispatch(SET_LOGGED_IN_MEMBER(member.id));
    // 30 points at a rate of 10 pay 300 of the 1000, so credit has to cover the remaining 700.
    applyPointsRedemption(terminal, 30);
    selectCredit(terminal, true);
    const bill = completeTransaction(terminal, checkOpenBill(terminal));
    // Points are no entered payment: `totalPayAmt` holds the 700 of credit alone, and only the
    // payment list adds up to the full 1000.
    expect(bill).toMatchObject({ quarnSubFuncId: [-98], totalPayAmt: 700, changeAmt: 0 });
    expect(paymentsOf(bill)).toEqual([
      ['Credit', 700],
      ['Points', 300],
    ]);
    // The sale is entered in the till even though no cash moved.
    expect(cashFlow()).toEqual([['sale', 0]]);
    expect(terminal.db.get('Membership', member.id)).toMatchObject({ memberCredit: 300 });

    // The 300 of credit that is left cannot pay for another rice at 1000.
    order(terminal, 2, rice);
    selectCredit(terminal, true);
    expect(() => checkOpenBill(terminal)).toThrow(refusal('notCovered'));
  });

  it('spreads a voucher by what lines cost after their item discounts', () => {
    // Half off two units leaves 1000, the same as each of the other two rice lines. Weighed by
    // full price, this line would take 50 of the voucher's 100 and not 34.
    const halved = { ...rice, qty: 2, itemDiscFeat: 2, itemDiscParam: 50 };
    const billId = order(terminal, 1, halved, rice, { ...rice, noteRemarks: 'dry' }, { itemId: 'beer', qty: 1 });
    terminal.store.dispatch(SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS(100));
    expect(pay(terminal)).toMatchObject({ grandTotal: 3450, voucherDiscBeforeTax: 100, voucherDiscAfterTax: 0 });
    // The odd cent goes to the first line, so that the shares add up to 100. Beer takes no
    // discounts and therefore no share.
    expect(linesOf(billId).map((line) => line.voucherDiscAmount)).toEqual([34, 33, 33, 0]);
  });

  it('completes once from stored inputs after a restart, also when the back end marked the bill paid', () => {
    const billId = order(terminal, 1, rice);
    terminal.store.dispatch(SET_BILL_DISC({ billDiscFeat: 1, billDiscParam: 200 }));
    // The checked value goes through JSON, as it must when it outlives a restart. Anything in it
    // that JSON cannot carry would be lost here.
    const stored = JSON.stringify(tender(terminal, CARD));
    cleanStart(terminal);
    // Being marked paid from outside must not block the sale, because its payment and till entry
    // are not recorded yet. Only the second completion is refused.
    terminal.db.write((tx) => tx.update('TransactionV2', billId, { status: 'Paid' }));

    expect(paymentsOf(completeTransaction(terminal, JSON.parse(stored)))).toEqual([['Card', 800]]);
    expect(() => completeTransaction(terminal, JSON.parse(stored))).toThrow(refusal('billClosed'));
    expect(till()).toHaveLength(1);
  });

  it('settles a free bill once', () => {
    // Nothing is owed, so no payment is entered, yet the bill still has to be closed and may be
    // closed only once.
    const checked = checkNow(order(terminal, 1, { ...rice, price: 0 }));
    expect(completeTransaction(terminal, checked).status).toBe('Paid');
    expect(() => completeTransaction(terminal, checked)).toThrow(refusal('billClosed'));
  });

  it.each(['Voided', 'Refunded', 'Transferred', 'Split'] as const)('refuses a bill that became %s', (status) => {
    const billId = order(terminal, 1, rice);
    // The status changes after a successful check, so it is the write itself that has to refuse.
    const checked = tender(terminal);
    terminal.db.write((tx) => tx.update('TransactionV2', billId, { status }));
    expect(() => completeTransaction(terminal, checked)).toThrow(refusal('billClosed'));
  });

  it('refuses too little money, an empty bill, and lines that came after the check', () => {
    expect(() => checkNow(order(terminal, 1))).toThrow(refusal('notCovered'));
    const billId = order(terminal, 1, rice);
    expect(() => tender(terminal, CASH, 995)).toThrow(refusal('notCovered'));
    const checked = tender(terminal, CASH, 5000);
    // The 5000 would cover both dishes, 2000 in all. The refusal comes from the total differing
    // from the one that was checked, not from a lack of money.
    order(terminal, 1, rice);
    expect(() => completeTransaction(terminal, checked)).toThrow(refusal('totalChanged'));
    expect(billOf(billId).status).toBe('Unpaid');
  });

  it('refuses at the check what the write could not store', () => {
    const billId = order(terminal, 1, rice);
    tender(terminal);
    // Half a cent cannot be stored in a whole-number field. It has to fail at the check, before
    // any payment is taken on the strength of it.
    terminal.store.dispatch(SET_CASHBACK_DISCOUNT_CENTS(12.5));
    expect(() => checkCompletion(terminal, billId, { grandTotal: 1000 })).toThrow('integer');
  });

  it('is undone and unannounced when the write that it joined fails', () => {
    const billId = order(terminal, 1, rice);
    const checked = tender(terminal);
    heard.length = 0;
    // The completion joins the outer write, so the later error undoes a sale that had already
    // returned without trouble. Announcements have to wait for the commit, or listeners would hear
    // of a sale that never was.
    const withMember = () => {
      completeTransaction(terminal, checked);
      throw new Error('No credit');
    };
    expect(() => terminal.db.write(withMember)).toThrow('No credit');
    expect([billOf(billId).status, linesOf(billId)[0]?.status, till(), heard]).toEqual(['Unpaid', 'Unpaid', [], []]);
  });
});

describe('taking a sale back', () => {
  it('returns money and stock once', () => {
    const billId = order(terminal, 1, cakes, { ...cakes, noteRemarks: 'warm' });
    // These three cakes go back to stock here, before the payment. The refund below must return
    // only the other three.
    deleteTransItem(terminal, linesOf(billId)[1]!);
    pay(terminal, CASH, 5000);
    heard.length = 0;

    updateTransactionStatus(terminal, billId, 'Refunded', 'Stale');
    // Repeating the refund is no error, but it does nothing: no second announcement or till entry,
    // and the first remark stays. Voiding afterwards does not take the refund back either.
    updateTransactionStatus(terminal, billId, 'Refunded');
    expect(heard.map(({ type }) => type)).toEqual(['billRefunded']);
    expect(billOf(billId).refundRemarks).toBe('Stale');
    updateTransactionStatus(terminal, billId, 'Voided');

    expect(stock()).toBe(CAKE_STOCK);
    expect(linesOf(billId).map(({ status }) => status)).toEqual(['Refunded', 'Voided']);
    expect(cashFlow()).toEqual([
      ['sale', 3600],
      ['refund', -3600],
    ]);
  });

  it('voids an unpaid bill without the till', () => {
    const billId = order(terminal, 1, cakes);
    updateTransactionStatus(terminal, billId, 'Voided');
    // The bill is announced before its lines, and the lines name the bill as the cause, which
    // tells them from lines voided one by one.
    expect(heard.slice(-2)).toMatchObject([{ type: 'billVoided' }, { type: 'linesVoided', cause: 'bill' }]);
    expect([stock(), till()]).toEqual([CAKE_STOCK, []]);
  });

  it('moves money for a corrected payment only within the session of its sale', () => {
    const billId = order(terminal, 1, rice);
    pay(terminal, CASH, 5000);
    // Correcting to the same method changes nothing, so no till entry is expected for this call.
    updateTransactionPayment(terminal, billId, CASH);
    updateTransactionPayment(terminal, billId, CARD);
    expect(billOf(billId)).toMatchObject({ payments: [{ payMethodName: 'Card' }], quarnSubFuncId: [2] });
    terminal.db.write((tx) => tx.update('TillSessionV2', till()[0]!.session_id, { status: 'closed' }));
    openTestTill(terminal);
    // The sale's session is closed by now and its cash has been counted, so the new session gets
    // an entry without any amounts.
    updateTransactionPayment(terminal, billId, CASH);

    expect(till().map((entry) => [entry.cash_amount, entry.payments.map((l) => `${l.method} ${l.amount}`)])).toEqual([
      [1000, ['Cash 1000']],
      [-1000, ['Cash -1000', 'Card 1000']],
      [0, []],
    ]);
  });
});

describe('splitting a bill', () => {
  // Prepares a part made of `qty` units from one line. Earlier payment entries are cleared first,
  // so that money from the previous part cannot count towards this one.
  function choose(billId: string, lineIndex: number, qty: number) {
    const { dispatch } = terminal.store;
    dispatch(RESET_PAID_AMOUNT());
    dispatch(SET_IS_SPLIT(true));
    dispatch(ADD_SPLIT_TRANSITEM({ ...linesOf(billId)[lineIndex]!, qty }));
  }

  function payPart(billId: string, lineIndex: number, qty: number) {
    choose(billId, lineIndex, qty);
    return pay(terminal);
  }

  it('shares out the discount, goes on after a restart, and closes with the last part', () => {
    const billId = order(terminal, 1, { ...cakes, modifiers: ['Egg'], itemDiscFeat: 1, itemDiscParam: 100 });
    // With the menu gone, parts can be built only from the bill's stored lines. A dish taken off
    // the menu must not keep guests from paying.
    terminal.db.write((tx) => tx.deleteAll(tx.query('ItemV2')));
    const first = payPart(billId, 0, 1);
    expect(billOf(billId)).toMatchObject({ status: 'Unpaid', paidSplitTransIds: [first.id] });
    // Two of the three units are still unpaid, so closing the bill by hand is refused.
    expect(() => completeSplitTransaction(terminal, billId)).toThrow(refusal('splitUnfinished'));

    cleanStart(terminal);
    expect(openTrans(terminal, table(1)).billId).toBe(billId);
    expect(leftToPay(terminal.db, billOf(billId))).toMatchObject([{ qty: 2 }]);
    const parts = [first, payPart(billId, 0, 1), payPart(billId, 0, 1)];

    // The 100 is divided without losing a cent: running shares of 33, 67 and 100 give 33, 34 and
    // 33. Rounding hides that cent in the totals below.
    expect(parts.map(({ id }) => linesOf(id)[0]?.itemDiscAmount)).toEqual([33, 34, 33]);
    expect(parts.map(({ grandTotal }) => grandTotal)).toEqual([1315, 1315, 1315]);
    expect(billOf(billId)).toMatchObject({ status: 'Split', paidSplitTransIds: parts.map(({ id }) => id) });
    // One sending, from the order itself, and one closing. Paying a part must not send its dishes
    // again.
    expect(heard.filter(({ type }) => type === 'linesSent' || type === 'billSplit')).toHaveLength(2);
    expect(stock()).toBe(CAKE_STOCK - 3);

    updateTransactionStatus(terminal, first.id, 'Refunded');
    expect(() => updateTransactionStatus(terminal, billId, 'Voided')).toThrow(refusal('billClosed'));
    // The main bill is closed, so a refunded part returns its own unit to stock.
    expect(stock()).toBe(CAKE_STOCK - 2);
  });

  it('never makes the same part twice', () => {
    // One unit of three is chosen, so there would be enough left for a second part. The refusal
    // has to come from the checked value having been used already.
    choose(order(terminal, 1, cakes), 0, 1);
    const checked = tender(terminal);
    completeTransaction(terminal, checked);
    expect(() => completeTransaction(terminal, checked)).toThrow(refusal('billClosed'));
  });

  it('keeps a bill with paid parts as it is until they are voided', () => {
    order(terminal, 2, rice);
    const billId = order(terminal, 1, cakes);
    const part = payPart(billId, 0, 2);
    terminal.store.dispatch(RESET_PAID_AMOUNT());
    expect(() => pay(terminal)).toThrow(refusal('hasPaidParts'));
    expect(() => mergeTransactionTable(terminal, [billId], 'table-2')).toThrow(refusal('hasPaidParts'));
    expect(() => updateTransItemStatus(terminal, billId, 'Voided')).toThrow(refusal('hasPaidParts'));
    expect(() => voidTransItem(terminal, linesOf(billId)[0]!)).toThrow(refusal('hasPaidParts'));

    updateTransactionStatus(terminal, part.id, 'Voided');
    // Voiding a part of an open bill hands its units back to that bill and not to stock, where all
    // three stay taken. The whole bill can then be paid at 3600.
    expect([stock(), billOf(billId).paidSplitTransIds]).toEqual([CAKE_STOCK - 3, []]);
    expect(pay(terminal).grandTotal).toBe(3600);
    expect(cashFlow().map(([, cash]) => cash)).toEqual([2400, -2400, 3600]);
  });

  it('gives back only the unpaid units when the rest of the bill is voided', () => {
    const billId = order(terminal, 1, cakes);
    const part = payPart(billId, 0, 2);
    // Only the third cake returns now. The two paid ones belong to the part and return when that
    // is refunded.
    updateTransactionStatus(terminal, billId, 'Voided');
    expect(stock()).toBe(CAKE_STOCK - 2);
    updateTransactionStatus(terminal, part.id, 'Refunded');
    expect(stock()).toBe(CAKE_STOCK);
  });

  // The table is built before any test runs, when `terminal` is still unset. The functions read it
  // only when called.
  it.each([
    ['voided', (line: TransItemV2) => deleteTransItem(terminal, line)],
    ['lowered to nothing', (line: TransItemV2) => updateTransItem(terminal, { ...line, qty: 0 })],
  ])('closes and is left when the last unpaid line is %s', (_name, takeOff) => {
    const billId = order(terminal, 1, cakes, rice, { itemId: 'tea', qty: 1 });
    payPart(billId, 0, 3);
    takeOff(linesOf(billId)[1]!);
    // The tea is still unpaid at this point, so the bill has to stay open.
    expect(billOf(billId).status).toBe('Unpaid');
    takeOff(linesOf(billId)[2]!);
    expect([billOf(billId).status, terminal.store.getState().openTrans.transactionId]).toEqual(['Split', '']);
  });

  it('stays open for a replacement that waits in the cart', () => {
    const billId = order(terminal, 1, cakes, rice);
    payPart(billId, 0, 3);
    // The tea is not on the bill yet, but closing the bill now would leave the cart without one to
    // go to.
    addToCart(terminal, { itemId: 'tea', qty: 1 });
    deleteTransItem(terminal, linesOf(billId)[1]!);
    expect(billOf(billId).status).toBe('Unpaid');
  });

  it('counts a part that another terminal took', () => {
    const billId = order(terminal, 1, cakes, rice);
    const part = payPart(billId, 0, 2);
    // Clears the link from the part's line to the main line. The two paid cakes must still be
    // counted, leaving one cake and the rice.
    terminal.db.write((tx) => tx.update('TransItemV2', linesOf(part.id)[0]!.id, { splitFromId: null }));
    expect(leftToPay(terminal.db, billOf(billId)).map(({ qty }) => qty)).toEqual([1, 1]);
  });
});

describe('a GrabFood order', () => {
  // Both prices give the same order: 900 + 2 × 1500 and 900 + 3000 are each 3900. The two
  // spellings of one modifier code must end up as a single Egg.
  const grabOrder = (price: number, plu_number = 'cake') => ({
    order_id: 5,
    order_number: 'GF-5',
    external_outlet_id: 77,
    order_items: [
      { plu_number: 'RICE', quantity: 1, price: 900 },
      { plu_number, quantity: 2, price, sub_items: [{ plu_number: 'm1' }, { plu_number: 'M1' }] },
    ],
    other_info: { price: { subtotal: 3900, tax: 120 } },
  });

  // Runs after the outer setup, which creates the terminal. `void` drops the result of the write,
  // since Vitest treats a function returned from this hook as cleanup.
  beforeEach(() => void terminal.db.write((tx) => tx.update('ModifierV2', 1, { pluNo: 'M1' })));

  it.each([1500, 3000])('is a paid bill whether %i is the unit price or the total', (price) => {
    const bill = completeTransaction_grabfood(terminal, grabOrder(price));
    expect(bill).toMatchObject({ status: 'Paid', grandTotal: 3900, grabOutletId: '77', taxDtls: [{ amount: 120 }] });
    expect(linesOf(bill.id)[1]).toMatchObject({ status: 'Paid', price: 1500, subtotal: 3000, modifiers: ['Egg'] });
    expect(heard.at(-1)).toMatchObject({ type: 'linesSent', origin: 'grab' });
    expect([stock(), cashFlow()]).toEqual([CAKE_STOCK - 2, [['sale', 0]]]);
  });

  it('is paid in full when an item is unknown, which the remark names', () => {
    // "cak" is part of the cake's code, so a loose search finds the cake. Only a code that matches
    // in full may count.
    const bill = completeTransaction_grabfood(terminal, grabOrder(1500, 'cak'));
    expect(bill.transactionRemark).toBe('Order GF-5 has items that are not on the menu: 2 × PLU cak');
    expect([bill.grandTotal, linesOf(bill.id).map(({ itemId }) => itemId)]).toEqual([3900, ['rice']]);
  });

  it('leaves nothing behind when a line cannot be stored', () => {
    // The half cent fails at a line, after the bill has been created in the same write, so the
    // bill has to vanish too.
    expect(() => completeTransaction_grabfood(terminal, grabOrder(1500.5))).toThrow();
    expect([terminal.db.query('TransactionV2').count(), till(), heard]).toEqual([0, [], []]);
  });
});
