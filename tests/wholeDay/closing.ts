/*
 * Closes a till through its screens: cash is counted, the other methods are keyed in, and the
 * closure is printed. `drawer` is in cents by method key, with the float included in CASH.
 */
import { button, noDialog, openTab, sees, tap } from '@tests/support/steps/anyScreen';
import { keyIn } from '@tests/support/steps/menu';
import { countNotes, tapCard, tillScreen } from '@tests/support/steps/till';
import type { Page } from 'playwright-core';
import { methodKey, type Takings } from './receipts';

/** Counts blind what the drawer should hold. A till that disagrees asks for a reason, and does not close. */
export async function closeTill(page: Page, drawer: Takings): Promise<void> {
  await openTab(page, 'Till');
  await tapCard(page, 'Close till');
  await tap(page, 'Start counting');
  const cash = drawer.CASH ?? 0;
  // 279.25 becomes 279 notes and 25 / 5 = 5 coins, so the cash must be a multiple of five cents.
  await countNotes(page, { 'RM1.00': Math.floor(cash / 100), 'RM0.05': (cash % 100) / 5 });
  await tap(page, 'Continue');

  await button(page, 'See result').waitFor();
  // The labels are read once, before any entry can change them.
  for (const label of await button(page, /Tap to enter$/).allTextContents()) {
    const method = label.replace(/\s*Tap to enter$/, '');
    await tap(page, `${method} Tap to enter`);
    await keyIn(page, String(drawer[methodKey(method)] ?? ''));
    await noDialog(page);
  }
  await tap(page, 'See result', 'Continue');
  await tap(tillScreen(page, 'Leave in till'), 'Close till');
  await sees(page, 'Printing Completed!');
  await tap(page.getByRole('dialog'), 'Back');
}
