// @vitest-environment happy-dom
import '@/resources/texts';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, expect, test } from 'vitest';
import { QtyStepper } from '.';

afterEach(cleanup);

/**
 * Feeds each reported number back as the value. The `output`, found by its role "status", shows
 * that number apart from the field, whose text may differ while typing.
 */
function Owner({ first, ...bounds }: { first: number; minimum?: number; maximum?: number }) {
  const [value, setValue] = useState(first);
  return (
    <>
      <QtyStepper label="Quantity" value={value} onChange={setValue} {...bounds} />
      <output>{value}</output>
    </>
  );
}

// 1.1 - 1 is 0.10000000000000009 before rounding. At a bound the button is disabled, so the second
// "less" from 0.5 does nothing. "9x9" becomes 99 and is cut to 12. Under a minimum of 5, a typed
// "1" stays in the field while the owner gets 5, so that "15" can still be completed. An emptied
// field reports nothing, and leaving it brings the 2 back.
test.each([
  { first: 1.1, steps: ['less'], shown: '0.1', value: '0.1' },
  { first: 0.5, steps: ['less', 'less'], shown: '0', value: '0' },
  { first: 0, maximum: 0, steps: ['more'], shown: '0', value: '0' },
  { first: 2, maximum: 3, steps: ['more', 'more'], shown: '3', value: '3' },
  { first: 2, maximum: 12, steps: ['9x9'], shown: '12', value: '12' },
  { first: 2, steps: [''], shown: '', value: '2' },
  { first: 2, steps: ['', 'leave'], shown: '2', value: '2' },
  { first: 8, minimum: 5, steps: ['1'], shown: '1', value: '5' },
  { first: 8, minimum: 5, steps: ['1', '15'], shown: '15', value: '15' },
])('from $first, $steps gives $value', ({ steps, shown, value, ...start }) => {
  render(<Owner {...start} />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  for (const step of steps) {
    if (step === 'less' || step === 'more') fireEvent.click(screen.getByRole('button', { name: `One ${step}` }));
    else if (step === 'leave') fireEvent.blur(field);
    else fireEvent.change(field, { target: { value: step } });
  }
  expect([field.value, screen.getByRole('status').textContent]).toEqual([shown, value]);
});

// With a fraction, the key in `data` counts and not the field's text: "1.253" gives 3, not 1253.
// Deleting has no `data`, so the field empties while the owner keeps 1.25.
test.each([
  { text: '1.2', data: null, shown: '', value: '1.25' },
  { text: '1.253', data: '3', shown: '3', value: '3' },
  { text: '3', data: '3', shown: '3', value: '3' },
])('typing in a weighed 1.25 starts afresh: $text gives $value', ({ text, data, shown, value }) => {
  render(<Owner first={1.25} />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  // Sent as an input event because the stepper reads `data` from it.
  fireEvent.input(field, { target: { value: text }, data });
  expect([field.value, screen.getByRole('status').textContent]).toEqual([shown, value]);
});
