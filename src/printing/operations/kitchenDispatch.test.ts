/*
 * Runs kitchen printing from the sale to the paper: orders, voids, moves and merges go through the
 * sales operations, and the checks read what the kitchen's printers put out. Each test opens its
 * own kitchen and takes the terminal, its printers and its reading helpers from there. Printing
 * goes on beside the sale, so many results are polled until they settle. Bad ports and
 * switched-off printers cause the failures, which leave missed dockets behind until a reprint, a
 * dismissal or a void clears them.
 */
import { order, pay, TAXED, table } from '@tests/support/cafe';
import { followBanners, gistOf, openKitchen, withBadPort } from '@tests/support/printingCafe';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import type { TransItemV2 } from '@/core/database';
import {
  ENABLE_PRINTKP_PLATFORM_INTEGRATION,
  SET_KITCHEN,
  SET_KP_PRINTING_LANGUAGE,
  SET_SAVED_PRINTERS,
} from '@/core/store';
import { sendLines } from '@/sales/operations/announcements';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { completeTransaction_grabfood } from '@/sales/operations/grabFood';
import { leaveBill, openQuickBill, openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem, updateTransItemStatus } from '@/sales/operations/orderLines';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { linesForKdsDestination } from '../rules/kitchenRouting';
import { startKitchenDispatch } from './kitchenDispatch';
import {
  kpGroupsOf,
  printKpReceipt,
  reprintKitchenDocket,
  reprintMissedDockets,
  withVoidedTableDocket,
} from './kitchenPrinting';
import { provideKitchenScreens } from './kitchenReach';
import { dismissDockets, missedDockets } from './waitingDockets';

/**
 * Handed straight to printKpReceipt. It has no billId, so labels would take the open bill's
 * number; a test that has left its bill must add the id itself.
 */
const NEW_ORDER = { table: { tableName: '5', isAutoTable: false }, covers: 2, status: '' } as const;

const RICE = { itemId: 'rice', qty: 2 };
const TEA = { itemId: 'tea', qty: 1 };
/**
 * The notice of ordinary printing. Tests that look for warnings or errors filter it out first.
 */
const GREEN = 'success: Printing Kitchen Receipt...';

test("an order that becomes a table's is named on its slip as the kitchen has it", async () => {
  const { terminal, dockets } = await openKitchen();
  const { billId } = openQuickBill(terminal);
  addToCart(terminal, { itemId: 'rice', qty: 1 });
  submitCart(terminal, billId);
  updateTransactionTable(terminal, billId, table(6));
  // The order's own docket is in the list too, hence toContain. The bill had no table before the
  // move, so the slip's left side reads NO. 1 where a table would read TBL.
  await dockets('Kitchen').toContain('--CHANGE TABLE-- KPID: Kitchen NO.: 1 NO. 1 >> TBL 6 |');
});

