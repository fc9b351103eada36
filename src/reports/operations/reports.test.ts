/*
 * Checks the report figures against sales whose totals can be worked out by hand. Bills either go
 * through the selling, paying and correcting operations or are written straight to the database,
 * and a report is then read from that same database and run to its end. Figures are compared as
 * raw numbers in cents, as the wording for screen or paper, or with what the till's own summary
 * gives for the same payments. Each test opens a cafe of its own, so no sale carries over. The
 * last group drives a followed report through sales, hiding, failure and stopping, and checks the
 * exact order of what it announces.
 */
import { CARD, CASH, openTestTill, order, pay, payPart, setUpCafe } from '@tests/support/cafe';
import { sellReportDay } from '@tests/support/reportDay';
import { sampleBill, sampleItem, sampleLine, sampleMember, samplePaymentMethod } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import dayjs from 'dayjs';
import { describe, expect, it, onTestFinished } from 'vitest';
import { settleSurplus } from '@/afterSale/operations/paidBills';
import {
  type Database,
  type MembershipTransaction,
  type TransactionV2,
  type TransItemV2,
  transItemsOf,
} from '@/core/database';
import { flushIdleWork } from '@/core/idle';
import { sum } from '@/core/numbers';
import { i18n } from '@/resources/texts';
import { updateTransactionPayment, updateTransactionRemark } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { giveUpLinkedOrders, startLinkedOrder } from '@/sales/operations/linkedOrders';
import { leaveBill, openQuickBill } from '@/sales/operations/openBill';
import { withSurplusNoted } from '@/sync/rules/paymentNotes';
import { tillEntryAsRow } from '@/till/rules/tillRows';
import { summariseTillEntries } from '@/till/rules/tillSummary';
import type { Group } from '../rules/groups';
import { wordItemsReport } from '../rules/itemsReport';
import { wordMemberReport } from '../rules/memberReport';
import { wordMembershipReport } from '../rules/membershipReport';
import { presetDateRange } from '../rules/periods';
import { wordProfitReport } from '../rules/profitReport';
import { wordSalesReport } from '../rules/salesReport';
import type { ReportView } from '../rules/sections';
import { wordStaffReport } from '../rules/staffReport';
import { finish } from '../rules/steps';
import { followReport } from './followReport';
import type { ReportScope } from './pieces';
import {
  ITEMS_REPORT,
  MEMBER_REPORT,
  MEMBERSHIP_REPORT,
  PROFIT_REPORT,
  type Report,
  SALES_CATEGORY_REPORT,
  SALES_REPORT,
  STAFF_REPORT,
} from './reports';

/**
 * Every date is derived from this fixed instant, so the figures do not depend on the day or hour
 * at which the tests run.
 */
const NOON = dayjs('2026-03-10T12:00');
const TODAY = presetDateRange('Today', NOON);
const SCOPE: ReportScope = { outletId: 'outlet-1', range: TODAY, countsTestBills: false };
const YESTERDAY = { range: presetDateRange('1D', NOON) };
/**
 * Minus one asks the sales category report for every category, which is what lets its figures be
 * compared with the Sales report.
 */
const ALL = { salesCategoryId: -1 };
const { t } = i18n;

/**
 * Gives a fresh terminal and database with two ways to put sales in: the real operations through
 * `terminal`, or `store` for records those operations would not produce. `read` works on the same
 * database, so it sees whatever was written before the call.
 */
async function openCafe() {
  let seconds = 0;
  // Each look at the clock moves it on by one second. Bills sold one after another therefore get
  // rising times, which matters wherever a result depends on which sale came first.
  const terminal = await createTestTerminal({ now: () => NOON.add(seconds++, 'second').toDate() });
  setUpCafe(terminal);
  const { db } = terminal;
  return {
    terminal,
    db,
    // Runs all the steps of a report at once and returns its figures. The choice is spread last,
    // so a test can replace the outlet, the range or the test bill setting for a single read.
    read: <Figures, Choice>(report: Report<Figures, Choice>, choice: Choice & Partial<ReportScope>) =>
      finish(report.read(terminal, { ...SCOPE, ...choice })),
    /** A paid bill as another terminal may have written it. */
    store(bill: Partial<TransactionV2>, ...lines: Partial<TransItemV2>[]) {
      // Lines take the bill's end time but not its status: they stay 'Paid' even under a bill
      // stored as 'Voided', unless the line says otherwise. What the caller passes is spread later
      // and wins over these defaults.
      const paid = { status: 'Paid', endDatetime: bill.endDatetime ?? terminal.now() } as const;
      db.write((tx) => {
        const { id } = tx.create('TransactionV2', sampleBill({ ...paid, ...bill }));
        for (const line of lines) tx.create('TransItemV2', sampleLine({ ...paid, transactionId: id, ...line }));
      });
    },
  };
}

