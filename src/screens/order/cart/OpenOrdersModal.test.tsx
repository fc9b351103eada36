// @vitest-environment happy-dom
import '@/resources/texts';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { sampleBill } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SET_OUTLET } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { OpenOrdersModal } from './OpenOrdersModal';

// Without a layout, a virtual list has no room for any row.
beforeEach(() => void vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(800));
// The `clientHeight` spy sits on a prototype that all elements share, so it is taken off again
// once the rendered tree is gone.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

test('while the open orders are shown each keeps its place, and a closed one opens nothing', async () => {
  const terminal = await createTestTerminal();
  const { db, store } = terminal;
  store.dispatch(SET_OUTLET({ selectedOutlet_id: 'outlet', selectedOutlet_name: '' }));
  // One number serves as id, table name and start time: `start(3)` writes bill '3', begun 3 ms
  // after the epoch. A higher number is thus a newer order.
  const start = (number: number) => {
    const tableName = String(number);
    const order = { id: tableName, tableName, isAutoTable: true, outletId: 'outlet', startDatetime: new Date(number) };
    return act(async () => void db.write((tx) => tx.create('TransactionV2', sampleBill(order))));
  };
  const change = (id: string, values: { tableName?: string; status?: 'Paid' | 'Voided' | 'Transferred' }) =>
    act(async () => void db.write((tx) => tx.update('TransactionV2', id, values)));
  // A row is read by position, from its first and its third child, which gives 'No. 4: No items
  // yet'. A change to the order of a row's children breaks this helper.
  const rows = () =>
    screen.getAllByRole('button').map((row) => [row.firstChild?.textContent, row.children[2]?.textContent].join(': '));
  const press = (index: number) => fireEvent.click(screen.getAllByRole('button')[index]!);
  const onClose = vi.fn();
  const open = () =>
    render(
      <TerminalProvider terminal={terminal}>
        <OpenOrdersModal onClose={onClose} />
      </TerminalProvider>,
    );

  for (const number of [1, 2, 3, 4]) await start(number);
  const dialog = open();
  expect(rows()).toEqual(['No. 4: No items yet', 'No. 3: No items yet', 'No. 2: No items yet', 'No. 1: No items yet']);
  // All of this happens while the list is on screen. Orders 5 and 6 join at the end, 4 and 3 stay
  // and show how they were closed, and order 2 takes its new name without moving.
  await start(5);
  await start(6);
  await change('4', { status: 'Paid' });
  await change('3', { status: 'Transferred' });
  await change('2', { tableName: '7' });
  expect(rows()).toEqual([
    'No. 4: Paid',
    'No. 3: Transferred',
    'No. 7: No items yet',
    'No. 1: No items yet',
    'No. 5: No items yet',
    'No. 6: No items yet',
  ]);
  // The first row is order 4, now paid: no bill becomes the open one, and the dialog is not told
  // to close.
  press(0);
  expect([store.getState().openTrans.transactionId, onClose.mock.calls.length]).toEqual(['', 0]);
  press(3);
  expect([store.getState().openTrans.transactionId, onClose.mock.calls.length]).toEqual(['1', 1]);

  // A fresh mount builds its list anew. Orders 4 and 3 are closed and 1 is now the open bill, so
  // 6, 5 and the renamed 2 remain, newest start first.
  dialog.unmount();
  open();
  expect(rows().map((row) => row.split(':')[0])).toEqual(['No. 6', 'No. 5', 'No. 7']);
});
