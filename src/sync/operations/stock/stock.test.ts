/*
 * Checks that terminals selling from one shared count end up agreeing with the back end, with each
 * sale taken off once. Each test gets its terminals from `setUp`, changes counts by sales, voids
 * or direct writes, often adds a network fault or a remote change, then pushes or pulls and
 * compares the remote row with the local record. The expected numbers work out from a starting
 * count of 10 cakes.
 */
import { CAKE_STOCK, order, pay } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { type CafeTerminal, openTwoTerminals, PATIENT } from '@tests/support/twoTerminals';
import { expect, it, onTestFinished } from 'vitest';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { cleanStart } from '@/sales/operations/cleanStart';
import { updateTransItem } from '@/sales/operations/orderLines';
import { type NoticePulls, startRealtimeListener } from '../realtime/startRealtimeListener';
import { syncItemStockSupa, syncItemStockSupaByItemId } from './stockPull';
import { startStockPush, updateItemStocks } from './stockPush';

const PATH = '/rest/v1/rel_item_stock';

async function setUp() {
  const { world, company, a, b } = await openTwoTerminals();
  const seed = (id: string, item_id: string, stock_qty: number | null, outlet_id = company.outletId) =>
    world.seed(company, 'rel_item_stock', [{ id, item_id, outlet_id, stock_qty }]);
  seed('cake-stock', 'cake', CAKE_STOCK);
  // Both terminals pull before any sale, so each holds the count and stamp that its first update
  // will be conditional on.
  for (const terminal of [a, b]) await syncItemStockSupa(terminal);
  const remote = (id = 'cake-stock') => world.rows(company, 'rel_item_stock', { id })[0]?.stock_qty;
  return { world, company, a, b, seed, remote };
}

const sellCakes = (terminal: CafeTerminal, qty: number) => order(terminal, 1, { itemId: 'cake', qty });
const local = ({ db }: CafeTerminal, id = 'cake-stock') => db.get('ItemStockV2', id);
/**
 * A settled record shows the same number as the count last seen remotely, with nothing left to
 * send.
 */
const settledAt = (qty: number) => ({ stock_qty: qty, seenQty: qty, synced: true });

it('sends the count by itself after a sale, and shows it on the other terminal, which sells at the same time', async () => {
  const { a, b, remote } = await setUp();
  const pulls: NoticePulls = new Map([['item_stock', (own, { id = '' }) => syncItemStockSupaByItemId(own, id, [])]]);
  for (const terminal of [a, b]) {
    onTestFinished(startStockPush(terminal));
    onTestFinished(startRealtimeListener(terminal, pulls));
  }
  sellCakes(a, 2);
  sellCakes(b, 3);
  // Whichever terminal is second finds its condition unmet and rebases: 10 - 2 - 3 = 5 on both
  // sides.
  await expect.poll(() => [remote(), local(a), local(b)], PATIENT).toMatchObject([5, settledAt(5), settledAt(5)]);
});

it.each([
  ['a delivery', 50, 47],
  ['others sold more than is left', 1, 0],
  ['the count was emptied', null, 0],
])('takes its sales off the new count after %s, and no pull touches them before', async (_, newCount, expected) => {
  const { a, seed, remote } = await setUp();
  sellCakes(a, 3);
  seed('cake-stock', 'cake', newCount);
  await syncItemStockSupa(a);
  await syncItemStockSupaByItemId(a, 'cake', []);
  // Neither pull may touch the waiting record: 10 - 3 = 7 stands, and `seenQty` keeps the 10 from
  // which the difference is worked out next.
  expect(local(a)).toMatchObject({ stock_qty: 7, seenQty: CAKE_STOCK, synced: false });

  await updateItemStocks(a);
  // The remote change is added to the local count: 7 + (50 - 10) = 47, while 7 + (1 - 10) falls
  // below zero and stops at 0.
  expect(local(a)).toMatchObject(settledAt(expected));
  // The emptied row stays null, since a local 0 already matches it and no update follows.
  expect(remote() ?? 0).toBe(expected);
});

it('counts a sale once when the answer to its update was lost', async () => {
  const { world, a, remote } = await setUp();
  sellCakes(a, 3);
  // The update lands and only its answer is lost, so the back end already holds 7 when the push
  // fails.
  world.addFault({ path: PATH, method: 'PATCH', kind: 'loseAnswer', times: 1 });
  await expect(updateItemStocks(a)).rejects.toThrow();
  sellCakes(a, 1);
  await updateItemStocks(a);
  // The repeated push recognises the 7 as its own and then sends 6. Taken for somebody else's
  // count, it would cost the first 3 cakes twice and leave 3.
  expect([remote(), local(a)]).toMatchObject([6, settledAt(6)]);
});

