/*
 * Sends guests' phone orders through pull, check and push on two terminals that share one test
 * back end, and looks at the charge, the banners for staff and the remote rows. `withGuest` seeds
 * a dish and a table and gives `place`, which alters the order's row before a terminal pulls it. A
 * pull has to come before checkGuestLines, which skips ids that the terminal's own database lacks.
 * Where the background check is under test, it is started before the pull and the banners are
 * polled.
 */
import type { Row } from '@standins/backend/tables';
import { order, TAXED } from '@tests/support/cafe';
import { openTwoTerminals, PATIENT, push } from '@tests/support/twoTerminals';
import { expect, onTestFinished, test } from 'vitest';
import { newObjectId } from '@/core/database';
import { type Notice, onNotice } from '@/core/notices';
import { SET_SALES_CATEGORY } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { updateTransItem } from '@/sales/operations/orderLines';
import { priceBill } from '@/sales/rules/billPricing';
import { syncTransactionsSupa_byId } from '../bills/billPull';
import { checkGuestLines, startGuestLineChecks } from './guestLines';

/**
 * In cents, so two make 1800, or MYR 18.00; the totals expected below build on that.
 */
const SATAY = 900;

/** A guest orders two satay for 9.00 each, from a page that sends what it likes. */
async function withGuest() {
  const { world, company, a, b, remoteLines } = await openTwoTerminals();
  const [satay] = world.seed(company, 'items', [{ title_name: 'Satay', price: SATAY }]);
  const [seat] = world.seed(company, 'tables', [{ outlet_id: company.outletId, table_number: '5' }]);
  const banners: Notice[] = [];
  // Banners from both terminals land in one list, and the listener goes when the test ends.
  onTestFinished(onNotice((notice) => banners.push(notice)));

  function place(tampered: Partial<Row<'transaction_items'>>) {
    const lines = [{ itemId: satay!.id, quantity: 2 }];
    const { transactionId, itemIds } = world.placeQrOrder(company, { tableId: seat!.id, lines, announce: false });
    const category = { salesCategoryId: 1, salesCategoryName: 'Takeaway' };
    // The order is placed honestly first and its row then overwritten. The order type comes before
    // `tampered`, so that a test can take it away with null.
    world.update(company, 'transaction_items', { id: itemIds[0] }, { ...category, ...tampered });
    return { billId: transactionId, lineIds: itemIds };
  }
  const told = () => banners.map(({ description }) => description);
  return { world, company, a, b, remoteLines, satay: satay!, place, banners, told };
}

/**
 * Only unpaid lines count, so a refused line brings the charge to 0.
 */
const charged = ({ db }: Terminal, billId: string) =>
  priceBill(unpaidLinesOf(db, billId).all(), { billDiscFeat: 0, billDiscParam: 0 }).grandTotal;

test.each<[string, Partial<Row<'transaction_items'>>]>([
  ['units that are taken off the bill', { quantity: -3, subtotal_amount: -2700 }],
  ['a thousand million units', { quantity: 1e9 }],
  ['a hundredth of a dish', { quantity: 0.01, subtotal_amount: 9 }],
])('%s are neither charged nor cooked, and staff are told', async (_, tampered) => {
  const { a, place, told, remoteLines } = await withGuest();
  const { billId, lineIds } = place(tampered);
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(charged(a, billId)).toBe(0);
  expect(told()).toEqual([expect.stringContaining('Satay')]);
  await push(a);
  expect(remoteLines()).toMatchObject([{ status: 'Voided', quantity: 0 }]);
  // The first check cleared `isUnchecked`, so this one skips the line and staff hear of it once.
  await checkGuestLines(a, lineIds);
  expect(told()).toHaveLength(1);
});

