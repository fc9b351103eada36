// Starts the application, and offers the benchmark what staff do in it.
import '../../../renderer/styles';
import type { Terminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { startUp } from '@/root/startUp';
import { deleteAllCartItems } from '@/sales/operations/cart';
import { isReconcileDue } from '@/sync/operations/foundations/syncCursors';
import { handleSyncDataSupabase, placeOf } from '@/sync/operations/runs/fullPull';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { find, painted, tap } from '../timing';
import { markRecentSalesUnsent } from './unsentSales';

const TAPS = 100;
const TAP_INTERVAL_MS = 300;
const SYNC_LIMIT_MS = 600_000;

const IN_REACH = ':not([inert] *, [aria-hidden=true] *, :disabled)';
const freeTable = () => !find('[role=dialog]') && find(`[aria-label=Grid] button${IN_REACH}:not(:has(bdi))`);
const tiles = () => document.querySelectorAll<HTMLElement>(`[aria-label=Menu] button${IN_REACH}`);
const lineOf = (tile: HTMLElement | undefined) => find('[aria-label=Items] > li', tile?.ariaLabel ?? '');
const press = async (label: string) => tap(await painted(() => find(`button${IN_REACH}`, label)));

async function openFreeTable(): Promise<void> {
  tap((await painted(freeTable)) || undefined);
  await painted(() => tiles().length);
}

async function backToTables(): Promise<void> {
  await press('Hold/Back');
  await painted(freeTable);
}

/** The time of day at which the first table that could be tapped showed its menu. */
async function openFirstTable(): Promise<number> {
  await openFreeTable();
  const answeredAt = Date.now();
  await backToTables();
  return answeredAt;
}

/** The day's comparison of all bills is the last thing that a start sets going. */
async function awaitStartSync(terminal: Terminal): Promise<void> {
  for (const limit = Date.now() + SYNC_LIMIT_MS; await isReconcileDue(terminal, placeOf(terminal)); await sleep(500)) {
    if (Date.now() > limit) throw new Error("The start's sync did not end well");
  }
}

async function pullAndPush(terminal: Terminal): Promise<void> {
  const [isPulled] = await Promise.all([
    handleSyncDataSupabase(terminal, { forceFullReconcile: true }),
    pushUnsyncedDataSupabase(terminal),
  ]);
  if (!isPulled) throw new Error('The pull failed');
}

/** Timed from the moment at which the tap was due, so that work which keeps it waiting counts. */
async function timeTap(tile: HTMLElement | undefined): Promise<number> {
  const dueAt = performance.now() + TAP_INTERVAL_MS;
  await sleep(TAP_INTERVAL_MS);
  tap(tile);
  await painted(() => lineOf(tile));
  return performance.now() - dueAt;
}

/** Taps go on to the end of the run, so as to meet every part of it. A run that ends too soon is followed by another. */
async function slowestTapWhileSyncing(terminal: Terminal): Promise<number> {
  await openFreeTable();
  const times: number[] = [];
  while (times.length < TAPS) {
    markRecentSalesUnsent(terminal.db, 1);
    let isRunning = true;
    const run = pullAndPush(terminal).finally(() => {
      isRunning = false;
    });
    while (isRunning) {
      times.push(await timeTap(tiles()[times.length % 10]));
      deleteAllCartItems(terminal);
    }
    await run;
  }
  await backToTables();
  return Math.max(...times);
}

async function printReceipt(): Promise<void> {
  await press('Print Receipt');
  await painted(() => find('[role=dialog] button', 'Reprint'));
  tap(find(`[role=dialog] button${IN_REACH}`, 'Back'));
}

/** Three dishes at a table, with a docket, for cash. Every tenth guest wants a receipt. */
async function sellBills({ db }: Terminal, count: number): Promise<void> {
  const paidBills = () => db.query('TillEntryV2').count();
  const before = paidBills();
  for (let bill = 0; bill < count; bill++) {
    await openFreeTable();
    for (const place of [0, 1, 2]) tap(tiles()[(bill + place) % 10]);
    for (const label of ['Checkout', 'Cash', 'Complete Order']) await press(label);
    await (bill % 10 === 0 ? printReceipt() : press('No Receipt'));
  }
  await painted(freeTable);
  if (paidBills() !== before + count) throw new Error(`The till holds ${paidBills() - before} of ${count} sales`);
}

const STEPS = { openFirstTable, awaitStartSync, slowestTapWhileSyncing, sellBills };
export type Step = keyof typeof STEPS;

const container = document.getElementById('root');
const started = container && startUp(container);

Object.assign(globalThis, {
  async play(step: Step, count: number) {
    const terminal = await started;
    if (!terminal) throw new Error('The application did not start');
    return STEPS[step](terminal, count);
  },
});
