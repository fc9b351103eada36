/*
 * Checks who performs as members of a troupe join, leave and give way, with two places and a fake
 * clock. Each performer is a letter, and each step returns the letters on stage in alphabetical
 * order.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTurns } from './turns';

const REST_MS = 1000;

function createTroupe(names: string) {
  const turns = createTurns(2, REST_MS);
  const onStage = new Set<string>();
  const performers = new Map(
    [...names].map((name) => [name, { start: () => onStage.add(name), stop: () => onStage.delete(name) }]),
  );
  /** Gives who performs afterwards. */
  return async (action: keyof typeof turns, who: string, thenMs = 0) => {
    for (const name of who) turns[action](performers.get(name)!);
    // Needed even for 0 ms: awaiting it lets the microtask run in which `leave` calls the next
    // performer.
    await vi.advanceTimersByTimeAsync(thenMs);
    return [...onStage].sort().join('');
  };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a crowd goes round, and rests between turns', async () => {
  const after = createTroupe('abcde');
  expect(await after('join', 'abcde')).toBe('ab');
  expect(await after('giveWay', 'ab', REST_MS)).toBe('cd');
  // The line was e, a, b once the first two had gone to its end, so e and a are next.
  expect(await after('giveWay', 'cd', REST_MS)).toBe('ae');
  expect(await after('giveWay', 'ea', REST_MS - 1)).toBe('');
});

test('those who are no crowd neither give way nor rest', async () => {
  const after = createTroupe('abc');
  await after('join', 'ab');
  expect(await after('giveWay', 'ab')).toBe('ab');
  await after('join', 'c');
  expect(await after('giveWay', 'ab')).toBe('');
  // Only b and c remain for two places, so both start although the rest is not over.
  expect(await after('leave', 'a')).toBe('bc');
});

test('who has left does not come back by giving way', async () => {
  const after = createTroupe('abcd');
  await after('join', 'abcd');
  expect(await after('leave', 'a')).toBe('bc');
  await after('giveWay', 'a');
  // Had a come back into the line, it would be on stage beside d.
  expect(await after('leave', 'bc', REST_MS)).toBe('d');
});
