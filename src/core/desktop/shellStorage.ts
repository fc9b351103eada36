/*
 * Turns the shell's named calls into the storage interfaces that the page uses. The adapters hold
 * no state: each method forwards its arguments to one call and hands back the result as it is.
 * Key-value access is asynchronous with blocking variants for writing and removing, while secrets
 * and database files use blocking calls throughout.
 */
import type { Shell } from './shellInterface';
import type { DatabaseFiles, KeyValueStorage, SecretBox } from './storage';

export function keyValueStorageOf(shell: Shell): KeyValueStorage {
  return {
    getItem: (key) => shell.call('storage:get', key),
    getPreviousItem: (key) => shell.call('storage:get-previous', key),
    setItem: (key, value) => shell.call('storage:set', key, value),
    setItemSync: (key, value) => shell.callSync('storage:set', key, value),
    removeItem: (key) => shell.call('storage:remove', key),
    removeItemSync: (key) => shell.callSync('storage:remove', key),
    getAllKeys: () => shell.call('storage:keys'),
  };
}

export function secretBoxOf(shell: Shell): SecretBox {
  return {
    seal: (text) => shell.callSync('secret:seal', text),
    open: (sealed) => shell.callSync('secret:open', sealed),
  };
}

export function databaseFilesOf(shell: Shell): DatabaseFiles {
  return {
    open: (name, create) => shell.callSync('database:open', name, create),
    size: (handle) => shell.callSync('database:size', handle),
    // The result is not copied here. Any later blocking call on the same shell may overwrite it,
    // even `setItemSync` or `seal`, so copy what must last.
    read: (handle, offsets, length) => shell.callSync('database:read', handle, offsets, length),
    write: (handle, runs, size) => shell.callSync('database:write', handle, runs, size),
    close: (handle) => shell.callSync('database:close', handle),
    names: () => shell.callSync('database:names'),
    exists: (name) => shell.callSync('database:exists', name),
    remove: (name) => shell.callSync('database:remove', name),
    rename: (name, newName) => shell.callSync('database:rename', name, newName),
  };
}