/**
 * Keyed by title, so the order of the groups is not compared, and of two groups with the same
 * title only the last would remain.
 */
const amounts = (groups: readonly Group[]) => Object.fromEntries(groups.map(({ title, amount }) => [title, amount]));
/**
 * With an opening float of 0, the expected amount of a method is purely what the entries brought
 * in or took out, and so comparable with a report's takings.
 */
function tillMethods(db: Database): Record<string, number> {
  const { methods } = summariseTillEntries(db.query('TillEntryV2').all().map(tillEntryAsRow), { openingFloat: 0 });
  return Object.fromEntries(methods.map(({ name, expected }) => [name, expected]));
}
const sold = (groups: readonly Group[]) => groups.map(({ title, qty, amount }) => [title, qty, amount]);
const paidWith = (payments: Record<string, number>) =>
  Object.entries(payments).map(([payMethodName, payAmt]) => ({ payMethodName, payAmt }));
/**
 * Joins the parts of a printed line by spaces. A quantity of 0 and a missing text are dropped, so
 * a line without a leading number had no quantity worth printing.
 */
const paper = ({ printData }: ReportView) =>
  printData.map(({ subject, title, qty, info }) => [subject, qty, title, info].filter(Boolean).join(' '));

describe('a day sold through the engine', () => {
  it('has the same takings in the Sales report and over all sales categories', async () => {
    const { terminal, read } = await openCafe();
    sellReportDay(terminal);
    // This bill stays open with nothing ordered on it. It must not appear among the pending bills
    // below, which are expected to be 0.
    openQuickBill(terminal);

    const sales = read(SALES_REPORT, {});
    // The figures add up as 6500 + 580 − 220 = 6860: subtotal, dine-in tax, bill discounts. The
    // takeaway tax of 40 and the item discounts of 100 are reported but not applied again, since
    // the subtotal already reflects them.
    expect(sales).toMatchObject({
      totalTransactions: 5,
      totalHeadCount: 8,
      totalGrandTotal: 6860,
      totalSubTotal: 6500,
      totalTax: 620,
      totalBillDiscount: 220,
      totalItemDiscount: 100,
      totalCollected: 6860,
      refunds: { qty: 1, amount: 1320 },
      splitBills: 1,
      pendingBills: 0,
    });
    expect(amounts(sales.taxDetails)).toEqual({ 'Dine In tax': 580, 'Takeaway tax': 40 });
    expect(amounts(sales.paymentDetails)).toEqual({ Cash: 2200, Card: 4660 });
    // The category report may hold further fields, but every field of the Sales report must be
    // there with an equal value. The two come from different readers, one going by bills and the
    // other by lines, so this guards both against drifting apart.
    expect(read(SALES_CATEGORY_REPORT, ALL)).toMatchObject(sales);

    for (const before of [read(SALES_REPORT, YESTERDAY), read(SALES_CATEGORY_REPORT, { ...ALL, ...YESTERDAY })]) {
      expect(before).toMatchObject({ totalTransactions: 0, refunds: { qty: 0 } });
    }
  });

  it('counts the rest of a table that is voided after a guest has paid a part', async () => {
    const { terminal, db, read } = await openCafe();
    const billId = order(terminal, 1, { itemId: 'rice', qty: 8 }, { itemId: 'beer', qty: 2 });
    const [rice, beer] = transItemsOf(db, billId).all();
    // Rice costs 1000 each. The guest takes both beers and one of the eight rice, 2100 in all,
    // which leaves seven rice or 7000 on the table's bill to be voided.
    payPart(terminal, [beer!, { ...rice!, qty: 1 }]);
    updateTransactionStatus(terminal, billId, 'Voided');
    for (const report of [read(SALES_REPORT, {}), read(SALES_CATEGORY_REPORT, ALL)]) {
      // With the remainder voided, the paid part is an ordinary sale and no split bill is counted.
      expect(report).toMatchObject({ voids: { qty: 1, amount: 7000 }, totalGrandTotal: 2100, splitBills: 0 });
    }
  });

  it('leaves out orders that were numbered for a link which no guest has used', async () => {
    const { terminal, read } = await openCafe();
    startLinkedOrder(terminal, openQuickBill(terminal).billId);
    leaveBill(terminal);
    // A second view of the same terminal whose clock stands at noon of the next day. Giving up the
    // orders happens under that clock, so a wrongly counted void would fall into the range read
    // below.
    const nextDay = { ...terminal, now: () => NOON.add(1, 'day').toDate() };
    expect(read(SALES_REPORT, {}).pendingBills).toBe(0);
    giveUpLinkedOrders(nextDay);
    const range = presetDateRange('Today', NOON.add(1, 'day'));
    expect(read(SALES_REPORT, { range }).voids.qty).toBe(0);
  });

  it('counts an order that was voided before its payment with what it would have cost', async () => {
    // No payment ever settled this bill, so its total has to be worked out from its lines: two
    // rice at 1000 make 2000. Both reports need that step, or the void would show with a missing
    // or outdated amount.
    const { terminal, read } = await openCafe();
    const billId = order(terminal, 1, { itemId: 'rice', qty: 2 });
    updateTransactionStatus(terminal, billId, 'Voided');
    for (const report of [read(SALES_REPORT, {}), read(SALES_CATEGORY_REPORT, ALL)])
      expect(report.voids).toMatchObject({ qty: 1, amount: 2000 });
  });

  it('narrows to a sales category, and counts items, profit and staff', async () => {
    const { terminal, read } = await openCafe();
    const { takeaway } = sellReportDay(terminal);

    const alone = read(SALES_CATEGORY_REPORT, { salesCategoryId: takeaway });
    expect(alone).toMatchObject({ totalSales: 700, totalTax: 40, refunds: { qty: 0 }, splitBills: 0 });
    expect(amounts(alone.paymentDetails)).toEqual({ Card: 700 });
    // Amounts here are before item discounts: 4800 + 1000 + 800 = 6600, which is the subtotal of
    // 6500 plus the 100 taken off items. The quantities add up to 7, the count used again in the
    // test bill comparison.
    expect(read(ITEMS_REPORT, {}).categoryDetails.flatMap(({ items }) => sold(items))).toEqual([
      ['Rice', 4, 4800],
      ['Tea', 2, 1000],
      ['Cake', 1, 800],
    ]);
    // Only items with a known cost enter the margin: 58.00 − 18.00 = 40.00, and 40 / 58 is 69.0%.
    // The cake's 7.00 is set apart, and both sales figures together give the subtotal of 65.00.
    // The first printed line is skipped.
    expect(paper(wordProfitReport(read(PROFIT_REPORT, {}), t, TODAY)).slice(1)).toEqual([
      'Summary',
      'Sales $58.00',
      'Cost $18.00',
      'Profit $40.00',
      'Margin 69.0%',
      'Sales without cost $7.00',
      'Profit by Item',
      '4 Rice $32.00 (66.7%)',
      '2 Tea $8.00 (80.0%)',
      '1 Cake Cost not set',
    ]);
    // The average is 6860 / 5 bills = 1372, and the discounts join both kinds, 220 on bills and
    // 100 on items.
    expect(paper(wordStaffReport(read(STAFF_REPORT, {}), t, TODAY))).toEqual(
      expect.arrayContaining(['Average bill $13.72', 'Discounts given $3.20', '5 Aida $68.60']),
    );
  });

  it('counts a test bill only in testing mode, and nothing for another outlet or none', async () => {
    const { terminal, read } = await openCafe();
    sellReportDay(terminal);
    // Collects the same quantity from five reports, so that one filter forgotten in any of them
    // breaks the row of equal numbers. One test bill with a single item makes the difference
    // between 7 and 8.
    const counts = (scope: Partial<ReportScope>) => [
      read(SALES_REPORT, scope).totalItemsOrdered,
      read(SALES_CATEGORY_REPORT, { ...ALL, ...scope }).totalItemsOrdered,
      read(ITEMS_REPORT, scope).totalItemsOrdered,
      read(PROFIT_REPORT, scope).lines.reduce((total, { qty }) => total + qty, 0),
      read(STAFF_REPORT, scope).total.itemsSold,
    ];
    expect(counts({})).toEqual([7, 7, 7, 7, 7]);
    expect(counts({ countsTestBills: true })).toEqual([8, 8, 8, 8, 8]);
    // An empty outlet id has to give zeros as well. The readers return before any query in that
    // case, instead of matching records by an empty id.
    for (const outletId of ['outlet-2', '']) expect(counts({ outletId })).toEqual([0, 0, 0, 0, 0]);
  });

  it('agrees with the till on every method, whatever cash is called', async () => {
    const { terminal, db, read, store } = await openCafe();
    openTestTill(terminal);
    // Cash gets another title here, so anything that recognised it by the word 'Cash' would take
    // the change off the wrong method or off none.
    db.write((tx) => {
      const { id } = tx.update('PaymentMethodV2', CASH.quarnSubFuncId, { titleName: 'Tunai' });
      const settings = JSON.stringify({ enabled: true, payment_checks: { [id]: 'count' } });
      tx.update('TillSettingsV2', SCOPE.outletId, { settings });
    });
    order(terminal, 1, { itemId: 'rice', qty: 1 });
    pay(terminal, CASH, 5000);
    order(terminal, 2, { itemId: 'cake', qty: 1 });
    updateTransactionPayment(terminal, pay(terminal, CASH, 2000).id, CARD);
    const wallet = { ...CARD, quarnSubFuncId: 3, titleName: 'Wallet', hasChange: true };
    db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod(wallet)));
    order(terminal, 3, { itemId: 'rice', qty: 1 });
    pay(terminal, wallet, 1200);
    // Left unpaid on purpose: it adds nothing to the takings, yet counts as the one pending bill
    // in both reports.
    order(terminal, 3, { itemId: 'rice', qty: 1 });

    const till = tillMethods(db);
    // The wallet takes 1200 for a rice of 1000, and the 200 change is handed out in cash. Cash
    // therefore holds 1000 − 200 = 800, while the wallet keeps its full 1200. The cake moved to
    // Card when its payment was corrected.
    expect(till).toEqual({ Tunai: 800, Card: 1200, Wallet: 1200 });
    expect(amounts(read(SALES_REPORT, {}).paymentDetails)).toEqual(till);
    expect([read(SALES_REPORT, {}).pendingBills, read(SALES_CATEGORY_REPORT, ALL).pendingBills]).toEqual([1, 1]);

    // A mixed payment with change of 100: cash grows by 500 − 100 to 1200, and Card by the full
    // 300 to 1500. The bill is written without a till entry, so only the report is compared from
    // here on.
    store({ payments: paidWith({ Tunai: 500, Card: 300 }), changeAmt: 100 });
    expect(amounts(read(SALES_REPORT, {}).paymentDetails)).toEqual({ Tunai: 1200, Card: 1500, Wallet: 1200 });
  });
});

