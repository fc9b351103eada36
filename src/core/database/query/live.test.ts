/*
 * Checks that live values and watchers report what changed, once per synchronous block and no more
 * often than needed. The tests write through `db.write`, wait with `endOfBlock` for the listeners
 * to be told, and then compare what these heard with expected values or a fresh read. The last
 * test does so over many random writes, some of them undone.
 */
import { openTestDatabase, sampleBill, sampleItem, sampleLine } from '@tests/support/database';
import { seededRandom } from '@tests/support/seededRandom';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { Write } from '..';

/**
 * Resolves in a later turn of the event loop, after the current block and its pending microtasks
 * have run.
 */
const endOfBlock = () => new Promise((resolve) => setImmediate(resolve));

async function openWithItems(...ids: string[]) {
  const db = await openTestDatabase();
  db.write((tx) => ids.map((id) => tx.create('ItemV2', sampleItem({ id }))));
  return { db, category: db.query('ItemV2').where('categoryNo == 1') };
}

it('tells once after the block what came, changed and went', async () => {
  const { db, category } = await openWithItems('stays', 'changes', 'leaves', 'deleted');
  const listener = vi.fn();
  category.watch(listener);
  db.write((tx) => tx.create('ItemV2', sampleItem({ id: 'new' })));
  db.write((tx) => tx.update('ItemV2', 'changes', { price: 1 }));
  db.write((tx) => tx.update('ItemV2', 'leaves', { categoryNo: 2 }));
  db.write((tx) => tx.delete('ItemV2', 'deleted'));
  // Four writes have been made, but the block has not ended, so nobody may have been told yet.
  expect(listener).not.toHaveBeenCalled();
  await endOfBlock();
  // 'leaves' still exists in the database; it counts as deleted because it no longer matches the
  // filter.
  expect(listener.mock.calls).toEqual([
    [category.all(), { inserted: ['new'], changed: ['changes'], deleted: ['leaves', 'deleted'] }],
  ]);
});

it('wakes nobody for what does not show', async () => {
  const { db, category } = await openWithItems('a', 'b');
  const listener = vi.fn();
  const whole = category.slice(0, 1).live();
  whole.subscribe(listener);
  category.select(['price']).watch(listener);
  category.liveCount().subscribe(listener);
  db.liveRecord('ItemV2', 'a').subscribe(listener);

  // Writes the values that the record already has.
  db.write((tx) => tx.upsert('ItemV2', sampleItem({ id: 'a' })));
  // Record 'b' lies outside the slice, its title is not selected, and the next write puts its
  // price back, so no follower sees a difference at the end of the block.
  db.write((tx) => tx.update('ItemV2', 'b', { titleName: 'Laksa', price: 1 }));
  db.write((tx) => tx.update('ItemV2', 'b', { price: 1000 }));
  db.write((tx) => tx.create('ItemV2', sampleItem({ categoryNo: 2 })));
  // Created and deleted within one write, so the count ends where it began.
  db.write((tx) => tx.delete('ItemV2', tx.create('ItemV2', sampleItem()).id));
  expect(() =>
    db.write((tx) => {
      tx.update('ItemV2', 'a', { price: 2 });
      // Reading inside the write makes the live value take up a row that is then undone. The
      // listener must not be called for this detour.
      expect(whole.current()[0]?.price).toBe(2);
      throw new Error('undone');
    }),
  ).toThrow('undone');
  await endOfBlock();
  expect(listener).not.toHaveBeenCalled();
});

it('follows a filter through the links between bills and lines', async () => {
  const db = await openTestDatabase();
  // Starts with values that no query gives, so the expectations can pass only if the listeners
  // were called.
  const seen = { northLines: [''], withUnsentLines: [''], empty: -1 };
  const [bills, lines] = [db.query('TransactionV2'), db.query('TransItemV2')];
  db.write((tx) => ['a', 'b'].map((id) => tx.create('TransactionV2', sampleBill({ id, outletId: 'north' }))));
  lines
    .where('transaction.outletId == $0', 'north')
    .watch((rows) => Object.assign(seen, { northLines: rows.map(({ id }) => id) }));
  bills
    .where('ANY transItems.synced == false')
    .watch((rows) => Object.assign(seen, { withUnsentLines: rows.map(({ id }) => id) }));
  bills
    .where('transItems.@count == 0')
    .liveCount()
    .subscribe((empty) => Object.assign(seen, { empty }));

  // No bill has the id 'gone', so that line reaches no bill and is missing from both lists. Bill
  // 'b' has no lines, which makes `empty` 1.
  db.write((tx) =>
    ['a', 'gone'].map((id) => tx.create('TransItemV2', sampleLine({ id: `of ${id}`, transactionId: id }))),
  );
  await endOfBlock();
  expect(seen).toEqual({ northLines: ['of a'], withUnsentLines: ['a'], empty: 1 });
  // Only the bill is written, yet the list of lines has to change.
  db.write((tx) => tx.update('TransactionV2', 'a', { outletId: 'south' }));
  await endOfBlock();
  expect(seen.northLines).toEqual([]);
  // The line moves to bill 'b', which is still in the north. It is unsent, so 'b' replaces 'a' in
  // the second list, and no bill is left without lines.
  db.write((tx) => tx.update('TransItemV2', 'of gone', { transactionId: 'b' }));
  db.write((tx) => tx.update('TransItemV2', 'of a', { synced: true }));
  await endOfBlock();
  expect(seen).toEqual({ northLines: ['of gone'], withUnsentLines: ['b'], empty: 0 });
});