test('an evening at one table: each station hears what concerns it, in order', async () => {
  const { terminal, printers, dockets, linesOf, marks, notices } = await openKitchen();
  await printers.switchPrinter('Kitchen', 'oneAtATime');
  const billId = order(terminal, 5, { ...RICE, salesCategoryId: TAXED }, TEA, {
    itemId: 'beer',
    qty: 1,
    salesCategoryId: 1,
  });
  const [rice, tea] = linesOf(billId);
  // No await stands between these steps, so later papers are asked for while earlier ones may
  // still be under way. The lists below therefore prove that papers keep the order of the calls.
  deleteTransItem(terminal, tea!);
  // From 2 to 1, the void slip names the difference, 1 Fried Rice. The void of the whole bill
  // further down then names the 1 that was left.
  updateTransItem(terminal, { ...rice!, qty: 1 });
  updateTransactionTable(terminal, billId, table(6));
  // Cake goes to no station in this menu, so the target bill adds no docket of its own to either
  // list.
  const target = order(terminal, 7, { itemId: 'cake', qty: 1 });
  mergeTransactionTable(terminal, [billId], table(7).tableId);
  // After the merge the beer and the rice belong to the target, so voiding its lines reaches both
  // stations under table 7.
  updateTransItemStatus(terminal, target, 'Voided');

  // One entry can hold two dockets: beer and rice are in different sales categories, each category
  // gets its own docket, and a printer's dockets travel together. Beer appears here and at the bar
  // because it is routed to both.
  await dockets('Kitchen').toEqual([
    'KPID: Kitchen Takeaway TBL: 5 1 Beer | KPID: Kitchen Dine In TBL: 5 2 Fried Rice |',
    '--VOIDED-- KPID: Kitchen Dine In TBL: 5 1 Fried Rice |',
    '--CHANGE TABLE-- KPID: Kitchen TBL: 5 TBL 5 >> TBL 6 |',
    '--MERGE TABLE-- KPID: Kitchen TBL: 6 TBL 6 >> TBL 7 |',
    '--VOIDED-- KPID: Kitchen Takeaway TBL: 7 1 Beer | --VOIDED-- KPID: Kitchen Dine In TBL: 7 1 Fried Rice |',
  ]);
  // The bar hears nothing of the lowered rice. It still gets both table slips after its tea is
  // voided, because the beer is still there. Tea and beer may come in either order on the first
  // paper.
  await dockets('Bar').toEqual([
    expect.stringMatching(/^KPID: Bar .*1 Tea.*1 Beer|^KPID: Bar .*1 Beer.*1 Tea/),
    expect.stringMatching(/^--VOIDED-- KPID: Bar .*TBL: 5 1 Tea \|$/),
    expect.stringContaining('CHANGE TABLE'),
    expect.stringContaining('MERGE TABLE'),
    '--VOIDED-- KPID: Bar Takeaway TBL: 7 1 Beer |',
  ]);
  await expect.poll(marks).toBe(0);
  // The set folds repeated notices into one, so a single warning or error among them would fail
  // the test. The receipt printer must have stayed out of it altogether.
  expect([printers.papers('Receipt'), new Set(notices)]).toEqual([[], new Set([GREEN])]);
});

test('a voided bill prints only when the menu says so, and a delivery order only while its switch is on', async () => {
  const { terminal, dockets, linesOf } = await openKitchen();
  const quiet = order(terminal, 1, RICE);
  // Voiding this way puts nothing on paper, so table 1 shows up below with its order alone.
  updateTransactionStatus(terminal, quiet, 'Voided');
  const billId = order(terminal, 2, RICE);
  const deliver = () =>
    sendLines(terminal, terminal.db.get('TransactionV2', billId)!, [linesOf(billId)[0]!.id], 'grab');
  // Sent while the switch is off, so this one must leave no docket. Table 2 is expected twice
  // below: once for its order and once for the second delivery.
  deliver();
  terminal.store.dispatch(ENABLE_PRINTKP_PLATFORM_INTEGRATION({ isEnabled_printKp_platformIntegration: true }));
  deliver();
  terminal.store.dispatch(SET_KP_PRINTING_LANGUAGE({ kpPrintingLanguage: 'ms' }));
  withVoidedTableDocket(terminal, billId, () => updateTransactionStatus(terminal, billId, 'Voided'));
  // The last pattern refuses the English word VOIDED, which shows that the heading follows the
  // kitchen language set just before.
  const expected = [/TBL: 1/, /TBL: 2/, /TBL: 2/, /^--(?!VOIDED).*-- .*2 Fried Rice/];
  await dockets('Kitchen').toEqual(expected.map((pattern) => expect.stringMatching(pattern)));
});

test("a delivery order's docket names what the menu lacks, and a table's remark stays off paper", async () => {
  const { terminal, dockets } = await openKitchen();
  terminal.store.dispatch(ENABLE_PRINTKP_PLATFORM_INTEGRATION({ isEnabled_printKp_platformIntegration: true }));
  // RICE is found on the menu and 4711 is not. Two items of 3 at 100 each make the subtotal of
  // 600.
  const order_items = ['RICE', '4711'].map((plu_number) => ({ plu_number, quantity: 3, price: 100 }));
  const delivery = { order_id: 7, external_outlet_id: 1, order_items, other_info: { price: { subtotal: 600 } } };
  completeTransaction_grabfood(terminal, delivery);
  const billId = order(terminal, 1, RICE);
  // A bill's remark reaches a docket only where the bill has a grabOutletId, which a table's bill
  // lacks. The reprint is the paper that could betray it, since the remark is written after the
  // order.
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
  // With the bill left, the open bill can no longer lend its number to the labels, so the right
  // one must come from the billId passed below.
  leaveBill(terminal);
  // With both rows gone, the item's title and the category's name can come only from the copies
  // that the line carries.
  terminal.db.write((tx) => {
    tx.delete('ItemV2', 'cake');
    tx.delete('SalesCategoryV2', TAXED);
  });
  // Cake has no station of its own, so the groups are built by hand: kitchen number 1, then the
  // sales category, then its lines.
  await printKpReceipt(terminal, new Map([[1, new Map([[TAXED, linesOf(billId)]])]]), { ...NEW_ORDER, billId });

  await dockets('Kitchen').toEqual(['KPID: Kitchen Dine In TBL: 5 2.5 Cake |']);
  // A quantity of 2.5 makes two labels, 1/2.5 and 2/2.5; the half gets none of its own.
  await expect.poll(() => printers.papers('Labels')[0]?.match(/^\d\/.*/gm)).toEqual(['1/2.5', '2/2.5']);
  expect(printers.papers('Labels')[0]).toContain(`${terminal.db.get('TransactionV2', billId)?.receiptNo}  Dine In`);
});

