import { serveTcp } from '@tests/support/localServers';
import { openPrintingCafe, withBadPort } from '@tests/support/printingCafe';
import { expect, test } from 'vitest';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { draftOf, isValidIpv4, printerOf, roleOptions, withRole } from '../rules/printerForm';
import { savedPrinters } from './printContext';
import { addPrinters, removeListedPrinter, savePrinterEdit, testPrint } from './printerSetup';

test('several printers are stored all or not at all', async () => {
  const { terminal, receipt, kitchen } = await openPrintingCafe();
  terminal.store.dispatch(SET_SAVED_PRINTERS([]));
  expect(await addPrinters(terminal, [receipt, { ...kitchen, logicalName: '[]' }])).toBe('roleMissing');
  await expect(addPrinters(terminal, [receipt, { ...kitchen, modelName: 'SRP-380' }])).rejects.toThrow('on desktop');
  expect(await addPrinters(terminal, [receipt, kitchen])).toBe('stored');
  expect(savedPrinters(terminal)).toEqual([receipt, kitchen]);
});

test('of two entries with one address an edit changes its own, and a removal takes both', async () => {
  const { terminal, receipt, kitchen } = await openPrintingCafe();
  const second = { ...receipt, logicalName: '["Bar"]' };
  terminal.store.dispatch(SET_SAVED_PRINTERS([receipt, second, kitchen]));
  expect(await savePrinterEdit(terminal, second, { ...second, logicalName: '[]' })).toBe('roleMissing');
  await savePrinterEdit(terminal, { ...second }, withBadPort(second));
  expect(savedPrinters(terminal)).toEqual([receipt, withBadPort(second), kitchen]);
  await removeListedPrinter(terminal, receipt);
  expect(savedPrinters(terminal)).toEqual([kitchen]);
});

test('a test print is a label where labels are among the roles, and names a port that cannot be', async () => {
  const { terminal, printers, labels } = await openPrintingCafe();
  await testPrint(terminal, {
    ...labels,
    modelName: 'local ip',
    logicalName: '["Receipt Printer","Label Printer (S)"]',
  });
  await expect.poll(() => printers.papers('Labels')).toEqual([expect.stringContaining('Sirloin')]);
  for (const port of ['99999', '0', '91.00']) {
    await expect(testPrint(terminal, { ...labels, port })).rejects.toMatchObject({ reason: 'badPort' });
  }
});

test('a test print reaches a silent printer that has taken the place of one that answered', async () => {
  const { terminal, receipt } = await openPrintingCafe();
  let answers = true;
  let prints = 0;
  const port = await serveTcp((socket) => {
    socket.on('data', (bytes) => {
      if (bytes.includes('Thank you')) prints++;
      if (answers) socket.write(Uint8Array.of(bytes.includes('\x1dr') ? 0 : 0x16));
    });
  }, true);
  const printer = { ...receipt, address: '127.0.0.1', port: String(port) };
  await testPrint(terminal, printer);
  answers = false;
  await testPrint(terminal, printer);
  await expect.poll(() => prints).toBe(2);
});

test('an old entry keeps its role through an edit, although no row names it', () => {
  const draft = draftOf({ address: '10.0.0.5', port: '', logicalName: 'Grill', modelName: '' });
  const rows = ['Bar', '', 'Receipt Printer', 'Bar'].map((kpId) => ({ kpId }));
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