it('counts a sale once when the program ended before the answer to its update came', async () => {
  const { world, a, remote } = await setUp();
  sellCakes(a, 3);
  world.addFault({ path: PATH, method: 'PATCH', kind: 'loseAnswer', times: 1 });
  await expect(updateItemStocks(a)).rejects.toThrow();
  await a.close();
  // The same folder brings back the stored `unansweredPush`, without which the 7 would be lowered
  // by the same sale again, to 4.
  const restarted = await createTestTerminal({ world, folder: a.shell.folder });
  await updateItemStocks(restarted);
  expect([remote(), restarted.db.get('ItemStockV2', 'cake-stock')]).toMatchObject([7, settledAt(7)]);
});

it('sends a sale that is made while the one before is on its way right behind it', async () => {
  const { world, a, remote } = await setUp();
  sellCakes(a, 3);
  world.addFault({ path: PATH, kind: 'hold', times: 1 });
  const push = updateItemStocks(a);
  // Once the remote count is 7 the update has landed, but its answer is still held, so the next
  // sale falls in between.
  await expect.poll(remote).toBe(7);
  sellCakes(a, 1);
  world.releaseAnswers();
  await push;
  expect(local(a)).toMatchObject(settledAt(6));
  expect(remote()).toBe(6);
});

it.each([
  ['', () => {}],
  [', also after a restart', cleanStart],
])('puts nothing back for cakes that were sold beyond the count%s', async (_, passTime) => {
  const { a, b, remote } = await setUp();
  sellCakes(a, 8);
  const billId = sellCakes(b, 5);
  for (const terminal of [a, b]) await updateItemStocks(terminal);
  // Terminal `a` leaves 2, so `b` arrives at 5 + (2 - 10) = -3, kept as a count of 0 with 3
  // oversold.
  expect([remote(), local(b)]).toMatchObject([0, { stock_qty: 0, oversold: 3 }]);
  passTime(b);
  updateTransactionStatus(b, billId, 'Voided');
  await updateItemStocks(b);
  // Of the 5 voided cakes, 3 cover the shortfall and only 2 return to the count, which is what `a`
  // left.
  expect([remote(), local(b)]).toMatchObject([2, { stock_qty: 2, oversold: 0 }]);
});

it.each([
  ['while all is sent', false],
  ['before the till has sent that one was taken off', true],
])('begins a new count with nothing sold beyond the old one, counted %s', async (_, isUnsent) => {
  const { a, seed, remote } = await setUp();
  const billId = sellCakes(a, 4);
  seed('cake-stock', 'cake', 1);
  await updateItemStocks(a);
  // The sale of 4 meets a count of 1, which leaves 3 oversold.
  expect(local(a)).toMatchObject({ stock_qty: 0, oversold: 3, synced: true });

  const [line] = unpaidLinesOf(a.db, billId).all();
  if (isUnsent) updateTransItem(a, { ...line!, qty: 3 });
  pay(a);
  seed('cake-stock', 'cake', 20);
  // The new count reaches the terminal by both routes: through the push when a change still waits,
  // otherwise through the pull.
  await (isUnsent ? updateItemStocks(a) : syncItemStockSupa(a));
  const counted = local(a)?.stock_qty;
  updateTransactionStatus(a, sellCakes(a, 3), 'Voided');
  await updateItemStocks(a);
  // A sale of 3 and its void must cancel out at 20. A shortfall kept from the old count would
  // swallow part of what the void puts back.
  expect([counted, remote()]).toEqual([20, 20]);
});

it('keeps what was sold beyond the count while another terminal takes a sale back', async () => {
  const { a, b, remote } = await setUp();
  const oversale = sellCakes(a, 5);
  const sale = sellCakes(b, 1);
  order(b, 2, { itemId: 'cake', qty: 7 });
  // `b` leaves 2 after selling 8, then `a` comes to 5 + (2 - 10) = -3 and keeps 3 as oversold.
  for (const terminal of [b, a]) await updateItemStocks(terminal);
  updateTransactionStatus(b, sale, 'Voided');
  for (const terminal of [b, a]) {
    await updateItemStocks(terminal);
    await syncItemStockSupa(terminal);
  }
  updateTransactionStatus(a, oversale, 'Voided');
  await updateItemStocks(a);
  // Voiding 1 on `b` brings the count to 1, and voiding 5 on `a` adds the 2 beyond its shortfall.
  // That makes 3, which is 10 less the 7 cakes still sold.
  expect(remote()).toBe(3);
});

