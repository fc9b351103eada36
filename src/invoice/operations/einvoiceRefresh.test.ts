/*
 * Checks that a refresh reaches only the function registered for the same terminal, and that its
 * failure becomes a warning instead of a rejection.
 */
import { openTestDatabase } from '@tests/support/database';
import { expect, onTestFinished, test, vi } from 'vitest';
import { einvoiceConfigRefresher, refreshEinvoiceConfig } from './einvoiceRefresh';

test("runs the terminal's own refresher, and resolves without one or when it fails", async () => {
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warnings.mockRestore());
  // Two terminals are needed to show that the slots are separate; an object with just a database
  // is enough for one.
  const [ours, other] = [{ db: await openTestDatabase() }, { db: await openTestDatabase() }];
  const refresh = vi.fn(() => Promise.reject(new Error('offline')));
  einvoiceConfigRefresher(ours).current = refresh;

  await refreshEinvoiceConfig(other);
  expect(refresh).not.toHaveBeenCalled();
  await refreshEinvoiceConfig(ours);
  expect(refresh).toHaveBeenCalledOnce();
  expect(warnings).toHaveBeenCalledOnce();
});
