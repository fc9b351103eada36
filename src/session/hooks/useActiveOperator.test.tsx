// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { openTestDatabase, sampleOperator, sampleOutlet } from '@tests/support/database';
import { addOperator } from '@tests/support/operators';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { expect, test } from 'vitest';
import { AppDatabaseProvider, DEFAULT_OPERATOR } from '@/core/database';
import {
  CLEAR_OPEN_TRANSACTION,
  createAppStore,
  LOGIN_USER,
  LOGOUT_USER,
  SET_OPEN_TRANSACTION,
  SET_OUTLET,
} from '@/core/store';
import { useActiveOperator } from './useActiveOperator';
import { usePinRequest } from './usePinRequest';

/**
 * Each call makes a fresh database and store, so the tests share no state, and the wrapper hands
 * both to the rendered hooks.
 */
async function openPlace() {
  const db = await openTestDatabase();
  const store = createAppStore();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <AppDatabaseProvider database={db}>
      <Provider store={store}>{children}</Provider>
    </AppDatabaseProvider>
  );
  return { db, store, wrapper };
}

test('the acting operator follows the outlet, the login and the rights', async () => {
  const { db, store, wrapper } = await openPlace();
  db.write((tx) => {
    tx.create('OutletV2', sampleOutlet({ id: 'kiosk' }));
    tx.create('OutletV2', sampleOutlet({ id: 'hall', isEnableOperator: true }));
    tx.create('OperatorV2', sampleOperator({ id: 'aida', operatorNo: 7, operatorName: 'Aida' }));
  });
  const { result, rerender, unmount } = renderHook(useActiveOperator, { wrapper });
  const actingAfter = async (change: () => unknown) => {
    // The async act lets the updates that the change sets off settle first; without it the next
    // line could still read the operator of the previous step.
    await act(async () => change());
    return result.current.effectiveOperator;
  };
  const choose = (id: string) => store.dispatch(SET_OUTLET({ selectedOutlet_id: id, selectedOutlet_name: id }));
  // The token is Aida's operatorNo as text, '7' for 7. No operatorId is sent, unlike in the second
  // test's login.
  const logIn = () => store.dispatch(LOGIN_USER({ userName: 'Aida', userToken: '7' }));
  const allowRefunds = () => db.write((tx) => tx.update('OperatorV2', 'aida', { ableRefunds: true }));
  const dropOperators = () => db.write((tx) => tx.update('OutletV2', 'hall', { isEnableOperator: false }));

  // These steps build on one another. At 'kiosk' the default operator acts without a login, while
  // 'hall' has operators enabled, so nobody acts there until Aida logs in.
  expect(await actingAfter(() => choose('kiosk'))).toBe(DEFAULT_OPERATOR);
  expect(await actingAfter(() => choose('hall'))).toBeUndefined();
  expect(await actingAfter(logIn)).toMatchObject({ id: 'aida', ableRefunds: false });
  // Only the database changes here, with no new login, which shows that rights are read live and
  // not frozen at the login.
  expect(await actingAfter(allowRefunds)).toMatchObject({ id: 'aida', ableRefunds: true });

  // toBe compares identity: a render without a change has to return the same object, or whatever
  // depends on it would run again for nothing.
  const before = result.current;
  rerender();
  expect(result.current).toBe(before);

  expect(await actingAfter(() => store.dispatch(LOGOUT_USER()))).toBeUndefined();
  // Nobody is logged in at this point, yet the default operator is back, because the outlet no
  // longer uses operators.
  expect(await actingAfter(dropOperators)).toBe(DEFAULT_OPERATOR);
  unmount();
});

test('whoever came in without a PIN keeps every right until a PIN is asked for, between two orders', async () => {
  const { db, store, wrapper } = await openPlace();
  db.write((tx) => tx.create('OutletV2', sampleOutlet({ id: 'hall' })));
  store.dispatch(SET_OUTLET({ selectedOutlet_id: 'hall', selectedOutlet_name: 'Hall' }));
  // No operator exists in the database yet, so this session belongs to somebody who came in
  // without a PIN.
  store.dispatch(LOGIN_USER({ userName: 'Cashier OP', userToken: '0' }));
  // Both hooks run in one component and give a pair: whether a PIN is asked for, and whether the
  // default operator is acting. The last two columns of the steps follow this order.
  const useBoth = () => [usePinRequest(), useActiveOperator().effectiveOperator === DEFAULT_OPERATOR];
  const { result, unmount } = renderHook(useBoth, { wrapper });
  const usePins = (isEnableOperator: boolean) => db.write((tx) => tx.update('OutletV2', 'hall', { isEnableOperator }));
  // Filled by the step that creates Aida and read by later ones. That works because each change is
  // a function, run only when its turn comes.
  let aida = '';

  // Each row keeps the effects of the rows before it, so their order matters. Aida's PIN, for
  // example, changes nothing while the table is open, and the request turns up one row later, when
  // the table is left. The cook's PIN does not count because it is for attendance only. In the
  // last row Aida's record is gone: a PIN is asked for, as Ben still has one, but the full rights
  // do not come back.
  const steps: [step: string, change: () => unknown, isAsked: boolean, hasEveryRight: boolean][] = [
    ['the outlet uses PINs, but nobody has one', () => usePins(true), false, true],
    ['the cook only clocks in', () => addOperator(db, { pin: '1', isAttendanceOnly: true }), false, true],
    ['a table is open', () => store.dispatch(SET_OPEN_TRANSACTION({ transactionId: 'bill' })), false, true],
    ['Aida has a PIN', () => (aida = addOperator(db, { pin: '2', operatorNo: 7 }).id), false, true],
    ['the table is left', () => store.dispatch(CLEAR_OPEN_TRANSACTION()), true, true],
    ['the owner thinks better of it', () => usePins(false), false, true],
    ['and again', () => usePins(true), true, true],
    [
      'Aida logs in',
      () => store.dispatch(LOGIN_USER({ userName: 'Aida', userToken: '7', operatorId: aida })),
      false,
      false,
    ],
    ['Ben joins', () => addOperator(db, { pin: '3', operatorNo: 8 }), false, false],
    ['Aida leaves the staff', () => db.write((tx) => tx.delete('OperatorV2', aida)), true, false],
  ];
  for (const [step, change, ...expected] of steps) {
    await act(async () => change());
    // A soft expectation lets the remaining steps run after a mismatch, and the step's name tells
    // which one failed.
    expect.soft(result.current, step).toEqual(expected);
  }
  unmount();
});
