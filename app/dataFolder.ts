/*
 * Lays out the folders in which the shell keeps its data, and gives their paths together with the
 * facts about the program.
 */
import fs from 'node:fs';
import path from 'node:path';
import { APP_INFO } from '@/core/desktop/appInfo';
import type { Paths } from '@/core/desktop/shellInterface';

/**
 * Counted from this module's own folder, not from the working directory, so moving the module
 * changes it.
 */
export const PROJECT_FOLDER = path.resolve(import.meta.dirname, '..');
export const ASSETS_FOLDER = path.join(PROJECT_FOLDER, 'assets', 'invoice');

/** Creates the folders that are missing. */
export function prepareDataFolder(userData: string, packaged: boolean): Paths {
  const folders = {
    caches: path.join(userData, 'files', 'caches'),
    documents: path.join(userData, 'files', 'documents'),
    realm: path.join(userData, 'realm'),
    logs: path.join(userData, 'logs'),
  };
  // The mode applies only to folders created here; one that exists keeps its permissions.
  for (const folder of Object.values(folders)) fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
  return {
    userData,
    ...folders,
    assets: ASSETS_FOLDER,
    version: APP_INFO.version,
    platform: process.platform,
    packaged,
  };
}
