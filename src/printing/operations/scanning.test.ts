import { connectInProcessShell } from '@app/inProcessShell';
import { openPrintingCafe } from '@tests/support/printingCafe';
import { describe, expect, onTestFinished, test } from 'vitest';
import { type PrinterScanOptions, probePrinterHost, scanSubnetForPrinters } from './scanning';
import { printReceipt_ethernet } from './sender';

const standAt = (OWN_IPV4: string) => onTestFinished(connectInProcessShell({ config: { OWN_IPV4 } }).dispose);

async function openNetwork() {
  const { printers, receipt } = await openPrintingCafe();
  const range = receipt.address.replace(/\.\d+$/, '');
  standAt(`${range}.1`);
  await printers.switchPrinter('Labels', 'off');
  const officePort = printers.printers().find(({ name }) => name === 'Office')!.officePort!;

  async function scan(options: PrinterScanOptions = {}) {
    let progress: number[] = [];
    const found = await scanSubnetForPrinters({
      officePort,
      onProgress: (...counts) => (progress = counts),
      ...options,
    });
    return { hosts: found.map(({ address }) => address.slice(range.length)), progress };
  }
  return { printers, range, officePort, scan };
}

// On macOS the stand-in printers share one address.
describe.skipIf(process.platform === 'darwin')('a scan', () => {
  test('finds the thermal printers of the own range or a typed one, and counts the others', async () => {
    const { range, officePort, scan } = await openNetwork();
    const hosts = ['.2', '.3', '.10'];
    expect(await scan()).toEqual({ hosts, progress: [253, 253, 2] });
    expect(await scan({ prefix: ` ${range} ` })).toEqual({ hosts, progress: [254, 254, 2] });
    expect(await scan({ hosts: [`${range}.10`, `${range}.2`], concurrency: 1 })).toEqual({
      hosts: ['.2', '.10'],
      progress: [2, 2, 0],
    });
    expect(await probePrinterHost(`${range}.20`, 9100, { officePort })).toMatchObject({ kind: 'office', port: '9100' });
    standAt('0.0.0.0');
    expect(await scan({ prefix: '10.0.256' })).toEqual({ hosts: [], progress: [] });
  });

  test('starts no further host once it is cancelled', async () => {
    const { scan } = await openNetwork();
    const signal = { cancelled: false };
    const onFound = () => (signal.cancelled = true);
    expect(await scan({ signal, onFound, concurrency: 1 })).toEqual({ hosts: ['.2'], progress: [1, 253, 0] });
  });

  test('finds a printer that serves one connection at a time, and loses none of its dockets', async () => {
    const { printers, range, scan } = await openNetwork();
    await printers.switchPrinter('Kitchen', 'oneAtATime');
    const hosts = [`${range}.3`];
    expect((await scan({ hosts })).hosts).toEqual(['.3']);

    const dockets = ['one', 'two', 'three'];
    for (const text of dockets) await Promise.all([scan({ hosts }), printReceipt_ethernet(`${range}.3`, `${text}\n`)]);
    await expect.poll(() => printers.papers('Kitchen')).toEqual(dockets);
  });
});
