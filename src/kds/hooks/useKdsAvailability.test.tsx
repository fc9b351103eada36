// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { openTestDatabase, sampleCompany } from '@tests/support/database';
import { expect, test } from 'vitest';
import { AppDatabaseProvider } from '@/core/database';
import { useKdsAvailability } from './useKdsAvailability';

test("the kitchen display follows the company's switch, and is off without a company", async () => {
  const db = await openTestDatabase();
  const { result, unmount } = renderHook(useKdsAvailability, {
    wrapper: ({ children }) => <AppDatabaseProvider database={db}>{children}</AppDatabaseProvider>,
  });
  // No company has been written yet, so the query has no first row, and the comparison with true
  // turns that into false.
  expect(result.current).toEqual({ available: false, switchOn: false });

  // The write runs inside act, so that the render which it causes is finished before the next
  // expectation reads the result.
  await act(async () => db.write((tx) => tx.create('Company', sampleCompany({ id: 'ours', is_enabled_kds: true }))));
  expect(result.current).toEqual({ available: true, switchOn: true });

  await act(async () => db.write((tx) => tx.update('Company', 'ours', { is_enabled_kds: false })));
  expect(result.current.available).toBe(false);
  unmount();
});