test('failed printers are named with the table, the others print, and only theirs is missing and printed again', async () => {
  const { terminal, kitchen, bar, labels, dockets, linesOf, notices, marks } = await openKitchen();
  // The kitchen printer stays good while the other two get a port that cannot work, so one order
  // yields both a success and two failures.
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
  const [rice, tea] = linesOf(billId).map(({ id }) => id);
  // A missed docket keeps the role that failed and just the lines meant for it: the bar lacks the
  // tea, while the labels lack both lines.
  expect(missedDockets(terminal.db, billId)).toMatchObject([
    { state: 'failed', roles: ['Bar'], lineIds: [tea] },
    { state: 'failed', roles: ['Label Printer (S)'], lineIds: [rice, tea] },
  ]);

  // The label printer is gone for good, so nobody can make up for it but staff.
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, bar]));
  // Prints what is missing and nothing else: the bar gets its tea, and the kitchen, which had its
  // docket, stays at one paper. The label record outlives this because no saved printer has that
  // role any more.
  await reprintMissedDockets(terminal, billId);
  await dockets('Bar').toEqual([expect.stringMatching(/^--REPRINT-- KPID: Bar .*1 Tea/)]);
  await dockets('Kitchen').toHaveLength(1);
  expect(missedDockets(terminal.db, billId)).toMatchObject([{ roles: ['Label Printer (S)'] }]);

  await reprintKitchenDocket(terminal, billId);
  await dockets('Kitchen').toEqual([expect.anything(), expect.stringMatching(/^--REPRINT-- KPID.*2 Fried Rice/)]);
  // The first three notices were checked above. Of the two reprints just one has complained about
  // the absent printer, and a count of 0 shows that the full reprint also settled the label
  // record.
  expect([notices.slice(3).filter((notice) => notice !== GREEN), marks()]).toEqual([
    ['error: Printing Failed! Table 5 · REPRINT · No available printer found.'],
    0,
  ]);
});

test('one banner a printer names each table that lacks its paper once, and leaves with the last of them', async () => {
  const { terminal, kitchen } = await openKitchen();
  const banners = followBanners();
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(kitchen)]));
  const names = (tables: string) =>
    expect.poll(banners).toEqual([`Printing Failed! ${tables} · Not printed at ${kitchen.address}:99999 (Kitchen)`]);

  // Table 5 orders twice, yet the banner must name it once. The defaults are there for the type
  // checker, which sees array elements as possibly undefined.
  const [atFive = '', atSix = ''] = [5, 6, 5].map((number) => order(terminal, number, RICE));
  await names('Table 5, Table 6');
  dismissDockets(terminal, atFive);
  const atSeven = order(terminal, 7, RICE);
  await names('Table 6, Table 7');
  // Table 7 still lacks its docket, so the banner has to stay. Its text is not expected to drop
  // table 6 here.
  dismissDockets(terminal, atSix);
  await names('Table 6, Table 7');
  // Voiding the last bill that lacks paper ends the banner just as a dismissal would.
  updateTransactionStatus(terminal, atSeven, 'Voided');
  await expect.poll(banners).toEqual([]);
});

