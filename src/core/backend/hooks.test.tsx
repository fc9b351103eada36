// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { createTestTerminal } from '@tests/support/terminal';
import type { ReactNode } from 'react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { SET_COMPANY_SCHEMA } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { useCompanySchema, useNetworkStatus } from './hooks';

/**
 * Mounts the hook under a provider and hands back the terminal beside the render result, so that a
 * test can change the same database and store the hook reads from.
 */
async function render<Result>(hook: () => Result) {
  const terminal = await createTestTerminal();
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TerminalProvider terminal={terminal}>{children}</TerminalProvider>
  );
  return { terminal, ...renderHook(hook, { wrapper }) };
}

it('follows the network link', async () => {
  const { result } = await render(useNetworkStatus);
  expect(result.current.isOnline).toBe(true);
  // The event carries no state of its own, so the getter has to answer false before the event is
  // dispatched.
  const link = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  onTestFinished(() => link.mockRestore());
  act(() => void dispatchEvent(new Event('offline')));
  expect(result.current.isOnline).toBe(false);
});

it("prefers the sign-in's schema to the stored company's", async () => {
  const { terminal, result } = await render(useCompanySchema);
  // The rendered value and the resolved one are read together; being async, this also rejects when
  // resolving does.
  const both = async () => [result.current.companySchema, await result.current.resolveCompanySchema()];
  expect(result.current.companySchema).toBe('');
  await expect(both()).rejects.toThrow('Missing user context for company schema.');

  const blank = { short_id: '', title: '', description: '', company_sign: '', currency: '', location: '' };
  const company = { ...blank, id: '1', created_at: new Date(), company_schema: 'stored' };
  // Awaiting the async act gives database listeners, which are told in a microtask, time to
  // re-render the hook before the next read.
  await act(async () => void terminal.db.write((tx) => tx.create('Company', company)));
  expect(await both()).toEqual(['stored', 'stored']);

  // The stored company is still there, so this shows precedence as well as trimming: ' signed_in '
  // comes out as 'signed_in'.
  act(() => void terminal.store.dispatch(SET_COMPANY_SCHEMA({ companySchema: ' signed_in ', companyName: '' })));
  expect(await both()).toEqual(['signed_in', 'signed_in']);
});
