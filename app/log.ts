import fs from 'node:fs';
import path from 'node:path';

export type Log = (level: string, ...parts: unknown[]) => void;

const ROTATE_ABOVE_BYTES = 5 * 1024 * 1024;

export const logFileIn = (folder: string) => path.join(folder, 'desktop.log');

export const describeError = (error: unknown) => (error instanceof Error && error.stack) || String(error);

export function createLog(folder: string): Log {
  const file = logFileIn(folder);
  return (level, ...parts) => {
    try {
      const text = parts.map((part) => (typeof part === 'string' ? part : JSON.stringify(part))).join(' ');
      const size = fs.statSync(file, { throwIfNoEntry: false })?.size ?? 0;
      if (size > ROTATE_ABOVE_BYTES) fs.renameSync(file, `${file}.old`);
      fs.appendFileSync(file, `${new Date().toISOString()} [${level}] ${text}\n`);
    } catch {
      // There is nowhere left to report it.
    }
  };
}