test('a missed order is printed again as it is wanted by now, and forgotten when it is voided', async () => {
  const { terminal, kitchen, bar, linesOf, dockets, marks } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(kitchen), withBadPort(bar)]));
  const billId = order(terminal, 5, { itemId: 'rice', qty: 3 }, TEA);
  // One record for the kitchen's rice and one for the bar's tea. Both must exist before the
  // printers are repaired, or the order could still come out normally.
  await expect.poll(() => missedDockets(terminal.db, billId)).toHaveLength(2);

  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, bar]));
  const [rice, tea] = linesOf(billId);
  deleteTransItem(terminal, tea!);
  updateTransItem(terminal, { ...rice!, qty: 2, itemDiscFeat: 2, itemDiscParam: 10 }, 1);
  // Voiding the tea leaves the bar nothing to catch up on, so its record goes and the rice's alone
  // remains.
  await expect.poll(marks).toBe(1);

  const target = order(terminal, 7, { itemId: 'cake', qty: 1 });
  mergeTransactionTable(terminal, [billId], table(7).tableId);
  await reprintMissedDockets(terminal, target);
  // The kitchen never had the 3 rice, so it gets no void slip for the one taken off. The reprint
  // shows the line as it is now, 2 at table 7, and is found under the target because the merge
  // carried the record over.
  await dockets('Kitchen').toEqual([
    expect.stringMatching(/^--MERGE TABLE--/),
    expect.stringMatching(/^--REPRINT-- KPID.*TBL: 7 2 Fried Rice \|$/),
  ]);
  await expect.poll(marks).toBe(0);
});

test('a label printer that is off holds back neither the banner nor the fallback, and its labels follow', async () => {
  const { terminal, printers, kitchen, bar, labels, linesOf, notices, marks } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, withBadPort(bar), labels]));
  // An unreachable label printer is tried for longer than the others, so anything that waited for
  // it would be late.
  await printers.switchPrinter('Labels', 'off');
  const billId = order(terminal, 5, RICE, TEA);
  const banners = [GREEN, `error: Printing Failed! Table 5 · Not printed at ${bar.address}:99999 (Bar)`];
  await expect.poll(() => notices).toEqual(banners);
  const { outcomes } = await printKpReceipt(terminal, kpGroupsOf(terminal, linesOf(billId)), NEW_ORDER);
  // Number 1 is the kitchen's and number 2 the bar's. The call answers with both outcomes although
  // the labels have not come out yet.
  expect([[...outcomes].join(' '), marks()]).toEqual(['1,printed 2,failed', 2]);

  await printers.switchPrinter('Labels', 'on');
  // One paper is from the order and one from the direct call. Their late arrival must not add a
  // notice.
  await expect.poll(() => printers.papers('Labels')).toHaveLength(2);
  expect(notices).toEqual(banners);

  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, labels]));
  const labelsOnly = await printKpReceipt(terminal, kpGroupsOf(terminal, linesOf(billId)), NEW_ORDER);
  // With no bar printer saved, number 2 has nothing but its labels, and their success counts as
  // printed.
  expect([...labelsOnly.outcomes].join(' ')).toBe('1,printed 2,printed');
});

test('the fallback learns what became of each number', async () => {
  const { terminal, receipt, kitchen, bar, linesOf } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([receipt]));
  // No station has number 10, so the fish has nowhere to go even once printers are saved.
  terminal.db.write((tx) => tx.update('ItemV2', 'fish', { kpList: [10] }));
  const groups = kpGroupsOf(terminal, linesOf(order(terminal, 5, { itemId: 'fish', qty: 1 }, TEA, RICE)));
  const print = () => printKpReceipt(terminal, groups, NEW_ORDER);
  await expect(print()).rejects.toThrow('No printers available for printing.');

  terminal.store.dispatch(
    SET_SAVED_PRINTERS([withBadPort(kitchen), { ...kitchen, logicalName: 'Kitchen' }, withBadPort(bar)]),
  );
  const { outcomes } = await print();
  // Number 1 counts as printed because one of its two printers worked. Number 2 had a printer that
  // failed, and 10 had none at all.
  expect([...outcomes].join(' ')).toBe('1,printed 2,failed 10,no printer');
});

