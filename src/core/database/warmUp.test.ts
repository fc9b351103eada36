import { openColdDatabase, sampleItem } from '@tests/support/database';
import { expect, it } from 'vitest';
import { flushIdleWork } from '@/core/idle';
import { newRecordId, startDatabaseWarmUp } from '.';

it('fetches the catalogue in few trips, after which a search needs none', async () => {
  const item = () => sampleItem({ id: newRecordId(), desc: 'x'.repeat(300) });
  const { db, read } = await openColdDatabase((tx) => Array.from({ length: 3100 }, () => tx.create('ItemV2', item())));
  startDatabaseWarmUp({ db, now: () => new Date() });
  flushIdleWork();
  expect(read.mock.calls.length).toBeLessThan(60);

  read.mockClear();
  expect(db.query('ItemV2').where('titleName CONTAINS[c] $0', 'nasi').count()).toBe(3100);
  expect(read).not.toHaveBeenCalled();
});
