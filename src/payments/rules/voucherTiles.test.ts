/*
 * Checks the grouping on a frozen list, where sorting in place would throw.
 */
import { expect, test } from 'vitest';
import { sortFlaggedLast } from './voucherTiles';

test('flagged elements go last and both groups keep their order', () => {
  const list = Object.freeze(['a', 'b', 'c', 'd']);
  expect(sortFlaggedLast(list, (letter) => 'ac'.includes(letter))).toEqual(['b', 'd', 'a', 'c']);
});
