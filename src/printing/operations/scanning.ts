import { getLocalIpv4 } from '@/core/desktop';
import { listSubnetHosts } from '@/core/subnet';
import { isIpv4Prefix } from '../rules/discovery';
import { DEFAULT_PRINTER_PORT } from '../rules/printerRoles';
import { PRINTER_STATUS_REQUEST } from '../rules/printerStatus';
import { connectWhenFree } from './printerSocket';
import { probeTcpPort } from './probing';

const PROBE_TIMEOUT_MS = 700;
/** The Internet Printing Protocol, which office printers speak and receipt printers do not. */
const OFFICE_PORT = 631;
const OFFICE_TIMEOUT_MS = 400;
const STATUS_GRACE_MS = 500;
const WORKERS = 32;

export interface PrinterProbeResult {
  address: string;
  port: string;
  kind: 'thermal' | 'office' | 'unknown';
}

interface ProbeOptions {
  timeoutMs?: number;
  officePort?: number;
}

export interface PrinterScanOptions extends ProbeOptions {
  /** As "192.168.1". Without it and without `hosts`, the terminal's own range. */
  prefix?: string;
  hosts?: readonly string[];
  port?: number;
  concurrency?: number;
  signal?: { cancelled: boolean };
  onFound?(printer: PrinterProbeResult): void;
  /** `skipped` counts hosts whose printer port is open, but which are no receipt printers. */
  onProgress?(done: number, total: number, skipped: number): void;
}

/** A printer that serves one connection at a time is still busy with the probe before this one, so this waits for it. */
async function answersStatusRequest(host: string, port: string, windowMs: number): Promise<boolean> {
  const end = performance.now() + windowMs;
  const socket = await connectWhenFree({ host, port }, end).catch(() => undefined);
  if (!socket) return false;
  return new Promise((resolve) => {
    const finish = (hasAnswered: boolean) => {
      resolve(hasAnswered);
      clearTimeout(timer);
      socket.destroy();
    };
    const timer = setTimeout(finish, end - performance.now(), false);
    socket.on('data', () => finish(true));
    socket.on('error', () => finish(false));
    socket.on('close', () => finish(false));
    socket.write(PRINTER_STATUS_REQUEST, (error) => error && finish(false));
  });
}

/** Nothing when the printer port is closed. It never fails. */
export async function probePrinterHost(
  host: string,
  port = Number(DEFAULT_PRINTER_PORT),
  { timeoutMs = PROBE_TIMEOUT_MS, officePort = OFFICE_PORT }: ProbeOptions = {},
): Promise<PrinterProbeResult | undefined> {
  if (!(await probeTcpPort(host, port, timeoutMs))) return undefined;
  const place = { address: host, port: String(port) };
  // An office printer would print the request on a sheet of its own.
  if (await probeTcpPort(host, officePort, OFFICE_TIMEOUT_MS)) return { ...place, kind: 'office' };
  const isThermal = await answersStatusRequest(host, place.port, timeoutMs + STATUS_GRACE_MS);
  return { ...place, kind: isThermal ? 'thermal' : 'unknown' };
}

async function hostsToScan({ hosts = [], prefix = '' }: PrinterScanOptions): Promise<string[]> {
  if (hosts.length > 0) return [...hosts];
  // No host has the number 0, so none is left out.
  return listSubnetHosts(isIpv4Prefix(prefix) ? `${prefix.trim()}.0` : await getLocalIpv4());
}

const hostNumber = ({ address }: PrinterProbeResult) => Number(address.split('.').at(-1));

/** The receipt printers of one range, by rising address. It never fails. */
export async function scanSubnetForPrinters(options: PrinterScanOptions = {}): Promise<PrinterProbeResult[]> {
  const { port, concurrency, signal, onFound, onProgress } = options;
  const queue = await hostsToScan(options);
  const total = queue.length;
  const found: PrinterProbeResult[] = [];
  let [done, skipped] = [0, 0];

  async function work() {
    for (let host = queue.shift(); host && !signal?.cancelled; host = queue.shift()) {
      const result = await probePrinterHost(host, port, options);
      if (result?.kind === 'thermal') {
        found.push(result);
        onFound?.(result);
      } else if (result) {
        skipped++;
      }
      done++;
      onProgress?.(done, total, skipped);
    }
  }

  await Promise.all(Array.from({ length: Math.min(concurrency || WORKERS, total) }, work));
  return found.sort((a, b) => hostNumber(a) - hostNumber(b));
}
