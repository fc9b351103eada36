// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import dayjs from 'dayjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { useReportPeriod } from './useReportPeriod';

/** A minute before the midnight of 21 December. */
function openPeriod(options?: Parameters<typeof useReportPeriod>[0]) {
  // The fake clock must be set before the hook renders, because its first range comes from the
  // current time. Months count from 0, so 11 is December.
  vi.useFakeTimers({ now: new Date(2026, 11, 21, 23, 59) });
  const { result, unmount } = renderHook(() => useReportPeriod(options));
  // Unmounting first lets the hook's effects clean up while the fake timers are still in place.
  onTestFinished(() => {
    unmount();
    vi.useRealTimers();
  });
  return function after(change: (period: typeof result.current) => unknown) {
    // Reading result.current at each call hands over the callbacks of the latest render.
    act(() => void change(result.current));
    const { range, highlighted } = result.current;
    return [range.start.date(), range.end.date(), highlighted];
  };
}

test('a chip’s range follows the local day, and the calendar’s stays', () => {
  const after = openPeriod();
  expect(after(({ choose }) => choose('1W'))).toEqual([15, 21, '1W']);
  // 61 seconds after 23:59 is past midnight, so the seven days move from 15–21 to 16–22.
  expect(after(() => vi.advanceTimersByTime(61_000))).toEqual([16, 22, '1W']);
  expect(after(({ setDates }) => setDates())).toEqual([16, 22, '1W']);
  expect(after(({ setDates }) => setDates(dayjs('2026-12-22')))).toEqual([22, 22, '1W']);
  // Setting the time runs no timers; the second advanced below does.
  vi.setSystemTime(new Date(2026, 11, 23));
  expect(after(() => vi.advanceTimersByTime(1000))).toEqual([22, 22, '1W']);
});

test.each([
  [{}, 'Today', [21, 21, 'Today']],
  [{ dropsHighlight: true }, undefined, [21, 21, 'Today']],
  [{ ignoresHighlighted: true }, 'Today', [3, 5, 'Today']],
])('the calendar, then the same chip again, with %o', (options, highlighted, pressedAgain) => {
  const after = openPeriod(options);
  expect(after(({ setDates }) => setDates(dayjs('2026-12-03'), dayjs('2026-12-05')))).toEqual([3, 5, highlighted]);
  expect(after(({ choose }) => choose('Today'))).toEqual(pressedAgain);
});
