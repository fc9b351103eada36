import { order, table } from '@tests/support/cafe';
import { openKitchen, withBadPort } from '@tests/support/printingCafe';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import type { TransItemV2 } from '@/core/database';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { startKitchenDispatch } from './kitchenDispatch';
import { reprintMissedDockets, withVoidedTableDocket } from './kitchenPrinting';
import { missedDockets } from './waitingDockets';

const BEER = { itemId: 'beer', qty: 3 };

type Deed = (terminal: TestTerminal, line: TransItemV2) => void;
const lower: Deed = (terminal, line) => updateTransItem(terminal, { ...line, qty: 1 });
const voidTable: Deed = (terminal, { transactionId: id }) =>
  withVoidedTableDocket(terminal, id, () => updateTransactionStatus(terminal, id, 'Voided'));

/** Beer goes to the kitchen and the bar. The kitchen has one already, and its printer fails for three more. */
async function missBeer() {
  const cafe = await openKitchen();
  const { terminal, kitchen, bar, linesOf, dockets } = cafe;
  const both = [kitchen, bar];
  terminal.store.dispatch(SET_SAVED_PRINTERS(both));
  const billId = order(terminal, 5, { itemId: 'beer', qty: 1 });
  await dockets('Kitchen').toHaveLength(1);
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(kitchen), bar]));
  order(terminal, 5, BEER);
  await dockets('Bar').toHaveLength(2);
  await expect.poll(() => terminal.db.query('WaitingDocket').all()).toMatchObject([{ state: 'failed' }]);
  const repair = () => terminal.store.dispatch(SET_SAVED_PRINTERS(both));
  return { ...cafe, billId, missed: linesOf(billId).at(-1)!, repair };
}

test.each<[string, Deed, bar: string]>([
  ['a void', (terminal, line) => deleteTransItem(terminal, line), '--VOIDED-- .* 3 Beer'],
  ['a quantity of 0', (terminal, line) => updateTransItem(terminal, { ...line, qty: 0 }), '--VOIDED-- .* 3 Beer'],
  ['a lowered quantity', lower, '--VOIDED-- .* 2 Beer'],
])('%s of what a station never had is told to the others alone', async (_, deed, bar) => {
  const { terminal, billId, missed, repair, dockets, marks } = await missBeer();
  repair();
  deed(terminal, missed);
  await dockets('Bar').toEqual([expect.anything(), expect.anything(), expect.stringMatching(bar)]);
  const isWanted = deed === lower;
  await expect.poll(marks).toBe(isWanted ? 1 : 0);
  await reprintMissedDockets(terminal, billId);
  // "VOIDED 3 Beer" would take the first one away from its guest.
  const again = isWanted ? [expect.stringMatching(/^--REPRINT-- KPID.* 1 Beer/)] : [];
  await dockets('Kitchen').toEqual([expect.anything(), ...again]);
});

test('a voided table names to each station what it had, and leaves no mark', async () => {
  const { terminal, missed, repair, dockets, marks } = await missBeer();
  repair();
  voidTable(terminal, missed);
  await dockets('Kitchen').toEqual([expect.anything(), expect.stringMatching(/^--VOIDED TABLE-- .* 1 Beer \|$/)]);
  await dockets('Bar').toHaveLength(4);
  await expect.poll(marks).toBe(0);
});

test('a missed order that another terminal voids leaves no mark', async () => {
  const { terminal, missed, marks } = await missBeer();
  // As the sync stores it.
  terminal.db.write((tx) => tx.update('TransItemV2', missed.id, { status: 'Voided' }));
  await expect.poll(marks).toBe(0);
});

