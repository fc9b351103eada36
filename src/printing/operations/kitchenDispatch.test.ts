import { order, TAXED, table } from '@tests/support/cafe';
import { collectNotices, openPrintingCafe, withBadPort } from '@tests/support/printingCafe';
import { expect, onTestFinished, test } from 'vitest';
import { transItemsOf } from '@/core/database';
import { ENABLE_PRINTKP_PLATFORM_INTEGRATION, SET_KP_PRINTING_LANGUAGE, SET_SAVED_PRINTERS } from '@/core/store';
import { sendLines } from '@/sales/operations/announcements';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { completeTransaction_grabfood } from '@/sales/operations/grabFood';
import { leaveBill } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem, updateTransItemStatus } from '@/sales/operations/orderLines';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { linesForKdsDestination } from '../rules/kitchenRouting';
import { startKitchenDispatch } from './kitchenDispatch';
import {
  kpGroupsOf,
  printKpReceipt,
  provideKitchenScreens,
  reprintKitchenDocket,
  withVoidedTableDocket,
} from './kitchenPrinting';
import { missedDockets } from './waitingDockets';

const NEW_ORDER = { table: { tableName: '5', isAutoTable: false }, covers: 2, status: '' } as const;

const RICE = { itemId: 'rice', qty: 2 };
const TEA = { itemId: 'tea', qty: 1 };
const GREEN = 'success: Printing Kitchen Receipt...';

/** A docket on one line, without its rules and its foot. */
const gistOf = (paper: string) =>
  paper
    .replace(/Covers.*?\[cut]/gs, '|')
    .replace(/-{21}/g, '')
    .replace(/\s+/g, ' ')
    .trim();

async function openKitchen() {
  const cafe = await openPrintingCafe();
  const { terminal, printers } = cafe;
  onTestFinished(startKitchenDispatch(terminal));
  return {
    ...cafe,
    notices: collectNotices(),
    dockets: (name: string) => expect.poll(() => printers.papers(name).map(gistOf)),
    linesOf: (billId: string) => transItemsOf(terminal.db, billId).all(),
    marks: () => terminal.db.query('WaitingDocket').count(),
  };
}

test('an evening at one table: each station hears what concerns it, in order', async () => {
  const { terminal, printers, dockets, linesOf, marks, notices } = await openKitchen();
  await printers.switchPrinter('Kitchen', 'oneAtATime');
  const billId = order(terminal, 5, { ...RICE, salesCategoryId: TAXED }, TEA, {
    itemId: 'beer',
    qty: 1,
    salesCategoryId: 1,
  });
  const [rice, tea] = linesOf(billId);
  deleteTransItem(terminal, tea!);
  updateTransItem(terminal, { ...rice!, qty: 1 });
  updateTransactionTable(terminal, billId, table(6));
  const target = order(terminal, 7, { itemId: 'cake', qty: 1 });
  mergeTransactionTable(terminal, [billId], table(7).tableId);
  updateTransItemStatus(terminal, target, 'Voided');

  await dockets('Kitchen').toEqual([
    'KPID: Kitchen Takeaway TBL: 5 1 Beer | KPID: Kitchen Dine In TBL: 5 2 Fried Rice |',
    '--VOIDED-- KPID: Kitchen Dine In TBL: 5 1 Fried Rice |',
    '--CHANGE TABLE-- KPID: Kitchen TBL: 5 TBL 5 >> TBL 6 |',
    '--MERGE TABLE-- KPID: Kitchen TBL: 6 TBL 6 >> TBL 7 |',
    '--VOIDED-- KPID: Kitchen Takeaway TBL: 7 1 Beer | --VOIDED-- KPID: Kitchen Dine In TBL: 7 1 Fried Rice |',
  ]);
  await dockets('Bar').toEqual([
    expect.stringMatching(/^KPID: Bar .*1 Tea.*1 Beer|^KPID: Bar .*1 Beer.*1 Tea/),
    expect.stringMatching(/^--VOIDED-- KPID: Bar .*TBL: 5 1 Tea \|$/),
    expect.stringContaining('CHANGE TABLE'),
    expect.stringContaining('MERGE TABLE'),
    '--VOIDED-- KPID: Bar Takeaway TBL: 7 1 Beer |',
  ]);
  await expect.poll(marks).toBe(0);
  expect([printers.papers('Receipt'), new Set(notices)]).toEqual([[], new Set([GREEN])]);
});

