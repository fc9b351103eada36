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
        const name = row.querySelector('[aria-expanded]')?.ariaLabel?.replace(/^.*?: /, '');
        return `${row.querySelector('[role=math]')?.ariaLabel} × ${name}`;
      }),
    );

export const grandTotal = (page: Page) =>
  button(cart(page), /Grand Total/)
    .getByRole('math')
    .last()
    .getAttribute('aria-label');

/** Drags a line to the left, as a finger would. */
export async function swipeLine(row: Locator): Promise<void> {
  const { mouse } = row.page();
  await row.hover();
  const { x, y, width } = (await row.boundingBox())!;
  await mouse.move(x + width - 60, y + 20);
  await mouse.down();
  await mouse.move(x + width - 200, y + 20, { steps: 5 });
  await mouse.up();
}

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