test('numbers that screens serve stay off paper for new orders alone, and a screen gets each line once', async () => {
  const { terminal, printers, dockets, linesOf, notices, marks } = await openKitchen();
  // These screens claim every number they are asked about, so a new order needs no paper anywhere.
  provideKitchenScreens(terminal, {
    paperlessKpNos: (kpNos) => kpNos,
    shows: () => false,
    hasOtherTill: () => false,
  });
  const billId = order(terminal, 5, { itemId: 'beer', qty: 1 });
  await expect.poll(marks).toBe(0);
  expect(notices).toEqual([]);
  await reprintKitchenDocket(terminal, billId);
  await dockets('Bar').toEqual([expect.stringContaining('REPRINT')]);
  // The reprint is the bar's one paper, which proves that the order itself was kept off it.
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
  // Beer is routed to two numbers and this destination serves both stations, but the line is shown
  // once, under number 1.
  expect(shown).toMatchObject([{ kpNo: 1, line: { itemId: 'beer' } }]);
});

test('a station without a printer is named once a day, and never where it has a screen', async () => {
  let now = new Date('2026-03-02T11:00:00');
  const { terminal, kitchen, dockets, notices, marks } = await openKitchen({ now: () => now });
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen]));
  // No station is assigned to number 7, so the warning has to fall back on the number and the
  // item's name.
  terminal.db.write((tx) => tx.update('ItemV2', 'cake', { kpList: [7] }));
  const [bar, cake] = ['warn: No printer for Bar', 'warn: No printer for kitchen printer number 7 (Cake)'];
  const sell = async (...items: Parameters<typeof order>[2][]) => {
    order(terminal, 5, RICE, ...items);
    await expect.poll(marks).toBe(0);
    // Emptying the list makes each sale return its own warnings, not those of the sales before it.
    return notices.splice(0).filter((notice) => notice !== GREEN);
  };
  expect(await sell(TEA)).toEqual([bar]);
  expect(await sell(TEA, { itemId: 'cake', qty: 1 })).toEqual([cake]);
  expect(await sell(TEA, { itemId: 'cake', qty: 1 })).toEqual([]);
  now = new Date('2026-03-03T11:00:00');
  provideKitchenScreens(terminal, {
    paperlessKpNos: () => [],
    shows: (kpIds) => kpIds.includes('Bar'),
    hasOtherTill: () => false,
  });
  // On a new day the bar would be named again, but its screen now shows the orders.
  expect(await sell(TEA)).toEqual([]);
  // Each of the four sales included rice, so the kitchen printed four times whatever was missing
  // elsewhere.
  await dockets('Kitchen').toHaveLength(4);
});

test('a till whose orders reach nobody says so until that ends, or staff want it so', async () => {
  const { terminal, receipt, kitchen, notices, marks } = await openKitchen();
  const { db, store } = terminal;
  const word = () => store.getState().savedPrinterSlice.kitchen;
  const sell = async (itemId: string) => {
    order(terminal, 5, { itemId, qty: 1 });
    await new Promise(setImmediate);
    return word();
  };
  store.dispatch(SET_SAVED_PRINTERS([receipt]));
  // Cake is meant for no station, so nobody misses it. Tea is meant for the bar, and with only the
  // receipt printer saved the till says missing.
  expect([await sell('cake'), await sell('tea')]).toEqual(['', 'missing']);
  store.dispatch(SET_SAVED_PRINTERS([receipt, kitchen]));
  // Read without polling: saving a kitchen printer must clear the word at once, without waiting
  // for another sale.
  expect(word()).toBe('');

  const assigned = db.query('KpAssignV2').all();
  db.write((tx) => tx.deleteAll(tx.query('KpAssignV2').where("posId == 'POS1'")));
  expect(await sell('rice')).toBe('missing');
  store.dispatch(SET_KITCHEN('none'));
  // Once staff have chosen none, a sale that reaches nobody must not turn the word back to
  // missing.
  expect(await sell('rice')).toBe('none');
  db.write((tx) => {
    for (const row of assigned) tx.upsert('KpAssignV2', row);
  });
  // Restoring the assignments is enough to end the state, even the one staff had set.
  await expect.poll(word).toBe('');
  expect([notices, marks()]).toEqual([[], 0]);
});

