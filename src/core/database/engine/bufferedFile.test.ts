/*
 * Checks the page cache and the batched writes under the database. Two tests drive a
 * `BufferedFile` directly on a real file and make its `write` fail. The others fill a whole
 * database through `openColdDatabase`, and nearly all of them count the calls of `read`, each of
 * which is a round trip to the shell. `mockClear` sets that count back before the step to be
 * measured. Most limits leave some slack: they catch a lost read-ahead without fixing the exact
 * number of trips.
 */
import { databaseOptionsFor, openColdDatabase, sampleItem, sampleMember } from '@tests/support/database';
import { sampleBill, sampleLine } from '@tests/support/sampleRecords';
import { seededRandom } from '@tests/support/seededRandom';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, onTestFinished, vi } from 'vitest';
import { transItemsOf } from '../links';
import { BufferedFile } from './bufferedFile';
import { PAGE_BYTES } from './treePages';

it('reads what was written, whatever the pages look like and whichever flush fails', () => {
  // The seed is fixed, so a failing step fails again in the next run.
  const { between, chance } = seededRandom(5);
  // More pages than the cache holds, so that pages are pushed out and their memory is used again.
  const LENGTH = 1200 * PAGE_BYTES;
  const { files } = databaseOptionsFor(temporaryFolder());
  const handle = files.open('file', true)!;
  onTestFinished(() => files.close(handle));
  const write = vi.fn(files.write);
  const file = new BufferedFile({ ...files, write }, handle, false);
  const expected = Buffer.alloc(LENGTH);
  file.truncate(LENGTH);

  for (let step = 1; step <= 3000; step++) {
    // Half of the runs are one whole page. The rest begin anywhere and span up to three pages, so
    // they cut across page borders, but end within the file.
    const [offset, length] = chance(1 / 2)
      ? [between(0, 1198) * PAGE_BYTES, PAGE_BYTES]
      : [between(0, LENGTH - 3 * PAGE_BYTES), between(0, 3 * PAGE_BYTES)];
    // A new array for each step, because the file holds on to a written one until the next flush.
    const bytes = new Uint8Array(length);
    if (chance(1 / 4)) {
      // Small numbers: some of these pass for inner pages, with children all over the file and beyond it.
      for (let place = 0; place < Math.min(length, 600); place++) bytes[place] = between(0, 1) * between(0, 5);
      file.write({ offset, bytes });
      expected.set(bytes, offset);
    } else {
      file.read({ offset, bytes });
      expect(expected.subarray(offset, offset + length).equals(bytes), `step ${step}`).toBe(true);
    }
    if (step % 300 === 0) {
      // Fails before anything reaches the disk, so the whole batch is lost.
      write.mockImplementationOnce(() => {
        throw new Error('EIO');
      });
      expect(() => file.flush()).toThrow('EIO');
      // What was written since the last good flush is gone, so the file itself becomes the
      // expectation. A cache that still held the lost bytes would differ from it in later reads.
      expected.set(files.read(handle, [0], LENGTH));
    } else if (step % 100 === 0) file.flush();
  }
});

it('follows a scan along its table, leaving out the pages of others that lie between', async () => {
  const text = 'x'.repeat(1000);
  const { db, read } = await openColdDatabase((tx) => {
    // Creating the two types in turn mixes the pages of their tables in the file.
    for (let count = 0; count < 2000; count++) {
      tx.create('Membership', sampleMember({ name: text }));
      tx.create('ItemV2', sampleItem({ desc: text }));
    }
  });
  expect(db.query('Membership').all()).toHaveLength(2000);
  expect(read.mock.calls.length).toBeLessThan(12);
  // The members' names take 2,000,000 bytes and the limit is 3,000,000. Reading the items along
  // with them would come to about 4,000,000.
  expect(read.mock.calls.flatMap(([, offsets]) => offsets).length * PAGE_BYTES).toBeLessThan(1.5 * 2000 * text.length);
});

it('spoils a refused batch of the log at its beginning, not where an undone write had got to', () => {
  const { files } = databaseOptionsFor(temporaryFolder());
  const handle = files.open('log', true)!;
  onTestFinished(() => files.close(handle));
  // Gives the file its 1000 bytes first, so that both writes below fall inside the stored size.
  files.write(handle, [], 1000);
  // Stores the batch and then reports a failure, as a disk may do. Only the first call does so,
  // and the one that spoils the batch goes through.
  const write = vi.fn(files.write).mockImplementationOnce((...args) => {
    files.write(...args);
    throw new Error('EIO');
  });
  const log = new BufferedFile({ ...files, write }, handle, true);
  const commit = new Uint8Array(100).fill(7);
  // Queued first though it lies further back, so the first run of the queue is not the beginning
  // of the batch.
  log.write({ offset: 800, bytes: new Uint8Array(100) });
  log.write({ offset: 32, bytes: commit });
  expect(() => log.flush()).toThrow('EIO');
  // The first 24 bytes at offset 32 are now inverted, each 7 having become 248.
  expect(files.read(handle, [32], 100)).not.toEqual(commit);
});

