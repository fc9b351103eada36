/*
 * Checks that `orDash` replaces falsy results and survives a getter that throws.
 */
import { expect, test } from 'vitest';
import { orDash } from './desktopOtaUpdates';

test('a dash stands for what is empty or cannot be read', () => {
  expect([() => '1.0', () => 0, () => null, () => JSON.parse('{')].map(orDash)).toEqual(['1.0', '-', '-', '-']);
});