test('a voided bill prints only when the menu says so, and a delivery order only while its switch is on', async () => {
  const { terminal, dockets, linesOf } = await openKitchen();
  const quiet = order(terminal, 1, RICE);
  updateTransactionStatus(terminal, quiet, 'Voided');
  const billId = order(terminal, 2, RICE);
  const deliver = () =>
    sendLines(terminal, terminal.db.get('TransactionV2', billId)!, [linesOf(billId)[0]!.id], 'grab');
  deliver();
  terminal.store.dispatch(ENABLE_PRINTKP_PLATFORM_INTEGRATION({ isEnabled_printKp_platformIntegration: true }));
  deliver();
  terminal.store.dispatch(SET_KP_PRINTING_LANGUAGE({ kpPrintingLanguage: 'ms' }));
  withVoidedTableDocket(terminal, billId, () => updateTransactionStatus(terminal, billId, 'Voided'));
  const expected = [/TBL: 1/, /TBL: 2/, /TBL: 2/, /^--(?!VOIDED).*-- .*2 Fried Rice/];
  await dockets('Kitchen').toEqual(expected.map((pattern) => expect.stringMatching(pattern)));
});

test("a delivery order's docket names what the menu lacks, and a table's remark stays off paper", async () => {
  const { terminal, dockets } = await openKitchen();
  terminal.store.dispatch(ENABLE_PRINTKP_PLATFORM_INTEGRATION({ isEnabled_printKp_platformIntegration: true }));
  const order_items = ['RICE', '4711'].map((plu_number) => ({ plu_number, quantity: 3, price: 100 }));
  const delivery = { order_id: 7, external_outlet_id: 1, order_items, other_info: { price: { subtotal: 600 } } };
  completeTransaction_grabfood(terminal, delivery);
  const billId = order(terminal, 1, RICE);
  terminal.db.write((tx) => tx.update('TransactionV2', billId, { transactionRemark: 'Pays by invoice' }));
  await reprintKitchenDocket(terminal, billId);

  await dockets('Kitchen').toEqual([
    expect.stringMatching(/3 Fried Rice !! Order 7 has items that are not on the menu: 3 × PLU 4711 \|$/),
    expect.stringMatching(/2 Fried Rice \|$/),
    expect.stringMatching(/^--REPRINT--.*2 Fried Rice \|$/),
  ]);
});

test("what has left the catalogue prints under the line's own names, on labels with its own bill's number", async () => {
  const { terminal, printers, dockets, linesOf } = await openKitchen();
  const billId = order(terminal, 5, { itemId: 'cake', qty: 2.5, salesCategoryId: TAXED });
  leaveBill(terminal);
  terminal.db.write((tx) => {
    tx.delete('ItemV2', 'cake');
    tx.delete('SalesCategoryV2', TAXED);
  });
  await printKpReceipt(terminal, new Map([[1, new Map([[TAXED, linesOf(billId)]])]]), { ...NEW_ORDER, billId });

  await dockets('Kitchen').toEqual(['KPID: Kitchen Dine In TBL: 5 2.5 Cake |']);
  await expect.poll(() => printers.papers('Labels')[0]?.match(/^\d\/.*/gm)).toEqual(['1/2.5', '2/2.5']);
  expect(printers.papers('Labels')[0]).toContain(`${terminal.db.get('TransactionV2', billId)?.receiptNo}  Dine In`);
});

test('failed printers are named with the table, the others print, and a reprint makes up for it', async () => {
  const { terminal, kitchen, bar, labels, dockets, notices, marks } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, withBadPort(bar), withBadPort(labels)]));
  const billId = order(terminal, 5, RICE, TEA);
  await expect
    .poll(() => notices)
    .toEqual([
      GREEN,
      `error: Printing Failed! Table 5 · Not printed at ${bar.address}:99999 (Bar)`,
      `error: Printing Failed! Table 5 · Not printed at ${labels.address}:99999 (Label Printer (S))`,
    ]);
  await dockets('Kitchen').toHaveLength(1);
  expect(missedDockets(terminal.db, billId)).toMatchObject([{ state: 'failed' }]);

  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, bar]));
  await reprintKitchenDocket(terminal, billId);
  await dockets('Bar').toEqual([expect.stringMatching(/^--REPRINT--.*1 Tea/)]);
  expect([notices.slice(3), marks()]).toEqual([[GREEN], 0]);
});

