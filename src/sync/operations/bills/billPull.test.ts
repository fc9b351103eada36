/*
 * Checks how bills and their lines come from the back end into a terminal's database: which rows a
 * pull reaches, what it skips, and how it goes on after an interruption. Most tests seed rows of a
 * chosen age, pull them into terminal `a`, and compare the returned bill ids and the stored rows.
 * An empty result means that the pull changed nothing. The last test lets two terminals exchange a
 * bill in both directions.
 */
import { demoId, type Values } from '@standins/index';
import { CARD, order, pay, payPart } from '@tests/support/cafe';
import { openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { BILLS_PATH, LINES_PATH, openTwoTerminals, pull, push } from '@tests/support/twoTerminals';
import { expect, it } from 'vitest';
import { transItemsOf } from '@/core/database';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { leaveBill } from '@/sales/operations/openBill';
import type { PagePosition } from '../foundations/fetchPaged';
import { handleSyncDataSupabase } from '../runs/fullPull';
import { syncTransactionsSupa, syncTransactionsSupa_byId, syncTransItemsSupa } from './billPull';

/**
 * Takes fractions as well: 0.5 gives a moment twelve hours ago.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();

async function setUp() {
  const setting = await openTwoTerminals();
  const { world, company } = setting;
  // The given values come last, so a test can replace the outlet, the status or the time. Returns
  // the id under which the back end stored the bill.
  const addBill = (days: number, values: Values<'transactions'> = {}) => {
    const bill = { outlet_id: company.outletId, status: 'Paid', created_at: daysAgo(days), ...values };
    return world.seed(company, 'transactions', [bill])[0]!.transaction_id;
  };
  return { ...setting, addBill };
}

it('pulls the bills together that wait for their turn', async () => {
  const { a, world, addBill } = await setUp();
  const billIds = [3, 2, 1].map((days) => addBill(days));
  world.forgetTraffic();
  // The three calls start without waiting for one another, which is what lets one request serve
  // them all.
  await Promise.all(billIds.map((id) => syncTransactionsSupa_byId(a, id)));
  expect(world.requests(BILLS_PATH)).toHaveLength(1);
  expect(a.db.query('TransactionV2').keys()).toEqual(billIds);
});

// A page holds a thousand lines, so the 1001st needs a second request.
it.each([
  [3, 1],
  [1001, 2],
])('reads a bill with %i lines in %i requests for them', async (lines, requests) => {
  const { a, world, company, addBill } = await setUp();
  const billId = addBill(1);
  world.seed(
    company,
    'transaction_items',
    Array.from({ length: lines }, () => ({ transaction_id: billId })),
  );
  world.forgetTraffic();
  await syncTransactionsSupa_byId(a, billId);
  expect(world.requests(LINES_PATH)).toHaveLength(requests);
  expect(transItemsOf(a.db, billId).count()).toBe(lines);
});

it("pulls the outlet's bills and lines, and writes nothing the second time", async () => {
  const { a, world, company, addBill } = await setUp();
  const vouchers = { voucher_disc_after_tax: 120, voucher_details: [{ title: 'Welcome', amount: 120 }] };
  const [own, foreign] = [addBill(1, vouchers), addBill(1, { outlet_id: 'elsewhere' })];
  world.seed(company, 'transaction_items', [{ transaction_id: own }, { transaction_id: foreign }]);
  // The awaits run one after the other: lines first, while their bill is not yet stored here, then
  // bills.
  const pullBoth = async () => [await syncTransItemsSupa(a), await syncTransactionsSupa(a)];

  // The pull of lines also answers with bill ids, not line ids. The other outlet's bill and line
  // appear in neither list.
  expect(await pullBoth()).toEqual([[own], [own]]);
  expect(a.db.get('TransactionV2', own)).toMatchObject({ voucherDiscBeforeTax: 0, voucherDiscAfterTax: 120 });
  expect(await pullBoth()).toEqual([[], []]);
});

it('finds nothing new in what was sold here', async () => {
  const world = await startTestStandins();
  const terminal = await openSignedInTerminal(world);
  await handleSyncDataSupabase(terminal);
  const dish = { itemId: demoId('item', 'Nasi Lemak'), qty: 2 };
  const tableId = order(terminal, 1, dish);
  // Pays one of the two portions, so that the comparison below covers a partly paid table as well
  // as the sale that is paid whole.
  payPart(terminal, [{ ...transItemsOf(terminal.db, tableId).first()!, qty: 1 }]);
  leaveBill(terminal);
  order(terminal, 2, dish);
  pay(terminal);
  await push(terminal);
  // Anything that came back in another form than it was stored here would show up as a changed
  // bill.
  expect([await syncTransItemsSupa(terminal), await syncTransactionsSupa(terminal)]).toEqual([[], []]);
});

it('reads three days back, from the cursor, or three years, as asked', async () => {
  const { a, addBill } = await setUp();
  addBill(4 * 365);
  const [old, fresh] = [addBill(100), addBill(0.5)];
  expect(await syncTransactionsSupa(a, { recentOnly: true })).toEqual([fresh]);
  // The bill of a hundred days still arrives, so the recent pull before has not moved the cursor
  // past it. The one of four years lies beyond the three years.
  expect(await syncTransactionsSupa(a)).toEqual([old]);

  // Both are added after newer bills have been read. The plain pull still finds the one of two
  // days, so it reaches back a little, but not the one of fifty days; that takes a full reconcile.
  const [longBehindCursor, justBehindCursor] = [addBill(50), addBill(2)];
  expect(await syncTransactionsSupa(a)).toEqual([justBehindCursor]);
  expect(await syncTransactionsSupa(a, { fullReconcile: true })).toEqual([longBehindCursor]);
});

it('skips a bad row, and leaves an unsent local change alone', async () => {
  const { a, world, company, addBill } = await setUp();
  const changedHere = addBill(2, { status: 'Unpaid' });
  await syncTransactionsSupa(a);
  // `synced: false` marks the change as not yet sent, and this protects the bill from the paid
  // version that the back end gets next.
  a.db.write((tx) => tx.update('TransactionV2', changedHere, { transactionRemark: 'Mine', synced: false }));
  world.update(company, 'transactions', { transaction_id: changedHere }, { status: 'Paid' });
  // This row cannot be read, yet the pull must neither fail nor lose the good bill after it.
  addBill(1, { payment_details: ['not JSON'] });
  const good = addBill(0.5);

  expect(await syncTransactionsSupa(a)).toEqual([good]);
  expect(a.db.get('TransactionV2', changedHere)).toMatchObject({ status: 'Unpaid', transactionRemark: 'Mine' });
});

it('takes a bill whose table number is too long to count with', async () => {
  const { a, addBill } = await setUp();
  // Seventeen digits exceed 9007199254740991, the largest integer up to which JavaScript numbers
  // are exact. The name keeps the text, and the numeric id falls back to 0.
  const long = addBill(2, { table_number: '12345678901234567' });
  expect(await syncTransactionsSupa(a)).toEqual([long]);
  expect(a.db.get('TransactionV2', long)).toMatchObject({ tableName: '12345678901234567', quarnTableId: 0 });
});

it('skips a row that passes the checks and that the database refuses', async () => {
  const { a, world, company, addBill } = await setUp();
  const line = { transaction_id: addBill(1), modifiers: ['Egg'], subtotal_amount: 1000 };
  // The two lines differ in quantity alone, so the refusal of the first comes from that value.
  const [, good] = world.seed(company, 'transaction_items', [
    { ...line, quantity: 1e-20 },
    { ...line, quantity: 1 },
  ]);
  // Has to resolve: a refusal by the database costs only the row concerned.
  await syncTransItemsSupa(a);
  expect(a.db.query('TransItemV2').keys()).toEqual([good?.id]);
});

it('keeps its pages but not its cursor when interrupted, and can go on from there', async () => {
  const { a, world, addBill } = await setUp();
  // All 1005 bills share one moment, so the time alone could not tell where among them the first
  // page ended.
  const created_at = daysAgo(10);
  for (let count = 0; count < 1005; count++) addBill(0, { created_at });
  // Lets the first request through and drops the second, so one page is stored before the pull
  // fails.
  world.addFault({ path: BILLS_PATH, kind: 'drop', after: 1, times: 1 });
  let after: PagePosition | undefined;
  const onProgress = (_: number, position: PagePosition) => {
    after = position;
  };

  await expect(syncTransactionsSupa(a, { onProgress })).rejects.toMatchObject({ table: 'transactions' });
  expect((await a.storage.getAllKeys()).filter((key) => key.startsWith('sync:cursor:'))).toEqual([]);
  // The first page held 1000 of the 1005 bills, which leaves five. Starting over would store the
  // same bills but read the first page again.
  expect(await syncTransactionsSupa(a, { after })).toHaveLength(5);
  expect(a.db.query('TransactionV2').count()).toBe(1005);
});

it('brings up to date what was paid while it was interrupted, or between its reading of lines and bills', async () => {
  const { a, world, company, addBill } = await setUp();
  const pay = (transaction_id: string) => {
    world.update(company, 'transactions', { transaction_id }, { status: 'Paid' });
    world.update(company, 'transaction_items', { transaction_id }, { status: 'Paid' });
  };
  const [early, late] = [addBill(5, { status: 'Unpaid' }), addBill(4, { status: 'Unpaid' })];
  world.seed(
    company,
    'transaction_items',
    [early, late].map((transaction_id) => ({ transaction_id, status: 'Unpaid' })),
  );
  let after: PagePosition | undefined;
  const onProgress = (_: number, position: PagePosition) => {
    after = position;
  };
  await syncTransItemsSupa(a);
  await syncTransactionsSupa(a, { onProgress });
  // Paid after the position was noted, and the next pull goes on from that position.
  pay(early);
  await syncTransactionsSupa(a, { after });
  pay(late);
  await syncTransactionsSupa(a, { fullReconcile: true });
  expect(a.db.query('TransactionV2').where("status != 'Paid'").count()).toBe(0);
  // The lines were pulled once, while still unpaid, so their new status must have come with the
  // pulls of bills.
  expect(a.db.query('TransItemV2').where("status != 'Paid'").count()).toBe(0);
});

it('leaves the rest of a table voided when its lines come before the bill', async () => {
  const { a, b, remoteBills } = await openTwoTerminals();
  const billId = order(a, 1, { itemId: 'rice', qty: 8 }, { itemId: 'beer', qty: 1 });
  // Pays the beer by card and leaves the rice open, so the bill holds a paid and an unpaid part
  // when it is voided.
  payPart(a, [transItemsOf(a.db, billId).all()[1]!], CARD);
  leaveBill(a);
  await push(a);
  await pull(b);
  updateTransactionStatus(a, billId, 'Voided');
  await push(a);
  await pull(b);
  // Had the lines that came first made `b` change the bill, this push would carry its version to
  // the back end, and the next pull would bring it to `a`.
  await push(b);
  await pull(a);
  const remote = remoteBills().find(({ transaction_id }) => transaction_id === billId)?.status;
  expect([a, b].map(({ db }) => db.get('TransactionV2', billId)?.status)).toEqual(['Voided', 'Voided']);
  expect(remote).toBe('Voided');
});
