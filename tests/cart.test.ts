/*
 * Takes orders on a running terminal the way staff do and checks the cart, the uploaded rows and
 * the printed papers. Each test starts a terminal of its own through `runTerminal`; handing the
 * same `world` to a second one puts both on one backend. The steps within a test build on each
 * other, so order numbers, line counts and totals further down follow from what was tapped before.
 * Screen and backend catch up in their own time, which is why they are read through `eventually`
 * or `sees`.
 */
import { DEMO_STAFF, type Standins } from '@standins/index';
import { runTerminal } from '@tests/support/runningTerminal';
import { button, choose, eventually, field, noDialog, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import {
  actOnLine,
  cart,
  checkOut,
  chooseOption,
  drag,
  grandTotal,
  hold,
  line,
  orderedLines,
  reopenOrder,
  swipeLine,
} from '@tests/support/steps/cart';
import { keyIn, longPressItem, openCategory, QUICK_SERVICE, searchFor, tapItem, tile } from '@tests/support/steps/menu';
import { logInOperator, logOutOperator } from '@tests/support/steps/wayIn';
import { startTestStandins } from '@tests/support/terminal';
import dayjs from 'dayjs';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';

const state = { generalSetting: QUICK_SERVICE };
const PORTRAIT = { width: 1080, height: 1920 };

/**
 * Returns a polling expectation, so callers put the matcher straight after it and await the whole.
 */
const listed = (page: Page) => eventually(() => orderedLines(page));

/**
 * One text per line row of the backend, such as `1 Teh Tarik Unpaid`. They are sorted, so expected
 * lists must be in alphabetical order and not in the order of the cart.
 */
const uploadedLines = (world: Standins) =>
  eventually(() =>
    world
      .rows(world.demo, 'transaction_items')
      .map(({ quantity, item_name, status }) => `${quantity} ${item_name} ${status}`)
      .sort(),
  );

async function orderNoodles(page: Page, ...names: string[]) {
  await openCategory(page, 'Noodles');
  await tapItem(page, ...names);
}

test('a new cashier orders, discounts, holds, reopens and voids, and hands over to the next', async () => {
  const { page, world } = await runTerminal({ state, pin: DEMO_STAFF.cashier.pin });
  // An empty cart can't be held: the request is refused with a message and no order number is used
  // up.
  await hold(page);
  await sees(page, 'Add items before holding this order.', 'Cart is Empty');

  await searchFor(page, 'teh');
  // Two taps on the same item make one line with quantity 2, as the list below shows.
  await tapItem(page, 'Teh Tarik', 'Teh Tarik');
  await searchFor(page, 'lantern bu');
  const sheet = await longPressItem(page, 'Lantern Burger');
  for (const modifier of ['Extra Cheese', 'No Onion']) await sheet.getByRole('checkbox', { name: modifier }).check();
  await field(sheet, 'Notes').fill('cut in half');
  await tap(sheet, 'Add Item');
  await listed(page).toEqual(['2 × Teh Tarik', '1 × Lantern Burger']);
  await sees(line(page, 'Burger'), 'Extra Cheese (+MYR 3.00)', 'No Onion', 'cut in half', 'MYR 31.90');

  await swipeLine(line(page, 'Teh Tarik'));
  await tap(line(page, 'Teh Tarik'), 'Discount');
  // The line holds two. One less leaves the discount on a single drink, so the line splits into
  // one at full price and one at half of 5.50, which is 2.75.
  await tap(page.getByRole('dialog'), 'One less', '50% Off');
  await listed(page).toEqual(['1 × Teh Tarik', '1 × Teh Tarik', '1 × Lantern Burger']);
  await sees(line(page, '50%'), 'MYR 2.75');
  await hold(page);
  // The cart moves on to the next number once the first order is held.
  await sees(cart(page), 'No. 2', 'Empty Cart');

  // The label names the first line and counts the others: three lines read as `+2`. After the
  // burger is voided the same order reads `+1`.
  await reopenOrder(page, /Teh Tarik \+2/);
  await actOnLine(line(page, 'Burger'), 'Void');
  // A line that was already sent isn't deleted when it is voided; its row stays with another
  // status.
  await uploadedLines(world).toEqual(['1 Lantern Burger Voided', '1 Teh Tarik Unpaid', '1 Teh Tarik Unpaid']);
  // 5.50 + 2.75, with 10 % service charge and 6 % tax, to the nearest five sen.
  await eventually(() => grandTotal(page)).toBe('MYR 9.60');

  // A typed amount stops at the line's price, and the same button takes a discount off again.
  await actOnLine(line(page, '50%'), 'Discount');
  await actOnLine(line(page, 'Teh Tarik').first(), 'Discount');
  await tap(page, /^Custom Amount/);
  await keyIn(page, '999');
  await sees(line(page, 'Teh Tarik').first(), 'MYR 0.00');
  // The discount of the second drink is off again and the first drink is down to nothing, so 5.50
  // is left. With 10 % and then 6 % on top that is 6.413, which rounds to 6.40.
  await eventually(() => grandTotal(page)).toBe('MYR 6.40');

  await tap(cart(page), 'Options');
  // The order has lines and a cashier is logged in. The tests that start without a pin do void
  // orders that have lines.
  expect(await button(page, 'Void Table').isDisabled()).toBe(true);
  await tap(page, 'Close');
  await hold(page);

  // A guest takes the link of a new order along. Its table can be given up, since nothing was ever ordered there.
  await chooseOption(page, 'QR code for online ordering');
  const link = await page.getByText(/^http.*ordering_dynamic/).innerText();
  await eventually(async () => (await fetch(link)).status).toBe(200);
  await tap(page.getByRole('dialog'), 'Close');
  // This cart has no lines either, yet it can be held now that its link has been given out; the
  // next number, 3, shows that it was kept.
  await hold(page);
  await sees(cart(page), 'No. 3');
  await reopenOrder(page, /No items yet/);
  await chooseOption(page, 'Void Table');
  await tap(page.getByRole('dialog'), 'Confirm');
  // Voiding the table also ends the guest's link, which answered with 200 before.
  await eventually(async () => (await fetch(link)).status).toBe(404);
  await logOutOperator(page);
  await logInOperator(page, DEMO_STAFF.manager.pin);
  await openTab(page, 'Order');
  await reopenOrder(page, /Teh Tarik \+1/);
  await tap(cart(page), /^Order #/);
  // The order keeps the names of both, the cashier who took it and the manager who has it open
  // now.
  await sees(page.getByRole('dialog'), 'Ben', 'Aisha');
});

test('the options print, note and void an order, and a guest adds to it through its link', async () => {
  const world = await startTestStandins();
  const { page } = await runTerminal({
    world,
    state: { ...state, savedPrinterSlice: { printers: world.savedPrinters() } },
  });
  // Looks at the newest paper only, so each check has to come before the next print on the same
  // printer.
  const lastPaper = (printer: string) => eventually(() => world.papers(printer).at(-1));
  await choose(cart(page).getByRole('combobox'), 'Take');
  await orderNoodles(page, 'Mee Goreng');
  // Strips the currency in front, so `MYR 9.60` becomes `9.60`, to be looked for on the paper.
  const total = (await grandTotal(page)).replace(/^\D+/, '');
  await tap(cart(page), 'Pre-Settlement Bill');
  // The `s` flag lets the pattern run across line breaks, as item and total stand on different
  // lines.
  await lastPaper('Receipt').toMatch(new RegExp(`Mee Goreng.*${total}`, 's'));
  await sees(page, 'Printing Completed!');
  await tap(page, 'Back');

  await chooseOption(page, 'Re-print Kitchen Receipt');
  await lastPaper('Kitchen').toMatch(/Reprint.*Mee Goreng/is);
  await tap(page, 'Transaction Remark');
  // The spaces around the remark are there to be cut off; the backend must hold the bare word.
  await field(page, 'Remark').fill('  Birthday ');
  await tap(page, 'Confirm');
  await eventually(() => world.rows(world.demo, 'transactions')).toMatchObject([{ transaction_remarks: 'Birthday' }]);

  await chooseOption(page, 'QR code for online ordering');
  const byBill = page.getByRole('region', { name: 'Dynamic (by Transaction)' });
  expect(await button(page.getByRole('region', { name: /^Static/ }), 'Print QR Code').isDisabled()).toBe(true);
  await tap(byBill, 'Print QR Code');
  await lastPaper('Receipt').toContain('QR Ordering');
  const link = await byBill.getByText(/^http/).innerText();
  // Reads from the guest's page which dish it offers. If the page offers none, `dish` is undefined
  // and the cart check below fails.
  const [, dish] = /Order one (.*?)</.exec(await (await fetch(link)).text()) ?? [];
  // Posting to the link places the guest's order, which then has to turn up in the open cart
  // without any tap by staff.
  await fetch(link, { method: 'POST' });
  await tap(page.getByRole('dialog'), 'Close');
  await listed(page).toEqual(['1 × Mee Goreng', `1 × ${dish}`]);

  // Makes reading the lines fail, so that pulling the cart down to refresh it has to report the
  // failure. The fault must be cleared before the order is voided, or it would stay in force for
  // the steps after it.
  world.addFault({ kind: 'status', status: 400, path: '/rest/v1/transaction_items' });
  await drag(line(page, 'Mee Goreng'), { down: 160 });
  await sees(page, /^Couldn't get the latest data/);
  world.clearFaults();

  await chooseOption(page, 'Void Table');
  await tap(page, 'Confirm');
  await lastPaper('Kitchen').toMatch(/Voided Table.*Mee Goreng/is);
  await eventually(() => world.rows(world.demo, 'transactions')).toMatchObject([{ status: 'Voided' }]);
  expect((await fetch(link)).status).toBe(404);
});

test('an order voided elsewhere takes its dialog along, and the unsent lines go on', async () => {
  const { page: counter, world } = await runTerminal({ state });
  // The second terminal shares the backend but needs its own `posId`.
  const { page: bar } = await runTerminal({ world, state, posId: 'POS2' });
  await orderNoodles(counter, 'Mee Goreng');
  await hold(counter);
  for (const page of [counter, bar]) await reopenOrder(page, /Mee Goreng/);
  // This dish is never sent before the other terminal voids the order; it is the unsent line that
  // has to survive.
  await tapItem(counter, 'Curry Laksa');
  await chooseOption(counter, 'Void Table');
  await sees(counter, 'Confirm to void table?');

  await chooseOption(bar, 'Void Table');
  await tap(bar, 'Confirm');
  await sees(counter.getByRole('dialog', { name: 'No. 1 is closed' }), /Curry Laksa/);
  await tap(counter, 'OK');
  // The question about voiding, still open when the order was closed, must be gone along with the
  // notice.
  await noDialog(counter);
  await listed(counter).toEqual(['1 × Curry Laksa']);
  await hold(counter);
  await uploadedLines(world).toEqual(['1 Curry Laksa Unpaid', '1 Mee Goreng Voided']);
  const billIds = world.rows(world.demo, 'transaction_items').map(({ transaction_id }) => transaction_id);
  // The unsent dish was put on a new bill instead of the voided one, so the two lines have
  // different bill ids.
  expect(new Set(billIds).size).toBe(2);
});

test('in portrait the cart rests as a sheet that a finger pulls up, and that stays still while it is up', async () => {
  const { page } = await runTerminal({ state, window: PORTRAIT, memoryGib: 8 });
  const handle = button(cart(page), 'Order');
  await orderNoodles(page, 'Mee Goreng', 'Curry Laksa');
  // A negative distance drags upwards.
  await drag(handle, { down: -200 });
  await listed(page).toEqual(['1 × Mee Goreng', '1 × Curry Laksa']);

  const height = async () => (await cart(page).boundingBox())?.height;
  // Taken with two lines in the cart, to compare after more have been added.
  const raised = await height();
  await tapItem(page, 'Asam Laksa', 'Hokkien Mee', 'Prawn Mee', 'Char Kway Teow');
  await actOnLine(line(page, 'Char Kway Teow'), 'Delete');
  // With precision 0 the heights may differ by less than half a pixel. Three more lines must not
  // make the sheet grow.
  expect(await height()).toBeCloseTo(raised!, 0);

  await checkOut(page);
  await cart(page).waitFor({ state: 'hidden' });
  await page.locator('[aria-description=Back]').click();
  await eventually(() => handle.getAttribute('aria-expanded')).toBe('false');
  // Two dishes, four more and one deleted leave 5.
  await sees(button(cart(page), /Grand Total/), '5');
});

test('in portrait with little memory a bar opens the whole cart, which a hold closes', async () => {
  const { page, world } = await runTerminal({ state, window: PORTRAIT, memoryGib: 2 });
  await orderNoodles(page, 'Mee Goreng', 'Mee Goreng');
  // The bar counts pieces, not lines: both taps went to the same dish.
  await tap(cart(page), /^2 Grand Total/);
  await tap(line(page, 'Mee Goreng'), /^Mee Goreng/);
  // Takes the last dialog on the page, in case the opened cart is one as well.
  await tap(page.getByRole('dialog').last(), 'One more', 'Edit Item');
  await listed(page).toEqual(['3 × Mee Goreng']);
  await hold(page);
  await noDialog(page);
  await sees(cart(page), 'Empty Cart');
  await uploadedLines(world).toEqual(['3 Mee Goreng Unpaid']);
});

test('when the happy hour begins, the tile and the next line change, and the line in the cart does not', async () => {
  const { page } = await runTerminal({ state });
  // First away from all scheduled prices, so that their minute timer starts anew on the test's clock.
  await openCategory(page, 'Desserts');
  await tile(page, 'Cendol').waitFor();
  // Sets the clock to ten minutes before four in the afternoon of the day before. Moving it on by
  // `10:00`, ten minutes, lands just past the hour, when the price falls from 22.00 to 15.40.
  await page.clock.install({ time: dayjs().subtract(1, 'day').hour(15).minute(50).toDate() });
  await openCategory(page, 'Beer & Wine');
  await tapItem(page, 'Draught Lager');
  await sees(tile(page, 'Draught Lager'), 'MYR 22.00');

  await page.clock.fastForward('10:00');
  await sees(tile(page, 'Draught Lager'), 'MYR 15.40');
  await tapItem(page, 'Draught Lager');
  // The same item at another price gets a line of its own instead of raising the quantity of the
  // first.
  await listed(page).toEqual(['1 × Draught Lager', '1 × Draught Lager']);
  await sees(line(page, 'Lager').first(), 'MYR 22.00');
  await sees(line(page, 'Lager').last(), 'MYR 15.40');
});
