// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react';
import { openTestTill, setUpCafe, table } from '@tests/support/cafe';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import type { ReactNode } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { onNotice } from '@/core/notices';
import { ENABLE_QUICK_SERVICE_MODE, SET_COMPANY_SCHEMA, SET_POSID } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { updateBill } from '@/sales/operations/bills';
import { useTillContext } from '@/till/hooks/useTillContext';
import { useAddToCart } from './useCart';
import { useOpenTrans } from './useOpenTrans';
import { useScheduledPrice } from './useScheduledPrice';

let terminal: TestTerminal;

beforeEach(async () => {
  terminal = await createTestTerminal();
  setUpCafe(terminal);
  // Vitest runs the returned function after each test. Without it the price test's fake clock and
  // the muted console would carry over into the next one.
  return () => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  };
});

function mount<Result>(useHook: () => Result) {
  const wrapper = ({ children }: { children: ReactNode }) => (
    <TerminalProvider terminal={terminal}>{children}</TerminalProvider>
  );
  const mounted = renderHook(useHook, { wrapper });
  // Unmounting takes the price hook's listener out of a set that outlives the test. One left
  // behind would keep that set from being empty, and the next test's first subscriber would start
  // no timer.
  onTestFinished(mounted.unmount);
  return mounted;
}

it('words what happens when bills are opened, through operations that keep their identity', () => {
  const titles: string[] = [];
  onTestFinished(onNotice(({ title }) => titles.push(title)));
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { result, rerender } = mount(() => ({ ...useOpenTrans(), add: useAddToCart() }));
  // Taken once, at the first render, and used to the end of the test: each call has to work on the
  // store and database as they are by then.
  const { openTrans, leaveClosedBill, isEmptyQuickHold, add } = result.current;
  rerender();
  expect(result.current.add).toBe(add);

  openTrans(table(1));
  add({ itemId: 'rice', qty: 1 });
  // Table 1 still has an unsent dish in the cart. Opening table 2 drops it, which gives the first
  // title.
  const paidId = openTrans(table(2));
  add({ itemId: 'rice', qty: 1 });
  // Written straight to the database, so the bill closes while it is still the open one.
  // `leaveClosedBill` then tells of it in a single banner.
  terminal.db.write((tx) => updateBill(tx, paidId, { status: 'Paid' }));
  leaveClosedBill();
  const billId = openTrans(table(2));
  terminal.store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
  expect(isEmptyQuickHold(billId)).toBe(true);
  // With a terminal ID that is not known, `openTrans` fails in three ways at once: a banner, a
  // console entry and the error itself, thrown on to the caller.
  terminal.store.dispatch(SET_POSID({ isSelected_POSID: 'unknown', isSelected_POSTitle: '' }));
  expect(() => openTrans(table(3))).toThrow();
  // Adding to the cart has no failure banner and no log title of its own. This error reaches the
  // console under "Error:", and `titles` stays at four.
  expect(() => add({ itemId: 'gone', qty: 1 })).toThrow('Item not found!');

  expect(logged.mock.calls.map(([title]) => title)).toEqual(['Open table error:', 'Error:']);
  expect(titles).toEqual([
    'Cleared Cart',
    'Table 2 is closed',
    'Add items before holding this order.',
    'Open table error: The outlet or the terminal is not known here yet.',
  ]);
});

it('changes a menu price on the minute', () => {
  vi.useFakeTimers({ now: new Date('2025-03-03T10:58:45') });
  const happyHour = { start: '11:00', end: '14:00', days: ['Mon'], label: '', price: 990 };
  const item = { price: 1250, isActiveScheduledPrice: true, scheduledPriceSettings: [happyHour] };
  const { result } = mount(() => useScheduledPrice(item));
  // From 10:58:45 the first tick is due after 15,000 ms, at 10:59:00, and the second after 75,000
  // ms, at 11:00:00 on a Monday. One millisecond before that the price is still 1250; the starting
  // minute itself already counts as happy hour.
  act(() => vi.advanceTimersByTime(74_999));
  expect(result.current).toBe(1250);
  act(() => vi.advanceTimersByTime(1));
  expect(result.current).toBe(990);
});

it("follows the till's settings, but not those of another company", async () => {
  const { result } = mount(useTillContext);
  expect(result.current).toMatchObject({ enabled: false, posId: 'POS1', operatorName: 'Aida' });
  await act(async () => openTestTill(terminal));
  expect(result.current.enabled).toBe(true);
  // Nothing closes the till here: the change of company is enough to turn `enabled` off.
  act(() => terminal.store.dispatch(SET_COMPANY_SCHEMA({ companySchema: 'other', companyName: '' })));
  expect(result.current.enabled).toBe(false);
});
