// @vitest-environment happy-dom
import '@/resources/texts';
import { BaseNavigationContainer, createNavigationContainerRef, type ParamListBase } from '@react-navigation/core';
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { sampleBill } from '@tests/support/database';
import { createTestTerminal, startTestStandins } from '@tests/support/terminal';
import type { ComponentType } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { Stack } from '@/core/navigation';
import { ENABLE_QUICK_SERVICE_MODE, ENABLE_TESTING_MODE, SET_OPEN_TRANSACTION, SET_OUTLET } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import type { Terminal } from '@/core/terminal';
import { Modal } from '../dialogs';
import { AppHeader, ScreenHeader } from '.';

afterEach(cleanup);

/**
 * Gives null for a missing button, so it also serves to check absence. A string has to match the
 * whole name: "Open orders" does not find "Open orders, 1", but a pattern does.
 */
const button = (name: string | RegExp) => screen.queryByRole('button', { name });
const press = (name: string | RegExp) => fireEvent.click(button(name)!);
/**
 * Passes at once if there is no dialog, and otherwise waits for it to go.
 */
const dialogGone = () => waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

/**
 * An input of type button has the role of a button and takes its name from `value`, so
 * `press('Done')` finds it.
 */
const OpenOrders = ({ onClose }: { onClose: () => void }) => <input type="button" value="Done" onClick={onClose} />;
const Header = () => <AppHeader OpenOrders={OpenOrders} />;

/**
 * Renders inside a real stack, because the header takes the route's name from `useRoute`.
 */
function showHeader(terminal: Terminal, name: string) {
  render(
    <TerminalProvider terminal={terminal}>
      <BaseNavigationContainer>
        <Stack routes={[{ name, component: Header }]} />
      </BaseNavigationContainer>
    </TerminalProvider>,
  );
}

/**
 * Starts on the first route and pushes the second over it, so that going back has a screen to
 * return to.
 */
function pushCheckout(Below: ComponentType, Checkout: ComponentType) {
  const navigation = createNavigationContainerRef<ParamListBase>();
  const routes = [
    { name: 'ItemScreen', component: Below },
    { name: 'CheckoutScreen', component: Checkout },
  ];
  render(
    <BaseNavigationContainer ref={navigation}>
      <Stack routes={routes} />
    </BaseNavigationContainer>,
  );
  act(() => navigation.navigate('CheckoutScreen'));
  return navigation;
}

// The pill needs both quick service and `ItemScreen`, while the search depends on the route alone.
test.each([
  ['ItemScreen', true, { pill: true, search: true }],
  ['ItemScreen', false, { pill: false, search: true }],
  ['Transactions', true, { pill: false, search: true }],
  ['Settings', true, { pill: false, search: false }],
])('the header of %s with quick service %s', async (route, isEnabled_quickServiceMode, expected) => {
  const terminal = await createTestTerminal();
  terminal.store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode }));
  terminal.store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode: true }));
  showHeader(terminal, route);
  // No other bill is open here, so the pill's name is the bare text without a count.
  expect({ pill: Boolean(button('Open orders')), search: Boolean(button('Search')) }).toEqual(expected);
  // The badge has to come first and the clock last. The pattern leaves the middle open, which also
  // admits hours of two digits.
  expect(screen.getByRole('banner').textContent).toMatch(/^TESTING MODE.*\d:\d\d [AP]M$/);
});

test("the pill counts the outlet's other unpaid bills as they come, and opens their list", async () => {
  const terminal = await createTestTerminal();
  const { db, store } = terminal;
  // Creates the bills of one call in a single write, and waits inside `act` so that the pill has
  // rendered the new count.
  const addBills = (bills: Parameters<typeof sampleBill>[0][]) =>
    act(async () => db.write((tx) => bills.map((bill) => tx.create('TransactionV2', sampleBill(bill)))));
  store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
  store.dispatch(SET_OUTLET({ selectedOutlet_id: 'outlet-1', selectedOutlet_name: '' }));
  store.dispatch(SET_OPEN_TRANSACTION({ transactionId: 'open' }));
  showHeader(terminal, 'ItemScreen');

  // Only the last of the four counts: the first is the bill open on this terminal, the second is
  // paid and the third belongs to another outlet.
  await addBills([{ id: 'open' }, { status: 'Paid' }, { outletId: 'outlet-2' }, {}]);
  expect(button('Open orders, 1')?.textContent).toBe('Open orders1');
  // With the one from before this makes 100, the first number that is drawn as 99+ and still read
  // out in full.
  await addBills(Array(99).fill({}));
  expect(button('Open orders, 100')?.textContent).toBe('Open orders99+');

  // A pattern, since the name now ends in the count.
  press(/Open orders/);
  press('Done');
  await dialogGone();
});

test('the header says when the back end is out of reach', async () => {
  let isCut = false;
  const terminal = await createTestTerminal({
    world: await startTestStandins(),
    // Looks at `isCut` on each request, so the test can cut the connection after the terminal has
    // started.
    fetch: (send) => (input, init) => (isCut ? Promise.reject(new Error('cut')) : send(input, init)),
  });
  showHeader(terminal, 'Settings');
  expect(screen.queryByRole('img', { name: 'No Internet' })).toBeNull();
  isCut = true;
  // The cut shows only once a check has failed, so the test runs one and waits for it.
  await act(() => terminal.backend.checkNetwork());
  expect(screen.queryByRole('img', { name: 'No Internet' })).not.toBeNull();
});

// Each row gives the confirmation setting, the buttons pressed after the title, the route that
// remains and the number of `onAccept` calls. Cancelling stays on `CheckoutScreen` with no call.
test.each([
  [false, [], 'ItemScreen', 1],
  [true, ['Cancel'], 'CheckoutScreen', 0],
  [true, ['Confirm'], 'ItemScreen', 1],
])('going back with confirmation %s and the answer %j', async (hasConfirmation, answers, route, accepted) => {
  // Returns undefined, which is not false, so the header still goes back.
  const onAccept = vi.fn();
  const navigation = pushCheckout(
    () => null,
    () => <ScreenHeader screenTitle="Checkout" hasConfirmation={hasConfirmation} onAccept={onAccept} />,
  );
  // The title itself is the back button, so "Checkout" is pressed first and the answer, if any, in
  // the dialog.
  for (const name of ['Checkout', ...answers]) press(name);
  await dialogGone();
  expect(navigation.getCurrentRoute()?.name).toBe(route);
  expect(onAccept).toHaveBeenCalledTimes(accepted);
});

// `isOpen` stays true throughout, so the dialog can go and return only because its screen is
// covered and uncovered.
test('a dialog steps aside while its screen is covered, and comes back with it', async () => {
  const onClose = vi.fn();
  const navigation = pushCheckout(
    () => (
      <Modal isOpen onClose={onClose}>
        Left open
      </Modal>
    ),
    () => <ScreenHeader screenTitle="Checkout" />,
  );
  await dialogGone();
  // A hidden dialog must not take Escape, or it would ask to be closed while nobody sees it.
  fireEvent.keyDown(document.body, { key: 'Escape' });
  expect(onClose).not.toHaveBeenCalled();

  press('Checkout');
  expect(navigation.getCurrentRoute()?.name).toBe('ItemScreen');
  // Waits, as the dialog need not be there in the same moment as the route.
  await screen.findByRole('dialog');
});
