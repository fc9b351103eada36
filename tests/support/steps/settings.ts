import type { Page } from 'playwright-core';
import { choose, openTab, tap } from './anyScreen';
import { pressRow } from './printerSettings';

/** For `runTerminal`: the application and the customer display, each 1280 × 800. */
export const WITH_DISPLAY = { entry: 'tests/pages/withDisplay.tsx', window: { width: 2560, height: 800 } };

export const customerDisplay = (page: Page) => page.locator('#customer-display');

/** By the title of its card in the menu. */
export async function openSettings(page: Page, title: string): Promise<void> {
  await openTab(page, 'Settings');
  await tap(page, new RegExp(`^${title} .{15}`));
  await page.getByRole('heading', { name: title, level: 1, exact: true }).waitFor();
}

export const toggleSetting = (page: Page, title: string) =>
  page.getByRole('switch', { name: title, exact: true }).click();

export const chooseSetting = (page: Page, title: string, option: string) =>
  choose(page.getByRole('group', { name: title, exact: true }).getByRole('combobox'), option);

/** On the Display page. */
export async function addDisplayMedia(page: Page, file: string): Promise<void> {
  await Promise.all([page.waitForEvent('filechooser'), pressRow(page, 'Media for Customer Display')]);
  // The driver's own way hands the page a copy of the bytes, which has no path.
  const session = await page.context().newCDPSession(page);
  const { result } = await session.send('Runtime.evaluate', { expression: 'document.querySelector("[type=file]")' });
  await session.send('DOM.setFileInputFiles', { files: [file], objectId: result.objectId });
  await session.detach();
}
