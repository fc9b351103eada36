import { APP_INFO, DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import type { DatabaseFiles } from '@/core/desktop/storage';
import { onceReleased } from '@/core/heldFiles';
import { type Database, type DatabaseOptions, openWithTypes } from './database';
import { FILE_SUFFIXES } from './engine/connection';
import { APP_OBJECT_TYPES } from './records';

export function schemaVersionOf(appVersion: string): number {
  const [major = 0, minor = 0, patch = 0] = appVersion.split('.').map((part) => Number.parseInt(part, 10));
  return 10_000 * major + 100 * minor + patch + 1;
}

const SET_ASIDE = 'set-aside-';

export const DATABASE_SCHEMA_VERSION = schemaVersionOf(APP_INFO.version);

/** The file could not be opened or migrated, or proved damaged later; `setDatabaseAside` makes room for a new one. */
export class DatabaseOpenError extends Error {
  override readonly name = 'DatabaseOpenError';

  constructor(cause: unknown) {
    super(`The local database cannot be opened: ${cause instanceof Error ? cause.message : cause}`, { cause });
  }
}

function sizeOf(files: DatabaseFiles, name: string): number {
  const handle = files.open(name, false);
  if (handle === null) return 0;
  const size = files.size(handle);
  files.close(handle);
  return size;
}

/** The engine deletes a log whose file is empty or gone, and with it all that is left of the latest sales. */
function rescueOrphanedLog(files: DatabaseFiles): void {
  if (sizeOf(files, `${DATABASE_FILE_NAME}-wal`) === 0 || sizeOf(files, DATABASE_FILE_NAME) > 0) return;
  console.warn(`The log of a lost database was set aside as ${setDatabaseAside(files)}-wal`);
}

export async function openDatabase(options: DatabaseOptions): Promise<Database> {
  try {
    return await onceReleased(async () => {
      rescueOrphanedLog(options.files);
      return openWithTypes(APP_OBJECT_TYPES, DATABASE_SCHEMA_VERSION, options);
    });
  } catch (error) {
    throw new DatabaseOpenError(error);
  }
}

/** The names of the databases that were set aside. */
export const setAsideDatabases = ({ names }: DatabaseFiles) =>
  names().filter((name) => name.startsWith(SET_ASIDE) && name.endsWith(`.${DATABASE_FILE_NAME}`));

/** Opens a database that was set aside, for what can still be read in it. */
export const openSetAside = (options: DatabaseOptions, fileName: string): Promise<Database> =>
  openWithTypes(APP_OBJECT_TYPES, DATABASE_SCHEMA_VERSION, { ...options, fileName, isRescue: true });

/** Gives the file another name, which it returns, so that the next `openDatabase` starts a new one. Deletes nothing. */
export function setDatabaseAside(files: DatabaseFiles, now = new Date()): string {
  const stem = `${SET_ASIDE}${now.toISOString().replace(/[:.]/g, '-')}`;
  let name = `${stem}.${DATABASE_FILE_NAME}`;
  for (let attempt = 2; files.exists(name); attempt++) name = `${stem}-${attempt}.${DATABASE_FILE_NAME}`;
  // The log goes first: left without its file, it would be discarded with the sales that only it holds.
  for (const suffix of FILE_SUFFIXES) {
    if (files.exists(DATABASE_FILE_NAME + suffix)) files.rename(DATABASE_FILE_NAME + suffix, name + suffix);
  }
  return name;
}
