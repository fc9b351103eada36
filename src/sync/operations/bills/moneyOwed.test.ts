/*
 * Three tills share tables 1 and 2, and the tests let them pay, take dishes off and merge tables
 * before they hear of each other. The helpers of setUp then pass all changes round until no till
 * has unsent sales, and list for each till what its staff are asked to return. That list goes by
 * position, so a surplus has to show in the slot of the till that took the money and leave the
 * others empty. The pushes before settling fix which change the back end gets first.
 */
import { CARD, openTestTill, order, pay, payPart, TAXED, table } from '@tests/support/cafe';
import { collectNotices, followBanners } from '@tests/support/printingCafe';
import { type CafeTerminal, openCafeTerminal, openTwoTerminals, pull, push } from '@tests/support/twoTerminals';
import { beforeEach, expect, it, vi } from 'vitest';
import { confirmReturn, paymentsToReturn, settleSurplus, surplusToSettle } from '@/afterSale/operations/paidBills';
import type { TransItemV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import { SET_BILL_DISC } from '@/core/store';
import { SALES_REPORT } from '@/reports/operations/reports';
import { presetDateRange } from '@/reports/rules/periods';
import { finish } from '@/reports/rules/steps';
import { unpaidLinesOf } from '@/sales/operations/bills';
import type { ItemChoice } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { hasUnsentSales } from './billUpload';

// Guests have paid for more than they got. The till that holds the money asks its staff to give it back, and only that one.

const dish = (itemId: string, qty = 1): ItemChoice => ({ itemId, qty });

// Vitest runs the function that this hook returns once the test is over, so the silenced warnings
// come back.
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

/** Three tills with drawers know tables 1 and 2. */
async function setUp(first: ItemChoice[], second: ItemChoice[] = []) {
  const setting = await openTwoTerminals();
  const { world, company, a, b } = setting;
  const c = await openCafeTerminal(world, company, 3);
  const tills = [a, b, c];
  const billId = order(a, 1, ...first);
  const otherId = second.length > 0 ? order(a, 2, ...second) : '';
  await push(a);
  for (const till of tills) {
    openTestTill(till);
    await pull(till);
  }
  const linesAt = (till: CafeTerminal) => unpaidLinesOf(till.db, openTrans(till, table(1)).billId).all();
  return {
    ...setting,
    ...{ c, billId, otherId, linesAt },
    lineAt: (till: CafeTerminal, itemId: string) => linesAt(till).find((line) => line.itemId === itemId)!,
    // The payment names no bill, so the table has to be opened first to pick the one that is paid.
    payTable(till: CafeTerminal, number = 1) {
      openTrans(till, table(number));
      return pay(till);
    },
    async settle() {
      // One round is not enough: what the first till makes of a change by the third can go up in
      // the second round at the earliest, and the others have to learn of that too.
      for (const till of [...tills, ...tills, ...tills]) {
        await push(till);
        await pull(till);
      }
      expect(tills.map(hasUnsentSales)).toEqual([false, false, false]);
    },
    /** For which dishes each till asks its staff. */
    owed: () =>
      tills.map((till) => {
        const bills = till.db.query('TransactionV2').all();
        return bills.flatMap((bill) => surplusToSettle(till, bill));
      }),
  };
}

it.each([
  ['1 × Beer ($5.50)', (till: CafeTerminal, beers: TransItemV2) => updateTransItem(till, { ...beers, qty: 3 })],
  ['4 × Beer ($22.00)', deleteTransItem],
])('%s that were taken off while the last part of their table was paid', async (items, takeOff) => {
  const { a, b, lineAt, settle, owed } = await setUp([dish('rice'), dish('beer', 4)]);
  // The two parts cover the whole table, so the split closes here while the other till still has
  // it open. Of 4 paid beers, 3 stay in one case, which leaves 1 × 5.50; in the other none stays,
  // which makes 4 × 5.50 = 22.00.
  for (const itemId of ['rice', 'beer']) payPart(a, [lineAt(a, itemId)], CARD);
  takeOff(b, lineAt(b, 'beer'));
  await push(a);
  await pull(b);
  await push(b);
  await settle();
  expect(owed()).toEqual([[items], [], []]);
});

it.each([
  ['1 × Beer ($5.50)', (till: CafeTerminal, beers: TransItemV2) => updateTransItem(till, { ...beers, qty: 2 })],
  ['3 × Beer ($16.50)', deleteTransItem],
])('%s that were taken off while their table was merged into another, and paid there', async (items, takeOff) => {
  const { a, b, billId, lineAt, payTable, settle, owed } = await setUp([dish('beer', 3)], [dish('rice')]);
  takeOff(a, lineAt(a, 'beer'));
  // This till has not heard of the change and moves all 3 beers. It takes the money on table 2, so
  // the surplus is for its staff, not for the till that took the beers off.
  mergeTransactionTable(b, [billId], 'table-2');
  payTable(b, 2);
  await push(b);
  await push(a);
  await settle();
  expect(owed()).toEqual([[], [items], []]);
});

it('what a dish has cost, also when another table was merged into the paid one', async () => {
  const { a, b, otherId, lineAt, payTable, settle, owed } = await setUp(
    [dish('rice'), dish('cake')],
    [dish('beer', 4)],
  );
  payTable(a);
  mergeTransactionTable(b, [otherId], 'table-1');
  deleteTransItem(b, lineAt(b, 'cake'));
  await push(a);
  await push(b);
  await settle();
  expect(owed()).toEqual([['1 × Cake ($12.00)'], [], []]);
});

it('two like dishes that were paid twice and came to light one after the other, until staff have settled both', async () => {
  const { company, a, b, c, linesAt, settle, owed } = await setUp([dish('rice')]);
  for (const _ of [1, 2]) order(a, 1, dish('tea'));
  await settle();
  const [, first, second] = linesAt(a);
  for (const till of [b, c]) openTrans(till, table(1));
  const notices = collectNotices();
  payPart(a, [first!]);
  // The part for both teas meets the first one's payment as soon as it goes up. The second tea is
  // found to be paid twice when this part arrives, so the later surplus has to add to the earlier
  // one, not replace it.
  payPart(c, [second!]);
  const { id } = payPart(b, [first!, second!]);
  for (const till of [a, b, c]) await push(till);
  await settle();
  expect(owed()).toEqual([[], ['1 × Tea ($3.35)', '1 × Tea ($3.35)'], []]);
  expect(notices.join().match(/1 × Tea/g)).toHaveLength(2);
  settleSurplus(b, id, false);
  await settle();
  expect(owed()).toEqual([[], [], []]);
  const returned = b.db.query('TillEntryV2').where("entryType == 'refund'").all();
  expect(returned).toMatchObject([{ cashAmount: -670 }]);
  const scope = { outletId: company.outletId, range: presetDateRange('Today'), countsTestBills: false };
  const sales = [a, b, c].map((till) => finish(SALES_REPORT.read(till, scope)).totalGrandTotal);
  // Every till has to report the same sum: three parts of 335, 335 and 665, less the 670 given
  // back, are 665.
  expect(sales).toEqual(Array(3).fill(335 + 335 + 665 - 670));
});

it('"Given back" at one till outlasts that of another till for the same bill, and each ends its own banner', async () => {
  const { a, b, billId, lineAt, payTable, settle, owed } = await setUp([dish('rice'), dish('beer')]);
  const banners = followBanners();
  deleteTransItem(b, lineAt(b, 'rice'));
  await push(b);
  // One till pays for the beer alone, the other for rice and beer. The latter goes up first and
  // stands, so it owes the rice, while the other has a whole second payment to return.
  for (const till of [b, a]) payTable(till);
  await push(a);
  await settle();
  expect(owed()).toEqual([['1 × Fried Rice ($10.00)'], [], []]);
  const ofPayment = expect.stringMatching(/^Give back Cash /);
  expect(banners()).toEqual([expect.stringMatching(/^1 × Fried Rice \(\$10\.00\): /), ofPayment]);
  settleSurplus(a, billId, false);
  await expect.poll(banners).toEqual([ofPayment]);
  confirmReturn(b, billId);
  await expect.poll(banners).toEqual([]);
  await push(a);
  await settle();
  expect([owed(), paymentsToReturn(b, b.db.get('TransactionV2', billId)!)]).toEqual([[[], [], []], []]);
});

it.each([
  ['10 %', { billDiscFeat: 2, billDiscParam: 10 }, 900],
  ['3.00', { billDiscFeat: 1, billDiscParam: 300 }, 865],
])(
  "the part of a second payment that was for the first one's dishes, with %s off and taxes",
  async (_, discount, owed) => {
    // The first payment covers the rice of 10.00 alone, the second also a cake that it missed.
    // With 10 % off, the rice comes to 9.00. An amount of 3.00 is shared with the cake, so 8.65
    // goes back and not 7.00.
    const { a, b, billId, payTable, settle } = await setUp([dish('rice')]);
    order(b, 1, { ...dish('cake'), salesCategoryId: TAXED });
    payTable(a);
    openTrans(b, table(1));
    b.store.dispatch(SET_BILL_DISC(discount));
    pay(b);
    await push(a);
    await settle();
    expect(paymentsToReturn(b, b.db.get('TransactionV2', billId)!)).toEqual([`Cash ${formatMoney(owed)}`]);
  },
);