it('takes its sale off what the back office counts while its update is lost, however that is stamped', async () => {
  const { world, company, a, remote } = await setUp();
  const office = (updated_at: string) => world.update(company, 'rel_item_stock', {}, { stock_qty: 50, updated_at });
  const counts: unknown[] = [];
  // The stamps differ in the length and value of their fraction, and none may pass for the stamp
  // of the terminal's own dropped update.
  for (const fraction of ['', '.5', '.123', '.000001', '.123002', '.300257', '.999511', '.999512']) {
    await syncItemStockSupa(a);
    sellCakes(a, 1);
    world.addFault({ path: PATH, method: 'PATCH', kind: 'drop', times: 1 });
    await expect(updateItemStocks(a)).rejects.toThrow();
    office(`2026-03-01T12:00:00${fraction}Z`);
    await updateItemStocks(a);
    counts.push(remote());
  }
  // In the first round 9 + (50 - 10) = 49. Mistaking the office's row for the lost update would
  // give 9 + (50 - 9) = 50 and forget the sale.
  expect(counts).toEqual(counts.map(() => 49));
});

it('sends the sales that waited under an older release', async () => {
  const { a, b, remote } = await setUp();
  sellCakes(a, 3);
  // Without `seenAt` no conditional update can be sent, so the push reads the row first: 7 + (9 -
  // 10) = 6 after the sale on `b`.
  a.db.write((tx) => tx.update('ItemStockV2', 'cake-stock', { seenAt: null }));
  sellCakes(b, 1);
  for (const terminal of [b, a]) await updateItemStocks(terminal);
  expect([remote(), local(a)]).toMatchObject([6, settledAt(6)]);
});

it('sends the others past a refused count, and forgets one whose row is gone', async () => {
  const { world, company, a, seed, remote } = await setUp();
  seed('gone', 'rice', 5);
  seed('never-counted', 'tea', null);
  await syncItemStockSupa(a);
  a.db.write((tx) => {
    for (const id of tx.query('ItemStockV2').keys()) tx.update('ItemStockV2', id, { stock_qty: 2, synced: false });
  });
  world.remove(company, 'rel_item_stock', { id: 'gone' });
  world.addFault({ path: PATH, kind: 'refuseRow', where: { id: 'cake-stock' } });

  await expect(updateItemStocks(a)).rejects.toThrow('check constraint');
  // The refused count still waits, the record without a row is deleted, and the null count accepts
  // the 2 because it was pulled as 0.
  expect([local(a)?.synced, local(a, 'gone'), remote('never-counted')]).toEqual([false, undefined, 2]);
});

it('tries no further count once the line is dead', async () => {
  const { world, a, seed } = await setUp();
  seed('tea-stock', 'tea', 5);
  await syncItemStockSupa(a);
  const ids = a.db.query('ItemStockV2').keys();
  a.db.write((tx) => ids.map((id) => tx.update('ItemStockV2', id, { stock_qty: 2, synced: false })));
  world.setNetwork('down');

  await expect(updateItemStocks(a)).rejects.toThrow();
  // `unansweredPush` is written just before an update leaves, so it shows how many counts were
  // tried.
  expect(ids.filter((id) => local(a, id)?.unansweredPush)).toHaveLength(1);
});

it('deletes counts that no longer come back, within the outlets that were asked for', async () => {
  const { world, company, a, seed } = await setUp();
  seed('here', 'tea', 1, 'A');
  seed('there', 'tea', 1, 'B');
  await syncItemStockSupa(a);
  world.remove(company, 'rel_item_stock', { item_id: 'tea' });
  await syncItemStockSupaByItemId(a, 'tea', ['A']);
  // Both tea rows are gone remotely, but the pull asked for outlet A alone and must leave the one
  // in B.
  expect(a.db.query('ItemStockV2').keys()).toEqual(['cake-stock', 'there']);
  await syncItemStockSupa(a);
  expect(a.db.query('ItemStockV2').keys()).toEqual(['cake-stock']);
});