test('a missed order stays unknown to its station when it was merged, and its reprint has failed too', async () => {
  const { terminal, billId, linesOf, repair, dockets, marks } = await missBeer();
  const target = order(terminal, 7, { itemId: 'tea', qty: 1 });
  mergeTransactionTable(terminal, [billId], table(7).tableId);
  await reprintMissedDockets(terminal, target);
  await expect.poll(() => missedDockets(terminal.db, target)).toHaveLength(2);
  repair();
  deleteTransItem(terminal, linesOf(target).find(({ qty }) => qty === BEER.qty)!);
  await dockets('Bar').toContainEqual(expect.stringMatching(/^--VOIDED-- .*TBL: 7 3 Beer/));
  await dockets('Kitchen').toHaveLength(1);
  await expect.poll(() => missedDockets(terminal.db)).toMatchObject([{ status: 'Merge Table' }]);
  expect(marks()).toBe(1);
});

test('a station that may have had the dish is told of its void', async () => {
  const { terminal, printers, kitchen, linesOf, dockets } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, withBadPort(kitchen)]));
  const atOneOfTwo = order(terminal, 5, { itemId: 'rice', qty: 1 });
  await expect.poll(() => missedDockets(terminal.db)).toMatchObject([{ state: 'failed' }]);
  deleteTransItem(terminal, linesOf(atOneOfTwo)[0]!);
  await dockets('Kitchen').toEqual([expect.anything(), expect.stringMatching(/^--VOIDED-- .* 1 Fried Rice/)]);

  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen]));
  await printers.switchPrinter('Kitchen', 'hangsUp');
  const cutOff = order(terminal, 6, { itemId: 'rice', qty: 2 });
  await expect.poll(() => missedDockets(terminal.db, cutOff)).toMatchObject([{ state: 'unknown' }]);
  await printers.switchPrinter('Kitchen', 'on');
  deleteTransItem(terminal, linesOf(cutOff)[0]!);
  await dockets('Kitchen').toContainEqual(expect.stringMatching(/^--VOIDED-- .* 2 Fried Rice/));
});

test.each([false, true])(
  'what is corrected before its printer was given up marks what is wanted (merged: %s)',
  async (isMerged) => {
    const { terminal, kitchen, bar, linesOf, marks, notices } = await openKitchen();
    terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(kitchen), bar]));
    const mistake = order(terminal, 9, { itemId: 'rice', qty: 1 });
    deleteTransItem(terminal, linesOf(mistake)[0]!);
    const tooMany = order(terminal, 5, { itemId: 'rice', qty: 3 });
    lower(terminal, linesOf(tooMany)[0]!);
    const target = isMerged && order(terminal, 7, { itemId: 'tea', qty: 1 });
    if (isMerged) mergeTransactionTable(terminal, [tooMany], table(7).tableId);
    const missed = ['', ...(isMerged ? ['Merge Table'] : [])];
    await expect.poll(marks).toBe(missed.length);
    const transactionId = target || tooMany;
    expect(missedDockets(terminal.db)).toMatchObject(missed.map((status) => ({ status, transactionId })));
    expect(notices.filter((notice) => notice.startsWith('error'))).toHaveLength(missed.length);
  },
);

test('a restart while one station waits for paper marks what that station lacks', async () => {
  const { terminal, printers, kitchen, bar, linesOf, dockets } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, bar]));
  await printers.switchPrinter('Bar', 'paperOut');
  const billId = order(terminal, 5, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 1 });
  const tea = linesOf(billId)[1]!.id;
  await dockets('Kitchen').toHaveLength(1);
  await expect.poll(() => terminal.db.query('WaitingDocket').all()).toMatchObject([{ lineIds: [tea] }]);
  const mistake = order(terminal, 6, { itemId: 'tea', qty: 1 });
  deleteTransItem(terminal, linesOf(mistake)[0]!);
  await terminal.close();

  const next = await createTestTerminal({ folder: terminal.shell.folder });
  onTestFinished(startKitchenDispatch(next));
  expect(missedDockets(next.db)).toMatchObject([
    { state: 'unknown', roles: ['Bar'], lineIds: [tea] },
    { transactionId: mistake, status: 'Voided' },
  ]);
  await printers.switchPrinter('Bar', 'on');
  await reprintMissedDockets(next, billId);
  await dockets('Bar').toContainEqual(expect.stringMatching(/^--REPRINT-- .* 1 Tea/));
  await dockets('Kitchen').toHaveLength(1);
});