it('lets listeners write, fail, and remove themselves or each other', async () => {
  const { db, category } = await openWithItems('a');
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => logged.mockRestore());
  const [removed, prices] = [vi.fn(), [] as (number | undefined)[]];
  category.watch(([item]) => prices.push(item?.price));
  const stopItself = category.watch(() => {
    stopItself();
    // `stopOther` is declared further down, which works because `watch` does not call its listener
    // at once.
    stopOther();
    // Written from within a listener, and still heard by the first one: hence the prices 1 and
    // then 2.
    db.write((tx) => tx.update('ItemV2', 'a', { price: 2 }));
    throw new Error('broken listener');
  });
  const stopOther = category.watch(removed);
  db.write((tx) => tx.update('ItemV2', 'a', { price: 1 }));
  await endOfBlock();
  expect(prices).toEqual([1, 2]);
  expect(removed).not.toHaveBeenCalled();
  // The listener had removed itself before it threw, so the second write does not make it fail
  // again.
  expect(logged).toHaveBeenCalledOnce();
});

it('always agrees with a fresh read, through random writes small, large and undone', async () => {
  const { db, category } = await openWithItems();
  // The fixed seed makes a failing run repeatable.
  const { between } = seededRandom(7);
  const changeSomething = (tx: Write) => {
    const id = `item-${between(0, 24)}`;
    // The narrow ranges are deliberate in effect: with 25 ids and five prices, ties and writes
    // that change nothing come up often. The undefined choice stands for deleting.
    const change = [
      { price: between(0, 4) },
      { categoryNo: between(0, 1) },
      { titleName: `${between(0, 2)}` },
      undefined,
    ][between(0, 3)];
    if (!tx.get('ItemV2', id)) tx.create('ItemV2', sampleItem({ id, ...change }));
    else if (change) tx.update('ItemV2', id, change);
    else tx.delete('ItemV2', id);
  };
  const byPrice = category.sort('price', 'desc');
  // Covers the plain filter, two slices whose edges records cross as prices change, and a
  // selection of parts in sorted order.
  const followers = [category, byPrice.slice(0, 3), byPrice.slice(2, 5), byPrice.select(['titleName'])].map((query) => {
    const follower = { query, live: query.live(), rows: [] as unknown[], count: 0 };
    query.watch((rows) => Object.assign(follower, { rows }));
    query.liveCount().subscribe((count) => Object.assign(follower, { count }));
    return follower;
  });

  for (let round = 1; round <= 300; round++) {
    // Rounds 100, 200 and 300 make 4000 changes in one write, the others one or two.
    db.write((tx) => Array.from({ length: round % 100 === 0 ? 4000 : between(1, 2) }, () => changeSomething(tx)));
    if (round % 3 === 0) {
      const before = db.query('ItemV2').all();
      const undone = (tx: Write) => {
        for (let count = 0; count < 3; count++) changeSomething(tx);
        // Lets the followers take up rows that the error below then undoes.
        for (const { live } of followers) live.current();
        throw new Error('undone');
      };
      expect(() => db.write(undone)).toThrow('undone');
      // Compares by identity: after the undone write the query must give the very same record
      // objects as before.
      expect(
        db
          .query('ItemV2')
          .all()
          .filter((item, index) => item !== before[index]),
      ).toEqual([]);
    }
    await endOfBlock();
    for (const { query, live } of followers) expect(live.current()).toEqual(query.all());
    for (const { query, rows, count } of followers) expect([rows, count]).toEqual([query.all(), query.count()]);
  }
});
