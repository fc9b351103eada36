// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { i18n } from '@/resources/texts';
import { KdsChip, TableButton } from '.';
import { HeldDuration } from './HeldDuration';

/**
 * Each test below states its spans in milliseconds, and `ago` turns one into a start date counted
 * back from the faked clock.
 */
const [MINUTE, HOUR] = [60_000, 3_600_000];
const ago = (milliseconds: number) => new Date(Date.now() - milliseconds);

// With the clock faked, time stands still between computing a start date and drawing it, so 59_000
// cannot drift over a minute's edge. `void` keeps the hook from returning anything.
beforeEach(() => void vi.useFakeTimers());
// Tiles are unmounted while the fake clock is still in place, so their tick is cleared on the
// clock that holds it. The language is put back because one test switches it to "cn".
afterEach(async () => {
  cleanup();
  vi.useRealTimers();
  await i18n.changeLanguage('en');
});

// A start in the future (-HOUR) and an invalid date (NaN) read like a fresh bill. One millisecond
// short of a day still shows hours and minutes; from a day on, the rest is dropped, so 50 hours
// reads as 2 days.
test.each([
  [-HOUR, 'Just Now'],
  [Number.NaN, 'Just Now'],
  [59_000, 'Just Now'],
  [61_000, '1mins'],
  [90 * MINUTE, '1hr 30mins'],
  [2 * HOUR, '2hrs'],
  [24 * HOUR - 1, '23hrs 59mins'],
  [24 * HOUR, '> 1days'],
  [50 * HOUR, '> 2days'],
])('a bill opened %d ms ago reads %j', (elapsed, text) => {
  expect(render(<HeldDuration startDatetime={ago(elapsed)} />).container.textContent).toBe(text);
});

test('all tiles share one minute tick, and follow the language', async () => {
  // Starts at 0 and 59 minutes make the same tick carry one tile to its first minute and the other
  // over the hour.
  const tiles = [0, 59].map((minutes) => render(<HeldDuration startDatetime={ago(minutes * MINUTE)} />));
  const texts = () => tiles.map(({ container }) => container.textContent);
  expect(vi.getTimerCount()).toBe(1);
  act(() => vi.advanceTimersByTime(MINUTE));
  expect(texts()).toEqual(['1mins', '1hr']);

  await act(() => i18n.changeLanguage('cn'));
  expect(texts()[1]).toBe('1小时');
  cleanup();
  expect(vi.getTimerCount()).toBe(0);
});

test('a new handler does not redraw a table, yet the tap goes to it', () => {
  const KitchenChip = vi.fn(() => null);
  const table = { color: '#49A84F', titleName: 'A1', heldTable: { id: 'bill', headCount: 0 }, KitchenChip };
  const [stale, latest] = [vi.fn(), vi.fn()];
  const { rerender } = render(<TableButton {...table} onPressAction={stale} />);
  rerender(<TableButton {...table} onPressAction={latest} />);
  fireEvent.click(screen.getByRole('button'));

  // `KitchenChip` counts the draws: one call means that the second render was skipped, although
  // the tap reached the handler which that render brought.
  expect([stale, latest, KitchenChip].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 1]);
  expect(screen.getByRole('button').textContent).toBe('No recordedA1Just Now');
});

// The first kind with a count sets the colour, so one unsent item outweighs two ready ones. When
// everything is ready, a tick replaces the number.
test.each([
  [{ notSent: 1, ready: 2 }, 'Not sent 1 · Ready 2', '#C62828'],
  [{ ready: 3 }, 'Ready ✓', '#2E7D32'],
  [{ waiting: 3, ready: 1 }, 'Waiting 3 · Ready 1', '#1E6FD9'],
])('the kitchen chip for %j', (counts, text, color) => {
  render(<KdsChip summary={{ notSent: 0, waiting: 0, cooking: 0, ...counts }} />);
  expect(screen.getByRole('img', { name: text }).style.background).toBe(color);
});
