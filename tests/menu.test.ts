/*
 * Fills a cart in the ways the menu offers, then tries the gestures and pictures of the menu
 * itself. The first test builds one cart by search, taps, item details, keypads and a scanner, and
 * compares the whole list at the end, so a stray key or second tap anywhere before shows up there.
 * It then edits lines, pays, and scans where nothing can be added. The second test swipes and
 * pulls with raw touch events and watches how large pictures are reduced and cached.
 */
import fs from 'node:fs';
import path from 'node:path';
import { demoId } from '@standins/index';
import { encode } from 'fast-png';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { runTerminal } from './support/runningTerminal';
import { button, doubleTap, eventually, field, noDialog, openTab, sees, tap } from './support/steps/anyScreen';
import { checkOut, line, orderedLines } from './support/steps/cart';
import { tapTile } from './support/steps/checkout';
import {
  badgeOf,
  keyIn,
  listedItems,
  longPressItem,
  openCategory,
  QUICK_SERVICE,
  scan,
  searchFor,
  tapItem,
  tile,
} from './support/steps/menu';
import { startTestStandins } from './support/terminal';

const SAMBAL_BARCODE = '2000000011011';

/** With a finger, from the middle of a tile. */
async function drag(page: Page, name: string, right: number, down: number): Promise<void> {
  const { x, y, width, height } = (await tile(page, name).boundingBox())!;
  // Goes through the browser's debugging protocol, because the drag has to arrive as touch events
  // and not as mouse moves.
  const screen = await page.context().newCDPSession(page);
  // share runs from 0 to 1 along the way. With right at -120, a share of 0.5 is a point 60 pixels
  // left of the middle.
  const at = (share: number) => [{ x: x + width / 2 + right * share, y: y + height / 2 + down * share }];
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: at(0) });
  for (const share of [0.25, 0.5, 0.75, 1])
    await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: at(share) });
  // A touchEnd carries no points, since the finger has left the screen.
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

it('fills the cart by search, tap, details, keypads and scanner', async () => {
  const generalSetting = { ...QUICK_SERVICE, isEnabled_externalBarcodeScanner: true };
  const { page } = await runTerminal({ state: { generalSetting } });
  const keypadValue = () => page.getByRole('dialog').getByRole('status').textContent();

  for (const tab of ['Transactions', 'Order']) await openTab(page, tab);
  await searchFor(page, 'SATAY');
  await eventually(() => listedItems(page)).toEqual(['Beef Satay', 'Chicken Satay', 'Satay Pizza']);
  await tile(page, 'Beef Satay').dblclick();
  // On a plain item both taps count, unlike on the tiles with a keypad further down.
  await eventually(() => badgeOf(page, 'Beef Satay')).toBe('2');
  expect(await tile(page, 'Beef Satay').textContent()).not.toContain('Stock');
  await searchFor(page, 'no such dish');
  await sees(page, /Oops No Result\s+in All/);
  await tap(page, 'Close');

  // The tapped tile has the focus when the scanner's Enter comes.
  await tapItem(page, 'Shakshuka');
  await scan(page, SAMBAL_BARCODE);
  // This code and the next add no line to the cart, as the full list below shows.
  await scan(page, '101');
  await scan(page, 'NO SUCH CODE');
  await sees(page, /No item found/);

  await openCategory(page, 'Grill & Burgers');
  const sheet = await longPressItem(page, 'Lantern Burger');
  for (const name of ['No Onion', 'Extra Cheese']) await sheet.getByRole('checkbox', { name }).check();
  // With the details open, the scan must neither add a sambal nor press anything on the sheet. The
  // list below still has a single House Sambal.
  await scan(page, SAMBAL_BARCODE);
  await sees(page, /^The scan was not taken/);
  await field(sheet, 'Notes').fill('cut in half');
  await tap(sheet, 'One more', 'Add Item');

  await tapItem(page, 'Catch of the Day');
  await tap(page.getByRole('dialog'), '4');
  // The scanner's digits and Enter arrive while the keypad holds a 4. They must not be taken as
  // typing, or the next key would not give 0.45.
  await scan(page, SAMBAL_BARCODE);
  // Object.entries puts whole-number keys first in rising order, so the keys are pressed as 5, 7,
  // Backspace. Digits move in from the right: 0.04, 0.45, 4.57, and back to 0.45.
  for (const [key, shown] of Object.entries({ 5: '0.45', 7: '4.57', Backspace: '0.45' })) {
    await page.keyboard.press(key);
    await eventually(keypadValue).toBe(shown);
  }
  await page.keyboard.press('Enter');
  await noDialog(page);

  // The second tap of a double tap presses neither a key nor the tile beneath "Confirm".
  await doubleTap(tile(page, 'Tiger Prawns'), keypadValue);
  // Spreading the string gives three taps: 1, the point and 3.
  await tap(page.getByRole('dialog'), ...'1.3');
  await doubleTap(button(page, 'Confirm'), () => noDialog(page));
  const prawns = await longPressItem(page, 'Tiger Prawns');
  await prawns.getByRole('checkbox', { name: 'Extra Spicy' }).check();
  await tap(prawns, 'Add Item');
  await keyIn(page, '.1');
  // The badge adds up both lines of the dish. In floating point 1.3 + 0.1 is 1.4000000000000001,
  // so the figure has to be rounded before it is shown.
  await eventually(() => badgeOf(page, 'Tiger Prawns')).toBe('1.4');
  await tapItem(page, 'Tiger Prawns');
  // Confirming an empty keypad is turned down with a message and adds no third line of prawns.
  await keyIn(page, '');
  await sees(page, 'No pricing');

  await longPressItem(page, 'Mud Crab');
  await keyIn(page, '8800');
  await tap(page, 'Add Item');

  await openCategory(page, 'Pantry');
  await sees(tile(page, 'Wild Honey'), 'Stock: 0');
  // force skips Playwright's own wait for a clickable element, so the tap really is made on the
  // item without stock.
  await tile(page, 'Wild Honey').click({ force: true });
  expect(await button(await longPressItem(page, 'Wild Honey'), 'Add Item').isDisabled()).toBe(true);

  await page.keyboard.press('Escape');

  // Lines stand in the order they were added. The prawns keep two lines, because the second
  // portion has an option that the first lacks.
  await eventually(() => orderedLines(page)).toEqual([
    '2 × Beef Satay',
    '1 × Shakshuka',
    '1 × House Sambal',
    '2 × Lantern Burger',
    '1 × Catch of the Day',
    '1.3 × Tiger Prawns',
    '0.1 × Tiger Prawns',
    '1 × Mud Crab',
  ]);
  // 63.80 is for two burgers. Without the cheese they cost 57.80 below, so that option is 3.00 for
  // each.
  expect(await line(page, 'Lantern Burger').textContent()).toMatch(/63\.80.*cut in half.*No Onion.*Extra Cheese/);
  expect(await line(page, 'Catch of the Day').textContent()).toContain('0.45');
  expect(await line(page, 'Mud Crab').textContent()).toContain('88.00');

  // A field that was only visited changes nothing.
  await line(page, 'Tiger Prawns').first().click();
  await page.getByRole('textbox', { name: 'Qty' }).click();
  // One less takes a whole unit off, from 1.3 to 0.3, and the visit to the Qty field before it
  // must not alter that.
  await tap(page, 'One less', 'Edit Item');
  await line(page, 'Lantern Burger').click();
  await page.getByRole('checkbox', { name: 'Extra Cheese' }).uncheck();
  await tap(page, 'Edit Item');
  await line(page, 'Shakshuka').click();
  // The quantity was 1, so one less brings it to zero and the line leaves the cart.
  await tap(page, 'One less', 'Edit Item');
  await eventually(() => orderedLines(page)).toContain('0.3 × Tiger Prawns');
  await eventually(() => line(page, 'Shakshuka').count()).toBe(0);
  expect(await line(page, 'Lantern Burger').textContent()).toMatch(/57\.80.*cut in half.*No Onion/);

  // A scan that adds nothing says so, wherever it is made. A tap on the banner takes it away.
  async function scanInVain() {
    await scan(page, SAMBAL_BARCODE);
    await tap(page, /^The scan was not taken/);
    await button(page, /^The scan was not taken/).waitFor({ state: 'detached' });
  }
  await checkOut(page);
  await scanInVain();
  await tapTile(page, 'Cash');
  await tap(page, 'Complete Order');
  await sees(page, 'No Receipt');
  // The sale is complete, but the receipt question is still open, and a scan made now must not
  // slip into the next order.
  await scanInVain();
  await tap(page, 'No Receipt');
  await noDialog(page);
  await scan(page, SAMBAL_BARCODE);
  // Back on the menu, scans count again. The single line also proves that the two vain ones were
  // dropped and not kept for later.
  await eventually(() => orderedLines(page)).toEqual(['1 × House Sambal']);
  await openTab(page, 'Transactions');
  await scanInVain();
});