it('takes off what staff gave back for some dishes, as the till does, until the whole bill is refunded', async () => {
  const { terminal, db, read } = await openCafe();
  openTestTill(terminal);
  order(terminal, 1, { itemId: 'rice', qty: 2 });
  const { id } = pay(terminal, CASH, 5000);
  updateTransactionRemark(terminal, id, withSurplusNoted('Birthday', ['1 × Fried Rice ($10.00)']));
  // Holds the reports, the staff sales and the till to one total, the sum of the given methods. An
  // empty record stands for no takings at all and sums to 0.
  function expectTakings(methods: Record<string, number>, totalGivenBack = 1000) {
    const total = sum(Object.values(methods));
    for (const report of [read(SALES_REPORT, {}), read(SALES_CATEGORY_REPORT, ALL)]) {
      expect(report).toMatchObject({ totalGrandTotal: total, totalCollected: total, totalGivenBack });
      expect(amounts(report.paymentDetails)).toEqual(methods);
    }
    expect([read(STAFF_REPORT, {}).total.sales, sum(Object.values(tillMethods(db)))]).toEqual([total, total]);
  }

  // The remark alone moves no money; the takings fall only once the surplus is settled in the next
  // step.
  expectTakings({ Cash: 2000 }, 0);
  settleSurplus(terminal, id, false);
  expectTakings({ Cash: 1000 });
  // The bill itself keeps its 2000 total and 3000 change after 1000 was given back. The reports
  // must take the amount off themselves, and reading `grandTotal` alone would overstate the sales.
  expect(db.get('TransactionV2', id)).toMatchObject({ grandTotal: 2000, changeAmt: 3000 });
  updateTransactionPayment(terminal, id, CARD);
  // The correction moves the bill's whole 2000 to Card, but the 1000 given back had left the
  // drawer as cash. Cash ends at −1000, and the total stays 1000.
  expectTakings({ Cash: -1000, Card: 2000 });
  expect(tillMethods(db)).toEqual({ Cash: -1000, Card: 2000 });
  updateTransactionStatus(terminal, id, 'Refunded');
  // A full refund replaces the partial one: nothing remains given back, and the refund counts the
  // entire 2000, so the 1000 is not deducted twice.
  expectTakings({}, 0);
  expect(read(SALES_REPORT, {}).refunds).toMatchObject({ qty: 1, amount: 2000 });
});

