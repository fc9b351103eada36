/*
 * Checks both order functions on strings whose letters stand for item ids.
 */
import { expect, test } from 'vitest';
import { afterDrop, inCustomOrder } from './customOrder';

test.each([
  ['nothing stored', 'abc', '', 'abc'],
  ['new items come last', 'abcd', 'db', 'dbac'],
  ['items that are gone are skipped', 'ab', 'xbya', 'ba'],
])('%s', (_, listed, stored, expected) => {
  const entries = [...stored].map((id) => ({ id }));
  expect(inCustomOrder([...listed], entries).join('')).toBe(expected);
});

// An item dragged towards the end lands behind its target: with a taken out, bcd is left, and
// index 2 there gives bcad.
test.each([
  ['c', 'a', 'cabd'],
  ['a', 'c', 'bcad'],
  ['b', 'b', undefined],
  ['x', 'a', undefined],
  ['a', 'x', undefined],
])('%s dropped on %s gives %s', (moved, target, expected) => {
  expect(afterDrop([...'abcd'], moved, target)?.join('')).toBe(expected);
});
