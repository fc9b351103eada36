import { type TcpSocket, TcpSocketModule } from '@/core/desktop';
import { waitAtMost } from '@/core/timers';
import { PrintError } from '../rules/printError';
import { isQueuedAnswer, PRINTER_STATUS_REQUEST } from '../rules/printerStatus';

const FIRST_RETRY_MS = 10;
const LONGEST_RETRY_MS = 200;

/** In the local network an answer, an end or a reset is there long before. */
export const SIGN_MS = 300;

/** How a printer that is serving someone else turns a connection away. */
const BUSY_CODES = ['ECONNREFUSED', 'ECONNRESET'];

interface Target {
  host: string;
  port: string;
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

/** False when the connection was cut. */
export const write = (socket: TcpSocket, bytes: Uint8Array) =>
  new Promise<boolean>((resolve) => socket.write(bytes, (error) => resolve(!error)));

/** False when it is cut, true when the printer closes it in good order. */
export const endOf = (socket: TcpSocket) =>
  new Promise<boolean>((resolve) => socket.on('error', () => resolve(false)).on('close', () => resolve(true)));

/** The next status byte of that kind. */
export const statusFrom = (socket: TcpSocket, isWanted: (status: number) => boolean) =>
  new Promise<number>((resolve) =>
    socket.on('data', (bytes) => {
      const status = bytes.find(isWanted);
      if (status !== undefined) resolve(status);
    }),
  );

/** The printer's status at this moment. Nothing when it gives none. */
export function readStatus(socket: TcpSocket, limitMs = SIGN_MS): Promise<number | undefined> {
  const status = statusFrom(socket, (byte) => !isQueuedAnswer(byte));
  socket.write(PRINTER_STATUS_REQUEST);
  return waitAtMost(limitMs, status);
}
