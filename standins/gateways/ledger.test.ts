import path from 'node:path';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, onTestFinished, vi } from 'vitest';
import { Ledger } from './ledger';

it('goes on from its file: what was paid can be refunded once, and what is open still ends', async () => {
  const file = path.join(temporaryFolder(), 'gateways.json');
  const onAnyEnd = vi.fn();
  const reopen = (before?: Ledger) => {
    before?.stop();
    const ledger = new Ledger(onAnyEnd, file);
    onTestFinished(() => ledger.stop());
    return ledger;
  };
  const values = { gateway: 'Fiuu', merchant: 'm', amount: 2350, currency: 'MYR' } as const;
  const first = reopen();
  first.end(first.open({ ...values, reference: 'paid' }, 600)!, 'paid');
  first.open({ ...values, reference: 'stale' }, 0);

  const second = reopen(first);
  expect(second.open({ ...values, reference: 'paid' }, 600)).toBeUndefined();
  expect(second.refund(second.find({ reference: 'paid' }), 2350)).toBeUndefined();
  await vi.waitFor(() => expect(onAnyEnd).toHaveBeenCalledWith(expect.objectContaining({ state: 'expired' })), 30_000);

  const third = reopen(second);
  expect(third.refund(third.find({ reference: 'paid' }), 1)).toBe('The amount cannot be refunded');
});
