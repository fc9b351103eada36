/*
 * Draws 5000 digits in each of three bases and compares the distinct ones, sorted, with the whole
 * alphabet.
 */
import { expect, test } from 'vitest';
import { randomDigits } from './random';

test.each([
  [10, '0123456789'],
  [16, '0123456789abcdef'],
  [36, '0123456789abcdefghijklmnopqrstuvwxyz'],
])('base %d gives the length asked for and uses all its digits', (radix, alphabet) => {
  const digits = randomDigits(5000, radix);
  expect(digits).toHaveLength(5000);
  expect([...new Set(digits)].sort().join('')).toBe(alphabet);
});
