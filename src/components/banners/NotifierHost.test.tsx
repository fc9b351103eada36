// @vitest-environment happy-dom
import '@/resources/texts';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { StrictMode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Notice, showNotice, withdrawNotice } from '@/core/notices';
import { NotifierHost } from '.';

/**
 * Strict mode runs effects twice on mounting in development, so the host's subscriptions and
 * timers have to survive being torn down and set up again.
 */
const mount = (isKitchen = false) => render(<NotifierHost isKitchen={isKitchen} />, { wrapper: StrictMode });
/**
 * Gives an empty list when there are no banners, where `getAllByRole` would throw. Title and
 * description are joined as they stand, so the descriptions below bring their own space or colon.
 */
const shown = () => screen.queryAllByRole('button').map((banner) => banner.textContent);
const raise = (title: string, rest?: Partial<Notice>) =>
  act(() => showNotice({ title, alertType: 'success', ...rest }));

/** In steps, because one timer's render starts the next. */
function pass(milliseconds: number) {
  // Rounds up to whole steps: 250 would pass 300 milliseconds.
  for (let passed = 0; passed < milliseconds; passed += 100) act(() => vi.advanceTimersByTime(100));
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Notices outlive the host, so whatever is still showing or queued has to run out while a host
  // is mounted, or it would turn up in the next test.
  pass(20_000);
  cleanup();
  vi.useRealTimers();
});

test('what was said before the host mounted is shown for its whole time', () => {
  raise('Early', { description: ' news' });
  pass(10_000);
  mount();
  // The ten seconds before mounting do not count. A notice without a duration is still there after
  // 2900 milliseconds and gone by 3300.
  pass(2900);
  expect(shown()).toEqual(['Early news']);
  pass(400);
  expect(shown()).toEqual([]);
});

test('a burst waits its turn, and a tap makes room', () => {
  mount();
  for (const title of ['One', 'Two', 'Three', 'Four']) raise(title);
  raise('Five', { duration: 8000 });
  expect(shown()).toEqual(['One', 'Two', 'Three']);
  fireEvent.click(screen.getByText('Two'));
  pass(200);
  expect(shown()).toEqual(['One', 'Three', 'Four']);
  pass(10_000);
  // Five's eight seconds began when it got a place, not when it was raised, or they would be over
  // by now.
  expect(shown()).toEqual(['Five']);
});

test('what is said for a moment does not wait behind what stays for long', () => {
  mount();
  for (const title of ['One', 'Two', 'Three']) raise(title, { duration: 20_000 });
  raise('Now');
  expect(shown()).toEqual(['One', 'Two', 'Now']);
  pass(3500);
  // Three only made room for the short notice, and returns when that has gone.
  expect(shown()).toEqual(['One', 'Two', 'Three']);
});

test('a notice that comes again renews its banner, even one that is fading', () => {
  mount();
  raise('Saved');
  pass(2000);
  raise('Saved');
  // This ends between 2900 and 3300 milliseconds after the last raise, when the banner is on its
  // way out.
  pass(3000);
  raise('Saved');
  pass(2900);
  expect(shown()).toEqual(['Saved']);
});

test('a notice about the same thing takes the place of the last one, and leaves once it is withdrawn', () => {
  mount();
  raise('Printer A', { key: 'a', description: ': table 1', duration: 20_000 });
  raise('Printer B', { key: 'b', duration: 20_000 });
  raise('Printer A', { key: 'a', description: ': tables 1 and 2', duration: 20_000 });
  // The renewed notice keeps its first place and does not move behind Printer B.
  expect(shown()).toEqual(['Printer A: tables 1 and 2', 'Printer B']);
  act(() => withdrawNotice('a'));
  expect(shown()).toEqual(['Printer B']);
});

test("a kitchen screen tells what concerns it, and keeps no till's news for later", () => {
  const host = mount(true);
  raise('QR order', { duration: 60_000 });
  raise('Disk full', { duration: 60_000, isForKitchens: true });
  expect(shown()).toEqual(['Disk full']);
  host.rerender(<NotifierHost />);
  // As a till, the host now would show the order if the kitchen had kept it in the queue.
  expect(shown()).toEqual(['Disk full']);
  // Its minute outlasts the 20 seconds that pass after each test, so it is tapped away here.
  fireEvent.click(screen.getByText('Disk full'));
});

test('what stops the taps waits for its answer, whatever is tapped beside it', () => {
  mount();
  raise('Cleared Cart', { description: '2 × Latte', stopsTaps: true });
  pass(90_000);
  const beside = screen.getByRole('dialog').parentElement!;
  // Sends each stage of a press, so that the dialog would be caught closing on whichever of them
  // it listened to.
  for (const press of [fireEvent.pointerDown, fireEvent.mouseDown, fireEvent.mouseUp, fireEvent.click]) press(beside);
  expect(screen.getByRole('dialog').textContent).toContain('2 × Latte');
  fireEvent.click(screen.getByText('OK'));
  expect(screen.queryByRole('dialog')).toBeNull();
});
