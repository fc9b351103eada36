/*
 * Runs a real database in a temporary folder over a write function that can be swapped while the
 * database is open, so that a fault strikes at a chosen moment. After a fault, the tests compare
 * what the open database answers with what a second database reads from a copy of the folder. The
 * last test opens one folder twice and checks that the earlier holder is turned away.
 */
import fs from 'node:fs';
import { databaseOptionsFor, openTestDatabase, sampleItem } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { describe, expect, it, onTestFinished } from 'vitest';
import type { DatabaseFiles } from '@/core/desktop/storage';
import { type Database, DatabaseOpenError, openDatabase } from '..';

type DiskWrite = (real: DatabaseFiles['write'], ...args: Parameters<DatabaseFiles['write']>) => void;

const noSpace = (): never => {
  throw new Error('ENOSPC: no space left on device');
};
const healthy: DiskWrite = (real, ...args) => real(...args);
const full: DiskWrite = noSpace;
/**
 * Leaves torn data behind: of a run of 8,192 bytes, the first 4,096 reach their place before the
 * error comes.
 */
const fillsUpHalfway: DiskWrite = (real, handle, runs, size) => {
  real(
    handle,
    runs.map(({ offset, bytes }) => ({ offset, bytes: bytes.subarray(0, bytes.length / 2) })),
    size,
  );
  noSpace();
};
/**
 * Here every byte is on the disk although the write is reported as failed, so a refused commit
 * must not come back from them.
 */
const failsToSynchronise: DiskWrite = (real, ...args) => {
  real(...args);
  noSpace();
};

/**
 * The copy is taken while the database is still open, so nothing that its closing would write is
 * counted. Opening the folder itself would also end the hold of the database under test.
 */
async function keysOnDisk(folder: string) {
  const copy = temporaryFolder();
  fs.cpSync(folder, copy, { recursive: true });
  return (await openTestDatabase(copy)).query('ItemV2').keys();
}

async function openOnFaultyDisk(write = healthy) {
  const folder = temporaryFolder();
  const { files, secretBox } = databaseOptionsFor(folder);
  const disk = { write };
  const db = await openDatabase({
    secretBox,
    files: { ...files, write: (...args) => disk.write(files.write, ...args) },
  });
  onTestFinished(() => db.close());
  return { db, disk, keysAfterPowerCut: () => keysOnDisk(folder) };
}

const add = (db: Database, id: string, pictureLength = 0) =>
  db.write((tx) => tx.create('ItemV2', sampleItem({ id, imageBase64: 'x'.repeat(pictureLength) })));

describe('a failing disk', () => {
  it.each(Object.entries({ full, fillsUpHalfway, failsToSynchronise }))(
    'never keeps a refused write: %s',
    async (_, fault) => {
      const { db, disk, keysAfterPowerCut } = await openOnFaultyDisk();
      add(db, 'before');
      disk.write = fault;
      expect(() => add(db, 'refused')).toThrow('no space left');
      // The disk still fails at this point, so the refused item has to be gone without the help of
      // a later write.
      expect(db.get('ItemV2', 'refused')).toBeUndefined();
      expect(db.query('ItemV2').keys()).toEqual(['before']);
      expect(await keysAfterPowerCut()).toEqual(['before']);

      disk.write = healthy;
      add(db, 'after');
      expect(await keysAfterPowerCut()).toEqual(['before', 'after']);
    },
  );

  it('ends a write that outgrew the cache, even when its function catches the failure', async () => {
    const { db, disk, keysAfterPowerCut } = await openOnFaultyDisk();
    const write = () =>
      db.write(() => {
        // Ten pictures of 12 million characters exceed the 64 MiB that the connection's
        // `cache_size` allows, so the engine has to write before the commit.
        disk.write = full;
        expect(() => Array.from({ length: 10 }, (_, index) => add(db, `large ${index}`, 12_000_000))).toThrow(
          'no space left',
        );
        // The disk works again, so what ends the outer write is not a second fault.
        disk.write = healthy;
        add(db, 'the rest');
      });
    expect(write).toThrow('undone by an earlier failure');
    expect(db.get('ItemV2', 'large 0')).toBeUndefined();
    add(db, 'after');
    expect(await keysAfterPowerCut()).toEqual(['after']);
  });

  it('loses no accepted write and keeps no refused one, whichever call fails', async () => {
    const { db, disk, keysAfterPowerCut } = await openOnFaultyDisk();
    // Counted by disk writes, not by items: of every seven calls, the third and the fifth fail.
    const faults = [healthy, healthy, full, healthy, fillsUpHalfway, healthy, healthy];
    let calls = 0;
    disk.write = (...args) => faults[calls++ % faults.length]!(...args);
    const accepted: string[] = [];
    // Large enough for the log to be moved into the file several times.
    for (let index = 0; index < 80; index++) {
      try {
        accepted.push(add(db, `item ${index}`, 400_000).id);
      } catch (error) {
        expect(String(error)).toContain('no space left');
      }
    }
    // If everything were refused, the two comparisons below would hold for empty lists and prove
    // nothing.
    expect(accepted.length).toBeGreaterThan(20);
    expect(db.query('ItemV2').keys()).toEqual(accepted);
    expect(await keysAfterPowerCut()).toEqual(accepted);
  });

  it('is a failure to open at the very first start', async () => {
    await expect(openOnFaultyDisk(full)).rejects.toThrow(DatabaseOpenError);
  });
});

it.each([true, false])(
  'refuses a replaced page, whose closing harms nothing (it has written: %s)',
  async (hasWritten) => {
    const folder = temporaryFolder();
    (await openTestDatabase(folder)).close();
    const options = databaseOptionsFor(folder);
    const replaced = await openDatabase(options);
    if (hasWritten) add(replaced, 'early');
    const successor = await openDatabase(options);
    onTestFinished(() => successor.close());
    add(successor, 'of the successor');
    expect(() => add(replaced, 'late')).toThrow('no longer held');
    // Closed only after the successor has written, so that any harm done by the closing would show
    // in the keys.
    replaced.close();
    expect(await keysOnDisk(folder)).toEqual([...(hasWritten ? ['early'] : []), 'of the successor']);
  },
);
