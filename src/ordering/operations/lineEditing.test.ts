import { order, setUpCafe } from '@tests/support/cafe';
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
  expect(lines.all().map(({ qty, status }) => `${qty} ${status}`)).toEqual(['0 Voided', '1 Voided', '2 Voided']);
});
