import { randomBytes, randomInt } from 'node:crypto';
import { createServer } from 'node:http';
import { close, listen } from '../http';
import { PRINTER_MODES, Printer, type PrinterMode } from './printer';
import { readPaper } from './reader';

export const DEMO_PRINTER_RANGE = '127.0.0';

const RAW_PORT = 9100;
const FIRST_ADDED_HOST = 30;

const PRINTERS: [name: string, host: number, roles: string[], mode: PrinterMode][] = [
  ['Receipt', 2, ['Receipt Printer'], 'on'],
  ['Kitchen', 3, ['Kitchen'], 'on'],
  ['Bar', 10, ['Bar'], 'on'],
  ['Labels', 11, ['Label Printer (S)'], 'on'],
  ['Office', 20, [], 'office'],
  ['Silent', 21, [], 'silent'],
];

/** macOS has only the one loopback address, so there the printers differ by port. The demo's must not change. */
function placeOf(range: string, host: number): [address: string, port: number] {
  if (process.platform !== 'darwin') return [`${range}.${host}`, RAW_PORT];
  return ['127.0.0.1', range === DEMO_PRINTER_RANGE ? RAW_PORT + host : 0];
}

/** At a random path, since any web page can post to loopback. */
async function servePapers(printers: readonly Printer[]) {
  const path = `/${randomBytes(8).toString('hex')}`;
  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(`http://standin${request.url}`);
    if (pathname !== path) return void response.writeHead(404).end();
    if (request.method === 'POST') {
      const mode = PRINTER_MODES.find((each) => each === searchParams.get('mode'));
      if (mode) await printers.find(({ name }) => name === searchParams.get('printer'))?.switchTo(mode);
      return void response.writeHead(303, { location: path }).end();
    }
    // Drawing needs React, which no start should wait for.
    const { papersPage } = await import('./papersPage');
    response.writeHead(200, { 'content-type': 'text/html; charset=utf-8' }).end(papersPage(printers));
  });
  return { address: `${await listen(server)}${path}`, stop: () => close(server) };
}

/** Without a range, as "127.0.0", they take one of their own: tests run side by side. */
export async function startPrinters(range = `127.${randomInt(1, 255)}.${randomInt(256)}`) {
  const printers: Printer[] = [];

  async function add(name: string, host: number, roles: string[], mode: PrinterMode) {
    const printer = new Printer(name, roles, ...placeOf(range, host));
    printers.push(printer);
    await printer.switchTo(mode);
  }

  function named(name: string): Printer {
    const printer = printers.find((each) => each.name === name);
    if (!printer) throw new Error(`There is no printer "${name}".`);
    return printer;
  }

  const controls = {
    printers: () =>
      printers.map(({ name, address, port, officePort, mode }) => ({ name, address, port, officePort, mode })),
    /** Entries for a terminal's printer list: of the named printers, or of all that have a role. */
    savedPrinters: (...names: string[]) =>
      (names.length > 0 ? names.map(named) : printers.filter(({ roles }) => roles.length > 0)).map((printer) => ({
        address: printer.address,
        port: String(printer.port),
        logicalName: JSON.stringify(printer.roles),
        modelName: 'Local IP',
      })),
    addPrinter: (name: string, roles: string[]) => add(name, FIRST_ADDED_HOST + printers.length, roles, 'on'),
    async switchPrinter(name: string, mode: PrinterMode) {
      await named(name).switchTo(mode);
    },
    /** The text of what each ended connection printed, oldest first. */
    papers: (name: string) => named(name).papers.map(({ bytes }) => readPaper(bytes).text),
    /** Their bytes, in Base64. */
    printedBytes: (name: string) => named(name).papers.map(({ bytes }) => bytes.toString('base64')),
  };

  const [page] = await Promise.all([servePapers(printers), ...PRINTERS.map((printer) => add(...printer))]);
  return {
    controls,
    range,
    papersPage: page.address,
    async stop() {
      await Promise.all([page.stop(), ...printers.map((printer) => printer.remove())]);
    },
  };
}

export type PrinterControls = Awaited<ReturnType<typeof startPrinters>>['controls'];
