// @vitest-environment happy-dom
import '@/resources/texts';
import { NavigationRouteContext } from '@react-navigation/core';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAppStore, SET_OPEN_TRANSACTION, SET_SEARCH_TRANSACTION_FILTER } from '@/core/store';
import { SearchBar } from './SearchBar';

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
const type = (value: string) => fireEvent.change(screen.getByRole('textbox'), { target: { value } });
/**
 * The timers set state and dispatch, so `act` lets React render the outcome before the next
 * assertion.
 */
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTime(milliseconds));

/**
 * Takes a store so that a test can fill it before the bar mounts.
 */
function openOn(name: string, store = createAppStore()) {
  render(
    <Provider store={store}>
      <NavigationRouteContext value={{ key: name, name }}>
        <SearchBar />
      </NavigationRouteContext>
    </Provider>,
  );
  press('Search');
  // Reads the store anew at each call. The item search comes first and the transaction search
  // second, which is the order of the expected pairs.
  return { store, searches: () => Object.values(store.getState().searchFilter) };
}

beforeEach(() => void vi.useFakeTimers());
// Unmounting comes first, so that the bar clears its timers on the same fake clock that made them.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

test.each([
  ['ItemScreen', ['laksa', '']],
  ['Transactions', ['', 'laksa']],
])('on %s the trimmed text is written once typing pauses', (route, written) => {
  const { searches } = openOn(route);
  expect(document.activeElement).toBe(screen.getByRole('textbox'));
  type('la');
  // Typing again after 499 ms starts the wait of 500 ms afresh. At 998 ms nothing is written yet,
  // and one millisecond more writes the second text.
  pass(499);
  type(' laksa ');
  pass(499);
  expect(searches()).toEqual(['', '']);
  pass(1);
  expect(searches()).toEqual(written);

  // Blanks trim to an empty text, which resets the search instead of setting it.
  type('  ');
  pass(500);
  expect(searches()).toEqual(['', '']);
});

test('closing leaves no search and no timer behind, and the field opens empty', () => {
  const { searches } = openOn('ItemScreen');
  type('kopi');
  pass(500);
  // Still waiting when the bar closes. A surviving timer would write it during the next 500 ms.
  type('kopi o');
  press('Close');
  press('Search');
  pass(500);
  expect(searches()).toEqual(['', '']);
  // Longer than the 180,000 ms of idling, so a timer left from the first bar would have closed the
  // second and `getByRole` would throw.
  pass(200_000);
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('');
});

test('three idle minutes close the bar and clear both searches', () => {
  const { store, searches } = openOn('ItemScreen');
  type('teh');
  pass(179_999);
  // Fills the search of the other route, to show that idling clears both and not just the one in
  // view.
  store.dispatch(SET_SEARCH_TRANSACTION_FILTER({ searchTransactionFilterInput: '412' }));
  expect(searches()).toEqual(['teh', '412']);
  pass(1);
  expect(searches()).toEqual(['', '']);
  expect(screen.queryByRole('textbox')).toBeNull();
});

test('a bar that went away writes nothing', () => {
  const { searches } = openOn('ItemScreen');
  type('teh');
  cleanup();
  pass(500);
  expect(searches()).toEqual(['', '']);
});

// On `ItemScreen` the bill's id is the bar's key, so a new bill mounts a new bar, which is closed
// and resets its search. On `Transactions` the key stays the same, and the bar remains open with
// its search.
test.each([
  ['ItemScreen', ['', '']],
  ['Transactions', ['', 'laksa']],
])('on %s a search ends with the bill it was made for, if any', (route, left) => {
  const { store, searches } = openOn(route);
  type('laksa');
  pass(500);
  type('laksa j');
  act(() => store.dispatch(SET_OPEN_TRANSACTION({ transactionId: 'next' })));
  // Short of the 500 ms that "laksa j" has to wait, so the transaction search still holds "laksa".
  pass(400);
  expect([searches(), screen.queryByRole('textbox') !== null]).toEqual([left, route === 'Transactions']);
});

test('a search left in the store by a restart or a logout does not filter on behind a new, empty bar', () => {
  const store = createAppStore();
  store.dispatch(SET_SEARCH_TRANSACTION_FILTER({ searchTransactionFilterInput: '412' }));
  expect(openOn('Transactions', store).searches()).toEqual(['', '']);
});