describe('bills from elsewhere', () => {
  it('counts a voucher once, taxes by the bill, and files strays under a title', async () => {
    const { read, store } = await openCafe();
    const terms = { taxCode: 1, taxRate: 6, taxableAmt: 0, isAppliedToNett: false, isDiscInclusive: true };
    const tax = (amount: number) => [{ ...terms, titleName: 'SST', isInclusive: true, amount }];
    const payments = paidWith({ 'Voucher (Member)': 300, Card: 700 });
    store({ payments, receiptNo: '#A2', taxDtls: tax(57) }, { categoryNo: 99, salesCategoryName: '' });
    // This later bill has the lower receipt number, which shows that first and last receipt go by
    // number and not by time. Its voided line must not appear in the category counts.
    store({ payments, receiptNo: '#A1', voucherDiscAfterTax: 200 }, { taxDtls: tax(60) }, { status: 'Voided' });

    const figures = read(SALES_REPORT, {});
    // The first bill's voucher is known only from its payment, 300. The second states 200 in its
    // own field, which then counts in place of the payment: 300 + 200 = 500. Collected is just the
    // card money, 2 × 700.
    expect(figures).toMatchObject({ totalVoucherDiscount: 500, totalCollected: 1400, totalTax: 57 });
    expect(paper(wordSalesReport(figures, t, TODAY))).toEqual(
      expect.arrayContaining([
        '1 No categories involved $10.00',
        '1 Food $10.00',
        '1 Unknown Sales Category $10.00',
        'Start RcptNo# #A1',
        'End RcptNo# #A2',
      ]),
    );
    expect(read(SALES_CATEGORY_REPORT, ALL).totalTax).toBe(57);
    // A single category cannot use a bill's tax, which covers all its lines, so the line's own 60
    // counts here, against the bill's 57 over all categories.
    expect(read(SALES_CATEGORY_REPORT, { salesCategoryId: 1 }).totalTax).toBe(60);
  });

  it('meets every record once, however many share an instant, up to the last millisecond', async () => {
    const { db, read, store } = await openCafe();
    const { start, end } = TODAY;
    // The first 200 bills share one instant, and the other 1000 fall in fours on successive
    // milliseconds. Both exceed or straddle the pieces of 60 bills and 300 lines, so a cut by
    // count would repeat or lose records.
    const crowd = Array.from({ length: 1200 }, (_, n) => NOON.add(n < 200 ? 0 : n >> 2, 'ms'));
    db.write(() => {
      // Both ends of the range count, and the bills one millisecond outside do not: 1200 + 2 =
      // 1202 bills, with two lines each 2404.
      for (const time of [end, start, start.subtract(1, 'ms'), end.add(1, 'ms'), ...crowd]) {
        store({ endDatetime: time.toDate(), grandTotal: 1 }, {}, {});
      }
    });
    const whole = { totalGrandTotal: 1202, totalItemsOrdered: 2404 };
    expect(read(SALES_REPORT, {})).toMatchObject(whole);
    expect(read(SALES_CATEGORY_REPORT, ALL)).toMatchObject(whole);
  });

  it("finds a line's bill also where the two ended at different times", async () => {
    const { read, store } = await openCafe();
    const soldAtNoon = { endDatetime: NOON.toDate() };
    const endedYesterday = { endDatetime: NOON.subtract(1, 'day').toDate() };
    store({ grandTotal: 1 }, soldAtNoon);
    // Its line falls in today's range but the bill does not, so the look-up by time misses it and
    // the one by id has to find it. The next bill is found the same way and then dropped for its
    // outlet: 1 + 10 = 11.
    store({ ...endedYesterday, grandTotal: 10 }, soldAtNoon);
    store({ ...endedYesterday, grandTotal: 100, outletId: 'another' }, soldAtNoon);
    expect(read(SALES_CATEGORY_REPORT, ALL)).toMatchObject({ totalGrandTotal: 11, totalTransactions: 2 });
  });

  it('gives a tie to the item that got there first, and adds portions without noise', async () => {
    const { read, store } = await openCafe();
    store({}, { titleName: 'Water', subtotal: 0, categoryNo: 99 });
    // Adding 0.1 ten times in floating point gives slightly less than 1. Without care the fish
    // would lose the tie with the water, or print a long fraction. It is stored second but sold an
    // hour earlier, so it wins.
    const portions = Array.from({ length: 10 }, () => ({ titleName: 'Fish', qty: 0.1, subtotal: 50 }));
    store({ endDatetime: NOON.subtract(1, 'hour').toDate() }, ...portions);

    const view = wordItemsReport(read(ITEMS_REPORT, {}), t, TODAY);
    expect(view.tiles).toMatchObject([{ value: '2' }, { value: 'Fish', note: '(1 Order)' }]);
    expect(paper(view).slice(1)).toEqual([
      'Food',
      '1 Fish $5.00',
      '1 Total $5.00',
      'Uncategorized',
      '1 Water',
      '1 Total $0.00',
    ]);
  });

  it('rounds a cost line by line, and has no margin without sales', async () => {
    const { db, read, store } = await openCafe();
    db.write((tx) => tx.create('ItemV2', sampleItem({ id: 'gift', productionCost: 333 })));
    // Half units show where rounding happens: 333 × 1.5 rounds to 500 and 333 × 0.5 to 167,
    // together 667, whereas rounding the sum would give 666. The discount brings each gift's sales
    // to 0, hence a loss and no margin to divide by.
    const gifts = [1.5, 0.5].map((qty) => ({ itemId: 'gift', qty, itemDiscAmount: 1000 }));
    store({}, { itemId: '', titleName: 'Open item' }, ...gifts);

    const figures = read(PROFIT_REPORT, {});
    expect(figures).toMatchObject({ cost: 667, profit: -667, margin: null, missingCostSales: 1000 });
    expect(figures.lines.map(({ key }) => key)).toEqual(['gift', 'Open item']);
    expect(wordProfitReport(figures, t, TODAY).tiles[2]?.tone).toBe('danger');
  });

  it('joins the spellings of a name, and the no-login names of all languages', async () => {
    const { read, store } = await openCafe();
    // Seven bills of 100 each, so one bill is 14.3%. The three no-login names share one row of
    // 42.9%, and the two spellings of Mr Tan one of 28.6%, under the spelling met first. A blank
    // name becomes 'Unknown'.
    for (const paymentUserName of ['GrabFood', 'Mr Tan', 'mr tan ', ' ', 'Cashier OP', '收银员', 'OP Juruwang']) {
      store({ paymentUserName, grandTotal: 100 });
    }
    const { table } = wordStaffReport(read(STAFF_REPORT, {}), t, TODAY);
    expect(table?.lines.map(({ name, note, isMuted }) => [name, note, isMuted])).toEqual([
      ['No staff login', 'Items sold 0 · 42.9%', true],
      ['Mr Tan', 'Items sold 0 · 28.6%', false],
      ['GrabFood', 'Items sold 0 · 14.3%', true],
      ['Unknown', 'Items sold 0 · 14.3%', true],
    ]);
  });
});

