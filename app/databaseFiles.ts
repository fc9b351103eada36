/*
 * Opens, reads and writes the files of one folder through numbered handles, with calls that block
 * until the work is done. `open` puts a descriptor in `holds`, and the other calls look it up
 * there by its handle. Opening, removing or renaming a file first closes the handles on its name,
 * so a name has at most one live handle, and using an older one throws.
 */
import fs from 'node:fs';
import path from 'node:path';
import { reusedBytes } from '@/core/desktop/link/reusedBytes';
import type { DatabaseFiles } from '@/core/desktop/storage';
import { removeFile, renameFile, syncFolder, whenNotHeld } from './durableFiles';

export function createDatabaseFiles(folder: string): DatabaseFiles {
  // Handles are never reused, unlike descriptors: a replaced page must not hit its successor's file.
  const holds = new Map<number, { name: string; descriptor: number }>();
  let lastHandle = 0;
  const allocate = reusedBytes();

  const pathOf = (name: string) => {
    // A name with a folder in it is refused: '../orders' differs from its base name 'orders'.
    if (name !== path.basename(name)) throw new Error(`Not a file of the database folder: ${name}`);
    return path.join(folder, name);
  };
  const descriptorOf = (handle: number) => {
    const hold = holds.get(handle);
    if (!hold) throw new Error('The database file is no longer held by this page');
    return hold.descriptor;
  };
  // The entry goes before the descriptor is closed, so a second call with the same handle finds
  // nothing and cannot close a descriptor that the system has since given to another file.
  const close = (handle: number) => {
    const hold = holds.get(handle);
    holds.delete(handle);
    if (hold) fs.closeSync(hold.descriptor);
  };
  const release = (name: string) => {
    for (const [handle, hold] of holds) if (hold.name === name) close(handle);
  };

  return {
    open(name, create) {
      const isNew = !fs.existsSync(pathOf(name));
      if (isNew && !create) return null;
      release(name);
      // 'r+' keeps what the file holds, and 'wx+' creates it but fails if it has appeared in the
      // meantime.
      const descriptor = whenNotHeld(() => fs.openSync(pathOf(name), isNew ? 'wx+' : 'r+', 0o600));
      holds.set(++lastHandle, { name, descriptor });
      if (isNew) syncFolder(folder);
      return lastHandle;
    },
    size: (handle) => fs.fstatSync(descriptorOf(handle)).size,
    read(handle, offsets, length) {
      const descriptor = descriptorOf(handle);
      // The zeroes remain where a read falls short. For offsets 0 and 4096 with length 4096, a
      // file of 4096 bytes fills the first half of the 8192 and leaves the second zero.
      const bytes = allocate(offsets.length * length).fill(0);
      for (const [position, offset] of offsets.entries())
        fs.readSync(descriptor, bytes, position * length, length, offset);
      return bytes;
    },
    write(handle, runs, size) {
      const descriptor = descriptorOf(handle);
      for (const { offset, bytes } of runs) {
        // A nearly full disk takes a part of the bytes and fails only at the next call.
        for (let done = 0; done < bytes.length; ) {
          done += fs.writeSync(descriptor, bytes, done, bytes.length - done, offset + done);
        }
      }
      // The runs alone can never shorten the file. This cuts it to `size`, or extends it with
      // zeroes.
      if (fs.fstatSync(descriptor).size !== size) fs.ftruncateSync(descriptor, size);
      // Comes last, so that it covers both the runs and the new size before the caller goes on.
      fs.fdatasyncSync(descriptor);
    },
    close,
    names: () => fs.readdirSync(folder),
    exists: (name) => fs.existsSync(pathOf(name)),
    remove(name) {
      release(name);
      removeFile(pathOf(name));
    },
    rename(name, newName) {
      release(name);
      // A handle on the new name would otherwise go on writing to the file that has just been
      // replaced.
      release(newName);
      renameFile(pathOf(name), pathOf(newName));
      syncFolder(folder);
    },
  };
}
