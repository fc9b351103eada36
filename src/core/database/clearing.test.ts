/*
 * Exercises clearing a database down to the records that given queries select, on real files in
 * temporary folders. It covers what survives in memory and on disk, when clearing is refused, and
 * what is left when a file operation fails midway. The bills come from one helper that leaves few
 * of them unsynced, so the query for unsent bills selects a small part.
 */
import fs from 'node:fs';
import path from 'node:path';
import { databaseOptionsFor, openTestDatabase, sampleBill, sampleItem } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { DatabaseFiles } from '@/core/desktop/storage';
import { type Database, openDatabase } from '.';

const unsentBills = (db: Database) => db.query('TransactionV2').where('synced == false');

/**
 * Ids count down while the position counts up, so creation order and id order differ: of 1200
 * bills, position 7 is 'bill 1193'. Positions 7, 507 and 1007 are unsynced and have an empty
 * remark; the others carry the text that is searched for on disk.
 */
function storeBills(db: Database, count: number) {
  const bill = (number: number) =>
    sampleBill({
      id: `bill ${count - number}`,
      synced: number % 500 !== 7,
      paidSplitTransIds: ['part'],
      transactionRemark: number % 500 === 7 ? '' : 'of the former owner',
    });
  return db.write((tx) => Array.from({ length: count }, (_, number) => tx.create('TransactionV2', bill(number))));
}

it('keeps the selected records with their order, snapshots, lists and pictures, and tells watchers', async () => {
  const folder = temporaryFolder();
  const db = await openTestDatabase(folder);
  const all = storeBills(db, 1200);
  db.write((tx) => ['a', 'b'].map((id) => tx.create('ItemV2', sampleItem({ id, imageBase64: `picture ${id}` }))));
  const bills = db.query('TransactionV2');
  const [ofKept, ofFirst] = [vi.fn(), vi.fn()];
  unsentBills(db).watch(ofKept);
  db.liveRecord('TransactionV2', 'bill 1200').subscribe(ofFirst);

  // 'bill 193' is position 1007 and thus unsent as well, so two queries select it, yet it must be
  // kept once.
  db.clearAllBut([unsentBills(db), bills.where("id == 'bill 193'"), db.query('ItemV2').where("id == 'b'")]);
  // Listeners are told in a microtask, so the calls can be checked only after this turn.
  await Promise.resolve();

  const kept = bills.where('ANY paidSplitTransIds == "part"').all();
  // indexOf compares by identity, so the kept records must be the same objects as before, in their
  // old order.
  expect(kept.map((bill) => all.indexOf(bill))).toEqual([7, 507, 1007]);
  expect(db.get('TransactionV2', 'bill 1200')).toBeUndefined();
  expect(db.tally('TransactionV2', 'outletId', 'outlet-1')).toBe(3);
  // The watcher of unsent bills hears nothing because its result did not change; the subscriber of
  // a removed bill gets undefined and the former record, once.
  expect([ofKept.mock.calls, ofFirst.mock.calls]).toEqual([[], [[undefined, all[0]]]]);
  expect(fs.readdirSync(folder).filter((name) => fs.readFileSync(path.join(folder, name)).includes('former'))).toEqual(
    [],
  );

  db.write((tx) => tx.create('TransactionV2', sampleBill({ id: 'next' })));
  db.close();
  const reopened = await openTestDatabase(folder);
  expect(unsentBills(reopened).keys()).toEqual(['bill 1193', 'bill 693', 'bill 193', 'next']);
  expect(['a', 'b'].map((id) => reopened.read('ItemV2', id, 'imageBase64'))).toEqual([undefined, 'picture b']);
});

it('is refused inside a write, and to a page that has been replaced', async () => {
  const options = databaseOptionsFor(temporaryFolder());
  const replaced = await openDatabase(options);
  onTestFinished(() => replaced.close());
  storeBills(replaced, 10);
  expect(() => replaced.write(() => replaced.clearAllBut([]))).toThrow('inside a write');
  // Opening the same files again takes them over from the first database.
  const successor = await openDatabase(options);
  onTestFinished(() => successor.close());
  expect(() => replaced.clearAllBut([])).toThrow('no longer held');
  expect(successor.query('TransactionV2').count()).toBe(10);
});

it('leaves the file as it was or wholly cleared, whichever step fails or is the last before a power cut', async () => {
  // Each pass lets one more file operation succeed before the failure. The loop ends with the
  // first pass in which clearing needs no further step, so every step has failed once.
  for (let failing = 0, hasFailed = true; hasFailed; failing++) {
    const [folder, afterPowerCut] = [temporaryFolder(), temporaryFolder()];
    const { files, secretBox } = databaseOptionsFor(folder);
    let stepsLeft = Infinity;
    const faulty =
      <Args extends unknown[]>(step: (...args: Args) => void) =>
      (...args: Args) => {
        // With 2 steps left, two calls go through and the third finds 0 and throws. The counter is
        // then negative, so later calls work again.
        if (stepsLeft-- !== 0) return step(...args);
        // The copy is made before the failing step does anything, as a power cut at that moment
        // would leave the folder.
        fs.cpSync(folder, afterPowerCut, { recursive: true });
        throw new Error('EIO');
      };
    const steps: Partial<DatabaseFiles> = {
      write: faulty(files.write),
      remove: faulty(files.remove),
      rename: faulty(files.rename),
    };
    const db = await openDatabase({ files: { ...files, ...steps }, secretBox });
    onTestFinished(() => db.close());
    storeBills(db, 10);

    stepsLeft = failing;
    // Of 10 bills only position 7, 'bill 3', is unsent, so a completed clearing leaves 1 and one
    // that throws leaves all 10.
    let expected = 1;
    try {
      db.clearAllBut([unsentBills(db)]);
    } catch (error) {
      expect(String(error)).toContain('EIO');
      expected = 10;
    }
    // Judged by the counter, since a step may fail without clearing itself throwing.
    hasFailed = stepsLeft < 0;
    stepsLeft = Infinity;
    // This bill exists in both outcomes, so the update shows that the database still accepts
    // writes after the failure.
    db.write((tx) => tx.update('TransactionV2', 'bill 3', { headCount: 2 }));
    expect(db.query('TransactionV2').count(), `step ${failing}`).toBe(expected);
    if (hasFailed) expect((await openTestDatabase(afterPowerCut)).query('TransactionV2').count()).toBeOneOf([1, 10]);
  }
});
