import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { createDatabaseFiles } from '@app/databaseFiles';
import { createSecretBox } from '@app/secretBox';
import { onTestFinished } from 'vitest';
import { type Database, type DatabaseOptions, openDatabase } from '@/core/database';

export * from './sampleRecords';

/** A folder that is removed when the running test ends. */
export function createTestFolder(): string {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-database-'));
  onTestFinished(() => fs.rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export function databaseOptionsFor(folder: string): DatabaseOptions {
  return { files: createDatabaseFiles(folder), secretBox: createSecretBox(folder, null) };
}

/**
 * The real database, closed when the running test ends; call it in a test or in `beforeEach`. To play a restart,
 * close it and open the same `createTestFolder()` again.
 */
export async function openTestDatabase(folder = createTestFolder()): Promise<Database> {
  const db = await openDatabase(databaseOptionsFor(folder));
  onTestFinished(() => db.close());
  return db;
}
