// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { openTestDatabase, sampleOperator, sampleOutlet } from '@tests/support/database';
import { Provider } from 'react-redux';
import { expect, test } from 'vitest';
import { AppDatabaseProvider, DEFAULT_OPERATOR } from '@/core/database';
import { createAppStore, LOGIN_USER, LOGOUT_USER, SET_OUTLET } from '@/core/store';
import { useActiveOperator } from './useActiveOperator';

test('the acting operator follows the outlet, the login and the rights', async () => {
  const db = await openTestDatabase();
  const store = createAppStore();
  db.write((tx) => {
    tx.create('OutletV2', sampleOutlet({ id: 'kiosk' }));
    tx.create('OutletV2', sampleOutlet({ id: 'hall', isEnableOperator: true }));
    tx.create('OperatorV2', sampleOperator({ id: 'aida', operatorNo: 7, operatorName: 'Aida' }));
  });
  const { result, rerender, unmount } = renderHook(useActiveOperator, {
    wrapper: ({ children }) => (
      <AppDatabaseProvider database={db}>
        <Provider store={store}>{children}</Provider>
      </AppDatabaseProvider>
    ),
  });
  const actingAfter = async (change: () => unknown) => {
    await act(async () => change());
    return result.current.effectiveOperator;
  };
  const choose = (id: string) => store.dispatch(SET_OUTLET({ selectedOutlet_id: id, selectedOutlet_name: id }));
  const logIn = () => store.dispatch(LOGIN_USER({ userName: 'Aida', userToken: '7' }));
  const allowRefunds = () => db.write((tx) => tx.update('OperatorV2', 'aida', { ableRefunds: true }));
  const dropOperators = () => db.write((tx) => tx.update('OutletV2', 'hall', { isEnableOperator: false }));

  expect(await actingAfter(() => choose('kiosk'))).toBe(DEFAULT_OPERATOR);
  expect(await actingAfter(() => choose('hall'))).toBeUndefined();
  expect(await actingAfter(logIn)).toMatchObject({ id: 'aida', ableRefunds: false });
  expect(await actingAfter(allowRefunds)).toMatchObject({ id: 'aida', ableRefunds: true });

  const before = result.current;
  rerender();
  expect(result.current).toBe(before);

  expect(await actingAfter(() => store.dispatch(LOGOUT_USER()))).toBeUndefined();
  expect(await actingAfter(dropOperators)).toBe(DEFAULT_OPERATOR);
  unmount();
});
