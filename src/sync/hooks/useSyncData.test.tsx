// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { useSyncData } from './useSyncData';

test('holds a result until it is closed, starts the next run afresh, and shows no other user anything', async () => {
  const world = await startTestStandins();
  const terminal = await openSignedInTerminal(world, world.addCompany());
  // Both hooks sit under one provider and share its terminal, so only separate state can keep
  // "other" idle while "own" runs.
  const { result, unmount } = renderHook(() => ({ own: useSyncData(), other: useSyncData() }), {
    wrapper: ({ children }) => <TerminalProvider terminal={terminal}>{children}</TerminalProvider>,
  });
  onTestFinished(unmount);
  // Taken from the first render and used after later ones, which works because the operations are
  // memoised per terminal.
  const { handleSyncDataSupabase, setIsLoadingSync } = result.current.own;
  // One failure only: the first run meets it, and the second gets through.
  world.addFault({ path: '/rest/v1/tax', kind: 'status', status: 403, times: 1 });

  expect(await act(() => handleSyncDataSupabase({ keepModalOpenOnResult: true }))).toBe(false);
  // The option keeps the loading flag set after the failure, with progress stopped at 99.
  expect(result.current).toMatchObject({
    own: { isLoadingSync: true, percentLoadingSync: 99, errorMsgSync: expect.stringMatching(/^Sync failed\.\ntax: /) },
    other: { isLoadingSync: false, hasErrorSync: false },
  });
  // Closing clears the loading flag alone; the error stays until the next run resets it.
  act(() => setIsLoadingSync(false));
  expect(result.current.own).toMatchObject({ isLoadingSync: false, hasErrorSync: true });

  expect(await act(() => handleSyncDataSupabase())).toBe(true);
  expect(result.current.own).toMatchObject({ isLoadingSync: false, percentLoadingSync: 100, hasErrorSync: false });
});
