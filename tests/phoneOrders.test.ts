/*
 * Runs a counter and a kitchen board in one world while phone orders keep coming in. The orders
 * are placed straight in the world on a timer, and the counter serves two cash customers meanwhile
 * with raw mouse clicks, so a banner that lies over a button fails the test. Later orders at
 * altered prices must leave warnings that outlast the way to the checkout and its keypad. The
 * board is asked after each sale and at the end, and may show no banner.
 */
import { demoId, type Standins } from '@standins/index';
import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { SMALLEST_WINDOW } from './support/program';
import { runTerminal } from './support/runningTerminal';
import { button, centreOf, eventually, noDialog, sees, tap } from './support/steps/anyScreen';
import { cart } from './support/steps/cart';
import { dueFigure, paymentTile } from './support/steps/checkout';
import { openKitchenSettings } from './support/steps/kitchen';
import { openCategory, QUICK_SERVICE, tile } from './support/steps/menu';
import { startTestStandins } from './support/terminal';

const banners = (page: Page) => page.locator('#layer-banners').getByRole('status');

/** A guest orders by phone: with a promotion, or at a price of his own. */
function orderByPhone(world: Standins, table: number, isHonest = true): void {
  const lines = ['Nasi Lemak', 'Granola Bowl'].map((name) => ({ itemId: demoId('item', name) }));
  const { itemIds } = world.placeQrOrder(world.demo, { tableId: demoId('table', String(table)), lines });
  // The order is placed first and its two lines are changed afterwards, both with the same terms.
  // Only the second set touches the price and the subtotal.
  const terms = isHonest
    ? { itemDiscFeat: 1, itemDiscParam: 180, itemDiscAmount: 180 }
    : { item_price: 1, subtotal_amount: 2 };
  for (const id of itemIds) world.update(world.demo, 'transaction_items', { id }, terms);
}

/** As a finger does it: in the middle of the button that is seen, whatever lies over it. */
async function press(place: Locator, options?: { button: 'right' }): Promise<void> {
  // A button still in motion would give a centre that is out of date by the time of the click.
  await (await place.elementHandle())!.waitForElementState('stable');
  const { x, y } = await centreOf(place);
  // `elementFromPoint` gives the topmost element there. `contains` holds for the button itself and
  // for anything inside it, such as its label, but not for a banner above it.
  const hits = await place.evaluate((element, at) => element.contains(document.elementFromPoint(at.x, at.y)), { x, y });
  expect(hits, `${place}`).toBe(true);
  // A locator's own click would wait for whatever covers the button to go away, and so hide what
  // this test looks for.
  await place.page().mouse.click(x, y, options);
}

test('in a rush of phone orders each tap reaches its button, and the kitchen sees its orders alone', {
  timeout: 240_000,
}, async () => {
  const world = await startTestStandins();
  const options = { world, window: SMALLEST_WINDOW };
  const { page: board } = await runTerminal({ ...options, posId: 'POS3' });
  await openKitchenSettings(board);
  await tap(board, 'Use as kitchen screen', 'Switch');
  await sees(board, 'No orders right now');
  const state = { generalSetting: QUICK_SERVICE, savedPrinterSlice: { printers: world.savedPrinters('Kitchen') } };
  const { page } = await runTerminal({ ...options, state });
  await openCategory(page, 'Breakfast');

  let onBoard = 0;
  const serve = async (keys: string, change: string) => {
    for (const dish of ['Avocado Toast', 'Granola Bowl']) await press(tile(page, dish));
    await press(button(page, /^Open orders/));
    await press(page.getByRole('dialog').getByRole('button', { name: 'Close' }));
    await noDialog(page);
    await press(button(cart(page), 'Checkout'));
    await press(paymentTile(page, 'Cash'), { button: 'right' });
    // The right click on Cash brings up the keypad, and the string is spread into single keys:
    // '15000' is tapped as 1, 5, 0, 0, 0 and then Confirm.
    for (const key of [...keys, 'Confirm']) await press(button(page.getByRole('dialog'), key));
    await noDialog(page);
    // Both sales come to 45.00: 150.00 less 45.00 gives 105.00, and 50.00 less 45.00 gives 5.00. A
    // tap that went astray in the cart or on the keypad would show up in this figure.
    await eventually(() => dueFigure(page)).toBe(`Change ${change}`);
    await press(button(page, 'Complete Order'));
    await press(button(page, 'No Receipt'));
    await noDialog(page);
    // Added up per sale, since a look at the end alone would miss a banner that had come and gone.
    onBoard += await banners(board).count();
  };

  let table = 0;
  // The tables run from 1 to 9 and then start again at 1.
  const rush = setInterval(() => orderByPhone(world, (table++ % 9) + 1), 600);
  try {
    // The first sale waits for three banners, so that the taps are made with banners in sight from
    // the start.
    await eventually(() => banners(page).count()).toBe(3);
    await serve('15000', '105.00');
    await serve('5000', '5.00');
  } finally {
    // Stops the orders when a step has failed too, or the timer would go on placing them.
    clearInterval(rush);
  }

  // What staff must act on stays in sight at the checkout, and over its keypad.
  for (const dish of ['Avocado Toast', 'Granola Bowl']) await press(tile(page, dish));
  await press(button(cart(page), 'Checkout'));
  for (const place of [1, 2, 3]) orderByPhone(world, place, false);
  const warnings = banners(page).filter({ hasText: 'Check QR order' });
  await eventually(() => warnings.count()).toBe(3);
  await press(paymentTile(page, 'Cash'), { button: 'right' });
  for (const key of '12000') await press(button(page.getByRole('dialog'), key));
  // Read at once and without a retry: the three warnings must still be there after five taps on
  // the keypad.
  expect(await warnings.count()).toBe(3);
  expect([onBoard, await banners(board).count()]).toEqual([0, 0]);
});
