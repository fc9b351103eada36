import { CASH, order, pay } from '@tests/support/cafe';
import { serveHttp } from '@tests/support/localServers';
import { openPrintingCafe } from '@tests/support/printingCafe';
import { sampleMember } from '@tests/support/sampleRecords';
import { expect, test } from 'vitest';
import { SET_EINVOICE_CONFIG, SET_POSID, SET_SAVED_PRINTERS } from '@/core/store';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { resolveLogoDataUrl } from './logoDownload';
import { openCashDrawers, type PrintRequest, printQrCodeReceipt_ethernetEsc, runPrintRequest } from './receiptPrinting';

test('bills, reports and the pulse go to every receipt printer, QR slips to the first', async () => {
  const { terminal, printers, receipt, kitchen } = await openPrintingCafe();
  await printers.addPrinter('Old', []);
  const oldEntry = { ...printers.savedPrinters('Old')[0]!, logicalName: 'Receipt Printer' };
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen, receipt, oldEntry]));
  const transId = order(terminal, 5, { itemId: 'rice', qty: 1 });
  pay(terminal, CASH, 2000);

  const printing = runPrintRequest(terminal, { transId, printType: 'Close' });
  updateTransactionStatus(terminal, transId, 'Voided');
  expect(await printing).toEqual({ failedAddresses: [] });
  await runPrintRequest(terminal, {
    printType: 'Reprint',
    type: 'Items Report',
    printData: [{ title: 'Tea', qty: 3 }],
  });
  await openCashDrawers(terminal);
  await printQrCodeReceipt_ethernetEsc(terminal, '', 'https://order.example', transId);

  const onBoth = [/Fried Rice.*PAID.*CASH: +20.00\nCHANGE: +10.00/s, /Items Report.*Tea +3/s, /^\[drawer]$/];
  const matching = (patterns: RegExp[]) => patterns.map((pattern) => expect.stringMatching(pattern));
  await expect.poll(() => printers.papers('Receipt')).toEqual(matching([...onBoth, /TABLE: 5.*\[QR/s]));
  await expect.poll(() => printers.papers('Old')).toEqual(matching(onBoth));
  expect(printers.papers('Kitchen')).toEqual([]);
});

test("a receipt finds its member and its e-invoice link, and a purchase's slip its entry", async () => {
  const { terminal, printers } = await openPrintingCafe();
  const { db, store } = terminal;
  const transId = order(terminal, 5, { itemId: 'rice', qty: 1 });
  const bill = pay(terminal);
  const einvoice = { enabled: true, printQr: true, companyKey: 'cafe', pageBaseUrl: 'https://i.example' };
  store.dispatch(SET_EINVOICE_CONFIG({ ...store.getState().einvoice, ...einvoice, outletId: bill.outletId }));
  const entry = db.write((tx) => {
    const member = tx.create('Membership', sampleMember({ name: 'Mei Ling', memberPoints: 40 }));
    const own = { id: crypto.randomUUID(), transactionId: transId, memberId: member.id, isSynced: true };
    return tx.create('MembershipTransaction', { ...bill, ...own, outletId: null, pointsEarned: 10 });
  });

  await runPrintRequest(terminal, { transId, printType: 'Close' });
  await runPrintRequest(terminal, { transId: entry.id, printType: 'Reprint', type: 'Membership Transaction' });
  await expect
    .poll(() => printers.papers('Receipt'))
    .toEqual([
      expect.stringMatching(/Mei Ling\nPoints Earned: 10.*\[QR https:\/\/i.example\/cafe\//s),
      expect.stringMatching(/Purchase\nMember Name: Mei Ling.*Total Points: 40/s),
    ]);
});

test('a run that prints nothing fails with its reason', async () => {
  const { terminal, printers, kitchen } = await openPrintingCafe();
  const transId = order(terminal, 5, { itemId: 'rice', qty: 1 });
  const failureOf = (request: Partial<PrintRequest>) =>
    runPrintRequest(terminal, { printType: 'Reprint', ...request }).catch((error) => error.reason);

  expect(await failureOf({})).toBe('noTransactionId');
  expect(await failureOf({ type: 'Sales Report' })).toBe('noRows');
  expect(await failureOf({ transId: 'gone' })).toBe('recordGone');
  expect(await failureOf({ transId: crypto.randomUUID(), type: 'Membership Transaction' })).toBe('recordGone');
  terminal.store.dispatch(SET_POSID({ isSelected_POSID: 'gone', isSelected_POSTitle: '' }));
  expect(await failureOf({ transId })).toBe('noPosDetails');
  terminal.store.dispatch(SET_SAVED_PRINTERS([kitchen]));
  expect(await failureOf({ transId })).toBe('noPrinter');
  expect(printers.papers('Receipt')).toEqual([]);
});

test('a stored logo wins over an address, and a failed download gives none', async () => {
  await openPrintingCafe();
  const url = await serveHttp((request, response) =>
    response.writeHead(request.url === '/gone' ? 404 : 200, { 'Content-Type': 'Image/JPEG' }).end('abc'),
  );
  expect(await resolveLogoDataUrl({ base64: '/9j/4AAQ', url })).toBe('data:image/jpeg;base64,/9j/4AAQ');
  expect(await resolveLogoDataUrl({ base64: ' ', url })).toBe('data:image/jpeg;base64,YWJj');
  expect(await resolveLogoDataUrl({ url: `${url}/gone` })).toBeUndefined();
});
