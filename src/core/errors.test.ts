/*
 * Checks the line a person reads for each kind of failure: plain text, errors, records with and
 * without a code, and values that say nothing.
 */
import { expect, test } from 'vitest';
import { formatErrorMessage } from './errors';

const UNKNOWN = 'Something went wrong. Please try again.';
const circular: Record<string, unknown> = {};
// `JSON.stringify` throws on this loop, which leads to the fallback text.
circular.self = circular;

test.each([
  [undefined, ''],
  ['Wrong PIN', 'Wrong PIN'],
  [Object.assign(new Error('OFFLINE'), { code: 'E1' }), 'OFFLINE'],
  [{ message: 'No such column', code: 'PGRST204' }, 'No such column (PGRST204)'],
  [{ message: null, msg: 'Too many requests', code: ' ' }, 'Too many requests'],
  [{ message: '', details: 'hidden' }, '{"message":"","details":"hidden"}'],
  [{}, UNKNOWN],
  [new Error(''), UNKNOWN],
  [circular, UNKNOWN],
  [42, UNKNOWN],
])('%o reads "%s"', (value, line) => {
  expect(formatErrorMessage(value)).toBe(line);
});
