import fs from 'node:fs';
import path from 'node:path';

export function hasCode(error: unknown, code: string): boolean {
  return error instanceof Error && 'code' in error && error.code === code;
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

export function readTextIfPresent(file: string): string | null {
  try {
    return fs.readFileSync(file, 'utf8');
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return null;
    throw error;
  }
}

/**
 * Replaces a file that only the user can read. Whenever the power goes, it holds the old text or the new one.
 * `beforeReplacing` runs once the new text is safely on disk.
 */
export function replaceFile(file: string, text: string, beforeReplacing?: () => void): void {
  const draft = `${file}.draft`;
  const descriptor = fs.openSync(draft, 'w', 0o600);
  try {
    fs.writeFileSync(descriptor, text);
    fs.fsyncSync(descriptor);
  } finally {
    fs.closeSync(descriptor);
  }
  beforeReplacing?.();
  fs.renameSync(draft, file);
  syncFolder(path.dirname(file));
}
