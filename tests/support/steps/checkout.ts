import type { Page } from 'playwright-core';
import { button, field, tap } from './anyScreen';
import { checkOut } from './cart';
import { keyIn, tapItem } from './menu';

/** 21.90 and 16.90, which with service charge and tax come to 45.00. */
export async function checkOutBreakfast(page: Page): Promise<void> {
  await tapItem(page, 'Avocado Toast', 'Granola Bowl');
  await checkOut(page);
}

export const paymentPanel = (page: Page) => page.getByRole('region', { name: 'Payment', exact: true }).last();

/** Of a payment method or a voucher, by the beginning of its title. */
export const paymentTile = (page: Page, title: string) => button(paymentPanel(page), new RegExp(`^${title}( |$)`));

/** Taps methods or vouchers, one after the other. */
export async function tapTile(page: Page, ...titles: string[]): Promise<void> {
  for (const title of titles) await paymentTile(page, title).click();
}

/** In minor units: "2000" is 20.00. */
export async function typeAmount(page: Page, method: string, digits: string): Promise<void> {
  await paymentTile(page, method).click({ button: 'right' });
  await keyIn(page, digits);
}

/** The large figure, as "Outstanding 23.50" or "Change 0.00". */
export async function dueFigure(page: Page): Promise<string> {
  const text = await paymentPanel(page).locator('output').textContent();
  return text?.replace(/MYR\s/, ' ') ?? '';
}

export async function enterPromoCode(page: Page, code: string): Promise<void> {
  await tap(paymentPanel(page), 'Promo Code');
  await field(page.getByRole('dialog'), 'Promo Code').fill(code);
}

/** Completes the order as it is entered, and goes on without a receipt. */
export const completeOrder = (page: Page) => tap(page, 'Complete Order', 'No Receipt');

/** From the opened checkout to the next order. */
export async function payWith(page: Page, method: string): Promise<void> {
  await tapTile(page, method);
  await completeOrder(page);
}
