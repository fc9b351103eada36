import fs from 'node:fs';
import path from 'node:path';

export function hasCode(error: unknown, code: string): boolean {
  return error instanceof Error && 'code' in error && error.code === code;
}

/** How Windows refuses a file that a virus scanner or a backup is reading. */
const HELD_CODES = ['EPERM', 'EBUSY', 'EACCES'];
const PATIENCE_MS = 1000;
const PAUSE_MS = 20;

/** Blocks while it waits: the page's writes must land in the order of its calls. */
export function whenNotHeld<Result>(work: () => Result, patienceMs = PATIENCE_MS): Result {
  const limit = performance.now() + patienceMs;
  for (;;) {
    try {
      return work();
    } catch (error) {
      if (!HELD_CODES.some((code) => hasCode(error, code)) || performance.now() >= limit) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
    }
  }
}

/** A missing file is no failure. Not `rmSync`, which in some releases silently skips a Windows path that is not ASCII. */
export function removeFile(file: string): void {
  try {
    whenNotHeld(() => fs.unlinkSync(file));
  } catch (error) {
    if (!hasCode(error, 'ENOENT')) throw error;
  }
}

/** Takes the place of a file that has the new name. */
export function renameFile(file: string, newName: string, patienceMs?: number): void {
  whenNotHeld(() => fs.renameSync(file, newName), patienceMs);
}

/** A new or renamed file survives a power cut only once its folder is on disk. Windows cannot open a folder. */
export function syncFolder(folder: string): void {
  if (process.platform === 'win32') return;
  const descriptor = fs.openSync(folder, 'r');
  try {
    fs.fsyncSync(descriptor);
  } finally {
    fs.closeSync(descriptor);
  }
}

export function readTextIfPresent(file: string, patienceMs?: number): string | null {
  try {
    return whenNotHeld(() => fs.readFileSync(file, 'utf8'), patienceMs);
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return null;
    throw error;
  }
}

function writeToDisk(file: string, text: string): void {
  const descriptor = fs.openSync(file, 'w', 0o600);
  try {
    fs.writeFileSync(descriptor, text);
    fs.fsyncSync(descriptor);
  } finally {
    fs.closeSync(descriptor);
  }
}

/**
 * Replaces a file that only the user can read. Whenever the power goes, it holds the old text or the new one.
 * `beforeReplacing` runs once the new text is safely on disk.
 */
export function replaceFile(file: string, text: string, beforeReplacing?: () => void): void {
  const draft = `${file}.draft`;
  try {
    whenNotHeld(() => writeToDisk(draft, text));
    beforeReplacing?.();
    renameFile(draft, file);
  } catch (error) {
    removeFile(draft);
    throw error;
  }
  syncFolder(path.dirname(file));
}
