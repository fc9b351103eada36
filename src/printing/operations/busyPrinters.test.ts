/*
 * Lets three tills send kitchen orders to one slow printer in fake time, and checks that no order
 * vanishes. Each till loads its own modules, so the printer is what they share. Every order
 * carries a unique note, which is then looked for on the papers and among the dockets that its
 * till reports as missed. The play is drawn from a seed, so that a failing run can be repeated.
 */
import { seededRandom } from '@tests/support/seededRandom';
import { SlowPrinter, withSlowPrinter } from '@tests/support/slowPrinter';
import { expect, onTestFinished, test, vi } from 'vitest';

// PRINTER_SEEDS=50 plays more; PRINTER_SEED=17 repeats one.
const { PRINTER_SEEDS = '2', PRINTER_SEED } = process.env;
/**
 * A single `PRINTER_SEED` goes before the count. The count starts at 1, so "2" plays seeds 1 and
 * 2.
 */
const SEEDS = PRINTER_SEED ? [Number(PRINTER_SEED)] : Array.from({ length: Number(PRINTER_SEEDS) }, (_, n) => n + 1);

const ADDRESS = '127.9.8.1';
/**
 * Quiet times stand between and after the troubles, so the tills must also recover.
 */
const MOODS = ['well', 'empty', 'off', 'well', 'off and on', 'empty, then off', 'well'] as const;
const ORDERS_A_MOOD = 10;

const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

/** With modules of its own, as on a machine of its own: terminals do not know what the others send. */
async function openTill(printer: SlowPrinter) {
  // Must come before the imports below, which then load fresh modules. Static imports would give
  // all tills the same ones.
  vi.resetModules();
  const { connectShell } = await import('@/core/desktop/connection');
  const { openPrintingCafe } = await import('@tests/support/printingCafe');
  const { order } = await import('@tests/support/cafe');
  const { startKitchenDispatch } = await import('./kitchenDispatch');
  const { missedDockets } = await import('./waitingDockets');
  const kitchen = { address: ADDRESS, port: '9100', logicalName: '["Kitchen"]', modelName: 'Local IP' };
  const { terminal } = await openPrintingCafe({}, { savedPrinters: () => [kitchen] } as never);
  // Wraps the shell of the terminal just opened, so it has to come after that, and before the
  // dispatch starts sending.
  connectShell(withSlowPrinter(terminal.shell.shell, ADDRESS, printer));
  onTestFinished(() => connectShell());
  onTestFinished(startKitchenDispatch(terminal));
  return {
    sell: (tableNumber: number, noteRemarks: string) =>
      order(terminal, tableNumber, { itemId: 'rice', qty: 1, noteRemarks }),
    /** The notes of the orders that staff see as "Not sent". */
    missed: () =>
      missedDockets(terminal.db).flatMap(({ lineIds }) =>
        lineIds.map((id) => terminal.db.get('TransItemV2', id)?.noteRemarks),
      ),
  };
}

test.each(SEEDS.flatMap((seed) => [[seed, false] as const, [seed, true] as const]))(
  'seed %i: of three tills at one slow printer, each order is on paper, or marked; turns callers away: %s',
  { timeout: 120_000 },
  async (seed, isAlone) => {
    // Only what is listed here stands still until `pass` moves it. Anything else, such as
    // `setImmediate`, runs in real time.
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
      now: new Date('2026-03-02T18:00:00Z'),
    });
    onTestFinished(() => void vi.useRealTimers());
    const random = seededRandom(seed);
    const printer = new SlowPrinter();
    printer.isAlone = isAlone;
    const tills = [await openTill(printer), await openTill(printer), await openTill(printer)];
    const orders: string[] = [];
    /** Those of times when nothing was wrong with the printer but the crowd. */
    const unharmed: string[] = [];

    for (const mood of MOODS) {
      for (let count = 0; count < ORDERS_A_MOOD; count++) {
        // The brackets keep the notes apart in a text search: "<1>" is not part of "<11>", while
        // "1" would be.
        const note = `<${orders.length}>`;
        orders.push(note);
        if (mood === 'well') unharmed.push(note);
        random.pick(tills).sell(orders.length, note);
        // About two in five orders are followed by the next after 0.1 seconds, so that dockets
        // pile up.
        await pass(random.chance(0.4) ? 0.1 : random.between(1, 20));
        // Trouble comes after the third order of a mood, so that seven more meet it. "empty, then
        // off" passes two of the checks below, and "off and on" is switched back at once.
        if (count !== 2) continue;
        if (mood.startsWith('empty')) printer.runOut();
        if (mood.includes('off')) printer.switchOff();
        if (mood === 'off and on') printer.switchOn();
      }
      // The printer works again for ten minutes before the next mood, so that trouble does not
      // reach into a time counted as unharmed.
      printer.switchOn();
      printer.refill();
      await pass(600);
    }

    const missed = tills.flatMap((till) => till.missed());
    const papersOf = (note: string) => printer.papers.filter((paper) => paper.includes(note));
    expect(orders.filter((note) => papersOf(note).length === 0 && !missed.includes(note))).toEqual([]);
    // An order may be on several papers, but at most one of them may lack the word REPRINT.
    expect(orders.filter((note) => papersOf(note).filter((paper) => !paper.includes('REPRINT')).length > 1)).toEqual(
      [],
    );
    // Quiet times ask for more: exactly one paper, and no mark as missed.
    expect(unharmed.filter((note) => papersOf(note).length !== 1 || missed.includes(note))).toEqual([]);
  },
);

test('when all tables order at once, no till keeps the others from a printer that serves one at a time', {
  timeout: 120_000,
}, async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const printer = new SlowPrinter();
  printer.isAlone = true;
  const tills = [await openTill(printer), await openTill(printer), await openTill(printer)];
  for (let round = 0; round < 20; round++) {
    // No time passes between these 60 orders. The table numbers do not repeat: round 0 takes 1 to
    // 3, and round 19 takes 58 to 60.
    for (const [index, till] of tills.entries()) till.sell(3 * round + index + 1, `<${round}.${index}>`);
  }
  await pass(600);
  expect([printer.papers.length, tills.flatMap((till) => till.missed())]).toEqual([60, []]);
});
