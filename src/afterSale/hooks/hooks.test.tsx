// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react';
import { CARD, checkOpenBill, enterPayment, order, pay, payPart, table } from '@tests/support/cafe';
import {
  BILLS_PATH,
  openTwoTerminals,
  PATIENT,
  pull,
  push,
  withhold,
  withSharedBill,
} from '@tests/support/twoTerminals';
import type { ReactNode } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startPaymentsFollowing } from '@/checkout/operations/payments';
import { transItemsOf } from '@/core/database';
import { type Notice, onNotice } from '@/core/notices';
import { TerminalProvider } from '@/core/TerminalProvider';
import type { Terminal } from '@/core/terminal';
import { completeTransaction } from '@/sales/operations/completion';
import { openTrans } from '@/sales/operations/openBill';
import { startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { syncTransactionsSupa_byId } from '@/sync/operations/bills/billPull';
import { usePaidBillActions } from './usePastBill';
import { useSplit } from './useSplit';

/**
 * Mounts a hook under the provider of one terminal, so that a test can choose whose side it looks
 * at. The whole result is returned, as `current` changes with later renders.
 */
function renderAt<Result>(terminal: Terminal, useHook: () => Result) {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TerminalProvider terminal={terminal}>{children}</TerminalProvider>
  );
  const { result, unmount } = renderHook(useHook, { wrapper });
  onTestFinished(unmount);
  return result;
}

beforeEach(() => {
  // Keeps the warning of a failed pull out of the output, and lets the first test wait for it.
  // Vitest runs the returned function after each test.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

test('the split asks again for a part that it could not get, and then offers the rest', async () => {
  const setting = await openTwoTerminals();
  const { a, b, world } = setting;
  const billId = order(a, 1, { itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 1 });
  const part = payPart(a, transItemsOf(a.db, billId).slice(0, 1).all());
  await push(a);
  // B pulls the bill while the part is held back, so its split opens with the id of a part that it
  // does not have.
  const deliver = withhold(setting, part.id);
  await syncTransactionsSupa_byId(b, billId);
  openTrans(b, table(1));
  deliver();
  // Only one fetch fails. The first pull warns and the next, five seconds later, gets the part,
  // which is why this test has a longer timeout.
  world.addFault({ path: BILLS_PATH, method: 'GET', kind: 'status', status: 400, times: 1 });

  const split = renderAt(b, useSplit);
  await waitFor(
    () => expect(console.warn).toBeCalledWith(expect.stringContaining('split part'), expect.anything()),
    PATIENT,
  );
  // While a part is missing, nothing is offered: B cannot tell yet that the rice is paid.
  expect(split.current).toMatchObject({ missingPartIds: [part.id], offered: [] });
  await waitFor(() => expect(split.current.offered).toMatchObject([{ line: { itemId: 'tea' } }]), PATIENT);
}, 30_000);

test('a payment entered for the whole table goes along into the split that another terminal has begun', async () => {
  const { a, b } = await openTwoTerminals();
  onTestFinished(startPriceSummaryUpdater(a));
  const billId = order(a, 1, { itemId: 'rice', qty: 2 }, { itemId: 'tea', qty: 1 });
  await push(a);
  await syncTransactionsSupa_byId(b, billId);
  openTrans(b, table(1));
  enterPayment(a, CARD);
  // Pays one of the two rice, which takes 1000 off the 2335 that A has entered a payment for.
  payPart(b, [{ ...transItemsOf(b.db, billId).where("itemId == 'rice'").first()!, qty: 1 }]);
  await push(b);
  await syncTransactionsSupa_byId(a, billId);

  const told: number[][] = [];
  onTestFinished(startPaymentsFollowing(a, (...totals) => told.push(totals)));
  renderAt(a, useSplit);
  // Told once, with the total before B's part was paid and the one after.
  await waitFor(() => expect(told).toEqual([[2335, 1335]]));
  // The payment keeps the 2335 that was entered, though only 1335 is left to pay.
  expect(completeTransaction(a, checkOpenBill(a))).toMatchObject({
    grandTotal: 1335,
    payments: [{ payMethodName: 'Card', payAmt: 2335 }],
  });
  expect(a.db.get('TransactionV2', billId)?.status).toBe('Split');
});

test('a refund reminds of the second payment that it does not give back', async () => {
  const { a, b, billId } = await withSharedBill();
  // Both terminals pay before either has pushed, so A learns of B's card payment only from the
  // pull.
  pay(a);
  pay(b, CARD);
  await push(a);
  await push(b);
  await pull(a);
  const notices: Notice[] = [];
  onTestFinished(onNotice((notice) => notices.push(notice)));

  const actions = renderAt(a, usePaidBillActions);
  await act(async () => actions.current.refundBill(billId, 'Cold'));
  expect(notices).toMatchObject([{ description: expect.stringContaining('Second payment on POS2: Card') }]);
});
