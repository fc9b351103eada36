/*
 * Runs the row rules on a test terminal whose clock the test moves by hand. Lines go through the
 * real cart and bill operations, so the rows come from store and database records, and their times
 * come from that clock. The last test needs no terminal.
 */
import { order, setUpCafe, TAXED } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, test } from 'vitest';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { lastTouched, listRows, showsSalesType, summarizeLines, totalQuantity } from './cartRows';

async function openCafe() {
  // `now` reads `minute` on every call, so `wait()` moves later operations on by one minute.
  let minute = 0;
  const terminal = { ...(await createTestTerminal()), now: () => new Date(2030, 0, 1, 12, minute) };
  setUpCafe(terminal);
  const billId = order(terminal, 1, { itemId: 'rice', qty: 1 });
  const cart = () => terminal.store.getState().cartList.cartItems;
  const rows = () => listRows(cart(), unpaidLinesOf(terminal.db, billId).all());
  return { terminal, billId, cart, rows, wait: () => minute++ };
}

test('rows stand in the order of adding, and only a changed line gets a new row', async () => {
  const { terminal, billId, cart, rows, wait } = await openCafe();
  addToCart(terminal, { itemId: 'tea', qty: 1 });
  wait();
  addToCart(terminal, { itemId: 'beer', qty: 1 });
  const before = rows();
  // Tea and rice both date from minute 0, so the tie puts the cart's tea first; beer follows at
  // minute 1.
  expect(before.map(({ itemId, isSent }) => [itemId, isSent])).toEqual([
    ['tea', false],
    ['rice', true],
    ['beer', false],
  ]);

  wait();
  addToCart(terminal, { itemId: 'tea', qty: 1 });
  // Compared by identity: the tea line was replaced and got a new row, while rice and beer still
  // find theirs.
  expect(rows().map((row, place) => row === before[place])).toEqual([false, true, true]);
  expect(lastTouched(cart())?.itemId).toBe('tea');

  submitCart(terminal, billId);
  // Now all three are sent, so the cart no longer wins the tie and rice leads tea. An unsent row
  // would give `false` here.
  expect(rows().map(({ id, isSent }) => isSent && id)).toEqual([1, 0, 2].map((place) => before[place]?.id));
});

test('the sales type shows only where it is not the obvious one', async () => {
  const { terminal, rows } = await openCafe();
  const selected = rows()[0]?.salesCategoryName ?? '';
  expect([showsSalesType(rows(), selected), showsSalesType(rows(), 'Other')]).toEqual([false, true]);
  addToCart(terminal, { itemId: 'tea', qty: 1, salesCategoryId: TAXED });
  expect(showsSalesType(rows(), selected)).toBe(true);
});

test('lines are summed up for the badge and for the open orders', () => {
  // Plain addition would give 0.30000000000000004, which `toBe` rejects.
  expect(totalQuantity([{ qty: 0.1 }, { qty: 0.2 }])).toBe(0.3);
  const burgers = (length: number) => summarizeLines(Array.from({ length }, () => ({ titleName: 'Burger' })));
  expect([0, 1, 3].map(burgers)).toEqual([undefined, 'Burger', 'Burger +2']);
});
