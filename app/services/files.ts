/*
 * Answers the page's file calls with plain file system operations on whatever path the call names.
 * Writing, moving and copying first create the target's folder, whereas appending does not. Two of
 * the calls work synchronously and give a plain value instead of a promise.
 */
import { createReadStream, existsSync, readFileSync } from 'node:fs';
import fs from 'node:fs/promises';
import path from 'node:path';
import { buffer } from 'node:stream/consumers';
import type { CallsOf } from '@/core/desktop/shellInterface';
import { hasCode, removeFile, renameFile } from '../durableFiles';

async function makeFolder(folder: string): Promise<void> {
  await fs.mkdir(folder, { recursive: true });
}

export const fileCalls: CallsOf<'file'> = {
  'file:read': (file) => fs.readFile(file),
  async 'file:read-end'(file, maxBytes) {
    // With a size of 1000 and a maxBytes of 300, start is 700 and the last byte read is 999; a
    // shorter file is read from 0.
    const start = Math.max(0, (await fs.stat(file)).size - maxBytes);
    return buffer(createReadStream(file, { start, end: start + maxBytes - 1 }));
  },
  'file:read-sync': (file) => readFileSync(file),
  async 'file:write'(file, bytes) {
    await makeFolder(path.dirname(file));
    await fs.writeFile(file, bytes);
  },
  'file:append': (file, bytes) => fs.appendFile(file, bytes),
  'file:exists': (file) => existsSync(file),
  'file:make-folder': makeFolder,
  'file:remove': (file) => fs.rm(file, { recursive: true, maxRetries: 4 }),
  async 'file:move'(from, to) {
    await makeFolder(path.dirname(to));
    try {
      renameFile(from, to);
    } catch (error) {
      // A rename cannot cross file systems. The source goes last, so a failed copy leaves it in
      // place.
      if (!hasCode(error, 'EXDEV')) throw error;
      await fs.copyFile(from, to);
      removeFile(from);
    }
  },
  async 'file:copy'(from, to) {
    await makeFolder(path.dirname(to));
    await fs.copyFile(from, to);
  },
  'file:list': (folder) => fs.readdir(folder),
  async 'file:stat'(file) {
    const facts = await fs.stat(file);
    const kind = facts.isFile() ? 'file' : facts.isDirectory() ? 'directory' : 'other';
    return { size: facts.size, mtimeMs: facts.mtimeMs, ctimeMs: facts.ctimeMs, kind };
  },
};
