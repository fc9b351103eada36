/*
 * Checks each exported animation document for missing values and misplaced keyframes, and the path
 * reader for its handles and refusals. The document checks run over whatever the catalogue
 * exports, so a new animation is covered without a new test.
 */
import { describe, expect, test } from 'vitest';
import * as catalogue from '.';
import { path } from './lottie';

/** Every object inside a document, at any depth. */
function nodesOf(value: unknown): Record<string, unknown>[] {
  if (typeof value !== 'object' || value === null) return [];
  return [{ ...value }, ...Object.values(value).flatMap(nodesOf)];
}

describe.each(Object.entries(catalogue))('%s', (_name, document) => {
  const nodes = nodesOf(document);

  test('holds nothing that the player would silently leave undrawn', () => {
    expect(nodes.flatMap(Object.values).filter((value) => value === undefined || Number.isNaN(value))).toEqual([]);
  });

  test('has keys in order, between its first and last frame', () => {
    // A node whose `a` is 1 is animated, and its `k` holds the keyframes with their times in `t`.
    const motions = nodes.filter(({ a }) => a === 1).map(({ k }) => nodesOf(k).flatMap(({ t }) => t ?? []));
    // Without this, a document with no motion would pass the loop below unchecked.
    expect(motions).not.toEqual([]);
    for (const times of motions) {
      const frames = times.map(Number);
      // The Set drops repeats, so times must strictly rise: 0, 10, 10 fails against 0, 10.
      expect(frames).toEqual([...new Set(frames)].sort((a, b) => a - b));
      expect(Math.min(...frames)).toBeGreaterThanOrEqual(document.ip);
      expect(Math.max(...frames)).toBeLessThanOrEqual(document.op);
    }
  });
});

test('a path gives handles relative to their vertices', () => {
  // The curve from 10,0 to 20,-5 has the controls 12,0 and 20,3, hence the out handle 2,0 and the
  // in handle 0,8.
  expect(path('M0 0 H10 C12 0 20 3 20-5 Z M1 2 V3')).toEqual([
    {
      c: true,
      v: [
        [0, 0],
        [10, 0],
        [20, -5],
      ],
      o: [
        [0, 0],
        [2, 0],
        [0, 0],
      ],
      i: [
        [0, 0],
        [0, 0],
        [0, 8],
      ],
    },
    {
      c: false,
      v: [
        [1, 2],
        [1, 3],
      ],
      o: [
        [0, 0],
        [0, 0],
      ],
      i: [
        [0, 0],
        [0, 0],
      ],
    },
  ]);
});

test.each(['L1 1', 'M1', 'M0 0 l1 1', 'M0 0 A1 1 0 0 1 2 2'])('the path "%s" is refused', (data) => {
  expect(() => path(data)).toThrow();
});
