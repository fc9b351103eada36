import type { Page } from 'playwright-core';
import { field, noDialog, tap } from './anyScreen';

/** For `runTerminal`'s `posId`. The demo's first POS starts on the floor plan. */
export const GRID_POS = 'POS2';
export const AUTO_TABLE_POS = 'POS3';

const cards = (page: Page) => page.getByRole('list', { name: 'Grid', exact: true }).getByRole('button');

/** In the grid. A held one also shows its bill. */
export const tableCard = (page: Page, name: string) =>
  cards(page).filter({ has: page.locator('[data-long]').getByText(name, { exact: true }) });

/** The names on the cards that are drawn, in their order. */
export const listedTables = (page: Page) => cards(page).locator('[data-long]').allTextContents();

export const heldTables = (page: Page) =>
  cards(page)
    .filter({ has: page.locator('bdi') })
    .locator('[data-long]')
    .allTextContents();

export const tableOnPlan = (page: Page, name: string) =>
  page.getByRole('button', { name: new RegExp(`^Table ${name}, (Available|Hold)(, \\d+ open bills)?$`) });

export const showView = (page: Page, view: 'Grid' | 'Floor Plan') => page.getByRole('radio', { name: view }).check();

/** Taps the table in whichever view is shown. With `guests`, it is free and asks for them. */
export async function openTable(page: Page, name: string, guests?: number): Promise<void> {
  await tableCard(page, name).or(tableOnPlan(page, name)).click();
  if (guests === undefined) return;
  await field(page, 'Pax').getByRole('textbox').fill(String(guests));
  await tap(page.getByRole('dialog'), 'Confirm');
  await noDialog(page);
}