test('a label printer that is off holds back neither the banner nor the fallback, and its labels follow', async () => {
  const { terminal, printers, kitchen, bar, labels, linesOf, notices, marks } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, withBadPort(bar), labels]));
  await printers.switchPrinter('Labels', 'off');
  const billId = order(terminal, 5, RICE, TEA);
  const banners = [GREEN, `error: Printing Failed! Table 5 · Not printed at ${bar.address}:99999 (Bar)`];
  await expect.poll(() => notices).toEqual(banners);
  const { outcomes } = await printKpReceipt(terminal, kpGroupsOf(terminal, linesOf(billId)), NEW_ORDER);
  expect([[...outcomes].join(' '), marks()]).toEqual(['1,printed 2,failed', 1]);

  await printers.switchPrinter('Labels', 'on');
  await expect.poll(() => printers.papers('Labels')).toHaveLength(2);
  expect(notices).toEqual(banners);

  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, labels]));
  const labelsOnly = await printKpReceipt(terminal, kpGroupsOf(terminal, linesOf(billId)), NEW_ORDER);
  expect([...labelsOnly.outcomes].join(' ')).toBe('1,printed 2,printed');
});

test('the fallback learns what became of each number', async () => {
  const { terminal, receipt, kitchen, bar, linesOf } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([receipt]));
  terminal.db.write((tx) => tx.update('ItemV2', 'fish', { kpList: [10] }));
  const groups = kpGroupsOf(terminal, linesOf(order(terminal, 5, { itemId: 'fish', qty: 1 }, TEA, RICE)));
  const print = () => printKpReceipt(terminal, groups, NEW_ORDER);
  await expect(print()).rejects.toThrow('No printers available for printing.');

  terminal.store.dispatch(
    SET_SAVED_PRINTERS([withBadPort(kitchen), { ...kitchen, logicalName: 'Kitchen' }, withBadPort(bar)]),
  );
  const { outcomes, failedAddresses } = await print();
  expect([...outcomes].join(' ')).toBe('1,printed 2,failed 10,no printer');
  expect(failedAddresses).toContain(`${bar.address}:99999`);
});

test('numbers that screens serve stay off paper for new orders alone, and a screen gets each line once', async () => {
  const { terminal, printers, dockets, linesOf, notices, marks } = await openKitchen();
  provideKitchenScreens(terminal, { paperlessKpNos: (kpNos) => kpNos, shownKpIds: () => [] });
  const billId = order(terminal, 5, { itemId: 'beer', qty: 1 });
  await expect.poll(marks).toBe(0);
  expect(notices).toEqual([]);
  await reprintKitchenDocket(terminal, billId);
  await dockets('Bar').toEqual([expect.stringContaining('REPRINT')]);
  expect(printers.papers('Bar')).toHaveLength(1);

  const groups = kpGroupsOf(terminal, linesOf(billId));
  const assignments = terminal.db.query('KpAssignV2').all();
  const shown = linesForKdsDestination(
    groups,
    { logicalNames: ['Bar', 'Kitchen'] },
    'POS1',
    assignments,
    (line) => line.itemId,
  );
  expect(shown).toMatchObject([{ kpNo: 1, line: { itemId: 'beer' } }]);
});

test('a docket that was still waiting when the program stopped is reported at the next start, once', async () => {
  const { terminal, printers, notices, marks, dockets } = await openKitchen();
  await printers.switchPrinter('Bar', 'off');
  order(terminal, 5, TEA);
  expect(marks()).toBe(1);

  for (let start = 0; start < 2; start++) startKitchenDispatch(terminal)();
  expect(notices).toEqual([
    GREEN,
    expect.stringMatching(/^error: Printing Failed! Table 5 · Printing was interrupted/),
  ]);
  await printers.switchPrinter('Bar', 'on');
  await dockets('Bar').toHaveLength(1);
});
