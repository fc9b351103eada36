import { order } from '@tests/support/cafe';
import { openKitchen } from '@tests/support/printingCafe';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { startKitchenDispatch } from './kitchenDispatch';
import { reprintMissedDockets } from './kitchenPrinting';
import { missedDockets } from './waitingDockets';

test('a restart while one station waits for paper marks what that station lacks', async () => {
  const { terminal, printers, kitchen, bar, linesOf, dockets } = await openKitchen();
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, bar]));
  await printers.switchPrinter('Bar', 'paperOut');
  const billId = order(terminal, 5, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 1 });
  const tea = linesOf(billId)[1]!.id;
  await dockets('Kitchen').toHaveLength(1);
  await expect.poll(() => terminal.db.query('WaitingDocket').all()).toMatchObject([{ lineIds: [tea] }]);
  await terminal.close();

  const next = await createTestTerminal({ folder: terminal.shell.folder });
  onTestFinished(startKitchenDispatch(next));
  expect(missedDockets(next.db)).toMatchObject([{ state: 'unknown', roles: ['Bar'], lineIds: [tea] }]);
  await printers.switchPrinter('Bar', 'on');
  await reprintMissedDockets(next, billId);
  await dockets('Bar').toContainEqual(expect.stringMatching(/^--REPRINT-- .* 1 Tea/));
  await dockets('Kitchen').toHaveLength(1);
});
