import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';

// What staff do and see on every screen. Each screen's own steps stand in a file beside this one.

export const eventually = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 30_000 });

export const button = (place: Page | Locator, name: string | RegExp) =>
  place.getByRole('button', { name, exact: true });
export const field = (place: Page | Locator, name: string) => place.getByLabel(name, { exact: true });

/** Presses the buttons of these names, one after the other. */
export async function tap(place: Page | Locator, ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) await button(place, name).click();
}

/** Waits until each of the texts is in sight. */
export async function sees(place: Page | Locator, ...texts: (string | RegExp)[]): Promise<void> {
  for (const text of texts) await place.getByText(text, { exact: true }).filter({ visible: true }).first().waitFor();
}

export const noDialog = (page: Page) => page.getByRole('dialog').waitFor({ state: 'detached' });

export const openTab = (page: Page, name: string) => tap(page.locator('nav[data-animated]'), name);

/** Picks an option of a drop-down list. */
export async function choose(list: Locator, option: string): Promise<void> {
  await list.click();
  await list.page().getByRole('option', { name: option }).click();
}

export async function centreOf(place: Locator) {
  const { x, y, width, height } = (await place.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

/** A real touch, where the driver's own clicks are those of a mouse. */
export async function createFinger(page: Page) {
  const screen = await page.context().newCDPSession(page);
  return {
    async down(place: Locator) {
      const { x, y } = (await place.boundingBox())!;
      await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 20, y: y + 20 }] });
    },
    up: () => screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
  };
}

/** At a person's pace: what the first tap brings up is there when the second comes down. */
export async function doubleTap(place: Locator, shown: () => Promise<unknown>): Promise<void> {
  await place.click();
  await shown();
  await place.page().mouse.down({ clickCount: 2 });
  await place.page().mouse.up({ clickCount: 2 });
}

/** In one step. The driver's own clock shows 1970 for a moment, and what the program does in it is dated so. */
export function setClockAhead(page: Page, milliseconds: number): Promise<void> {
  return page.evaluate((ahead) => {
    const RealDate = Date;
    const now = () => RealDate.now() + ahead;
    globalThis.Date = new Proxy(RealDate, {
      construct: (target, input) => Reflect.construct(target, input.length > 0 ? input : [now()]),
      get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
    });
  }, milliseconds);
}
