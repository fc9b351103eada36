import { readPaper } from '@standins/printers/reader';
import { onTestFinished, vi } from 'vitest';
import { TcpSocketModule } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import {
  ADD_SAVED_PRINTER,
  type KdsDestination,
  type KdsStationSettings,
  LOGIN_OUTLET,
  SET_COMPANY_ID,
  SET_KDS_DEVICE_MODE,
  SET_KDS_STATION,
  SET_SAVED_PRINTERS,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { startKdsBridge } from '@/kds/operations/bridge';
import { pairScreen, saveScreen } from '@/kds/operations/pairing';
import { KDS_PORT } from '@/kds/rules/protocol';
import { readTicketPayload } from '@/kds/rules/ticket';
import { startKitchenDispatch } from '@/printing/operations/kitchenDispatch';
import { setUpCafe } from './cafe';
import { sampleCompany } from './sampleRecords';
import { seededRandom } from './seededRandom';
import { simulateCloud, simulateLan } from './simulatedNetwork';
import { createTestTerminal, type TestTerminal } from './terminal';

/** The kitchen-printer numbers of the café's items. Number 1 leads to the id "Kitchen", 2 to "Bar". */
export const KP_LISTS = { rice: [1], tea: [2], fish: [1, 2], beer: [] };
const PRINTERS = { Kitchen: '127.9.9.201', Bar: '127.9.9.202' };
type PrinterName = keyof typeof PRINTERS;

export const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

/** Gives the café a company with the kitchen display, two kitchen-printer ids, and dishes that go to them. */
export function setUpKitchenRouting({ db, store }: Terminal): void {
  const posId = store.getState().generalSetting.isSelected_POSID;
  db.write((tx) => {
    tx.create('Company', sampleCompany({ is_enabled_kds: true }));
    for (const [id, kpList] of Object.entries(KP_LISTS)) tx.update('ItemV2', id, { kpList });
    for (const [index, kpId] of Object.keys(PRINTERS).entries()) {
      tx.create('KpAssignV2', { slNo: index, posId, kpNo: index + 1, kpId, area: '' });
    }
  });
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: That is what printers' commands are.
const STATUS_REQUESTS = /\x10\x04\x01|\x1dr\x01/g;

/** It prints at once, and says so. */
function simulatePrinter(lan: ReturnType<typeof simulateLan>, host: string) {
  const papers: string[] = [];
  const server = TcpSocketModule.createServer((socket) => {
    let heard = Buffer.alloc(0);
    let answered = 0;
    socket.on('data', (bytes) => {
      heard = Buffer.concat([heard, bytes]);
      const requests = heard.toString('latin1').match(STATUS_REQUESTS) ?? [];
      for (const request of requests.slice(answered))
        socket.write(Uint8Array.of(request.startsWith('\x10') ? 0x16 : 0));
      answered = requests.length;
    });
    socket.on('close', () => {
      const { text } = readPaper(heard);
      if (text) papers.push(text);
    });
  });
  server.listen({ host, port: 9100 });
  const turn = (state: 'on' | 'off') => (state === 'on' ? lan.mend(host) : lan.cut(host));
  return { papers, turn };
}

/** Tills, kitchen screens and two printers, all with the product's own workers, in simulated time. */
export function simulateKitchen(seed = 1) {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
    now: new Date('2026-03-02T11:00:00Z'),
  });
  onTestFinished(() => void vi.useRealTimers());
  const random = seededRandom(seed);
  const lan = simulateLan(random);
  const cloud = simulateCloud(random);
  const printers = { Kitchen: simulatePrinter(lan, PRINTERS.Kitchen), Bar: simulatePrinter(lan, PRINTERS.Bar) };
  let deviceCount = 0;

  async function addDevice(setUp: (terminal: Terminal) => void) {
    const number = ++deviceCount;
    const now = () => new Date(Date.now() + device.clockOffsetMs);
    const socket = cloud.openSocket();
    let opened: TestTerminal = await createTestTerminal({ now: () => now() });
    let stopWorkers: (() => void) | undefined;

    function boot() {
      const { backend, config } = opened;
      const own = { backend: { ...backend, realtimeSocket: socket }, config: { ...config, OWN_IPV4: device.ip } };
      device.terminal = { ...opened, ...own };
      stopWorkers = stopAll(startKitchenDispatch(device.terminal), startKdsBridge(device.terminal));
      socket.setConnected(device.hasInternet);
    }

    const device = {
      terminal: opened as Terminal,
      /** Counts from the next start. */
      ip: `127.9.9.${number}`,
      clockOffsetMs: 0,
      hasInternet: true,
      get isOn() {
        return stopWorkers !== undefined;
      },
      get id() {
        return device.terminal.store.getState().kds.deviceId;
      },
      setInternet(isUp: boolean) {
        device.hasInternet = isUp;
        socket.setConnected(isUp && device.isOn);
      },
      /** Nothing that it held in memory is left, and what it had begun finds the database closed. */
      async turnOff() {
        if (!stopWorkers) return;
        socket.setConnected(false);
        stopWorkers();
        stopWorkers = undefined;
        await opened.close();
      },
      async turnOn() {
        if (stopWorkers) return;
        opened = await createTestTerminal({ folder: opened.shell.folder, now });
        boot();
      },
      /** What it holds as a kitchen screen, oldest first. */
      tickets: () =>
        device.terminal.db
          .query('KdsTicketV2')
          .all()
          .map((held) => ({ ...held, ticket: readTicketPayload(held)! })),
      outbox: () => device.terminal.db.query('KdsOutboxV2').all(),
    };

    setUpCafe(opened, number);
    setUpKitchenRouting(opened);
    opened.store.dispatch(LOGIN_OUTLET({ outletName: 'owner@example.com', outletToken: 'owner' }));
    opened.store.dispatch(SET_COMPANY_ID({ companyId: 'cafe', companyShortId: '' }));
    setUp(opened);
    boot();
    onTestFinished(() => stopWorkers?.());
    await pass(10);
    return device;
  }
  type Device = Awaited<ReturnType<typeof addDevice>>;

  const savedPrinters = Object.entries(PRINTERS).map(([role, address]) => ({
    address,
    port: '9100',
    logicalName: JSON.stringify([role]),
    modelName: 'Local IP',
  }));

  return {
    random,
    lan,
    cloud,
    printers,
    /** Gives the till a label printer as well. */
    addLabelPrinter({ terminal }: Device) {
      const printer = {
        address: '127.9.9.203',
        port: '9100',
        logicalName: '["Label Printer (S)"]',
        modelName: 'Local IP',
      };
      terminal.store.dispatch(ADD_SAVED_PRINTER(printer));
      return simulatePrinter(lan, printer.address);
    },
    papers: (name: PrinterName) => printers[name].papers,
    addTill: () => addDevice(({ store }) => store.dispatch(SET_SAVED_PRINTERS(savedPrinters))),
    addScreen: (station: Partial<KdsStationSettings>) =>
      addDevice(({ store }) => {
        store.dispatch(SET_KDS_STATION(station));
        store.dispatch(SET_KDS_DEVICE_MODE('kds'));
      }),
    /** By the screen's code, with the stations that it suggests. */
    async pair(till: Device, screen: Device, changes: Partial<KdsDestination> = {}) {
      const { pairCode } = screen.terminal.store.getState().kds;
      const pairing = pairScreen(till.terminal, { ip: screen.ip, port: KDS_PORT }, pairCode);
      await pass(100);
      saveScreen(till.terminal, { ...(await pairing), ...changes });
      await pass(200);
    },
  };
}

type SimulatedKitchen = ReturnType<typeof simulateKitchen>;
export type SimulatedDevice = Awaited<ReturnType<SimulatedKitchen['addTill']>>;
