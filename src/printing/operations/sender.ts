import { type TcpSocket, textToBytes } from '@/core/desktop';
import { createTurnsBySubject } from '@/core/serialRunner';
import { sleep, waitAtMost } from '@/core/timers';
import { DRAWER_PULSE } from '../rules/escPos';
import { type Fate, fateAfter, PrintError } from '../rules/printError';
import { DEFAULT_PRINTER_PORT } from '../rules/printerRoles';
import { askWhetherReady, connectWhenFree, endOf, workOff } from './printerSocket';

/** Thirty dishes on an impact printer. */
const LONG_PAPER_MS = 30_000;
/** How long a document is tried for, by what keeps the printer from it. Somebody stands and waits for a receipt. */
const AT_THE_COUNTER = { busy: 20_000, offline: 10_000 };
/** Until the papers of other tills are out, or the roll has been changed. */
const IN_THE_KITCHEN = { busy: 6 * LONG_PAPER_MS, offline: 60_000 };
/** No document keeps the others of this till waiting for longer without being printed. */
const TRY_MS = 10_000;
const TRY_AGAIN_MS = 1000;
/** A till that is turned away tries again within this time, and would never get in between another one's papers. */
const LET_OTHERS_IN_MS = 250;
/** In the local network an answer takes no longer. */
const ANSWER_MS = 500;
/** A printer that is free closes an ended connection sooner, and so does one that turns a caller away. */
const CLOSE_MS = 100;
const LABEL_ATTEMPTS = 3;
const DRAWER_OPENS_MS = 500;
const NOTHING = new Uint8Array();

interface Target {
  host: string;
  port: string;
  /** Whether it says when it is through with a document, as far as it has shown. */
  answers: boolean;
  /** When it last took a document, and when it was last out of reach. */
  tookAt: number;
  lostAt: number;
}

const targets = new Map<string, Target>();

function targetOf(host: string, givenPort?: string): Target {
  const port = givenPort?.trim() || DEFAULT_PRINTER_PORT;
  const key = `${host}:${Number(port)}`;
  const target = targets.get(key) ?? { host, port, answers: false, tookAt: 0, lostAt: 0 };
  targets.set(key, target);
  return target;
}

/** For a printer that is being set up: the one before it at this address may have answered. */
export function forgetHabits(host: string, port: string): void {
  targetOf(host, port).answers = false;
}

const atPrinter = createTurnsBySubject<Target>();
/** A void must not overtake its order. */
const inKitchenOrder = createTurnsBySubject<Target>();

/**
 * Tries until the printer takes it, and lets others try in between: nobody at the counter waits behind a docket that waits
 * for paper. What was waiting for a printer that is out of reach fails with it.
 */
async function persist(
  target: Target,
  patience: typeof AT_THE_COUNTER,
  send: (latest: number) => Promise<void>,
  askedAt = performance.now(),
): Promise<void> {
  const waitsSince = () => Math.max(askedAt, target.tookAt);
  for (let isFirst = true; ; isFirst = false) {
    try {
      return await atPrinter(target, async () => {
        if (isFirst && waitsSince() < target.lostAt) throw new PrintError('timedOut');
        await send(Math.min(waitsSince() + patience.busy, performance.now() + TRY_MS));
        target.tookAt = performance.now();
      });
    } catch (error) {
      if (fateAfter(error) === 'unknown') throw error;
      const reason = error instanceof PrintError ? error.reason : 'timedOut';
      if (reason === 'timedOut') target.lostAt = performance.now();
      // One that was there a moment ago may be off for its new roll.
      const patienceMs = reason === 'busy' ? patience.busy : reason === 'timedOut' && isFirst ? 0 : patience.offline;
      if (performance.now() >= waitsSince() + patienceMs) throw error;
    }
    await sleep(TRY_AGAIN_MS);
  }
}

/** For a printer that is asked nothing. One that serves others may accept a caller, only to turn him away at once. */
async function connectUnasked(target: Target, latest: number): Promise<TcpSocket> {
  const socket = await connectWhenFree(target, latest);
  if ((await waitAtMost(CLOSE_MS, endOf(socket))) !== undefined) throw new PrintError('busy');
  return socket;
}

/** Ends with a printer that waits for a document, or that has never said so. Nothing has been printed until then. */
async function connectWhenReady(target: Target, latest: number): Promise<TcpSocket> {
  const socket = await connectWhenFree(target, latest);
  const { answers } = target;
  const progress = await askWhetherReady(socket, Math.max(ANSWER_MS, answers ? latest - performance.now() : 0));
  const saysNothing = progress === 'silent' || progress === 'online';
  if (progress === 'done' || progress === 'offline') target.answers = true;
  if (progress === 'done' || (saysNothing && !answers)) return socket;
  // Some hang up on a question.
  if (progress === 'cut' && !answers) return connectUnasked(target, latest);

  socket.end();
  const isReading = (await waitAtMost(CLOSE_MS, endOf(socket))) !== undefined;
  socket.destroy();
  if (!saysNothing || !isReading) throw new PrintError(progress === 'offline' ? 'offline' : 'busy');
  // One that serves others would not even see the end. So it has been replaced by a printer that never answers.
  target.answers = false;
  return connectWhenReady(target, latest);
}

/** For a printer that never says anything: it has printed what it has taken. */
async function handOver(socket: TcpSocket, bytes: Uint8Array): Promise<void> {
  const end = endOf(socket);
  const writing = new Promise<boolean>((resolve) => socket.write(bytes, (error) => resolve(!error)));
  const hasLeft = await waitAtMost(LONG_PAPER_MS, writing);
  // It may read on for a while. Many break off when they have read all, which tells nothing.
  socket.end();
  void waitAtMost(IN_THE_KITCHEN.busy, end).then(() => socket.destroy());
  if (!hasLeft) throw new PrintError('hungUp');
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
  const send = (latest: number) => transmit(target, bytes, latest);
  if (!again) return persist(target, AT_THE_COUNTER, send);
  const askedAt = performance.now();
  return inKitchenOrder(target, async () => {
    try {
      await persist(target, IN_THE_KITCHEN, send, askedAt);
    } catch (error) {
      if (!(error instanceof PrintError && error.reason === 'hungUp')) throw error;
      const sendAgain = (latest: number) => transmit(target, again(), latest);
      await persist(target, IN_THE_KITCHEN, sendAgain).catch(() => Promise.reject(error));
    }
    await sleep(LET_OTHERS_IN_MS);
  });
}

/** Sends ZPL to a printer that answers no questions. Tries again where it is out of reach. */
export function printLabels(host: string, port: string, text: string, attempts = 1): Promise<void> {
  const target = targetOf(host, port);
  return persist(target, attempts > 1 ? IN_THE_KITCHEN : AT_THE_COUNTER, async (latest) => {
    for (let attempt = 1; ; attempt++) {
      try {
        return await handOver(await connectUnasked(target, latest), textToBytes(text));
      } catch (error) {
        const isOutOfReach = !(error instanceof PrintError) || error.reason === 'timedOut';
        if (attempt === attempts || !isOutOfReach) throw error;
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
  return persist(target, AT_THE_COUNTER, pulse).catch((error) => console.warn(`Cash drawer error at ${host}:`, error));
}
