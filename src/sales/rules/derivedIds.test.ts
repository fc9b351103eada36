/*
 * Checks that the id of a part's line leads back to the line it pays, also for divided and merged
 * lines.
 */
import { expect, it } from 'vitest';
import { dividedIdOf, mergedCopyIdOf, paidLineIdOf, partLineIdOf } from './derivedIds';

it("a part's line names the line that it pays, whatever became of that one's order before", () => {
  const partId = crypto.randomUUID();
  for (let round = 0; round < 200; round++) {
    const ordered = crypto.randomUUID();
    const divided = dividedIdOf(ordered, crypto.randomUUID());
    for (const id of [ordered, divided, mergedCopyIdOf(ordered)])
      expect(paidLineIdOf(partLineIdOf(id, partId), partId)).toBe(id);
    expect(paidLineIdOf(ordered, partId)).toBeUndefined();
  }
  expect(partLineIdOf('7', partId)).toMatch(/^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/);
  // An id that is no UUID gets hashed, and the hash carries version 4, not the 8 that marks
  // reversible ids.
  expect(paidLineIdOf(partLineIdOf('7', partId), partId)).toBeUndefined();
});
