import { connectInProcessShell } from '@app/inProcessShell';
import { startTestPrinters } from '@tests/support/printingCafe';
import { expect, onTestFinished, test } from 'vitest';
import { openCashDrawer_ethernet, printReceipt_ethernet, sendRawToPrinter } from './sender';

async function setUp() {
  const printers = await startTestPrinters();
  onTestFinished(connectInProcessShell().dispose);
  const send = (name: string, data: string | Uint8Array) => {
    const { address, port } = printers.savedPrinters(name)[0]!;
    return printReceipt_ethernet(address, data, port);
  };
  return { printers, send, ...printers.savedPrinters('Receipt')[0]! };
}

test('ten quick documents all reach a printer that takes one connection at a time, in order', async () => {
  const { printers, send } = await setUp();
  await printers.switchPrinter('Kitchen', 'oneAtATime');
  const texts = Array.from({ length: 10 }, (_, index) => `Order ${index}`);
  await Promise.all(texts.map((text) => send('Kitchen', `${text}\n`)));
  await expect.poll(() => printers.papers('Kitchen')).toEqual(texts);
});

test('a printer that is off or stops reading times out, holds up no other, and the next send has its own time', async () => {
  const { printers, send } = await setUp();
  await printers.switchPrinter('Kitchen', 'off');
  await printers.switchPrinter('Bar', 'stopsReading');
  const ends: string[] = [];
  const note = (name: string, sending: Promise<void>) =>
    sending.then(
      () => ends.push(`${name} printed`),
      (error) => ends.push(`${name}: ${error.message}`),
    );
  const first = [note('off', send('Kitchen', 'lost\n')), note('stuck', send('Bar', new Uint8Array(30_000_000)))];
  const waiting = send('Kitchen', 'later\n');
  await Promise.all([...first, note('receipt', send('Receipt', 'fine\n'))]);
  expect(ends[0]).toBe('receipt printed');
  expect(ends.slice(1).sort()).toEqual(['off: Printer connection timed out', 'stuck: Printer connection timed out']);

  await printers.switchPrinter('Kitchen', 'on');
  await waiting;
  await expect.poll(() => printers.papers('Kitchen')).toEqual(['later']);
});

test('an impossible port fails a document, and neither labels nor the drawer', async () => {
  const { address } = await setUp();
  await expect(printReceipt_ethernet(address, 'text', '99999')).rejects.toThrow(/port/i);
  expect(await sendRawToPrinter(address, '99999', '^XA^XZ')).toBe(false);
  await openCashDrawer_ethernet(address, '99999');
});

test('the pulse keeps its last byte, labels are UTF-8, and an entry without a port gets the usual one', async () => {
  const { printers, address, port } = await setUp();
  const emptyIfUsual = port === '9100' ? '' : port;
  await openCashDrawer_ethernet(address, emptyIfUsual);
  expect(await sendRawToPrinter(address, emptyIfUsual, 'é')).toBe(true);
  const inHex = () => printers.printedBytes('Receipt').map((text) => Buffer.from(text, 'base64').toString('hex'));
  await expect.poll(inHex).toEqual(['1b700019fa', 'c3a9']);
});