// An egg costs 150 on the menu, so two satay with egg make 2 * (900 + 150) = 2100. These lines can
// still be sold, and so they are put on the menu's price instead of being refused.
test.each<[string, Partial<Row<'transaction_items'>>, number]>([
  ['a price of his own', { item_price: 1, subtotal_amount: 2 }, 2 * SATAY],
  ['a modifier for nothing', { modifiers: ['Egg'] }, 2 * (SATAY + 150)],
  ['a modifier below nothing', { modifiers: ['Egg'], subtotal_amount: -5000 }, 2 * (SATAY + 150)],
  ['a price that no bill can hold', { item_price: 2 ** 53 - 1 }, 2 * SATAY],
])('a guest who gives himself %s pays what the menu asks, and staff are told', async (_, tampered, total) => {
  const { a, place, told } = await withGuest();
  const { billId, lineIds } = place(tampered);
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(charged(a, billId)).toBe(total);
  expect(told()).toEqual([expect.stringMatching(/^Satay: ordered at .*, charged at the menu's MYR\s\d+\.00\.$/)]);
});

/** Nothing of this speaks for a terminal: a page can write it too. */
const AS_A_TERMINAL = { source_platform: 'POS App', completed_at: '2100-01-01T00:00:00Z' };

// The line with -3 units comes to 0 because it is refused. The one called paid keeps that status,
// and comes to 0 because it is not among the unpaid lines.
test.each<[string, Partial<Row<'transaction_items'>>, number]>([
  ['units that are taken off the bill', { quantity: -3 }, 0],
  ['a price of his own', { item_price: 1, subtotal_amount: 2 }, 2 * SATAY],
  ['a dish that he calls paid', { status: 'Paid' }, 0],
])('a guest who orders %s is found out although his page poses as a terminal', async (_, tampered, total) => {
  const { a, place, told } = await withGuest();
  const { billId, lineIds } = place({ ...tampered, ...AS_A_TERMINAL });
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(charged(a, billId)).toBe(total);
  expect(told()).toEqual([expect.stringContaining('Satay')]);
});

test('no line without units stays on a bill, whoever sent it and whatever pull brought it', async () => {
  const { a, place, told } = await withGuest();
  // Nothing in this test calls checkGuestLines itself: the watcher has to notice the line after
  // the pull, which takes a moment, hence the polling below.
  onTestFinished(startGuestLineChecks(a));
  const { billId } = place({ quantity: -3, ...AS_A_TERMINAL });
  await syncTransactionsSupa_byId(a, billId);
  await expect.poll(told, PATIENT).toEqual([expect.stringContaining('Satay')]);
  expect(charged(a, billId)).toBe(0);
});

// Two satay cost 1800, and 180 off leaves 1620 in each form. The last case has an amount but
// neither a kind nor a parameter.
test.each([
  ['a percentage', { itemDiscFeat: 2, itemDiscParam: 10, itemDiscAmount: 180 }],
  ['an amount', { itemDiscFeat: 1, itemDiscParam: 180, itemDiscAmount: 180 }],
  ['an amount of no kind', { itemDiscAmount: 180 }],
])("the ordering site's promotion stands (%s), and staff are told once", async (_, promotion) => {
  const { a, b, place, banners, remoteLines } = await withGuest();
  const { billId, lineIds } = place(promotion);
  // The second round on the first terminal must change nothing and show no second banner. The
  // other terminal checks for itself, and so tells its staff too.
  for (const terminal of [a, a, b]) {
    await syncTransactionsSupa_byId(terminal, billId);
    await checkGuestLines(terminal, lineIds);
    expect(charged(terminal, billId)).toBe(1620);
  }
  const news = expect.stringMatching(/^With a discount: Satay \(MYR\s1\.80\)\.$/);
  expect(banners).toEqual(
    [a, b].map(() => ({ title: expect.stringMatching('Table 5'), description: news, alertType: 'info' })),
  );
  // A check that only clears the mark leaves nothing to send, so the line still counts as synced.
  expect(a.db.get('TransItemV2', lineIds[0])?.synced).toBe(true);
  expect(remoteLines()).toMatchObject([{ item_price: SATAY, ...promotion }]);
});

test("staff's discount on a guest's dish stands on every till, whatever their clocks say", async () => {
  const { a, b, place } = await withGuest();
  const { billId, lineIds } = place({});
  await syncTransactionsSupa_byId(b, billId);
  await checkGuestLines(b, lineIds);
  const [line] = unpaidLinesOf(b.db, billId).all();
  // Half of 1800 leaves 900, which is the SATAY expected on both tills.
  updateTransItem(b, { ...line!, itemDiscFeat: 2, itemDiscParam: 50 }, line!.qty);
  // Puts the line's end three minutes before its start, as a till whose clock runs behind would
  // write it.
  b.db.write((tx) =>
    tx.update('TransItemV2', line!.id, { endDatetime: new Date(line!.startDatetime.getTime() - 180_000) }),
  );
  await push(b);
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect([a, b].map((till) => charged(till, billId))).toEqual([SATAY, SATAY]);
});

/**
 * `more` comes last and overrides the defaults. The recorded amount is 0, yet the totals below
 * contain the added taxes, so they must come from the rate and the taxable amount.
 */
const tax = (taxCode: number, taxRate: number, more: object = {}) =>
  JSON.stringify({
    ...{ taxCode, taxRate, taxableAmt: 2 * SATAY, amount: 0, titleName: 'Tax', isDiscInclusive: true },
    ...more,
  });
const SERVICE = tax(1, 10, { isAppliedToNett: true });
const PROMOTION = { itemDiscFeat: 2, itemDiscParam: 10, itemDiscAmount: 180 };
const ON_REDUCED = { taxableAmt: 1620 };

// Added taxes do not compound, and the total goes to the nearest 5: 1800 + 180 + 108 = 2088 gives
// 2090. With the promotion, 1620 + 180 + 108 = 1908 gives 1910; on a taxable amount of 1620 it is
// 1620 + 162 + 97.20 = 1879.20, so 1880. An included tax adds nothing.
test.each<[string, Partial<Row<'transaction_items'>>, number]>([
  ['untaxed', {}, 1800],
  ['with taxes added', { tax_amount_details: [tax(2, 6), SERVICE] }, 2090],
  ['with a tax included', { tax_amount_details: [tax(3, 8, { isInclusive: true })] }, 1800],
  ['with a promotion and taxes added', { tax_amount_details: [SERVICE, tax(2, 6)], ...PROMOTION }, 1910],
  [
    'with a promotion that lowers the taxes added',
    { tax_amount_details: [tax(1, 10, { isAppliedToNett: true, ...ON_REDUCED }), tax(2, 6, ON_REDUCED)], ...PROMOTION },
    1880,
  ],
  [
    'with a promotion and a tax included',
    { tax_amount_details: [tax(3, 8, { isInclusive: true })], ...PROMOTION },
    1620,
  ],
])('an order without an order type stands as it came, %s, and is the same on every till', async (_, row, total) => {
  const { a, b, place, remoteLines } = await withGuest();
  for (const [index, { db, store }] of [a, b].entries()) {
    // The tills have different order types chosen, so a result that leaned on that choice would
    // differ between them.
    store.dispatch(SET_SALES_CATEGORY({ salesCategoryId: index + 1, salesCategoryName: 'Chosen' }));
    db.write((tx) => {
      tx.create('TaxV2', {
        ...tx.get('TaxV2', 2)!,
        _id: newObjectId(),
        id: 'vat',
        taxCode: 3,
        taxRate: 8,
        isInclusive: true,
      });
      // Adds an order type with the included tax, because an order of unknown type is held against
      // one menu line for each type.
      tx.create('SalesCategoryV2', {
        ...tx.get('SalesCategoryV2', 1)!,
        _id: newObjectId(),
        categoryID: 3,
        taxCode: [3],
      });
    });
  }
  const { billId, lineIds } = place({ salesCategoryId: null, salesCategoryName: null, ...row });
  const before = remoteLines();
  for (const terminal of [a, b]) {
    await syncTransactionsSupa_byId(terminal, billId);
    const asItCame = charged(terminal, billId);
    await checkGuestLines(terminal, lineIds);
    expect([asItCame, charged(terminal, billId)]).toEqual([total, total]);
    await push(terminal);
  }
  // Both terminals have pushed by now, so equal rows show that neither check made a change to
  // send.
  expect(remoteLines()).toEqual(before);
});

test('made-up taxes become those of the first order type, on every till', async () => {
  const { a, b, place } = await withGuest();
  for (const [index, { db, store }] of [a, b].entries()) {
    store.dispatch(SET_SALES_CATEGORY({ salesCategoryId: index + 1, salesCategoryName: 'Chosen' }));
    db.write((tx) => tx.update('SalesCategoryV2', 1, { taxCode: [2] }));
  }
  // The code is a real one, but its rate of 0 is made up. The first order type has tax 2 at 6
  // percent, so 1800 + 108 = 1908 becomes 1910, whichever type the till has chosen.
  const { billId, lineIds } = place({ salesCategoryId: null, tax_amount_details: [tax(2, 0)] });
  for (const terminal of [a, b]) {
    await syncTransactionsSupa_byId(terminal, billId);
    await checkGuestLines(terminal, lineIds);
    expect(charged(terminal, billId)).toBe(1910);
  }
});

test('a name and taxes come from the menu, and long texts are cut', async () => {
  const { a, place, told } = await withGuest();
  // One tea at 1800 under the same order type gives the charge that two satay at 900 must come to.
  const staffs = order(a, 1, { itemId: 'tea', qty: 1, salesCategoryId: TAXED, price: 2 * SATAY });
  const tampered = { item_name: 'Lobster', salesCategoryId: TAXED, remarks: 'x'.repeat(20_000) };
  const { billId, lineIds } = place(tampered);
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(charged(a, billId)).toBe(charged(a, staffs));
  const [line] = unpaidLinesOf(a.db, billId).all();
  expect([line?.titleName, line?.noteRemarks.length]).toEqual(['Satay', 250]);
  // Putting the name right and cutting the remarks raises no cost, so there is nothing to settle
  // with the guest.
  expect(told()).toEqual([]);
});

test('an honest order stands as it came, also when the menu has changed since', async () => {
  const { world, company, a, satay, place, told, remoteLines } = await withGuest();
  const { billId, lineIds } = place({});
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(a.db.get('TransItemV2', lineIds[0])).toMatchObject({ synced: true, isUnchecked: false });

  // Cheaper on the menu than when the guest looked: the agreed price holds.
  const later = place({});
  world.update(company, 'items', { id: satay.id }, { price: 500 });
  await syncTransactionsSupa_byId(a, later.billId);
  await checkGuestLines(a, later.lineIds);
  // Both orders are on one bill: four satay at the agreed 900 make 3600, where the new price would
  // give 1800 + 1000 = 2800.
  expect(charged(a, billId)).toBe(4 * SATAY);
  expect(told()).toEqual([]);
  expect(remoteLines().map((line) => line.source_platform)).toEqual(['QR Ordering', 'QR Ordering']);
});

test('a back end without one of the columns is asked for the others', async () => {
  const { world, a, place } = await withGuest();
  const { billId, lineIds } = place({});
  await syncTransactionsSupa_byId(a, billId);
  // 42703 is PostgreSQL's code for an undefined column. The fault strikes one request only, so the
  // check can finish if the items are asked for again.
  const body = { code: '42703', message: 'column items.scheduled_price_settings does not exist' };
  world.addFault({ path: '/rest/v1/items', kind: 'status', status: 400, times: 1, body });
  await checkGuestLines(a, lineIds);
  expect(a.db.get('TransItemV2', lineIds[0])?.isUnchecked).toBe(false);
});

test("a notice that names this till's own dish changes nothing on it", async () => {
  const { a, told } = await withGuest();
  const billId = order(a, 1, { itemId: 'tea', qty: 1, price: 1 });
  await checkGuestLines(a, unpaidLinesOf(a.db, billId).keys());
  // A price of 1 goes to 0 in steps of 5, so 0 fits a line that kept its price; a refusal would
  // have shown a banner.
  expect([charged(a, billId), told()]).toEqual([0, []]);
});

test('a dish that its own row calls paid, on an open bill, stays unchecked, and staff are told', async () => {
  const { a, place, told } = await withGuest();
  const { billId, lineIds } = place({ status: 'Paid' });
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  // The mark stays because only the line's own row says paid. On a closed bill the check would
  // have cleared it.
  expect(a.db.get('TransItemV2', lineIds[0])?.isUnchecked).toBe(true);
  expect(told()).toEqual([expect.stringContaining('Satay')]);
});

test('a dish of another outlet is refused, whichever pull brought it', async () => {
  const { world, company, a, satay, place, told } = await withGuest();
  // The dish moves to another outlet before the order is placed, so the menu read from the back
  // end no longer offers it here.
  world.update(company, 'items', { id: satay.id }, { assigned_outlet_id: ['another'] });
  onTestFinished(startGuestLineChecks(a));
  const { billId } = place({});
  await syncTransactionsSupa_byId(a, billId);
  await expect.poll(told, PATIENT).toEqual([expect.stringContaining('Satay')]);
  expect(charged(a, billId)).toBe(0);
});