describe('the members’ journal', () => {
  async function openClub() {
    const cafe = await openCafe();
    const item = (itemName: string, days?: number) => ({
      itemId: itemName,
      itemName,
      qty: 2,
      expiryDate: days ? NOON.add(days, 'day').toISOString() : null,
    });
    const member = cafe.db.write((tx) => {
      const entry = (receiptNo: string, method: string, grandTotal: number, more?: Partial<MembershipTransaction>) =>
        tx.create('MembershipTransaction', {
          id: crypto.randomUUID(),
          memberId: 'mei',
          outletId: SCOPE.outletId,
          startDatetime: NOON.toDate(),
          status: 'Paid',
          payments: paidWith({ [method]: grandTotal }),
          currency: 'USD',
          paymentUserName: 'Aida',
          isSynced: true,
          receiptNo,
          grandTotal,
          ...more,
        });
      // Stands exactly on the start of the day and must count, while the entry placed on the end
      // of the day must not: the journal leaves its end out, unlike the bills. The next entry
      // shares this receipt number, so both make one transaction.
      entry('CR-1', 'Cash', 5000, { creditEarned: 5550, startDatetime: TODAY.start.toDate() });
      entry('CR-1', 'Cash', -400, { creditSpent: 400 });
      entry('CR-2', 'Card', 2000, { creditEarned: 2000 });
      entry('CR-3', 'Credit', 700, { pointsEarned: 7 });
      // No membership exists for this member id, so the largest spender can only be printed as
      // 'Unknown'.
      entry('CR-4', 'Debit Card', 1000, { memberId: 'gone' });
      entry('#A1', 'Cash', 20_000, { memberId: 'gone' });
      entry('#A2', 'Cash', 900, { status: 'Refunded' });
      entry('#A3', 'Card', 300, { startDatetime: TODAY.end.toDate() });
      entry('#B1', 'Card', 9999, { outletId: 'outlet-2' });
      tx.create('Membership', sampleMember({ memberRegisteredAt: NOON.toDate() }));
      const storedItems = [item('Whisky'), item('Wine', 5), item('Beer', -5)];
      return tx.create('Membership', sampleMember({ id: 'mei', memberRegisteredAt: new Date(0), storedItems }));
    });
    return { ...cafe, member };
  }

  it('sums up the programme of one outlet', async () => {
    const { read } = await openClub();
    // Revenue is 5000 − 400 + 2000 + 700 + 1000 + 20,000 = 28,300, without the refund. The credit
    // of 76.00 is what the top-ups were paid with, 4600 + 2000 + 1000, and not the credit granted.
    expect(paper(wordMembershipReport(read(MEMBERSHIP_REPORT, {}), t))).toEqual([
      'Overall',
      'Total Members 2',
      'Total Credit Earned $76.00',
      'Avg Daily Revenue $283.00',
      'Total Transactions 5',
      'Members',
      'New Members 1',
      'Active Spenders 2',
      '3 Most Frequent Mei Ling',
      'Top Spender Unknown',
      'Credit',
      '2 Total Credit $56.00',
      '2 Most Popular Payment Cash',
      '1 Cash Top-Up $46.00',
      'E-wallet Top-Up —',
      '1 Debit Top-Up $10.00',
    ]);
    // The new member registered today and is still counted with yesterday's range, so that figure
    // does not follow the range, while the transactions do.
    expect(read(MEMBERSHIP_REPORT, YESTERDAY)).toMatchObject({ newMembers: 1, totalTransactions: 0 });
  });

  // The larger of two amounts counts as change: the bill's own, or what the payment exceeds the
  // total by, here 5000 − 4500 = 500. With 1000 on the bill the cash is 4000; with 0 or no bill it
  // is 4500.
  it.each([
    ['its bill', { changeAmt: 1000 }, 4000],
    ['its own total, where the bill was corrected', { changeAmt: 0 }, 4500],
    ['its own total, where the bill is not here', undefined, 4500],
  ])('takes the change off a member’s cash by %s', async (_, bill, amount) => {
    const { db, read, store } = await openClub();
    if (bill) store({ id: 'bill', grandTotal: 4500, ...bill });
    const { id } = db.query('MembershipTransaction').where("receiptNo == '#A1'").first()!;
    const paid = { transactionId: 'bill', grandTotal: 4500, payments: paidWith({ Cash: 5000 }) };
    db.write((tx) => tx.update('MembershipTransaction', id, paid));
    expect(read(MEMBER_REPORT, { memberId: 'gone', isLifetime: true }).paymentBreakdown).toMatchObject([
      { title: 'Cash', qty: 1, amount },
    ]);
  });

  it('tells one member’s orders from top-ups, gifts and voids, and stored items from expired ones', async () => {
    const { db, store, read, member } = await openClub();
    store({ id: 'voided', status: 'Voided' });
    const refunded = db.query('MembershipTransaction').where("receiptNo == '#A2'").first()!;
    const opening = { status: 'Paid', receiptNo: 'INIT-1', creditEarned: 100 };
    db.write((tx) => {
      // Two copies of a refunded entry: the first becomes a void because its bill says so, the
      // second an opening credit that is neither an order nor a top-up.
      for (const more of [{ transactionId: 'voided' }, opening])
        tx.create('MembershipTransaction', { ...refunded, ...more, id: crypto.randomUUID() });
    });
    // Yesterday's range is passed along to show that a lifetime view ignores it. The orders are
    // 700 and 300; the 9999 from the other outlet stays out.
    const activity = read(MEMBER_REPORT, { memberId: 'mei', isLifetime: true, ...YESTERDAY });
    // Credit earned includes the opening gift, 5550 + 2000 + 100 = 7650, but top-ups hold only
    // money paid, 5000 − 400 + 2000 = 6600. Credit spent is the 700 order alone, without the 400
    // taken back on a top-up.
    expect(activity).toMatchObject({
      totalOrders: 2,
      totalSpent: 1000,
      totalCreditEarned: 7650,
      totalCreditSpent: 700,
      totalPointsEarned: 7,
      favouritePayment: 'Credit',
      totalCreditTopUp: { qty: 2, amount: 6600 },
      refundCount: 1,
      voidCount: 1,
    });
    // Limited to today, the order placed on the very end of the day drops out, leaving one.
    expect(read(MEMBER_REPORT, { memberId: 'mei', isLifetime: false }).totalOrders).toBe(1);

    const view = wordMemberReport({ member, activity, isLifetime: true, now: NOON.toDate() }, t);
    expect(view.sections?.at(-1)?.rows).toMatchObject([{ label: '⚠ Beer', value: 'Expired 05 Mar 2026' }]);
    expect(paper(view).slice(-3)).toEqual(['Stored Items', '2 Whisky No expiry', '2 Wine Exp: 15 Mar 2026']);
  });
});

