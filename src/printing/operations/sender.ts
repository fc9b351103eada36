import { type TcpSocket, textToBytes } from '@/core/desktop';
import { createTurnsBySubject } from '@/core/serialRunner';
import { sleep, waitAtMost } from '@/core/timers';
import { DRAWER_PULSE } from '../rules/escPos';
import { type Fate, fateAfter, PrintError } from '../rules/printError';
import { DEFAULT_PRINTER_PORT } from '../rules/printerRoles';
import { connectWhenFree, endOf, workOff } from './printerSocket';

/** Thirty dishes on an impact printer. */
const LONG_PAPER_MS = 30_000;
/** For a printer that is busy with other tills' papers, or whose roll is being changed. */
const KITCHEN_PATIENCE_MS = 2 * LONG_PAPER_MS;
/** Somebody stands and waits for a receipt. */
const COUNTER_PATIENCE_MS = 10_000;
/** A till that is turned away tries again within this time, and would never get in between another one's papers. */
const LET_OTHERS_IN_MS = 250;
/** In the local network an answer, an end or a reset is there long before. */
const SIGN_MS = 500;
const LABEL_ATTEMPTS = 3;
const DRAWER_OPENS_MS = 500;
const NOTHING = new Uint8Array();

interface Target {
  host: string;
  port: string;
  /** Whether it says when it is through with a document. Unset until it could be asked. */
  answers?: boolean;
  /** How often it was waited for in vain, and whether it was out of reach then. */
  misses: number;
  isLost?: boolean;
}

const targets = new Map<string, Target>();

function targetOf(host: string, givenPort?: string): Target {
  const port = givenPort?.trim() || DEFAULT_PRINTER_PORT;
  const key = `${host}:${Number(port)}`;
  const target = targets.get(key) ?? { host, port, misses: 0 };
  targets.set(key, target);
  return target;
}

const atPrinter = createTurnsBySubject<Target>();

/**
 * One after another, since a void must not overtake its order. What was waiting for a printer that is out of reach fails
 * with it; where the printer was only busy, each has a try of its own.
 */
function inTurn(target: Target, patienceMs: number, send: (latest: number) => Promise<void>): Promise<void> {
  const { misses } = target;
  return atPrinter(target, async () => {
    const hasWaited = misses < target.misses;
    if (hasWaited && target.isLost) throw new PrintError('timedOut');
    try {
      await send(performance.now() + (hasWaited ? 0 : patienceMs));
      if (patienceMs === KITCHEN_PATIENCE_MS) await sleep(LET_OTHERS_IN_MS);
    } catch (error) {
      if (fateAfter(error) === 'failed') target.misses++;
      target.isLost = !(error instanceof PrintError) || error.reason === 'timedOut';
      throw error;
    }
  });
}

/** Ends with a printer that waits for a document, or that never says so. Nothing has been printed until then. */
async function connectWhenReady(target: Target, latest: number): Promise<TcpSocket> {
  const isStranger = target.answers === undefined;
  for (let round = 1; ; round++) {
    const socket = await connectWhenFree(target, latest);
    const isMute = target.answers === false;
    const timeLeft = latest - performance.now();
    const isBrief = isMute || (isStranger && round === 1) || timeLeft < SIGN_MS;
    const progress = await workOff(socket, NOTHING, isBrief ? SIGN_MS : timeLeft);
    const saysNothing = progress === 'silent' || progress === 'online';
    if (progress === 'done') target.answers = true;
    if (progress === 'done' || (saysNothing && isMute)) return socket;

    socket.end();
    const isReading = (await waitAtMost(SIGN_MS, endOf(socket))) !== undefined;
    socket.destroy();
    const isOver = performance.now() >= latest;
    // A printer that serves others does not even see the end. After a mere moment, it may have crossed an answer.
    if (saysNothing && timeLeft > 0 && (isReading || (isOver && isStranger))) target.answers = false;
    else if (isOver) throw new PrintError(progress === 'offline' ? 'offline' : 'busy');
  }
}

/** For a printer that never says anything: it has printed what it has taken. */
async function handOver(socket: TcpSocket, bytes: Uint8Array): Promise<void> {
  const end = endOf(socket);
  const writing = new Promise<boolean>((resolve) => socket.write(bytes, (error) => resolve(!error)));
  const hasLeft = await waitAtMost(LONG_PAPER_MS, writing);
  const isCut = (await waitAtMost(SIGN_MS, end)) === false;
  // It may read on for a while. Many break off when they have read the end, which tells nothing.
  socket.end();
  void waitAtMost(KITCHEN_PATIENCE_MS, end).then(() => socket.destroy());
  if (!hasLeft || isCut) throw new PrintError('hungUp');
}

async function transmit(target: Target, bytes: Uint8Array, latest: number): Promise<void> {
  const socket = await connectWhenReady(target, latest);
  if (!target.answers) return handOver(socket, bytes);
  let progress = await workOff(socket, bytes, LONG_PAPER_MS);
  // A wedding's table.
  for (let more = 1; progress === 'online' && more < 5; more++)
    progress = await workOff(socket, NOTHING, LONG_PAPER_MS);
  socket.destroy();
  if (progress !== 'done') throw new PrintError(progress === 'offline' ? 'unanswered' : 'hungUp');
}

/**
 * Any ESC/POS document, a text as one byte a character. Ends when it is out, as far as the printer says. Only the kitchen
 * gives `again`: nobody stands and waits for its papers, and these bytes are sent if the connection breaks in the middle.
 */
export function printReceipt_ethernet(
  host: string,
  data: Uint8Array | string,
  port?: string,
  again?: () => Uint8Array,
): Promise<void> {
  const target = targetOf(host, port);
  const bytes = typeof data === 'string' ? textToBytes(data, 'binary') : data;
  return inTurn(target, again ? KITCHEN_PATIENCE_MS : COUNTER_PATIENCE_MS, async (latest) => {
    try {
      await transmit(target, bytes, latest);
    } catch (error) {
      if (!again || !(error instanceof PrintError && error.reason === 'hungUp')) throw error;
      await transmit(target, again(), performance.now() + KITCHEN_PATIENCE_MS).catch(() => Promise.reject(error));
    }
  });
}

/** Sends ZPL to a printer that answers no questions. Tries again while nothing of it has left. */
export function printLabels(host: string, port: string, text: string, attempts = 1): Promise<void> {
  const target = targetOf(host, port);
  return inTurn(target, attempts > 1 ? KITCHEN_PATIENCE_MS : COUNTER_PATIENCE_MS, async (latest) => {
    for (let attempt = 1; ; attempt++) {
      try {
        return await handOver(await connectWhenFree(target, latest), textToBytes(text));
      } catch (error) {
        if (attempt === attempts || fateAfter(error) === 'unknown') throw error;
        console.warn('Retrying due to', error);
      }
    }
  });
}

/** It never fails. */
export const sendRawToPrinter = (host: string, port: string, text: string): Promise<Fate> =>
  fateOf(`${host}:${port}`, printLabels(host, port, text, LABEL_ATTEMPTS));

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
  const pulse = async (latest: number) => {
    const socket = await connectWhenFree(target, latest);
    socket.write(DRAWER_PULSE);
    await sleep(DRAWER_OPENS_MS);
    socket.destroy();
  };
  return inTurn(target, COUNTER_PATIENCE_MS, pulse).catch((error) =>
    console.warn(`Cash drawer error at ${host}:`, error),
  );
}
