import type { Page } from 'playwright-core';
import { eventually, sees, tap } from './anyScreen';
import { tapTile } from './checkout';

/** From a payment panel to where the guest can pay what is outstanding. */
export async function proceedWith(page: Page, method: string): Promise<void> {
  await tapTile(page, method);
  await tap(page, 'Proceed to pay');
  await tap(page.getByRole('dialog'), 'Confirm');
  await sees(page, 'Waiting for the guest to pay');
}

export const paymentCode = (page: Page) => page.getByRole('img', { name: 'QR code payment' });

export async function cancelPayment(page: Page): Promise<void> {
  await tap(page.getByRole('heading', { name: 'Cancel' }).last(), 'Cancel');
  await tap(page.getByRole('dialog'), 'Confirm');
}

/** Presses "Pay" on the stand-in's page, as the guest does. */
export async function payOnHostedPage(page: Page): Promise<void> {
  await page.getByText('Loading Revenue Monster...').waitFor({ state: 'detached' });
  const view = page.locator('canvas').last();
  // Input reaches the page once it is painted, which its green button shows.
  const showsGreen = (canvas: HTMLCanvasElement) => {
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    return data.some((red, at) => at % 4 === 0 && data[at + 1]! - red > 60);
  };
  await eventually(() => view.evaluate(showsGreen)).toBe(true);
  await view.click({ position: { x: 8, y: 8 } });
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
}
