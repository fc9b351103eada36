/*
 * Checks printing on a handheld terminal's own devices: the built-in printer and the printers of
 * the SDK. `openHandheld` installs devices that record their papers as text, by address for the
 * SDK. The tests then run the usual operations for dockets, receipts, slips and the drawer, and
 * compare what each printer received.
 */
import { readPaper } from '@standins/printers/reader';
import { order, pay } from '@tests/support/cafe';
import { collectNotices, openPrintingCafe, withBadPort } from '@tests/support/printingCafe';
import { expect, test } from 'vitest';
import { transItemsOf } from '@/core/database';
import { type SavedPrinter, SET_EMBEDDED_PRINTERS_LOGICAL_NAME, SET_SAVED_PRINTERS } from '@/core/store';
import { ABSENT_PRINTER_SDK } from './absentDevices';
import { devicesOf } from './devices';
import { kpGroupsOf, printKpReceipt, reprintKitchenDocket } from './kitchenPrinting';
import { testPrint, testPrintEmbeddedPrinter } from './printerSetup';
import { openCashDrawers, printQrCodeReceipt_ethernetEsc, runPrintRequest } from './receiptPrinting';

const NEW_ORDER = { table: { tableName: '5', isAutoTable: false }, covers: 2, status: '' } as const;

const sdkPrinter = (address: string, ...roles: string[]): SavedPrinter => ({
  address,
  port: '9100',
  logicalName: JSON.stringify(roles),
  modelName: 'SRP-380',
});

/** A handheld terminal without network printers. Its SDK prints on whichever printer was connected last. */
async function openHandheld(builtInRoles: string[], ...listed: SavedPrinter[]) {
  const cafe = await openPrintingCafe();
  const { terminal } = cafe;
  // Takes away the café's network printers, so that paper can come only from the two devices.
  terminal.store.dispatch(SET_SAVED_PRINTERS([]));
  terminal.store.dispatch(SET_EMBEDDED_PRINTERS_LOGICAL_NAME(builtInRoles));
  const builtIn = { state: 1, papers: [] as string[] };
  const papers: Record<string, string> = {};
  // Mimics the SDK's single connection. Text sent without a connection is filed under "nobody",
  // where the comparisons of `papers` would show it.
  let connected = 'nobody';
  const print = async (text: string) => {
    papers[connected] = (papers[connected] ?? '') + text;
  };
  devicesOf(terminal).builtIn = {
    sunmiPrinterInit: async () => true,
    // Reads the state at each call, so a test can change it halfway.
    sunmiPrinterState: async () => ({ value: builtIn.state, description: '' }),
    sunmiPrintBase64: async (text) => void builtIn.papers.push(readPaper(Buffer.from(text, 'base64')).text),
  };
  devicesOf(terminal).sdk = {
    ...ABSENT_PRINTER_SDK,
    bixolonGetAddedPrinters: async () => JSON.stringify(listed),
    async bixolonConnect(address) {
      // The address "off" plays a printer that does not answer. It throws before `connected`
      // changes.
      if (address === 'off') throw new Error('No answer');
      connected = address;
    },
    async bixolonDisconnect() {
      connected = 'nobody';
    },
    bixolonPrintText: (text) => print(text).then(() => true),
    bixolonPrintQrCode: (text) => print(`[QR ${text}]`),
    bixolonFinishJob: () => print('[cut]'),
  };
  return { ...cafe, builtIn, papers };
}

test('a kitchen-printer number is printed when one of the three paths printed it', async () => {
  const { terminal, kitchen, builtIn, papers } = await openHandheld(
    ['Bar'],
    sdkPrinter('a', 'Kitchen'),
    sdkPrinter('off', 'Bar'),
  );
  const billId = order(terminal, 5, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 1 });
  const groups = kpGroupsOf(terminal, transItemsOf(terminal.db, billId).all());
  const notices = collectNotices();
  await reprintKitchenDocket(terminal, billId);
  // Compares the whole record, so it also proves that nothing was printed under "off" or "nobody".
  expect(papers).toEqual({ a: expect.stringMatching(/REPRINT.*Fried Rice.*\[cut]$/s) });
  expect(builtIn.papers).toEqual([expect.stringMatching(/KPID: Bar.*Tea/s)]);
  expect(notices).toEqual([expect.stringMatching(/^success/), expect.stringMatching(/^error.*off/)]);

  // Adds a network printer that cannot be reached. Both groups still count as printed, because the
  // SDK's "a" has the rice and the built-in printer has the tea.
  terminal.store.dispatch(SET_SAVED_PRINTERS([withBadPort(kitchen)]));
  const outcomes = async () => [...(await printKpReceipt(terminal, groups, NEW_ORDER)).outcomes.values()];
  expect(await outcomes()).toEqual(['printed', 'printed']);
  // State 4 is not ready, so the built-in printer drops out. Only "off" is left for the bar, and
  // that group fails, while the kitchen still has "a".
  builtIn.state = 4;
  expect(await outcomes()).toEqual(['printed', 'failed']);
});

test('receipts, slips and the drawer reach the receipt printers of both devices, one connection after another', async () => {
  const listed = [sdkPrinter('a', 'Receipt Printer'), sdkPrinter('b', 'Receipt Printer'), sdkPrinter('c', 'Bar')];
  const { terminal, builtIn, papers } = await openHandheld(['Receipt Printer'], ...listed);
  const transId = order(terminal, 5, { itemId: 'rice', qty: 1 });
  pay(terminal);
  // Both jobs start together and need the same SDK connection. If they were not kept apart, text
  // of one would land in the paper of the other.
  const [result] = await Promise.all([
    runPrintRequest(terminal, { transId, printType: 'Close' }),
    printQrCodeReceipt_ethernetEsc(terminal, '', 'https://order.example', transId),
  ]);
  await openCashDrawers(terminal);
  await testPrint(terminal, listed[2]!);
  await testPrintEmbeddedPrinter(terminal);

  expect(result).toEqual({ failedAddresses: [] });
  expect(Object.keys(papers)).toEqual(['a', 'b', 'c']);
  const cutOff = papers.b?.split('[cut]');
  // Two cuts make three parts: two documents and what follows the last cut. The checks below leave
  // open which of the two came first.
  expect(cutOff).toHaveLength(3);
  expect(cutOff).toContainEqual(expect.stringMatching(/Fried Rice.*PAID/s));
  expect(cutOff).toContainEqual(expect.stringContaining('[QR https://order.example]'));
  // "a" and "b" have the same documents in the same order, but the drawer's command went to "a"
  // alone.
  expect(papers.a).toBe(`${papers.b}\x1bp\x00\x19\xfa\n`);
  expect(papers.c).toMatch(/Kelvora Cafe.*\[QR .*\[cut]$/s);
  // The exact list shows that the built-in printer got the receipt and the test print, and no
  // paper for the QR slip.
  expect(builtIn.papers).toEqual([expect.stringMatching(/Fried Rice.*PAID/s), expect.stringContaining('Test Print')]);
});
