import { createDatabaseFiles } from '@app/databaseFiles';
import { createSecretBox } from '@app/secretBox';
import { onTestFinished, vi } from 'vitest';
import { type Database, type DatabaseOptions, openDatabase, type Write } from '@/core/database';
import { temporaryFolder } from './temporaryFolder';

export * from './sampleRecords';

export function databaseOptionsFor(folder: string): DatabaseOptions {
  return { files: createDatabaseFiles(folder), secretBox: createSecretBox(folder, null) };
}

/**
 * The real database, closed when the running test ends; call it in a test or in `beforeEach`. To play a restart,
 * close it and open the same `temporaryFolder()` again.
 */
export async function openTestDatabase(folder = temporaryFolder()): Promise<Database> {
  const db = await openDatabase(databaseOptionsFor(folder));
  onTestFinished(() => db.close());
  return db;
}

/** A database just restarted on what `fill` wrote, so with none of it in memory, and its reads from the disk since. */
export async function openColdDatabase(fill: (tx: Write) => unknown) {
  const folder = temporaryFolder();
  const earlier = await openTestDatabase(folder);
  earlier.write(fill);
  earlier.close();

  const { files, secretBox } = databaseOptionsFor(folder);
  const read = vi.fn(files.read);
  const db = await openDatabase({ files: { ...files, read }, secretBox });
  onTestFinished(() => db.close());
  read.mockClear();
  return { db, read };
}
