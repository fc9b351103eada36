/*
 * Checks how far a sent line can be edited, first on a bill without payments, then on one where a
 * part is paid. Each edit starts from the line as stored at that moment, so the steps build on one
 * another.
 */
import { order, payPart, setUpCafe } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it } from 'vitest';
import { transItemsOf } from '@/core/database';
import { applyLineEdit } from './lineEditing';

it('lowers a sent line under its discount, never raises it, and voids it at nought', async () => {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  const lines = transItemsOf(
    terminal.db,
    order(terminal, 1, { itemId: 'rice', qty: 3, itemDiscFeat: 2, itemDiscParam: 10 }),
  );
  const setQty = (qty: number) => applyLineEdit(terminal, { ...lines.first()!, qty, isSent: true });

  expect(setQty(2)).toBe('sentLineUpdated');
  expect(lines.first()).toMatchObject({ qty: 2, subtotal: 2000, itemDiscAmount: 200 });
  expect(() => setQty(3)).toThrow('CANNOT_INCREASE');
  expect(setQty(0)).toBe('sentLineVoided');
  // The line itself ends at 0. Going from 3 to 2 left a voided line of 1, and going from 2 to 0
  // one of 2.
  expect(lines.all().map(({ qty, status }) => `${qty} ${status}`)).toEqual(['0 Voided', '1 Voided', '2 Voided']);
});

it.each([
  ['a percentage', { itemDiscFeat: 2, itemDiscParam: 10 }],
  ['an amount', { itemDiscFeat: 1, itemDiscParam: 300 }],
  ['nothing', {}],
])('lowers a line with %s off to the units that a part has paid, and no further', async (_, discount) => {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  const billId = order(terminal, 1, { itemId: 'rice', qty: 3, ...discount });
  const lines = transItemsOf(terminal.db, billId);
  const { grandTotal } = payPart(terminal, [{ ...lines.first()!, qty: 1 }]);
  const edit = (change: object) => applyLineEdit(terminal, { ...lines.first()!, ...change, isSent: true });

  // One unit is paid, so 0 is too low. At 2 units, a new note or another discount is refused as
  // well.
  for (const change of [{ qty: 0 }, { qty: 2, noteRemarks: 'Hot' }, { qty: 2, itemDiscFeat: 2, itemDiscParam: 50 }])
    expect(() => edit(change)).toThrow('Parts of the bill are paid already.');
  expect(edit({ qty: 2 })).toBe('sentLineUpdated');
  expect(terminal.db.get('TransactionV2', billId)?.status).toBe('Unpaid');
  // Only the paid unit is left, so the bill closes as Split with the part's total.
  edit({ qty: 1 });
  expect(terminal.db.get('TransactionV2', billId)).toMatchObject({ status: 'Split', grandTotal });
});
