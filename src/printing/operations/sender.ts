import { type TcpSocket, textToBytes } from '@/core/desktop';
import { createTurnsBySubject } from '@/core/serialRunner';
import { sleep, waitAtMost } from '@/core/timers';
import { concatBytes, DRAWER_PULSE } from '../rules/escPos';
import { type Fate, fateAfter, PrintError } from '../rules/printError';
import { DEFAULT_PRINTER_PORT } from '../rules/printerRoles';
import { isOnline, isQueuedAnswer, QUEUED_STATUS_REQUEST } from '../rules/printerStatus';
import { connectWhenFree, endOf, readStatus, SIGN_MS, statusFrom, write } from './printerSocket';

const TIMEOUT_MS = 5000;
const LABEL_ATTEMPTS = 3;
const DRAWER_OPENS_MS = 500;
/** A printer that has not finished by then is asked whether it is still at it. */
const PATIENCE_MS = 2000;
/** One that lets connections queue says nothing before the others' papers are out. */
const LONGEST_SILENCE_MS = 4000;
const LONGEST_PRINT_MS = 30_000;

/** How a printer ends a document, as far as it has shown since the start. */
interface Habits {
  /** It answers a request that is queued behind the document. Unset until it could be asked. */
  answers?: boolean;
  /** It closes the connection in good order when it has read all. */
  closes?: boolean;
  /** It breaks off even where there was nothing to print, so that tells nothing. */
  breaksOff?: boolean;
}

interface Target extends Habits {
  host: string;
  port: string;
  onAsked?: () => void;
  /** How many sends were asked for, and how many of them had been when it was last waited for in vain. */
  asked: number;
  givenUp: number;
}

const targets = new Map<string, Target>();

function targetOf(host: string, givenPort?: string): Target {
  const port = givenPort?.trim() || DEFAULT_PRINTER_PORT;
  const key = `${host}:${Number(port)}`;
  const target = targets.get(key) ?? { host, port, asked: 0, givenUp: 0 };
  targets.set(key, target);
  return target;
}

const atPrinter = createTurnsBySubject<Target>();

/**
 * Many printers serve one connection at a time, and a void must not overtake its order. What was waiting when a printer
 * was given up fails with it, instead of waiting as long again. A send may `leave` early, for the next one to begin.
 */
function inTurn<Result>(target: Target, send: (leave: () => void) => Promise<Result>): Promise<Result> {
  const number = ++target.asked;
  target.onAsked?.();
  return new Promise((resolve, reject) => {
    const takeTurn = async (leave: () => void) => {
      if (number <= target.givenUp) return reject(new PrintError('timedOut'));
      try {
        resolve(await send(leave));
      } catch (error) {
        const isAlive = error instanceof PrintError && error.reason === 'hungUp';
        if (!isAlive) target.givenUp = target.asked;
        reject(error);
      }
    };
    void atPrinter(target, () => new Promise<void>((leave) => void takeTurn(leave).then(leave)));
  });
}

/** Whether the printer has worked off all that it was sent. Nothing when it has stopped, or is gone. */
async function awaitAnswer(socket: TcpSocket, answer: Promise<boolean>): Promise<boolean | undefined> {
  let silentMs = 0;
  for (let waitedMs = 0; waitedMs < LONGEST_PRINT_MS && silentMs < LONGEST_SILENCE_MS; waitedMs += PATIENCE_MS) {
    const isPrinted = await waitAtMost(PATIENCE_MS, answer);
    if (isPrinted !== undefined) return isPrinted;
    const status = await readStatus(socket);
    if (status !== undefined && !isOnline(status)) return undefined;
    silentMs = status === undefined ? silentMs + PATIENCE_MS : 0;
  }
  return undefined;
}

/** Whether it closes the connection in good order, as one that has read everything does. */
async function awaitEnd(target: Target, socket: TcpSocket, end: Promise<boolean>): Promise<boolean | undefined> {
  const { closes } = target;
  socket.end();
  const isOrderly = await waitAtMost(closes ? TIMEOUT_MS : SIGN_MS, end);
  if (isOrderly) target.closes = true;
  if (isOrderly === undefined && closes) return undefined;
  // One that never gave a sign is believed.
  return isOrderly !== false || target.breaksOff === true;
}

