// @vitest-environment happy-dom
import '@/resources/texts';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { DropdownSelect } from '.';

afterEach(cleanup);

/**
 * The callbacks are mocks that change nothing, so the value stays "1" and the menu stays as
 * `isOpen` says, whatever is chosen.
 */
function createProps() {
  const options = [
    { label: 'None', value: '' },
    { label: 'Front', value: '1' },
    { label: 'Bar', value: '2' },
  ];
  return { options, value: '1', placeholder: 'Please select', onValueChange: vi.fn(), onOpenChange: vi.fn() };
}

// An empty string is an ordinary value here: it finds the option "None". Only a value without an
// option, such as "gone", falls back to the placeholder.
test.each([
  ['2', 'Bar'],
  ['', 'None'],
  ['gone', 'Please select'],
])('the value %j shows %j', (value, label) => {
  render(<DropdownSelect {...createProps()} value={value} />);
  expect(screen.getByRole('combobox').textContent).toBe(label);
});

test('choosing the selected option again reports it and asks the owner to close', async () => {
  const props = createProps();
  render(<DropdownSelect {...props} isOpen />);
  // Finding it with `selected: true` also proves that the value "1" marks "Front" in the menu.
  const option = await screen.findByRole('option', { name: 'Front', selected: true });
  fireEvent.pointerDown(option);
  fireEvent.click(option);
  expect(props.onValueChange.mock.calls).toEqual([['1']]);
  // The menu is only asked to close: with `isOpen` given, it is up to the owner to do so.
  expect(props.onOpenChange.mock.calls).toEqual([[false]]);
});

test('a list that loses the selected option chooses nothing by itself', async () => {
  const props = createProps();
  const { rerender } = render(<DropdownSelect {...props} isOpen />);
  await screen.findAllByRole('option');
  // `slice(2)` leaves only "Bar", so the value "1" has lost its option. The next render empties
  // the list altogether. Neither may be reported as a choice.
  rerender(<DropdownSelect {...props} options={props.options.slice(2)} isOpen />);
  rerender(<DropdownSelect {...props} options={[]} isOpen />);
  await screen.findByText('No data available');
  expect(props.onValueChange).not.toHaveBeenCalled();
});

test('a disabled dropdown opens for its owner only', async () => {
  const props = createProps();
  const { rerender } = render(<DropdownSelect {...props} isOpen={false} disabled />);
  fireEvent.click(screen.getByRole('combobox'));
  expect(props.onOpenChange).not.toHaveBeenCalled();
  // `disabled` stops the user's click on the trigger, but not an owner that sets `isOpen`.
  rerender(<DropdownSelect {...props} isOpen disabled />);
  expect(await screen.findAllByRole('option')).toHaveLength(3);
});
