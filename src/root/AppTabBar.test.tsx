// @vitest-environment happy-dom
import '@/resources/texts';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AppTabBar, type TabRoute } from './AppTabBar';

const route: TabRoute = { name: 'Order', title: 'navigation.order', icon: null, component: () => null };

beforeEach(() => void vi.useFakeTimers());
// Unmounts while the fake clock still runs, so that the clean-up of a component meets the same
// timers that it set.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test('holding a tab is a long press and nothing else; the next key or tap presses it again', () => {
  const heard: string[] = [];
  const tab = { route, isFocused: false, press: () => heard.push('press'), longPress: () => heard.push('long') };
  render(<AppTabBar tabs={[tab]} />);
  const button = screen.getByRole('button');
  // Plays what a browser sends for one touch: down, up, then a click with detail 1. That click
  // comes after a long hold too, and the button has to swallow it then.
  const touchFor = (milliseconds: number) => {
    fireEvent.pointerDown(button);
    vi.advanceTimersByTime(milliseconds);
    fireEvent.pointerUp(button);
    fireEvent.click(button, { detail: 1 });
  };

  // 500 ms is just enough for a long press, and 499 ms below is just too short. A click with
  // detail 0 is what a key makes. So the three give "long", "press", "press".
  touchFor(500);
  vi.runAllTimers();
  fireEvent.click(button, { detail: 0 });
  touchFor(499);
  vi.runAllTimers();
  expect(heard).toEqual(['long', 'press', 'press']);
});
