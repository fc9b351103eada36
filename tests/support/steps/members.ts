import type { Page } from 'playwright-core';
import { eventually, field, openTab, tap } from './anyScreen';
import { paymentPanel, tapTile } from './checkout';
import { keyIn } from './menu';
import { billDetail } from './transactions';

const dialog = (page: Page) => page.getByRole('dialog').last();

export const openCheckoutTab = (page: Page, name: 'Payment' | 'Membership') =>
  paymentPanel(page).getByRole('radio', { name }).check();

/** As "Nurul Huda 150.00 420 pts". */
export async function memberOnSale(page: Page): Promise<string> {
  const strip = page.getByRole('region', { name: 'Member', exact: true }).filter({ visible: true }).last();
  const pieces = await strip.locator('> span').allTextContents();
  return pieces.join(' ').replace(/MYR\s/, '');
}

/** In the open login dialog. */
export async function enterMemberPhone(page: Page, phone: string): Promise<void> {
  await field(dialog(page), 'Phone *').fill(phone);
  await tap(dialog(page), 'Login');
}

/** At the checkout, whose Membership tab stays open. */
export async function logMemberIn(page: Page, phone: string): Promise<void> {
  await openCheckoutTab(page, 'Membership');
  await tapTile(page, 'Login Member');
  await enterMemberPhone(page, phone);
}

export async function redeemPoints(page: Page, points: number): Promise<void> {
  await tapTile(page, 'Points');
  await field(dialog(page), 'Or enter custom:').fill(String(points));
  await tap(dialog(page), 'Apply');
}

export async function openMemberList(page: Page): Promise<void> {
  await openTab(page, 'Reports');
  await page.getByRole('button', { name: /^Member List/ }).click();
}

export async function openProfile(page: Page, name: string): Promise<void> {
  await openMemberList(page);
  await page.getByPlaceholder('Search by name or phone...').fill(name);
  await tap(page.getByRole('list', { name: 'Member List' }), new RegExp(`^${name} `));
}

/** On the profile, in minor units. Above 50.00 a question follows. */
export async function keyTopUp(page: Page, method: string, digits: string): Promise<void> {
  await tap(page, method, 'Add Credit');
  await keyIn(page, digits);
}

/** On the profile, one unit. */
export async function handleStoredItem(page: Page, action: 'Deposit' | 'Redeem', item: string): Promise<void> {
  await tap(page, new RegExp(`^${action} Item`));
  await tap(dialog(page), new RegExp(`^${item}`), action);
}

/** From a past bill to its member's entry, or back. While the screens change, both are in sight. */
export async function followReceiptLink(page: Page): Promise<void> {
  await tap(billDetail(page), /^#/);
  await eventually(() => billDetail(page).count()).toBe(1);
}
