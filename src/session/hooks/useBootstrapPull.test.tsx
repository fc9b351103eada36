// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react';
import { createTestTerminal, signIn, startTestStandins } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { SET_NEW_LOGIN } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { useBootstrapPull } from './useBootstrapPull';

test('waits for the network, rests after a failure, and runs once more when the network has been away', async () => {
  const world = await startTestStandins();
  const terminal = await createTestTerminal({ world });
  await signIn(terminal, world.addCompany());
  // The hook pulls only while newLogin is set and an outlet token is stored, so the flag is raised
  // before it is rendered.
  terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
  // The check comes after the switch, and its promise is returned so that act waits for its
  // result.
  const setNetwork = (state: 'up' | 'down') =>
    act(() => {
      world.setNetwork(state);
      return terminal.backend.checkNetwork();
    });
  await setNetwork('down');
  // The fault counts for one request only: the first pull fails on it, and the second finds the
  // outlets.
  world.addFault({ path: '/rest/v1/outlets', kind: 'status', status: 400, times: 1 });

  const { result, unmount } = renderHook(useBootstrapPull, {
    wrapper: ({ children }) => <TerminalProvider terminal={terminal}>{children}</TerminalProvider>,
  });
  onTestFinished(unmount);
  const eventually = (check: () => void) => waitFor(check, { timeout: 10_000 });
  expect(result.current).toMatchObject({ waitsForNetwork: true, isLoading: false });

  await setNetwork('up');
  await eventually(() => expect(result.current.hasFailed).toBe(true));

  // Nobody calls retry here. Going offline turns 'failed' back into 'due', and coming online
  // starts the second pull.
  await setNetwork('down');
  await setNetwork('up');
  await eventually(() =>
    expect([terminal.db.query('PosDetailsV2').count(), result.current.isLoading]).toEqual([1, false]),
  );

  // After a pull that succeeded, losing the network counts neither as waiting nor as a failure.
  await setNetwork('down');
  expect(result.current).toMatchObject({ waitsForNetwork: false, hasFailed: false });
});