it('changes category by a swipe, refreshes by a pull, and shows large pictures small', async () => {
  const world = await startTestStandins();
  const roti = { id: demoId('item', 'Roti Canai') };
  const picture = (width: number, height: number) =>
    Buffer.from(encode({ width, height, channels: 1, data: new Uint8Array(width * height) })).toString('base64');
  // Set before the terminal starts. The picture is 3000 pixels wide and must arrive in the tile
  // reduced to 960.
  world.update(world.demo, 'items', roti, { image_base64: picture(3000, 2000) });
  const state = { generalSetting: QUICK_SERVICE, displaySettings: { itemFrameType_id: 0 } };
  const { page, folder } = await runTerminal({ world, state, memoryGib: 8 });
  const pictureWidth = () =>
    tile(page, 'Roti Canai')
      .locator('img')
      .evaluate((image: HTMLImageElement) => image.naturalWidth);
  await eventually(pictureWidth).toBe(960);

  await drag(page, 'Big Breakfast', -120, 0);
  await tile(page, 'Beef Satay').waitFor();
  await drag(page, 'Beef Satay', 120, 0);
  // There is no category before this one, so a further swipe to the right leaves the same dishes
  // in place.
  await drag(page, 'Big Breakfast', 120, 0);
  // An empty badge means that none of the drags starting on this tile was taken for a tap.
  expect(await badgeOf(page, 'Big Breakfast')).toBe('');

  // Both changes are made in the cloud while the terminal runs, and the pull below has to bring
  // them in.
  world.update(world.demo, 'items', roti, { image_base64: picture(300, 200) });
  world.update(world.demo, 'items', { id: demoId('item', 'Shakshuka') }, { title_name: 'A Shakshuka' });
  await drag(page, 'Big Breakfast', 0, 200);
  await eventually(async () => (await listedItems(page))[0]).toBe('A Shakshuka');
  // The new picture is smaller than the limit and keeps its own width of 300.
  await eventually(pictureWidth).toBe(300);
  // One file is left, so the reduced copy of the first picture was removed when the second took
  // its place.
  expect(fs.readdirSync(path.join(folder, 'files', 'caches', 'item-images'))).toHaveLength(1);

  await tap(page, 'Categories');
  await tap(page.getByRole('dialog'), 'Desserts');
  await tapItem(page, 'Durian Crêpe');
  await sees(page, 'Durian Crêpe is sold out.');
});
