import type { Locator, Page } from 'playwright-core';
import { choose, noDialog, openTab, sees, tap } from './anyScreen';

/** Of the page in front: the one that it covers is still there. */
const sections = (page: Page, name: string) => page.getByRole('region', { name }).and(page.locator(':not([inert] *)'));

export const foundList = (page: Page) => sections(page, 'Found Printer IP');
export const addedList = (page: Page) => sections(page, 'Added Ethernet Printer');
export const printerForms = (page: Page) => sections(page, 'Printer Details');

export const printerCard = (list: Locator, address: string) =>
  list.getByRole('listitem', { name: address, exact: true });

export const listedAddresses = (list: Locator) =>
  list.getByRole('listitem').evaluateAll((cards) => cards.map((card) => card.ariaLabel));

export async function openPrintingSettings(page: Page): Promise<void> {
  await openTab(page, 'Settings');
  await tap(page, /^Printing Printers/);
}

/** Presses the button of the settings row with this title. */
export const pressRow = (page: Page, title: string) => page.locator(`button[aria-description="${title}"]`).click();

export async function searchForPrinters(page: Page): Promise<void> {
  await tap(foundList(page), 'Refresh');
  await sees(foundList(page), /^Searched /);
}

export const toggleRole = (form: Locator, role: string) =>
  form.getByRole('switch', { name: role, exact: true }).click();

/** Presses the form's own button, and not the title that leads back. */
export const submitPrinters = (page: Page) => page.locator('footer').getByRole('button').click();

export async function addFoundPrinter(page: Page, address: string, role: string): Promise<void> {
  await tap(printerCard(foundList(page), address), 'Add');
  await toggleRole(printerForms(page), role);
  await submitPrinters(page);
  await printerCard(addedList(page), address).waitFor();
}

/** Waits until the dialog says `outcome`, and leaves it with this answer. */
export async function testPrinter(card: Locator, outcome = 'Printing Completed!', answer = 'Back'): Promise<void> {
  const dialog = card.page().getByRole('dialog');
  await tap(card, 'Test Print');
  await sees(dialog, outcome);
  await tap(dialog, answer);
  await noDialog(card.page());
}

export const chooseKitchenLanguage = (page: Page, language: string) =>
  choose(page.getByRole('group', { name: 'Printing Language (Kitchen Printing)' }).getByRole('combobox'), language);
