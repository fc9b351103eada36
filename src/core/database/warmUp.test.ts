import { databaseOptionsFor, openTestDatabase, sampleItem } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, onTestFinished, vi } from 'vitest';
import { flushIdleWork } from '@/core/idle';
import { newRecordId, openDatabase, startDatabaseWarmUp } from '.';

it('fetches the catalogue in few trips, after which a search needs none', async () => {
  const folder = temporaryFolder();
  const earlier = await openTestDatabase(folder);
  const item = () => sampleItem({ id: newRecordId(), desc: 'x'.repeat(300) });
  earlier.write((tx) => Array.from({ length: 3100 }, () => tx.create('ItemV2', item())));
  earlier.close();

  const { files, secretBox } = databaseOptionsFor(folder);
  const read = vi.fn(files.read);
  const db = await openDatabase({ files: { ...files, read }, secretBox });
  onTestFinished(() => db.close());
  read.mockClear();
  startDatabaseWarmUp({ db, now: () => new Date() });
  flushIdleWork();
  expect(read.mock.calls.length).toBeLessThan(60);

  read.mockClear();
  expect(db.query('ItemV2').where('titleName CONTAINS[c] $0', 'nasi').count()).toBe(3100);
  expect(read).not.toHaveBeenCalled();
});
