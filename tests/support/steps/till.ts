import { demoId, type Standins } from '@standins/index';
import type { Page } from 'playwright-core';
import { button, field, tap } from './anyScreen';
import { keyIn } from './menu';

/** For `runTerminal`'s `company`: the demo's outlet that keeps a till. */
export const kioskOf = (world: Standins) => ({ ...world.demo, outletId: demoId('outlet', 'Sentral Kiosk') });

/** The till screen in front, by its title. */
export const tillScreen = (page: Page, title: string) =>
  page.locator('[data-place=top]').getByRole('region', { name: title, exact: true }).last();

/** A menu card, a tile or an amount field, by the beginning of its text. */
export const tapCard = (page: Page, title: string) =>
  button(page, new RegExp(`^${title} .`))
    .last()
    .click();

export async function typePin(
  page: Page,
  pin: string,
  label: 'Enter your PIN' | 'Manager PIN' = 'Enter your PIN',
): Promise<void> {
  await page.getByRole('group', { name: label }).waitFor();
  await page.keyboard.type(pin);
  await page.keyboard.press('Enter');
}

/** In minor units: "2000" is 20.00. */
export async function enterAmount(page: Page, label: string, digits: string): Promise<void> {
  await button(page, new RegExp(`^${label} (RM|Tap|·)`)).click();
  await keyIn(page, digits);
}

/** Quantities by denomination, such as `{ 'RM50.00': 4 }`. */
export async function countNotes(page: Page, notes: Record<string, number>): Promise<void> {
  for (const [note, quantity] of Object.entries(notes))
    await field(page, note).and(page.locator('input')).fill(String(quantity));
}

/** From the locked order tab to the live summary, on a first shift. */
export async function openTillWith(page: Page, fifties: number, pin?: string): Promise<void> {
  await tap(page, 'Open till');
  if (pin) await typePin(page, pin);
  await countNotes(page, { 'RM50.00': fifties });
  await tap(page, /^Open till with/);
  await tillScreen(page, 'Live Till Summary').waitFor();
}
