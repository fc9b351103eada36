// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Terminal, TerminalContext } from '@/core/terminal';
import { useToday } from './useToday';

test('today moves on after each midnight, on waking, and when the clock is set', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 21, 23, 59) });
  onTestFinished(() => void vi.useRealTimers());
  // The hook needs nothing but the clock, and fake timers move `new Date()` too.
  const terminal = { now: () => new Date() } as Terminal;
  const { result, unmount } = renderHook(useToday, {
    wrapper: ({ children }) => <TerminalContext value={terminal}>{children}</TerminalContext>,
  });
  const dayAfter = (change: () => unknown) => {
    act(() => void change());
    return result.current.getDate();
  };

  // 23:59:59, still the 21st. Two seconds more make it 00:00:01 on the 22nd.
  expect(dayAfter(() => vi.advanceTimersByTime(59_000))).toBe(21);
  expect(dayAfter(() => vi.advanceTimersByTime(2000))).toBe(22);
  expect(dayAfter(() => vi.advanceTimersByTime(86_400_000))).toBe(23);
  // Setting the clock fires no timer, so here the event alone makes the hook look again.
  vi.setSystemTime(new Date(2026, 11, 25, 8));
  expect(dayAfter(() => document.dispatchEvent(new Event('visibilitychange')))).toBe(25);
  vi.setSystemTime(new Date(2026, 11, 27, 8));
  // No event this time: the timer that runs at least once a minute finds the new date.
  expect(dayAfter(() => vi.advanceTimersByTime(60_000))).toBe(27);
  unmount();
  // A timer left over would go on setting itself again after the unmount.
  expect(vi.getTimerCount()).toBe(0);
});
