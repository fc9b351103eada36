/*
 * Tests how printers are added, edited, removed and test-printed, and the form rules beneath that.
 * The first four tests run against a café with simulated printers, and what they store is read
 * back through the terminal's store. The last two call the form rules directly.
 */
import { openPrintingCafe, withBadPort } from '@tests/support/printingCafe';
import { SlowPrinter, withSlowPrinter } from '@tests/support/slowPrinter';
import { expect, onTestFinished, test, vi } from 'vitest';
import { connectShell } from '@/core/desktop/connection';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { draftOf, isValidIpv4, printerOf, roleOptions, withRole } from '../rules/printerForm';
import { savedPrinters } from './printContext';
import { addPrinters, removeListedPrinter, savePrinterEdit, testPrint } from './printerSetup';
import { forgetHabits, printReceipt_ethernet } from './sender';

test('several printers are stored all or not at all', async () => {
  const { terminal, receipt, kitchen } = await openPrintingCafe();
  terminal.store.dispatch(SET_SAVED_PRINTERS([]));
  expect(await addPrinters(terminal, [receipt, { ...kitchen, logicalName: '[]' }])).toBe('roleMissing');
  // This model name sends the second entry to the SDK, which refuses here. SDK printers are added
  // before any network printer is stored, so the receipt printer must not be in the list yet.
  await expect(addPrinters(terminal, [receipt, { ...kitchen, modelName: 'SRP-380' }])).rejects.toThrow('on desktop');
  expect(await addPrinters(terminal, [receipt, kitchen])).toBe('stored');
  expect(savedPrinters(terminal)).toEqual([receipt, kitchen]);
});

test('of two entries with one address an edit changes its own, and a removal takes both', async () => {
  const { terminal, receipt, kitchen } = await openPrintingCafe();
  const second = { ...receipt, logicalName: '["Bar"]' };
  terminal.store.dispatch(SET_SAVED_PRINTERS([receipt, second, kitchen]));
  expect(await savePrinterEdit(terminal, second, { ...second, logicalName: '[]' })).toBe('roleMissing');
  // The original is passed as a copy, so the entry has to be found by its content and not by
  // object identity.
  await savePrinterEdit(terminal, { ...second }, withBadPort(second));
  expect(savedPrinters(terminal)).toEqual([receipt, withBadPort(second), kitchen]);
  await removeListedPrinter(terminal, receipt);
  expect(savedPrinters(terminal)).toEqual([kitchen]);
});

test('a test print is a label where labels are among the roles, and names a port that cannot be', async () => {
  const { terminal, printers, labels } = await openPrintingCafe();
  const both = { ...labels, modelName: 'local ip', logicalName: '["Receipt Printer","Label Printer (S)"]' };
  // No label is ever confirmed.
  await expect(testPrint(terminal, both)).rejects.toMatchObject({ reason: 'unanswered' });
  await expect.poll(() => printers.papers('Labels')).toEqual([expect.stringContaining('Sirloin')]);
  // One port is above 65535, one is zero and one is not a whole number. The port is checked before
  // anything is sent, hence this reason and not "unanswered".
  for (const port of ['99999', '0', '91.00']) {
    await expect(testPrint(terminal, { ...labels, port })).rejects.toMatchObject({ reason: 'badPort' });
  }
});

test('a test print that is not confirmed is for staff to judge, and until then changes nothing', async () => {
  const { terminal, receipt } = await openPrintingCafe();
  await testPrint(terminal, receipt);
  const printer = { ...receipt, address: '127.9.7.1', port: '9100' };
  const model = new SlowPrinter();
  connectShell(withSlowPrinter(terminal.shell.shell, printer.address, model));
  onTestFinished(() => connectShell());
  // The performance clock is faked along with the timers, so that measured time and timeouts
  // advance together. Date stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  // The handlers are attached before the clock moves, so a rejection on the way is not reported as
  // unhandled. A print that outlasts the given seconds would hang the test, so 40 is also an upper
  // limit.
  const endOf = async (printing: Promise<void>, seconds = 120) => {
    const end = printing.then(
      () => 'printed',
      (error) => error.reason,
    );
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return end;
  };
  const print = () => endOf(printReceipt_ethernet(printer.address, 'Rice\n', printer.port));

  // This confirmed print teaches the sender that the printer answers, which is why its later
  // silence counts as a failure.
  expect(await print()).toBe('printed');
  model.isMute = true;
  // Staff stand and wait.
  expect([await endOf(testPrint(terminal, printer), 40), await print()]).toEqual(['unanswered', 'unanswered']);
  forgetHabits(printer.address, printer.port);
  // With the habit forgotten, an ordinary print to the silent printer passes as printed, but a
  // test print still reports that no answer came.
  expect([await print(), await endOf(testPrint(terminal, printer))]).toEqual(['printed', 'unanswered']);
  model.isMute = false;
  model.runOut();
  expect(await endOf(testPrint(terminal, printer))).toBe('offline');
});

test('an old entry keeps its role through an edit, although no row names it', () => {
  // The role is plain text and not a JSON list, and the empty port and model are filled in as 9100
  // and Local IP.
  const draft = draftOf({ address: '10.0.0.5', port: '', logicalName: 'Grill', modelName: '' });
  const rows = ['Bar', '', 'Receipt Printer', 'Bar'].map((kpId) => ({ kpId }));
  // The second Bar and the empty id drop out, and Grill, known only from the draft, comes last.
  expect(roleOptions(['Receipt Printer'], rows, draft.roles)).toEqual(['Receipt Printer', 'Bar', 'Grill']);
  expect(printerOf({ ...draft, roles: withRole(draft.roles, 'Bar', true) })).toEqual({
    address: '10.0.0.5',
    port: '9100',
    logicalName: '["Grill","Bar"]',
    modelName: 'Local IP',
  });
});

test('an address has four numbers up to 255 without leading zeros', () => {
  const typed = ['10.0.100.255', '192.168.001.50', '01.1.1.1', '192.168.1.256', '192.168.1', ''];
  expect(typed.filter(isValidIpv4)).toEqual(['10.0.100.255']);
});
