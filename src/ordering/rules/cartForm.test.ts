/*
 * Checks that landscape decides first, and that memory counts as enough from exactly 4 GiB or when
 * unknown.
 */
import { expect, test } from 'vitest';
import { cartFormFor } from './cartForm';

test.each([
  [true, 1, 'side'],
  [false, 4_294_967_296, 'sheet'],
  [false, 4_294_967_295, 'bar'],
  [false, 0, 'sheet'],
])('landscape %s with %i bytes: %s', (isLandscape, memory, form) => {
  expect(cartFormFor(isLandscape, memory)).toBe(form);
});
