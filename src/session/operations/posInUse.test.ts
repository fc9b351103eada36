/*
 * Lets two terminals of one company sell against the same back end and asks each of them whether a
 * POS has bills of another terminal. The single test builds on its own state: first each sells
 * under its own POS, then B switches to A's POS, then B logs out and in again. The order of pushes
 * and pulls is therefore part of what is tested.
 */
import { CASH, order, pay } from '@tests/support/cafe';
import { samplePos } from '@tests/support/sampleRecords';
import { signIn } from '@tests/support/terminal';
import { openTwoTerminals, pull, push } from '@tests/support/twoTerminals';
import { expect, test } from 'vitest';
import { SET_POSID } from '@/core/store';
import { loginOutlet } from './outletLogin';
import { logoutOutlet } from './outletLogout';
import { lastForeignBill } from './posInUse';

test('a POS counts as in use where another terminal has sold as it, and not for the own sales', async () => {
  const { a, b, company } = await openTwoTerminals();
  const inUse = async (terminal: typeof a, posId: string) =>
    (await lastForeignBill(terminal, company.outletId, posId)) !== null;
  // B takes the payment for a bill of A's: both have sold, each as itself.
  const shared = order(a, 1, { itemId: 'rice', qty: 1 });
  await push(a);
  await pull(b);
  order(b, 1);
  pay(b, CASH);
  await push(b);
  await pull(a);
  // After B's payment A's bill stands under POS2, which must not make POS2 look foreign to B.
  expect(b.db.get('TransactionV2', shared)?.posId).toBe('POS2');
  expect([await inUse(a, 'POS1'), await inUse(b, 'POS2'), await inUse(b, 'POS1')]).toEqual([false, false, false]);

  b.db.write((tx) => tx.create('PosDetailsV2', samplePos({ POSID: 'POS1', id_int: 1 })));
  b.store.dispatch(SET_POSID({ isSelected_POSID: 'POS1', isSelected_POSTitle: 'Counter' }));
  order(b, 2, { itemId: 'rice', qty: 1 });
  await push(b);
  // A has not pulled yet: a bill that it does not hold at all counts as foreign.
  expect([await inUse(a, 'POS1'), await inUse(b, 'POS1')]).toEqual([true, false]);
  await pull(a);
  // Now A holds the bill itself, so wasSoldHere has to tell it apart.
  expect(await inUse(a, 'POS1')).toBe(true);

  // B's own bills come back from the back end after a logout, and are no other terminal's.
  const credentials = { username: company.email, password: company.password };
  await logoutOutlet(b);
  await loginOutlet(b, credentials);
  await signIn(b, company);
  await pull(b);
  expect([b.db.query('TransactionV2').exists(), await inUse(b, 'POS1')]).toEqual([true, false]);
  order(a, 3, { itemId: 'rice', qty: 1 });
  await push(a);
  expect(await inUse(b, 'POS1')).toBe(true);
});
