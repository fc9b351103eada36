// @vitest-environment happy-dom
import '@/resources/texts';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { expect, onTestFinished, test } from 'vitest';
import { PinEntry, usePin } from './PinEntry';

/**
 * Refuses whatever is entered, and shows as text the PIN that the dots hide.
 */
function Door() {
  const entry = usePin();
  return (
    <>
      <PinEntry entry={entry} onEnter={entry.markRefused} />
      <output>{entry.pin}</output>
    </>
  );
}

test('a refused PIN stays in sight until it is corrected, or the next digit begins another', () => {
  render(<Door />);
  onTestFinished(cleanup);
  const typed = () => screen.getByRole('status').textContent;
  const type = (...keys: string[]) => {
    // Keys go to the body, not the pad, as the component listens at the window.
    for (const key of keys) fireEvent.keyDown(document.body, { key });
    return typed();
  };
  expect(type('1', '2', 'Enter')).toBe('12');
  expect(type('3')).toBe('3');
  // The 4 makes "34"; Backspace on the refused PIN shortens it and ends the refusal, which is why
  // the 5 then appends.
  expect(type('4', 'Enter', 'Backspace')).toBe('3');
  expect(type('5')).toBe('35');
});
