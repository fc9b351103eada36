/*
 * Walks a bill through being split from the payment panel: start, choose units from the offered
 * list, pay them, and go on to the next part or cancel. `payChosenWith` acts on whatever was
 * chosen before it, so `chooseUnits` comes first.
 */
import type { Page } from 'playwright-core';
import { tap } from './anyScreen';
import { paymentPanel, tapTile } from './checkout';

const offer = (page: Page) => page.getByRole('list', { name: 'Select items for payment' });

export const startSplit = (page: Page) => tap(paymentPanel(page), 'Split');

/** Each line as "2x Latte". */
export const offeredLines = async (page: Page) =>
  (await offer(page).locator('[aria-pressed]').allInnerTexts()).map((text) => text.split('\n').slice(0, 2).join(' '));

export const atPart = (page: Page, number: number) =>
  page.getByRole('heading', { name: `Splitting for Bill: ${number}` }).waitFor();

/** One unit for each name. */
export async function chooseUnits(page: Page, ...names: string[]): Promise<void> {
  // Matches the name after the count, as in "2x Latte", so the pattern still fits when the count
  // changes. Naming an item twice taps it twice.
  for (const name of names) await tap(offer(page), new RegExp(`x ${name}`));
}

/** Pays what is chosen, and goes on without a receipt. */
export async function payChosenWith(page: Page, method: string): Promise<void> {
  await tapTile(page, method);
  await tap(page, 'Complete split bill', 'No Receipt');
}

export async function cancelSplit(page: Page): Promise<void> {
  await tap(page, 'Cancel');
  await tap(page.getByRole('dialog'), 'Confirm');
}
