import type { Page } from 'playwright-core';
import { button, field, tap } from './anyScreen';

/** For `runTerminal`'s `state.generalSetting`: the Order tab then opens on the item menu. */
export const QUICK_SERVICE = { isEnabled_quickServiceMode: true };

const menu = (page: Page) => page.getByRole('list', { name: 'Menu', exact: true });

export const tile = (page: Page, name: string) => button(menu(page), name);

export const listedItems = (page: Page) =>
  menu(page)
    .getByRole('button')
    .evaluateAll((tiles) => tiles.map((tile) => tile.ariaLabel));

/** How many of the item the tile says are ordered; "" for none. */
export const badgeOf = async (page: Page, name: string) =>
  (await menu(page).locator(`[aria-label="${name}"] mark`).allTextContents()).join();

export const openCategory = (page: Page, name: string) => tap(page.getByRole('region', { name: 'Categories' }), name);

export async function searchFor(page: Page, text: string): Promise<void> {
  // Straight after a change of tab, the screen that leaves still shows its own search, and this one not yet.
  const search = field(page, 'Search').and(page.locator(':not([inert] *)'));
  await search.waitFor();
  if (await search.evaluate(({ localName }) => localName === 'button')) await search.click();
  await search.fill(text);
}

/** Taps items of the open category, one after the other. */
export const tapItem = (page: Page, ...names: string[]) => tap(menu(page), ...names);

/** Holds the tile until its dialog is there, and gives that. */
export async function longPressItem(page: Page, name: string) {
  await tile(page, name).hover({ force: true });
  await page.mouse.down();
  await page.getByRole('dialog').waitFor();
  await page.mouse.up();
  return page.getByRole('dialog');
}

/** Presses the keys of the open keypad, and then its "Confirm". */
export const keyIn = (page: Page, keys: string) => tap(page.getByRole('dialog').last(), ...keys, 'Confirm');

/** As a scanner does: all keys at once, then Enter. */
export async function scan(page: Page, code: string): Promise<void> {
  const keyboard = await page.context().newCDPSession(page);
  const strokes = [...code, 'Enter'].flatMap((key) => {
    const stroke = key === 'Enter' ? { key, text: '\r', windowsVirtualKeyCode: 13 } : { key, text: key };
    return (['keyDown', 'keyUp'] as const).map((type) => ({ type, ...stroke, timestamp: Date.now() / 1000 }));
  });
  await Promise.all(strokes.map((stroke) => keyboard.send('Input.dispatchKeyEvent', stroke)));
  await keyboard.detach();
}