test('what a table missed goes with it into another bill, and a bill without guests has its docket', async () => {
  const { terminal, printers, kitchen, dockets, marks } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(kitchen)]));
  const source = order(terminal, 5, RICE);
  await expect.poll(() => missedDockets(terminal.db, source)).toHaveLength(1);
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen]));
  const { billId } = openTrans(terminal, { ...table(7), headCount: 0 });
  // Table 7 already has an open bill, so the fish joins it and its 0 guests are printed as they
  // are.
  order(terminal, 7, { itemId: 'fish', qty: 1 });
  await dockets('Kitchen').toEqual([expect.stringContaining('TBL: 7 1 Fish')]);
  expect(printers.papers('Kitchen')[0]).toContain('Covers: 0');

  mergeTransactionTable(terminal, [source], table(7).tableId);
  await dockets('Kitchen').toHaveLength(2);
  // The merge moves the missed rice from the source bill to the target, so it can still be found
  // once the source is gone.
  expect([missedDockets(terminal.db, source), missedDockets(terminal.db, billId).length]).toEqual([[], 1]);
  pay(terminal);
  // A paid bill can still be reprinted, and that paper now includes the rice the kitchen missed at
  // table 5.
  await reprintKitchenDocket(terminal, billId);
  await dockets('Kitchen').toContainEqual(expect.stringMatching(/^--REPRINT-- .*TBL: 7 .*2 Fried Rice/));
  expect(marks()).toBe(0);
});

test.each<[string, string, (terminal: TestTerminal, line: TransItemV2) => void]>([
  ['an order', '', () => {}],
  ['a void', 'VOIDED', (terminal, line) => deleteTransItem(terminal, line)],
  ['a lowered quantity', 'VOIDED', (terminal, line) => updateTransItem(terminal, { ...line, qty: 1 })],
  ['a quantity of 0', 'VOIDED', (terminal, line) => updateTransItem(terminal, { ...line, qty: 0 })],
  [
    'a void of all',
    'VOIDED',
    (terminal, { transactionId }) => updateTransItemStatus(terminal, transactionId, 'Voided'),
  ],
  [
    'a voided table',
    'VOIDED TABLE',
    (terminal, { transactionId: id }) =>
      withVoidedTableDocket(terminal, id, () => updateTransactionStatus(terminal, id, 'Voided')),
  ],
  ['a move', 'CHANGE TABLE', (terminal, line) => updateTransactionTable(terminal, line.transactionId, table(6))],
])('%s that was under way when the program stopped is found at the next start', async (_, word, deed) => {
  const { terminal, printers, dockets, linesOf, notices, marks } = await openKitchen();
  if (word) {
    order(terminal, 5, { itemId: 'rice', qty: 3 });
    // A void or a move needs an order that has come out in full, so that the deed's paper is the
    // one caught by the stop.
    await dockets('Kitchen').toHaveLength(1);
    await expect.poll(marks).toBe(0);
  }
  await printers.switchPrinter('Kitchen', 'off');
  const billId = word ? terminal.db.query('TransactionV2').keys()[0]! : order(terminal, 5, { itemId: 'rice', qty: 3 });
  deed(terminal, linesOf(billId)[0]!);
  await terminal.close();
  // Empties the array in place, because the next terminal's notices are read through the same
  // reference.
  notices.length = 0;

  // The same folder gives the new terminal the old one's records, among them the docket that was
  // never finished.
  const next = await createTestTerminal({ folder: terminal.shell.folder });
  onTestFinished(startKitchenDispatch(next));
  // A second start, stopped at once, must not report the same docket again; the check below allows
  // exactly one notice.
  startKitchenDispatch(next)();
  // The bill is named by where it is now, so after the move that is table 6.
  const where = word === 'CHANGE TABLE' ? 'Table 6' : 'Table 5';
  const named = [where, word, 'Printing was interrupted.'].filter(Boolean).join(' · ');
  expect(notices).toEqual([expect.stringContaining(`error: Printing Failed! ${named}`)]);
  expect(missedDockets(next.db, billId)).toMatchObject([{ state: 'unknown' }]);

  await printers.switchPrinter('Kitchen', 'on');
  await reprintKitchenDocket(next, billId);
  expect(missedDockets(next.db)).toEqual([]);
  // A repeated void or move carries both headings, so the kitchen sees what happened and that it
  // may have the paper already.
  const marked = word
    ? `--REPRINT-- --${word}-- KPID: Kitchen`
    : '--REPRINT-- KPID: Kitchen Takeaway TBL: 5 3 Fried Rice';
  expect(printers.papers('Kitchen').map(gistOf)).toContainEqual(expect.stringContaining(marked));
});