describe('a followed report', () => {
  /** Each run gives the number of bills at its start, and takes two slices. */
  async function follow() {
    const cafe = await openCafe();
    const heard: unknown[] = [];
    const report: Report<number> = {
      follows: ['TransactionV2'],
      *read({ db }) {
        // The count is taken before the pause, so a sale made during a run is missing from its
        // result and shows up only in a further run.
        const bills = db.query('TransactionV2').count();
        heard.push('begun');
        if (bills === 4) throw new Error('Unreadable');
        // Keeps the slice busy for 20 ms, long enough for the run to be interrupted at the `yield`
        // and for sales to arrive before it resumes.
        for (const until = performance.now() + 20; performance.now() < until; );
        yield;
        return bills;
      },
    };
    const followed = followReport(cafe.terminal, report, SCOPE, (news) =>
      heard.push(news.state === 'ready' ? news.figures : news.state),
    );
    onTestFinished(followed.stop);
    async function sell() {
      cafe.store({});
      // Gives pending promise callbacks a turn, so that news of the change can reach the follower
      // before the next step.
      await Promise.resolve();
    }
    // Runs the waiting idle work at once, then returns and empties what was heard, so each
    // expectation covers only the news since the last call.
    function settle() {
      flushIdleWork();
      return heard.splice(0);
    }
    followed.setInSight(true);
    return { followed, heard, sell, settle };
  }

  it('runs once more for all sales that came during a run', async () => {
    const { heard, sell, settle } = await follow();
    // Waits on real timers until the first run has begun, since sales made before that would
    // simply be part of its count.
    while (!heard.includes('begun')) await new Promise((resolve) => setTimeout(resolve));
    for (let sale = 0; sale < 3; sale++) await sell();
    // The run under way still delivers its outdated 0, and the three sales together cause a single
    // further run.
    expect(settle()).toEqual(['working', 'begun', 0, 'begun', 3]);
  });

  it('rests while hidden, outlasts a failure, and ends when stopped', async () => {
    const { followed, sell, settle } = await follow();
    settle();
    followed.setInSight(false);
    followed.setInSight(true);
    // Nothing changed while it was hidden, so the figures still hold and no run is due.
    expect(settle()).toEqual([]);

    followed.setInSight(false);
    // Four sales bring the count to the one at which the report throws; the failure appears only
    // when it is in sight again and runs.
    for (let sale = 0; sale < 4; sale++) await sell();
    expect(settle()).toEqual([]);
    followed.setInSight(true);
    expect(settle()).toEqual(['working', 'begun', 'failed']);
    await sell();
    // The failure did not end the following: the next sale starts a run, this time without
    // announcing 'working' first.
    expect(settle()).toEqual(['begun', 5]);

    await sell();
    // Stopped with a sale still unanswered, so the run that was due must be dropped as well.
    followed.stop();
    expect(settle()).toEqual([]);
  });
});
