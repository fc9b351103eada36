/*
 * Finds the order region and its item lines on a Playwright page, and reads or works them as a
 * cashier would. The item list is looked up on the whole page and not inside the order region, so
 * the line helpers also serve other screens that show such a list. Swipes go through raw touch
 * events, while the button steps go through `tap`.
 */
import type { Locator, Page } from 'playwright-core';
import { button, tap } from './anyScreen';

export const cart = (page: Page) => page.getByRole('region', { name: 'Order', exact: true }).last();

const lines = (page: Page) => page.getByRole('list', { name: 'Items', exact: true }).getByRole('listitem');

/** Of the list in sight, in the cart or at the checkout. */
export const line = (page: Page, text: string | RegExp) => lines(page).filter({ hasText: text, visible: true });

/** Each line as "2 × Latte". */
export const orderedLines = (page: Page) =>
  lines(page)
    .filter({ visible: true })
    .evaluateAll((rows) =>
      rows.map((row) => {
        // Drops the label up to its first ": ", so "Options: Latte" gives "Latte" and a later ": "
        // in the name stays.
        const name = row.querySelector('[aria-expanded]')?.ariaLabel?.replace(/^.*?: /, '');
        // A row that lacks one of the two elements reads as "undefined" in its place instead of
        // failing here.
        return `${row.querySelector('[role=math]')?.ariaLabel} × ${name}`;
      }),
    );

/**
 * Takes the last amount inside the button and turns each whitespace character, no-break spaces
 * included, into a plain space, so that expectations can be typed normally.
 */
export const grandTotal = (page: Page) =>
  button(cart(page), /Grand Total/)
    .getByRole('math')
    .last()
    .evaluate((amount) => amount.textContent.replace(/\s/g, ' '));

/** With a real finger, from the middle of the place. */
export async function drag(place: Locator, { across = 0, down = 0 }): Promise<void> {
  // Hovering scrolls the place into view first, so the box measured next holds coordinates that
  // the touch events can use.
  await place.hover();
  const { x, y, width, height } = (await place.boundingBox())!;
  const screen = await place.page().context().newCDPSession(place.page());
  for (const share of [0, 0.25, 0.5, 0.75, 1]) {
    const touchPoints = [{ x: x + width / 2 + across * share, y: y + height / 2 + down * share }];
    // A share of 0 is falsy and starts the touch; the rest move it. With `across` at -120 the
    // finger is 0, 30, 60, 90 and then 120 pixels left of the middle.
    await screen.send('Input.dispatchTouchEvent', { type: share ? 'touchMove' : 'touchStart', touchPoints });
  }
  // The protocol wants an empty list of points for the end of a touch.
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await screen.detach();
}

export const swipeLine = (row: Locator) => drag(row, { across: -120 });

export const actOnLine = (row: Locator, action: 'Discount' | 'Remove Discount' | 'Delete' | 'Void') =>
  tap(row, /^Options: /, action);

export const hold = (page: Page) => tap(cart(page), 'Hold/Back');

export const checkOut = (page: Page) => tap(cart(page), 'Checkout');

export async function chooseOption(page: Page, option: string): Promise<void> {
  await tap(cart(page), 'Options');
  await tap(page.getByRole('dialog', { name: 'Options' }), option);
}

/** By what its row in "Open orders" says. */
export async function reopenOrder(page: Page, text: RegExp): Promise<void> {
  await tap(page, /^Open orders/);
  await tap(page.getByRole('dialog', { name: 'Open orders' }), text);
}
