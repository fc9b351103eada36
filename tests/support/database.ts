import { createDatabaseFiles } from '@app/databaseFiles';
import { createSecretBox } from '@app/secretBox';
import { onTestFinished } from 'vitest';
import { type Database, type DatabaseOptions, openDatabase } from '@/core/database';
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
