/*
 * Checks that the development payment methods appear in a development build alone, by loading the
 * module anew for each build name.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

/** The build is read when the module loads, as it is behind the page's prelude. */
async function loadIn(APP_CONFIG: string) {
  // Without this, the import below could return the module as evaluated for an earlier case.
  vi.resetModules();
  const { connectInProcessShell } = await import('@app/inProcessShell');
  onTestFinished(connectInProcessShell({ config: { APP_CONFIG } }).dispose);
  return import('./devPaymentMethods');
}

test.each([
  ['development', 'Cash', ['Our card', 'Cash', 'QR Pay', 'Voucher']],
  ['staging', undefined, ['Our card']],
  ['', undefined, ['Our card']],
])('payment methods of the build "%s"', async (build, title, listed) => {
  const { DEV_PAYMENT_METHODS, devPaymentMethodTitle, withDevPaymentMethods } = await loadIn(build);
  // This one takes the second method's id, 990002, so "Card" is missing from the development list.
  const ours = { ...DEV_PAYMENT_METHODS[1]!, titleName: 'Our card' };
  expect(devPaymentMethodTitle(990001)).toBe(title);
  expect(withDevPaymentMethods([ours]).map(({ titleName }) => titleName)).toEqual(listed);
});
