// @vitest-environment happy-dom
import '@/resources/texts';
import { BaseNavigationContainer } from '@react-navigation/core';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { collectNotices } from '@tests/support/printingCafe';
import { sampleBill, samplePos } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import type { ComponentType } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Stack } from '@/core/navigation';
import { ENABLE_TESTING_MODE, SET_IS_SYNCING, SET_OPEN_TRANSACTION, SET_OUTLET, SET_POSID } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { sleep } from '@/core/timers';
import { leaveBill } from '@/sales/operations/openBill';
import { ChangeTableModal } from './ChangeTableModal';
import { TableScreenBody } from './TableScreen';

// Without a layout, a virtual list has no room for any row.
beforeEach(() => void vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(400));
// Unmounting comes first, so components still leave under the mocked height; restoring then brings
// back the real getter and the real `console.error`.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const outletId = 'outlet';
/**
 * `getByRole` throws unless exactly one button matches, so every press also asserts that its
 * button is there and unique.
 */
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }));

/** Table 5 has two open bills, the later one stored first. Table 6 has a test bill. */
async function show(Screen: ComponentType) {
  const terminal = await createTestTerminal();
  terminal.store.dispatch(SET_OUTLET({ selectedOutlet_id: outletId, selectedOutlet_name: 'Main Street' }));
  terminal.store.dispatch(SET_POSID({ isSelected_POSID: 'POS1', isSelected_POSTitle: 'Counter' }));
  // Everything is stored in a single write before the first render, so the screen starts with the
  // whole outlet.
  terminal.db.write((tx) => {
    tx.create('PosDetailsV2', samplePos({ id: 'pos', POSID: 'POS1', TblLayoutType: 'normal_list' }));
    for (const name of ['5', '6']) tx.create('TableV2', { tableId: name, titleName: name, outletId, status: 'true' });
    for (const name of ['Hall', 'Garden']) tx.create('TableSectionV2', { sectionId: name, name, outletId, decor: [] });
    for (const [time, tableId] of [
      ['18:05', '5'],
      ['18:00', '5'],
      ['18:10', '6'],
    ] as const) {
      // The id is the time itself and also part of the receipt number. A test can thus find the
      // bill "#18:05" on screen with the id "18:05" and compare the same id with the open
      // transaction.
      const bill = {
        id: time,
        receiptNo: `#${time}`,
        startDatetime: new Date(`2026-03-01T${time}`),
        isTest: tableId === '6',
      };
      tx.create(
        'TransactionV2',
        sampleBill({ ...bill, tableId, tableName: tableId, outletId, posId: 'POS1', status: 'Unpaid' }),
      );
    }
  });
  render(
    <TerminalProvider terminal={terminal}>
      <BaseNavigationContainer>
        <Stack routes={[{ name: 'TableScreen', component: Screen }]} />
      </BaseNavigationContainer>
    </TerminalProvider>,
  );
  // Tests drive the screen through this terminal: a dispatch or a write here is what the rendered
  // components react to.
  return terminal;
}

test('a card with two bills lets staff choose, and a test bill holds its table only in testing mode', async () => {
  const terminal = await show(TableScreenBody);
  const receipts = () => [...document.querySelectorAll('bdi')].map(({ textContent }) => textContent);
  // Table 5 shows a count in place of a receipt number, and table 6 shows nothing, as testing mode
  // is still off.
  expect(receipts()).toEqual(['2 open bills']);
  act(() => void terminal.store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode: true })));
  expect(receipts()).toEqual(['2 open bills', '#18:10']);

  for (const id of ['18:00', '18:05', '18:10']) {
    // Two bills on one card take two taps: the card offers both, then the chosen one opens. Table
    // 6 has only 18:10, so its card opens that bill at once.
    if (id !== '18:10') press(/2 open bills/);
    press(new RegExp(id));
    expect(terminal.store.getState().openTrans.transactionId).toBe(id);
    // The bill must be left before the next round, because a tap does nothing while a transaction
    // is open.
    act(() => leaveBill(terminal));
  }
});

test('a tap on "New Bill" opens no order that another till has just put there', async () => {
  const { db, store } = await show(TableScreenBody);
  await act(async () => void db.write((tx) => tx.update('PosDetailsV2', 'pos', { TblLayoutType: 'auto_table' })));
  // The cells are queried anew on each call, so a later call shows what the grid holds by then.
  const cells = () => screen.getAllByRole('button').filter((card) => card.querySelector('[data-long]'));
  const place = cells()[0]!;
  expect(place.textContent).toBe('New Bill');
  await sleep(10);
  // An unpaid order for the same outlet, such as another till would create, takes the place that
  // the first cell offered for a new bill.
  const order = { id: 'other', tableName: '1', isAutoTable: true, outletId, status: 'Unpaid' } as const;
  await act(async () => void db.write((tx) => tx.create('TransactionV2', sampleBill(order))));
  // The very same DOM element now stands for the other order, so a finger already on its way to
  // "New Bill" would land on it.
  expect(cells()[0]).toBe(place);
  fireEvent.click(place);
  // The tap straight after the change must open nothing. After 600 ms the same tap on the same
  // element opens the order, so the cell is held back only briefly.
  expect(store.getState().openTrans.transactionId).toBe('');
  await sleep(600);
  fireEvent.click(place);
  expect(store.getState().openTrans.transactionId).toBe('other');
});

test("the view follows the POS's layout, and a sync covers it without losing the section", async () => {
  const { db, store } = await show(TableScreenBody);
  await act(async () => void db.write((tx) => tx.update('PosDetailsV2', 'pos', { TblLayoutType: 'floor_plan' })));
  press('Garden');
  // The element is kept, not just its name, so that the last assertion can tell a surviving button
  // from a new one that looks the same.
  const garden = screen.getByRole('button', { name: 'Garden', pressed: true });
  // Gives two flags: whether a progress bar is shown, and whether the button sits inside an inert
  // ancestor. `Boolean` turns a found element into true and null into false.
  const isCovered = () => [screen.queryByRole('progressbar'), garden.closest('[inert]')].map(Boolean);

  act(() => void store.dispatch(SET_IS_SYNCING(true)));
  expect(isCovered()).toEqual([true, true]);
  act(() => void store.dispatch(SET_IS_SYNCING(false)));
  expect(isCovered()).toEqual([false, false]);
  // Identity proves that the view stayed mounted during the sync; a remount would have made a new
  // button.
  expect(screen.getByRole('button', { name: 'Garden', pressed: true })).toBe(garden);
});

test('a refused merge says why, and leaves bill and dialog open', async () => {
  const onClose = vi.fn();
  // Collecting has to start before the press that raises the notice.
  const notices = collectNotices();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { db, store } = await show(() => <ChangeTableModal mode="merge" onClose={onClose} />);
  await act(async () => {
    store.dispatch(ENABLE_TESTING_MODE({ isEnabled_testingMode: true }));
    // 18:10 is the test bill of table 6, while both bills of table 5 are real, which is the mix
    // that the merge refuses.
    store.dispatch(SET_OPEN_TRANSACTION({ transactionId: '18:10' }));
  });
  press('5');
  expect(notices).toEqual(["error: A testing-mode bill can't be merged with a real bill."]);
  expect(onClose).not.toHaveBeenCalled();
  // The bill is looked up through the open transaction, so this fails both when the bill was
  // closed and when its status changed.
  expect(db.get('TransactionV2', store.getState().openTrans.transactionId)?.status).toBe('Unpaid');
});
