import fs from 'node:fs';
import path from 'node:path';
import { APP_NAME } from '@/core/desktop/appInfo';
import { hasCode } from './durableFiles';

/** With less than this the browser cannot make its profile, and dies without saying why. */
const LEAST_FREE_BYTES = 4 << 20;

function hasNoRoom(folder: string): boolean {
  try {
    const { bavail, bsize } = fs.statfsSync(fs.existsSync(folder) ? folder : path.dirname(folder));
    return bavail * bsize < LEAST_FREE_BYTES;
  } catch {
    return false;
  }
}

/** What a person reads when no window could be opened. */
export function describeStartFailure(error: unknown, dataFolder: string): string {
  const isFull = hasCode(error, 'ENOSPC') || hasCode(error, 'EDQUOT') || hasNoRoom(dataFolder);
  if (!isFull) return error instanceof Error ? error.message : String(error);
  return `${APP_NAME} cannot start because the disk is full: free some space and start again.`;
}
