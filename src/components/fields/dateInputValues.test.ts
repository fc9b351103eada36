/*
 * Checks that parsing fills the gaps of a field's text from a fallback date, and that formatting
 * the result gives the text back.
 */
import { expect, test } from 'vitest';
import { formatDateInputValue, parseDateInputValue } from './dateInputValues';

/**
 * The 31st matters: moving only the month to February would run over into March. The 15 seconds
 * survive a change of day, but not of time.
 */
const EVENING = new Date(2026, 0, 31, 21, 30, 15);

test.each([
  ['date', '2026-02-10', new Date(2026, 1, 10, 21, 30, 15)],
  ['time', '09:05', new Date(2026, 0, 31, 9, 5)],
  ['datetime', '2026-04-01T00:07', new Date(2026, 3, 1, 0, 7)],
] as const)('a %s field takes the rest from a fallback on the 31st, and gives its text back', (mode, text, date) => {
  expect(parseDateInputValue(text, mode, EVENING)).toEqual(date);
  expect(formatDateInputValue(date, mode)).toBe(text);
  expect(parseDateInputValue('', mode, EVENING)).toEqual(EVENING);
});
