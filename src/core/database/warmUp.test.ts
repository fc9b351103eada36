/*
 * Counts the reads that a cold database makes during and after the warm-up. Both tests fill a
 * database, start the warm-up and flush the idle work, so that its steps are done before the count
 * is cleared and the queries run.
 */
import { openColdDatabase, sampleBill, sampleItem, sampleLine } from '@tests/support/database';
import { expect, it } from 'vitest';
import { flushIdleWork } from '@/core/idle';
import { newRecordId, startDatabaseWarmUp, transItemsOf } from '.';

it('fetches the catalogue in few trips, after which a search needs none', async () => {
  // At 300 characters of description each, 3100 items hold 930,000 characters, far more than a few
  // pages.
  const item = () => sampleItem({ id: newRecordId(), desc: 'x'.repeat(300) });
  const { db, read } = await openColdDatabase((tx) => Array.from({ length: 3100 }, () => tx.create('ItemV2', item())));
  startDatabaseWarmUp({ db, now: () => new Date() });
  flushIdleWork();
  expect(read.mock.calls.length).toBeLessThan(60);

  read.mockClear();
  expect(db.query('ItemV2').where('titleName CONTAINS[c] $0', 'nasi').count()).toBe(3100);
  expect(read).not.toHaveBeenCalled();
});

it('fetches the open bills, after which a table opens without a trip', async () => {
  const { db, read } = await openColdDatabase((tx) => {
    for (let count = 0; count < 1000; count++) {
      // Bill 300 ends before 699 others, so it is not among the latest 50 and is warmed up only
      // for being unpaid.
      const status = count === 300 ? 'Unpaid' : 'Paid';
      const old = { status, endDatetime: new Date(count) } as const;
      const { id } = tx.create(
        'TransactionV2',
        sampleBill({ ...old, id: crypto.randomUUID(), tableId: `table-${count}` }),
      );
      tx.create('TransItemV2', sampleLine({ ...old, transactionId: id }));
    }
  });
  startDatabaseWarmUp({ db, now: () => new Date() });
  flushIdleWork();

  read.mockClear();
  const [billId = ''] = db.query('TransactionV2').where("tableId == 'table-300' AND status == 'Unpaid'").keys();
  expect(transItemsOf(db, billId).all()).toHaveLength(1);
  expect(read).not.toHaveBeenCalled();
});