it('follows a scan from the newest to the oldest too', async () => {
  const bill = (minute: number) => sampleBill({ endDatetime: new Date(minute * 60_000), receiptNo: '0'.repeat(400) });
  const { db, read } = await openColdDatabase((tx) => {
    for (let minute = 0; minute < 3000; minute++) tx.create('TransactionV2', bill(minute));
  });
  read.mockClear();
  // No receipt number contains a "z", so `first` cannot stop early and the scan goes through all
  // 3000 bills.
  const found = db.query('TransactionV2').where("outletId == 'outlet-1' AND receiptNo CONTAINS[c] 'z'");
  expect(found.sort('endDatetime', 'desc').first()).toBeUndefined();
  // The index has some 180 pages, under ten inner ones.
  expect(read.mock.calls.length).toBeLessThan(30);
});

it('reads the matches of a list in the order of the file, so that they come in few trips', async () => {
  const { db, read } = await openColdDatabase((tx) => {
    for (let count = 0; count < 2000; count++) tx.create('Membership', sampleMember({ name: 'x'.repeat(1000) }));
  });
  const members = db.query('Membership');
  // The list is sorted by id, not by where the records lie in the file. Looking them up in this
  // order would jump back and forth.
  const ids = members.where("id > ''").sort('id').keys();
  read.mockClear();
  expect(members.where('id IN $0', ids).all()).toHaveLength(2000);
  // Shows that the records were not in memory yet, without which the limit below would prove
  // nothing.
  expect(read.mock.calls.length).toBeGreaterThan(0);
  expect(read.mock.calls.length).toBeLessThan(12);
});

it('fetches the pages of scattered keys together, so that looking them up needs no trip', async () => {
  // The random number in front scatters the ids over the index, and the count keeps them unique.
  const { between } = seededRandom(7);
  // Long keys make a deep index of few records.
  const ids = Array.from({ length: 6000 }, (_, count) => `${between(1, 1e6)}-${count}-${'x'.repeat(200)}`);
  const { db, read } = await openColdDatabase((tx) => {
    for (const transactionId of ids) tx.create('TransItemV2', sampleLine({ transactionId }));
  });
  const wanted = ids.slice(0, 60);
  // Nothing is fetched until the result is iterated, and `Array.from` runs it to its end.
  Array.from(db.fetchAhead('TransItemV2', 'transactionId', wanted));
  expect(read.mock.calls.length).toBeLessThan(6);
  // The 60 keys lie on about 60 leaves at most, which leaves some 20 pages for the inner ones
  // above them.
  expect(read.mock.calls.flatMap(([, offsets]) => offsets).length).toBeLessThan(80);

  read.mockClear();
  for (const id of wanted) expect(transItemsOf(db, id).values('transactionId')).toEqual([id]);
  // Now and then the last key of a page sends the engine on to the next.
  expect(read.mock.calls.length).toBeLessThan(6);
});

it('stops fetching ahead when the file is replaced meanwhile', async () => {
  const { db } = await openColdDatabase((tx) => {
    for (let count = 0; count < 500; count++)
      tx.create('TransItemV2', sampleLine({ transactionId: `bill-${count}`.padEnd(99) }));
  });
  let steps = 0;
  // Replaces the file during the first pause. Page numbers found in the old file mean nothing in
  // the new one, so the loop has to end there.
  for (const _ of db.fetchAhead('TransItemV2', 'transactionId', ['bill-1'])) if (steps++ === 0) db.clearAllBut([]);
  expect(steps).toBe(1);
});

it('keeps the inner pages, so that any key is one trip away, also after a long scan', async () => {
  const keyOf = (count: number) => `${count}`.padEnd(200, '-');
  const { db, read } = await openColdDatabase((tx) => {
    for (let count = 0; count < 6000; count++) tx.create('TransItemV2', sampleLine({ transactionId: keyOf(count) }));
    // More than the file's cache holds.
    for (let count = 0; count < 1500; count++) tx.create('Membership', sampleMember({ name: 'x'.repeat(7000) }));
  });
  // Pushes out the pages that may make room, so only the kept ones are left of the index.
  db.query('Membership').values('name');
  read.mockClear();
  expect(transItemsOf(db, keyOf(3456)).count()).toBe(1);
  // Exactly one trip, for the leaf. A second would mean that an inner page was lost, and none that
  // the scan had not emptied the cache.
  expect(read).toHaveBeenCalledOnce();
});
