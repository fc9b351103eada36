// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { Freeze } from '@/core/navigation/Freeze';
import { sleep } from '@/core/timers';
import { pressOnContact, swallowSecondTap, useSteadyPress } from '.';

afterEach(cleanup);

/**
 * Renders a button with the handlers under test and plays the two halves of a touch on it
 * separately, so a test can look at the count in between.
 */
function drawKey() {
  const onPress = vi.fn();
  render(<button type="button" {...pressOnContact(onPress)} />);
  // `timeStamp` is read-only on an event, so it is defined anew on the object. That lets a tap
  // land a minute later without waiting.
  const send = (type: string, detail: number, timeStamp = performance.now()) => {
    const event = new PointerEvent(type, { pointerType: 'touch', detail, bubbles: true, cancelable: true });
    fireEvent(screen.getByRole('button'), Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
  };
  return {
    presses: () => onPress.mock.calls.length,
    land: (time: number) => send('pointerdown', 0, time),
    /** `count` is the browser's: 2 for the second tap of a double tap. */
    lift(count: number) {
      for (const type of ['mousedown', 'click']) send(type, count);
    },
  };
}

// The time of landing decides whether contact already counts. A hasty first tap isn't lost: it
// counts on the click instead, whereas a click with a count of 2 is dropped.
test.each([
  { what: 'the second tap of a double tap', after: 0, count: 2, onContact: 0, atEnd: 0 },
  { what: 'a hasty first tap', after: 0, count: 1, onContact: 0, atEnd: 1 },
  { what: 'a later tap', after: 60_000, count: 1, onContact: 1, atEnd: 1 },
])('a key that has just come up counts $what $atEnd times', ({ after, count, onContact, atEnd }) => {
  const key = drawKey();
  const cameUpAt = performance.now();
  swallowSecondTap();
  key.land(cameUpAt + after);
  expect(key.presses()).toBe(onContact);
  key.lift(count);
  expect(key.presses()).toBe(atEnd);

  // Whatever happened before, a tap a minute later counts exactly once, although it sends both a
  // contact and a click.
  key.land(cameUpAt + 60_000);
  key.lift(1);
  expect(key.presses()).toBe(atEnd + 1);
});

test('a tap does nothing where something else has come under the finger within the last half second', async () => {
  const onPress = vi.fn();
  // The button's text is passed as what is shown, and `onPress` receives the same text, so a tap
  // reveals which render answered it.
  function Place({ shown }: { shown: string }) {
    return <button type="button" onClick={useSteadyPress(shown, () => onPress(shown))} />;
  }
  const place = (shown: string, isHidden = false) => (
    <Freeze isHidden={isHidden} afterMs={0}>
      <Place shown={shown} />
    </Freeze>
  );
  const { rerender } = render(place('New Bill'));
  // Returns what this tap reported, or an empty string for nothing. `splice(0)` empties the record
  // for the next tap.
  const tap = () => {
    fireEvent.click(document.querySelector('button')!);
    return onPress.mock.calls.splice(0).join();
  };

  // What is there from the start can be pressed at once, as nothing was replaced under the finger.
  expect(tap()).toBe('New Bill');
  await sleep(10);
  rerender(place('16'));
  expect(tap()).toBe('');
  // Longer than the half second, so the same button with the same text answers again.
  await sleep(600);
  expect(tap()).toBe('16');

  rerender(place('16', true));
  await act(() => sleep(10));
  // The screen shows what it was left with, and catches up in the same frame.
  rerender(place('16'));
  // "16" gave way to "17" just as the screen came back, so the user never had "16" to aim at, and
  // the tap counts without delay.
  rerender(place('17'));
  expect(tap()).toBe('17');
  await sleep(10);
  expect(tap()).toBe('17');
  // The screen has been in view since, so this change blocks the tap again: coming back excuses
  // only the catching up.
  rerender(place('18'));
  expect(tap()).toBe('');
});