/** One document, in one connection and one write. Fails unless it came out. */
async function transmit(target: Target, bytes: Uint8Array, leave: () => void): Promise<void> {
  const socket = await connectWhenFree(target, TIMEOUT_MS);
  const { answers, closes } = target;
  const end = endOf(socket);
  const answer = statusFrom(socket, isQueuedAnswer).then(() => true);
  /** True or false once it is known, nothing when the time is up. */
  async function follow(): Promise<boolean | undefined> {
    const all = answers ? concatBytes([bytes, QUEUED_STATUS_REQUEST]) : bytes;
    const hasLeft = await waitAtMost(TIMEOUT_MS, write(socket, all));
    if (!hasLeft) return hasLeft;
    if (answers) return awaitAnswer(socket, Promise.race([answer, end.then(() => false)]));
    if (!closes) leave();
    return awaitEnd(target, socket, end);
  }
  const isPrinted = await follow();
  socket.destroy();
  if (!isPrinted) throw new PrintError(isPrinted === undefined ? 'unanswered' : 'hungUp');
}

/** Nothing when it hangs up on the question. What a busy machine takes for silence would count all day, so it waits. */
async function readHabits(socket: TcpSocket): Promise<Habits | undefined> {
  const end = endOf(socket);
  const status = await Promise.race([readStatus(socket, PATIENCE_MS), end]);
  if (typeof status === 'boolean') return undefined;
  if (status !== undefined) {
    const answer = statusFrom(socket, isQueuedAnswer);
    socket.write(QUEUED_STATUS_REQUEST);
    if ((await waitAtMost(PATIENCE_MS, answer)) !== undefined) return { answers: true };
    if (!isOnline(status)) return undefined;
  }
  socket.end();
  const isOrderly = await waitAtMost(SIGN_MS, end);
  return { answers: false, closes: isOrderly === true, breaksOff: isOrderly === false };
}

/**
 * Finds out whether the printer tells when a document is out. Without that, one that has run out of paper would be
 * believed, since it goes on reading. Whatever is to be printed goes first.
 */
export async function meetPrinter(host: string, port?: string): Promise<void> {
  const target = targetOf(host, port);
  const { asked } = target;
  await atPrinter(target, async () => {
    if (target.answers !== undefined || target.asked > asked) return;
    const socket = await connectWhenFree(target, SIGN_MS);
    const interruption = new Promise<undefined>((resolve) => {
      target.onAsked = () => resolve(undefined);
    });
    Object.assign(target, await Promise.race([readHabits(socket), interruption]));
    socket.destroy();
  }).catch(() => {});
}

/** Any ESC/POS document, a text as one byte a character. Ends when it is out, as far as the printer gives a sign. */
export async function printReceipt_ethernet(host: string, data: Uint8Array | string, port?: string): Promise<void> {
  const target = targetOf(host, port);
  const bytes = typeof data === 'string' ? textToBytes(data, 'binary') : data;
  const sending = inTurn(target, (leave) => transmit(target, bytes, leave));
  await sending.finally(() => void meetPrinter(host, port));
}

/** Sends ZPL, and tries again while nothing of it has left. It never fails. */
export function sendRawToPrinter(host: string, port: string, text: string): Promise<Fate> {
  const target = targetOf(host, port);
  const send = async (leave: () => void) => {
    for (let attempt = 1; ; attempt++) {
      try {
        return await transmit(target, textToBytes(text), leave);
      } catch (error) {
        if (attempt === LABEL_ATTEMPTS || fateAfter(error) === 'unknown') throw error;
        console.warn('Retrying due to', error);
      }
    }
  };
  return fateOf(`${host}:${target.port}`, inTurn(target, send));
}

/** Why a document did not come out is in the log. It never fails. */
export async function fateOf(address: string, sending: Promise<void>): Promise<Fate> {
  try {
    await sending;
    return 'printed';
  } catch (error) {
    console.error('Printer error:', address, error);
    return fateAfter(error);
  }
}

/** It never fails. */
export function openCashDrawer_ethernet(host: string, port?: string): Promise<void> {
  const target = targetOf(host, port);
  const pulse = async () => {
    const socket = await connectWhenFree(target, TIMEOUT_MS);
    await waitAtMost(TIMEOUT_MS, write(socket, DRAWER_PULSE));
    await sleep(DRAWER_OPENS_MS);
    socket.destroy();
  };
  return inTurn(target, pulse).catch((error) => console.warn(`Cash drawer error at ${host}:`, error));
}
