/*
 * Runs the price summary updater against a test terminal and checks what reaches the store. Each
 * test changes the cart, the bill's lines or the checkout figures, then waits a turn, because the
 * updater prices in a microtask after the synchronous block. A store subscriber set up before each
 * test collects the grand totals, so a needless dispatch shows up as an extra entry.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { order, setUpCafe, table } from '@tests/support/cafe';
import { sampleLine } from '@tests/support/database';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { type Notice, onNotice } from '@/core/notices';
import {
  SET_BILL_DISC,
  SET_MEMBERSHIP_POINTS_DISCOUNT,
  SET_SEARCH_ITEM_FILTER,
  SET_VOUCHER_DISCOUNT_CENTS,
} from '@/core/store';
import { addToCart, submitCart } from './cart';
import { leaveBill, openTrans } from './openBill';
import { startPriceSummaryUpdater } from './priceSummaryUpdater';

let terminal: TestTerminal;
let stop: () => void;
let totals: number[];

const summary = () => terminal.store.getState().priceSummary;
const lineArrives = (transactionId: string) =>
  terminal.db.write((tx) => tx.create('TransItemV2', sampleLine({ transactionId })));

beforeEach(async () => {
  terminal = await createTestTerminal();
  setUpCafe(terminal);
  stop = startPriceSummaryUpdater(terminal);
  totals = [];
  let last = summary();
  // Compares by identity, so even a new summary with an equal total would be recorded.
  terminal.store.subscribe(() => {
    if (summary() !== last) totals.push(summary().grandTotal);
    last = summary();
  });
  // Vitest runs a function returned from `beforeEach` as cleanup after the test.
  return stop;
});

it('follows cart and open bill, and tells the store only what changed', async () => {
  const { billId } = openTrans(terminal, table(1));
  for (const step of [
    () => addToCart(terminal, { itemId: 'rice', qty: 1 }),
    () => submitCart(terminal, billId),
    () => lineArrives('another bill'),
    () => [lineArrives(billId), lineArrives(billId)],
    () => leaveBill(terminal),
    () => lineArrives(billId),
    () => openTrans(terminal, table(1)),
    () => [addToCart(terminal, { itemId: 'rice', qty: 1 }), stop()],
  ]) {
    step();
    // `setImmediate` fires only once the microtask queue is empty, so the scheduled update has run
    // by then.
    await nextTurn();
  }
  // Submitting keeps 1000; two lines arriving together give one step to 3000. The line added while
  // the bill is closed counts on reopening: 4000. The last step's `stop()` cancels the update
  // already queued.
  expect(totals).toEqual([1000, 3000, 0, 4000]);
});

it("follows the member's points", async () => {
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  terminal.store.dispatch(SET_MEMBERSHIP_POINTS_DISCOUNT(300));
  await nextTurn();
  // Nothing is paid yet: 300 - 1000 = -700.
  expect(summary()).toMatchObject({ change: -700, pointsDiscountCents: 300 });
});

it.each([
  ['between 0 and 100', SET_BILL_DISC({ billDiscFeat: 2, billDiscParam: 101 })],
  ['an integer', SET_VOUCHER_DISCOUNT_CENTS(Number.NaN)],
])('shows one banner and an unpaid zero summary for a figure that is not %s', async (message, action) => {
  const notices: Notice[] = [];
  onTestFinished(onNotice((notice) => notices.push(notice)));
  order(terminal, 1, { itemId: 'rice', qty: 1 });
  await nextTurn();
  terminal.store.dispatch(action);
  await nextTurn();
  // Reaches the updater but changes no pricing input, so the bad figure is not priced again and no
  // second banner appears.
  terminal.store.dispatch(SET_SEARCH_ITEM_FILTER({ searchItemFilterInput: 'tea' }));
  await nextTurn();
  expect(summary()).toMatchObject({ grandTotal: 0, isPaid: false });
  expect(notices).toMatchObject([{ alertType: 'error', title: expect.stringContaining(message) }]);
});
