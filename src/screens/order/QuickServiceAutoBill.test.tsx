// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render } from '@testing-library/react';
import { setUpCafe } from '@tests/support/cafe';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it, onTestFinished, vi } from 'vitest';
import { onNotice } from '@/core/notices';
import { ENABLE_QUICK_SERVICE_MODE, SET_POSID } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { leaveBill } from '@/sales/operations/openBill';
import { QuickServiceAutoBill } from './QuickServiceAutoBill';

/**
 * Prepares a café terminal in quick service mode. Rendering is left to `show`, so a test can first
 * set the clock or the POS that the component meets when it mounts.
 */
async function openCounter() {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  terminal.store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
  // Unmounting comes before the real clock returns, so timers set on the fake clock can still be
  // cancelled there.
  onTestFinished(() => {
    cleanup();
    vi.useRealTimers();
  });
  const show = () =>
    render(
      <TerminalProvider terminal={terminal}>
        <QuickServiceAutoBill />
      </TerminalProvider>,
    );
  // Reads the store anew with each call, so it follows the component from one order to the next.
  // Undefined while no order is open.
  const openBill = () => terminal.db.get('TransactionV2', terminal.store.getState().openTrans.transactionId);
  return { terminal, show, openBill };
}

it('opens the next order after a hold, and at midnight gives it the first number of the day, cart and all', async () => {
  const { terminal, show, openBill } = await openCounter();
  // Months count from 0, so this is 3 March, with 29 minutes and 40 seconds left until midnight.
  vi.useFakeTimers({ now: new Date(2026, 2, 3, 23, 30, 20) });
  show();
  // Submitting and leaving puts the first order on hold, which makes the component open a second.
  act(() => {
    addToCart(terminal, { itemId: 'cake', qty: 1 });
    submitCart(terminal, openBill()!.id);
    leaveBill(terminal);
  });
  addToCart(terminal, { itemId: 'cake', qty: 2 });
  // 29 minutes and 39 seconds lead to 23:59:59, one second short of midnight, where the order must
  // still have its old number.
  act(() => vi.advanceTimersByTime(29 * 60_000 + 39_000));
  expect(openBill()?.tableName).toBe('2');
  // Settles the first order, so the second is the one still unpaid when the day changes.
  terminal.db.write((tx) => {
    for (const { id } of tx.query('TransactionV2').where("tableName == '1'").all())
      tx.update('TransactionV2', id, { status: 'Paid' });
  });

  // The last second reaches midnight. The open order becomes number 1, the cart still belongs to
  // it with its two cakes, and the count of two shows that no third order was left behind.
  act(() => vi.advanceTimersByTime(1000));
  expect(openBill()?.tableName).toBe('1');
  expect(terminal.store.getState().cartList).toMatchObject({ transactionId: openBill()!.id, cartItems: [{ qty: 2 }] });
  expect(terminal.db.query('TransactionV2').count()).toBe(2);
});

it('waits for a POS, tells of a failure, and tries again with the next tap', async () => {
  const { terminal, show, openBill } = await openCounter();
  const choosePos = (id: string) =>
    act(() => terminal.store.dispatch(SET_POSID({ isSelected_POSID: id, isSelected_POSTitle: id })));
  const notices: string[] = [];
  // What `onNotice` returns is run when the test ends, so the listener doesn't outlive it.
  onTestFinished(onNotice(({ title }) => notices.push(title)));
  choosePos('');
  show();
  expect(notices).toEqual([]);
  // Set up before the POS is chosen, because that choice sets off the first attempt to open an
  // order.
  refuseNextWrite(terminal);
  choosePos('POS1');
  expect([openBill(), notices]).toEqual([undefined, [expect.stringContaining('Open order error:')]]);
  // Two taps for one order: the first tries again and succeeds, the second must neither open
  // another nor add a notice.
  for (let tap = 0; tap < 2; tap++) fireEvent.pointerDown(document.body);
  expect([openBill()?.tableName, terminal.db.query('TransactionV2').count(), notices.length]).toEqual(['1', 1, 1]);
});
