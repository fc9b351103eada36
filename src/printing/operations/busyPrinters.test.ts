import type { PrinterMode } from '@standins/printers/printer';
import { startTestPrinters } from '@tests/support/printingCafe';
import { seededRandom } from '@tests/support/seededRandom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { sleep } from '@/core/timers';

// PRINTER_SEEDS=50 plays more; PRINTER_SEED=17 repeats one.
const { PRINTER_SEEDS = '1', PRINTER_SEED } = process.env;
const SEEDS = PRINTER_SEED ? [Number(PRINTER_SEED)] : Array.from({ length: Number(PRINTER_SEEDS) }, (_, n) => n + 1);

const MOODS: PrinterMode[] = ['on', 'oneAtATime', 'hangsUp', 'oneAtATime', 'dies', 'paperOut', 'off', 'on'];
const ORDERS_A_MOOD = 14;

/** With modules of its own, as on a machine of its own: terminals do not know what the others send. */
async function openTill(printers: Awaited<ReturnType<typeof startTestPrinters>>) {
  vi.resetModules();
  const { openPrintingCafe } = await import('@tests/support/printingCafe');
  const { order } = await import('@tests/support/cafe');
  const { startKitchenDispatch } = await import('./kitchenDispatch');
  const { missedDockets } = await import('./waitingDockets');
  const { meetPrinter } = await import('./sender');
  const { terminal, kitchen } = await openPrintingCafe({}, printers);
  onTestFinished(startKitchenDispatch(terminal));
  await meetPrinter(kitchen.address, kitchen.port);
  return {
    sell: (tableNumber: number, noteRemarks: string) =>
      order(terminal, tableNumber, { itemId: 'rice', qty: 1, noteRemarks }),
    isPrinting: () => terminal.db.query('WaitingDocket').where("state == 'printing'").exists(),
    /** The notes of the orders that staff see as "Not sent". */
    missed: () =>
      missedDockets(terminal.db).flatMap(({ lineIds }) =>
        lineIds.map((id) => terminal.db.get('TransItemV2', id)?.noteRemarks),
      ),
  };
}

test.each(SEEDS)(
  'seed %i: of three tills at one printer, each order is on paper once, or marked',
  { timeout: 120_000 },
  async (seed) => {
    const random = seededRandom(seed);
    const printers = await startTestPrinters();
    const tills = [await openTill(printers), await openTill(printers), await openTill(printers)];
    const orders: string[] = [];
    /** Those of times when nothing was wrong with the printer but the crowd. */
    const unharmed: string[] = [];

    for (const mood of MOODS) {
      await printers.switchPrinter('Kitchen', mood);
      for (let count = 0; count < ORDERS_A_MOOD; count++) {
        for (const till of tills) {
          const note = `<${orders.length}>`;
          orders.push(note);
          if (mood === 'oneAtATime') unharmed.push(note);
          till.sell(orders.length, note);
        }
        // Without a pause, a slow machine would sell longer than a printer is waited for.
        await sleep(random.chance(0.3) ? random.between(0, 60) : 0);
        // A loose cable, in mid-paper too.
        if (mood === 'on' && random.chance(0.2)) await printers.switchPrinter('Kitchen', mood);
      }
      await expect.poll(() => tills.some((till) => till.isPrinting()), { timeout: 60_000 }).toBe(false);
    }

    const papers = printers.papers('Kitchen').join('\n');
    const missed = tills.flatMap((till) => till.missed());
    const countOf = (note: string) => papers.split(note).length - 1 + missed.filter((each) => each === note).length;
    expect(orders.filter((note) => countOf(note) !== 1)).toEqual([]);
    expect(missed.filter((note) => note && unharmed.includes(note))).toEqual([]);
  },
);
