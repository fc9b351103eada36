import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { runTerminal } from './support/runningTerminal';
import { eventually, noDialog, openTab, tap } from './support/steps/anyScreen';
import { checkOut, orderedLines } from './support/steps/cart';
import { completeOrder, tapTile } from './support/steps/checkout';
import { longPressItem, QUICK_SERVICE, scan, tapItem } from './support/steps/menu';

const BOTTLE = '9556001234567';

const BUTTONS = 'button, a, [role=switch], [role=combobox], [type=radio], [type=checkbox]';

/** Scans with each of the buttons in focus that can have it, and tells what that has pressed. */
async function pressedByScans(page: Page): Promise<string[]> {
  const presses = await page.evaluateHandle((selector) => {
    const pressed: string[] = [];
    const note = ({ target }: Event) => target instanceof Element && pressed.push(target.outerHTML.slice(0, 200));
    for (const name of ['click', 'input']) window.addEventListener(name, note, { capture: true });
    return { pressed, buttons: [...document.querySelectorAll<HTMLElement>(selector)] };
  }, BUTTONS);
  const focus = (index: number) =>
    presses.evaluate(({ buttons }, at) => {
      buttons[at]?.focus();
      return document.activeElement === buttons[at];
    }, index);

  let scanned = 0;
  for (let index = 0; index < (await presses.evaluate(({ buttons }) => buttons.length)); index++) {
    if (!(await focus(index))) continue;
    await scan(page, BOTTLE);
    scanned++;
  }
  expect(scanned).toBeGreaterThan(5);
  return presses.evaluate(({ pressed }) => pressed);
}

test('a scan presses nothing, whichever button was touched last', { timeout: 300_000 }, async () => {
  const { page } = await runTerminal({ state: { generalSetting: QUICK_SERVICE } });
  await tapItem(page, 'Avocado Toast');
  for (let bottle = 0; bottle < 4; bottle++) await scan(page, BOTTLE);
  await eventually(() => orderedLines(page)).toEqual(['1 × Avocado Toast']);
  await longPressItem(page, 'Granola Bowl');
  const pressed = { details: await pressedByScans(page) };
  await page.keyboard.press('Escape');
  await noDialog(page);

  await checkOut(page);
  await tapTile(page, 'Cash');
  Object.assign(pressed, { checkout: await pressedByScans(page) });
  await completeOrder(page);
  await tap(page, 'Back');

  for (const tab of ['Transactions', 'Reports', 'Settings', 'User', 'Order']) {
    await openTab(page, tab);
    Object.assign(pressed, { [tab]: await pressedByScans(page) });
  }
  expect(Object.values(pressed).flat()).toEqual([]);
});
