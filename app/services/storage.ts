import fs from 'node:fs';
import path from 'node:path';
import type { CallsOf } from '@/core/desktop/shellInterface';
import { hasCode, readTextIfPresent, removeFile, replaceFile, syncFolder } from '../durableFiles';

const CURRENT = '.value';
const PREVIOUS = '.previous';
/** A start reads two dozen files in a row, and the page asks again. */
const READ_PATIENCE_MS = 100;

/** Fit for every file system: capitals are escaped too, because Windows and macOS do not tell them apart. */
function fileNameOf(key: string): string {
  const escapeByte = (byte: number) => `%${byte.toString(16).padStart(2, '0')}`;
  return key.replace(/[^a-z0-9_-]+/g, (run) => [...Buffer.from(run)].map(escapeByte).join(''));
}

/** A second name costs no copy, but not every file system offers one. */
function keepAs(file: string, previous: string): void {
  removeFile(previous);
  try {
    fs.linkSync(file, previous);
  } catch (error) {
    if (!hasCode(error, 'ENOENT')) fs.copyFileSync(file, previous);
  }
}

export function createStorageCalls(folder: string): CallsOf<'storage'> {
  fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
  const fileOf = (key: string, ending: string) => path.join(folder, fileNameOf(key) + ending);
  return {
    'storage:get': (key) => readTextIfPresent(fileOf(key, CURRENT), READ_PATIENCE_MS),
    'storage:get-previous': (key) => readTextIfPresent(fileOf(key, PREVIOUS), READ_PATIENCE_MS),
    'storage:set': (key, value) =>
      replaceFile(fileOf(key, CURRENT), value, () => keepAs(fileOf(key, CURRENT), fileOf(key, PREVIOUS))),
    'storage:remove'(key) {
      for (const ending of [PREVIOUS, CURRENT]) removeFile(fileOf(key, ending));
      syncFolder(folder);
    },
    'storage:keys': () =>
      fs
        .readdirSync(folder)
        .filter((name) => name.endsWith(CURRENT))
        .map((name) => decodeURIComponent(name.slice(0, -CURRENT.length))),
  };
}
