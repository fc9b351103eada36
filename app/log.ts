/*
 * Appends lines with a time and a level to one file per folder. Before each line it looks at the
 * file's size and, above the limit, renames the file to '.old', replacing the one before. If that
 * fails, the line still goes into the large file.
 */
import fs from 'node:fs';
import path from 'node:path';
import { renameFile } from './durableFiles';

export type Log = (level: string, ...parts: unknown[]) => void;

const ROTATE_ABOVE_BYTES = 5 * 1024 * 1024;

export const logFileIn = (folder: string) => path.join(folder, 'desktop.log');

export function describeError(error: unknown): string {
  if (!(error instanceof Error && error.stack)) return String(error);
  // Follows the chain of causes to its end, one below the other.
  return error.cause ? `${error.stack}\ncaused by ${describeError(error.cause)}` : error.stack;
}

function rotate(file: string): void {
  try {
    // A patience of 0 means a single try.
    renameFile(file, `${file}.old`, 0);
  } catch {
    // Somebody is reading it. The next line tries again, so none has to wait.
  }
}

export function createLog(folder: string): Log {
  const file = logFileIn(folder);
  return (level, ...parts) => {
    try {
      // An Error usually comes out as {} here, because its message and stack are not enumerable;
      // `describeError` gives its text.
      const text = parts.map((part) => (typeof part === 'string' ? part : JSON.stringify(part))).join(' ');
      const size = fs.statSync(file, { throwIfNoEntry: false })?.size ?? 0;
      if (size > ROTATE_ABOVE_BYTES) rotate(file);
      fs.appendFileSync(file, `${new Date().toISOString()} [${level}] ${text}\n`);
    } catch {
      // There is nowhere left to report it.
    }
  };
}
