import type { Row } from '@standins/backend/tables';
import { order, TAXED } from '@tests/support/cafe';
import { openTwoTerminals, PATIENT, push } from '@tests/support/twoTerminals';
import { expect, onTestFinished, test } from 'vitest';
import { type Notice, onNotice } from '@/core/notices';
import type { Terminal } from '@/core/terminal';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { priceBill } from '@/sales/rules/billPricing';
import { syncTransactionsSupa_byId } from '../bills/billPull';
import { checkGuestLines, startGuestLineChecks } from './guestLines';

const SATAY = 900;

/** A guest orders two satay for 9.00 each, from a page that sends what it likes. */
async function withGuest() {
  const { world, company, a, b, remoteLines } = await openTwoTerminals();
  const [satay] = world.seed(company, 'items', [{ title_name: 'Satay', price: SATAY }]);
  const [seat] = world.seed(company, 'tables', [{ outlet_id: company.outletId, table_number: '5' }]);
  const banners: Notice[] = [];
  onTestFinished(onNotice((notice) => banners.push(notice)));

  function place(tampered: Partial<Row<'transaction_items'>>) {
    const lines = [{ itemId: satay!.id, quantity: 2 }];
    const { transactionId, itemIds } = world.placeQrOrder(company, { tableId: seat!.id, lines, announce: false });
    const category = { salesCategoryId: 1, salesCategoryName: 'Takeaway' };
    world.update(company, 'transaction_items', { id: itemIds[0] }, { ...category, ...tampered });
    return { billId: transactionId, lineIds: itemIds };
  }
  const told = () => banners.map(({ description }) => description);
  return { world, company, a, b, remoteLines, satay: satay!, place, told };
}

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
  await checkGuestLines(a, lineIds);
  expect(told()).toHaveLength(1);
});

test.each<[string, Partial<Row<'transaction_items'>>, number]>([
  ['a price of his own', { item_price: 1, subtotal_amount: 2 }, 2 * SATAY],
  ['a modifier for nothing', { modifiers: ['Egg'] }, 2 * (SATAY + 150)],
  ['a modifier below nothing', { modifiers: ['Egg'], subtotal_amount: -5000 }, 2 * (SATAY + 150)],
  ['a discount', { itemDiscFeat: 1, itemDiscParam: 1800, itemDiscAmount: 1800 }, 2 * SATAY],
  ['a price that no bill can hold', { item_price: 2 ** 53 - 1 }, 2 * SATAY],
])('a guest who gives himself %s pays what the menu asks, and staff are told', async (_, tampered, total) => {
  const { a, place, told } = await withGuest();
  const { billId, lineIds } = place(tampered);
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(charged(a, billId)).toBe(total);
  expect(told()).toEqual([expect.stringMatching(/^Satay: ordered at .*, charged at the menu's MYR\s\d+\.00\.$/)]);
});

test('a name and taxes come from the menu, and long texts are cut', async () => {
  const { a, place, told } = await withGuest();
  const staffs = order(a, 1, { itemId: 'tea', qty: 1, salesCategoryId: TAXED, price: 2 * SATAY });
  const tampered = { item_name: 'Lobster', salesCategoryId: TAXED, remarks: 'x'.repeat(20_000) };
  const { billId, lineIds } = place(tampered);
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(charged(a, billId)).toBe(charged(a, staffs));
  const [line] = unpaidLinesOf(a.db, billId).all();
  expect([line?.titleName, line?.noteRemarks.length]).toEqual(['Satay', 250]);
  expect(told()).toEqual([]);
});

test('an honest order stands as it came, also when the menu has changed since', async () => {
  const { world, company, a, satay, place, told, remoteLines } = await withGuest();
  const { billId, lineIds } = place({});
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(a.db.get('TransItemV2', lineIds[0])).toMatchObject({ synced: true, isUnchecked: null });

  // Cheaper on the menu than when the guest looked: the agreed price holds.
  const later = place({});
  world.update(company, 'items', { id: satay.id }, { price: 500 });
  await syncTransactionsSupa_byId(a, later.billId);
  await checkGuestLines(a, later.lineIds);
  expect(charged(a, billId)).toBe(4 * SATAY);
  expect(told()).toEqual([]);
  expect(remoteLines().map((line) => line.source_platform)).toEqual(['QR Ordering', 'QR Ordering']);
});

test('a dish that its own row calls paid, on an open bill, stays unchecked, and staff are told', async () => {
  const { a, place, told } = await withGuest();
  const { billId, lineIds } = place({ status: 'Paid' });
  await syncTransactionsSupa_byId(a, billId);
  await checkGuestLines(a, lineIds);
  expect(a.db.get('TransItemV2', lineIds[0])?.isUnchecked).toBe(true);
  expect(told()).toEqual([expect.stringContaining('Satay')]);
});

test('a dish of another outlet is refused, whichever pull brought it', async () => {
  const { world, company, a, satay, place, told } = await withGuest();
  world.update(company, 'items', { id: satay.id }, { assigned_outlet_id: ['another'] });
  onTestFinished(startGuestLineChecks(a));
  const { billId } = place({});
  await syncTransactionsSupa_byId(a, billId);
  await expect.poll(told, PATIENT).toEqual([expect.stringContaining('Satay')]);
  expect(charged(a, billId)).toBe(0);
});
