import { type TcpSocket, TcpSocketModule, textToBytes } from '@/core/desktop';
import { createTurnsBySubject } from '@/core/serialRunner';
import { sleep } from '@/core/timers';
import { DRAWER_PULSE } from '../rules/escPos';
import { PrintError } from '../rules/printError';
import { DEFAULT_PRINTER_PORT } from '../rules/printerRoles';

const TIMEOUT_MS = 5000;
const DRAWER_TIMEOUT_MS = 500;
const FIRST_RETRY_MS = 10;
const LONGEST_RETRY_MS = 200;
const LABEL_ATTEMPTS = 3;

/** How a printer that is serving someone else turns a connection away. */
const BUSY_CODES = ['ECONNREFUSED', 'ECONNRESET'];

interface Target {
  host: string;
  port: string;
}

const targetOf = (host: string, port?: string): Target => ({ host, port: port?.trim() || DEFAULT_PRINTER_PORT });

const atPrinter = createTurnsBySubject();

/** Many printers serve one connection at a time, and a void must not overtake its order. */
function inTurn<Result>({ host, port }: Target, send: () => Promise<Result>): Promise<Result> {
  return atPrinter(`${host}:${Number(port)}`, send);
}

/** Tries again while the printer is busy. Nothing has been sent by then, so nothing can print twice. */
export function connectWhenFree(target: Target, timeoutMs: number): Promise<TcpSocket> {
  return new Promise((resolve, reject) => {
    let socket: TcpSocket;
    let retry: ReturnType<typeof setTimeout> | undefined;
    const giveUp = (error: Error) => {
      clearTimeout(deadline);
      clearTimeout(retry);
      socket.destroy();
      reject(error);
    };
    const deadline = setTimeout(() => giveUp(new PrintError('timedOut')), timeoutMs);

    function attempt(pauseMs: number) {
      let isConnected = false;
      socket = TcpSocketModule.createConnection(target, () => {
        isConnected = true;
        clearTimeout(deadline);
        resolve(socket);
      });
      socket.on('error', (error) => {
        if (isConnected) return;
        if (!BUSY_CODES.includes(error.code ?? '')) return giveUp(error);
        retry = setTimeout(attempt, pauseMs, Math.min(2 * pauseMs, LONGEST_RETRY_MS));
      });
    }
    attempt(FIRST_RETRY_MS);
  });
}

function write(socket: TcpSocket, bytes: Uint8Array, timeoutMs: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const deadline = setTimeout(() => reject(new PrintError('timedOut')), timeoutMs);
    socket.write(bytes, (error) => {
      clearTimeout(deadline);
      if (error) reject(error);
      else resolve();
    });
  });
}

/** One document, in one connection and one write. */
async function transmit(target: Target, bytes: Uint8Array, { timeoutMs = TIMEOUT_MS, staysOpenMs = 0 } = {}) {
  const socket = await connectWhenFree(target, timeoutMs);
  try {
    await write(socket, bytes, timeoutMs);
    if (staysOpenMs > 0) await sleep(staysOpenMs);
  } finally {
    socket.destroy();
  }
}

/** Sends any ESC/POS document, a text as one byte a character. Fails with the time-out or the socket's error. */
export async function printReceipt_ethernet(host: string, data: Uint8Array | string, port?: string): Promise<void> {
  const target = targetOf(host, port);
  const bytes = typeof data === 'string' ? textToBytes(data, 'binary') : data;
  await inTurn(target, () => transmit(target, bytes));
}

/** Sends ZPL, and tells whether it arrived. It never fails. */
export function sendRawToPrinter(host: string, port: string, text: string): Promise<boolean> {
  const target = targetOf(host, port);
  return inTurn(target, async () => {
    for (let attempt = 1; attempt <= LABEL_ATTEMPTS; attempt++) {
      try {
        await transmit(target, textToBytes(text));
        return true;
      } catch (error) {
        const cause = error instanceof PrintError ? 'timeout' : 'error';
        console.warn(attempt < LABEL_ATTEMPTS ? `Retrying due to ${cause}...` : `Printer ${cause}, giving up.`, error);
      }
    }
    return false;
  });
}

/** It never fails. */
export function openCashDrawer_ethernet(host: string, port?: string): Promise<void> {
  const target = targetOf(host, port);
  const pulse = () => transmit(target, DRAWER_PULSE, { timeoutMs: DRAWER_TIMEOUT_MS, staysOpenMs: DRAWER_TIMEOUT_MS });
  return inTurn(target, pulse).catch((error) => console.warn(`Cash drawer error at ${host}:`, error));
}
