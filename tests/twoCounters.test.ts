/*
 * Runs three programs on one back end: two counters that sell and a third terminal as their pickup
 * display. The display is set up first, because the counters need its address and pair code.
 * Guests are then served in turn at the two counters, and the numbers on receipts, kitchen papers
 * and display must form one series without gaps or repeats.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { runTerminal } from './support/runningTerminal';
import { eventually, openTab, sees, tap } from './support/steps/anyScreen';
import { checkOut } from './support/steps/cart';
import { tapTile } from './support/steps/checkout';
import { enterPairCode, openKitchenSettings, readPairCode } from './support/steps/kitchen';
import { openCategory, QUICK_SERVICE, tapItem } from './support/steps/menu';
import { startTestStandins } from './support/terminal';

/** TWO_COUNTERS_GUESTS=30 serves more. */
const GUESTS = Number(process.env.TWO_COUNTERS_GUESTS ?? 6);

// The time limit grows with the guests: six give 240,000 + 6 × 15,000 = 330,000 ms.
test('a café with two counters gives each guest a number of his own, on every paper and on the pickup display', {
  timeout: 240_000 + GUESTS * 15_000,
}, async () => {
  const world = await startTestStandins();
  // Each program gets an address of its own: the display ends in 9, the counters in 1 and 2.
  const ipOf = (host: number) => `${world.printerRange}.${host}`;
  const state = {
    generalSetting: QUICK_SERVICE,
    savedPrinterSlice: { printers: world.savedPrinters('Receipt', 'Kitchen') },
  };
  const { page: display } = await runTerminal({ world, posId: 'POS3', env: { OWN_IPV4: ipOf(9) } });
  await openKitchenSettings(display);
  await tap(display, 'Use as kitchen screen', 'Switch');
  await tap(display, 'Settings');
  await display.getByText('Pickup display', { exact: true }).click();
  await tap(display, 'Kitchen screen settings');
  // One code serves both counters.
  const code = await readPairCode(display);

  const counters: Page[] = [];
  for (const [index, posId] of ['POS1', 'POS2'].entries()) {
    const { page } = await runTerminal({ world, posId, state, env: { OWN_IPV4: ipOf(index + 1) } });
    await openKitchenSettings(page);
    await enterPairCode(page, ipOf(9), code);
    await tap(page.getByRole('dialog'), 'Save');
    await openTab(page, 'Order');
    // Opened once per counter; the guests' loop relies on this category still being in front after
    // each sale.
    await openCategory(page, 'Breakfast');
    counters.push(page);
  }

  const numbers = Array.from({ length: GUESTS }, (_, index) => String(index + 1));
  // Guests are served strictly one after another, so the expected order is fixed: 1, 3, 5 at the
  // first counter and 2, 4, 6 at the second.
  for (const index of numbers.keys()) {
    const counter = counters[index % 2]!;
    await tapItem(counter, 'Avocado Toast');
    await checkOut(counter);
    await tapTile(counter, 'Cash');
    await tap(counter, 'Complete Order', 'Print Receipt');
    // The next guest waits for this, so the papers come out in order.
    await sees(counter, 'Printing Completed!');
    // Several dialogs can be open at once, and the last is the one to leave.
    await tap(counter.getByRole('dialog').last(), 'Back');
  }

  // Takes the first number of each paper, from "NO. 3" as from "NO.: 3". A paper without one adds
  // nothing, while a paper printed twice would show as a repeat.
  const onPaper = (printer: string) => world.papers(printer).flatMap((text) => /NO\.:? (\d+)/.exec(text)?.[1] ?? []);
  const shown = () => display.getByRole('region', { name: 'Preparing' }).locator('span').allTextContents();
  // Labels are reduced to their digits, and their order counts too.
  await eventually(async () => (await shown()).map((label) => label.replace(/\D/g, ''))).toEqual(numbers);
  expect(onPaper('Receipt')).toEqual(numbers);
  expect(onPaper('Kitchen')).toEqual(numbers);
});
