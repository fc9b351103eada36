// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { order, setUpCafe } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { type ReactNode, StrictMode } from 'react';
import { expect, it, onTestFinished } from 'vitest';
import { onNotice } from '@/core/notices';
import { TerminalProvider } from '@/core/TerminalProvider';
import { useCampaignListing } from './useCampaignListing';
import { useVoucherCampaigns } from './useVoucherCampaigns';

// Runs both hooks against one terminal, then uses up the voucher behind their backs to see that
// each notices the change in the database.
it('keep the store and the tiles current, and word a voucher that falls off', async () => {
  const terminal = await createTestTerminal();
  const { db, store } = terminal;
  setUpCafe(terminal);
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  const campaign = { id: crypto.randomUUID(), title: 'Five', discountAmount: 500, createdAt: terminal.now() };
  const voucher = db.write((tx) => tx.create('Voucher', campaign));
  const titles: string[] = [];
  // onNotice returns its unsubscribe function, which is handed on so that the listener goes away
  // even if an expectation fails.
  onTestFinished(onNotice(({ title }) => titles.push(title)));
  // StrictMode runs effects, cleans them up and runs them again on mount, so both subscriptions
  // have to survive a restart.
  const wrapper = ({ children }: { children: ReactNode }) => (
    <StrictMode>
      <TerminalProvider terminal={terminal}>{children}</TerminalProvider>
    </StrictMode>
  );
  const { result, unmount } = renderHook(() => ({ checkout: useVoucherCampaigns(), page: useCampaignListing() }), {
    wrapper,
  });
  onTestFinished(unmount);

  await act(async () => void result.current.checkout.addVoucher(voucher.id));
  expect(result.current.checkout.appliedVoucherIds).toEqual([voucher.id]);
  expect(store.getState().membership.voucherDiscountCents).toBe(500);
  expect([result.current.page.grandTotal, result.current.page.getRemainingUses(voucher)]).toEqual([1000, 1]);

  // The redemption is written straight to the database, not through the hook, and takes the
  // remaining uses from 1 to 0.
  const use = { id: crypto.randomUUID(), voucherId: voucher.id, redeemedAt: terminal.now(), isSynced: true };
  await act(async () => void db.write((tx) => tx.create('VoucherRedemption', use)));
  // Comparing the whole list also proves that the refusal is announced only once.
  expect(titles).toEqual(['This voucher has no uses left.']);
  expect(store.getState().voucherSummary.summary).toBeNull();
  expect(result.current.page.getRemainingUses(voucher)).toBe(0);
});
