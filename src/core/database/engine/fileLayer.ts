/*
 * Registers a file system with SQLite that turns the engine's calls into calls on `files`, with a
 * `BufferedFile` in between for the content. The engine knows an open file by a pointer, under
 * which `xOpen` stores the `BufferedFile` and later calls find it until `xClose`. What a call
 * throws is kept in a single slot while the engine gets an error code, and the connection fetches
 * it with `takeFailure` for its own error.
 */
import type { Sqlite3Result, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { DatabaseFiles } from '@/core/desktop/storage';
import { BufferedFile } from './bufferedFile';

/**
 * SQLite counts time in milliseconds of the Julian day. The product is the whole number
 * 210,866,760,000,000, which matters because `BigInt` throws on a fraction.
 */
const UNIX_EPOCH_IN_JULIAN_MS = 2440587.5 * 86_400_000;

export interface FileLayer {
  readonly name: string;
  /** The database itself, as against its logs. */
  mainFile(): BufferedFile;
  /** What `files` last threw, once: the engine itself knows only an error code. */
  takeFailure(): unknown;
  /** Files are removed and renamed by name. A page that has lost its hold fails here instead of hitting its successor's. */
  assertHeld(): void;
  /**
   * Only for after the connection has closed its database, since this frees the structs through
   * which the engine reaches its files.
   */
  remove(): void;
}

/** Lets one connection of the engine work on `files`. There are no locks: opening a file ends every earlier hold. */
export function installFileLayer(sqlite: Sqlite3Static, files: DatabaseFiles): FileLayer {
  const { capi, wasm } = sqlite;
  const openFiles = new Map<number, BufferedFile>();
  let failure: unknown;
  // Set at each opening of a main database, so `mainFile` follows the connection when it replaces
  // its file.
  let mainPointer = 0;

  // An exception must not pass through the engine, which would be left in the middle of a commit.
  const attempt = (failureCode: Sqlite3Result, work: () => unknown): Sqlite3Result => {
    try {
      work();
      return capi.SQLITE_OK;
    } catch (error) {
      failure = error;
      return failureCode;
    }
  };
  const fileAt = (pointer: number) => {
    const file = openFiles.get(pointer);
    if (!file) throw new Error('The file is not open');
    return file;
  };
  // The sizes are dropped. The call is made because it fails for a handle that is no longer held.
  const assertHeld = () => {
    for (const { handle } of openFiles.values()) files.size(handle);
  };
  const nameAt = (pointer: number) => wasm.cstrToJs(pointer) ?? '';
  const memoryAt = (pointer: number, length: number) => wasm.heap8u().subarray(pointer, pointer + length);

  // Version 1 has no methods for shared memory. The engine can then keep a write-ahead log only in
  // exclusive locking mode, which is why the connection sets `locking_mode` before `journal_mode`.
  const io = Object.assign(new capi.sqlite3_io_methods(), { $iVersion: 1 });
  const vfs = new capi.sqlite3_vfs();
  const blankFile = new capi.sqlite3_file();
  // From version 2 on, the engine uses `xCurrentTimeInt64`.
  vfs.$iVersion = 2;
  vfs.$szOsFile = blankFile.structInfo.sizeof;
  vfs.$mxPathname = 512;
  blankFile.dispose();
  // The pointer keeps the names of layers that exist together apart, as when a draft is filled
  // beside the open database.
  const name = `files-${vfs.pointer}`;

  // No two methods may be the same function: they would share one signature.
  sqlite.vfs.installVfs({
    io: {
      struct: io,
      methods: {
        // A read that `read` reports as not whole gets a code of its own, which the engine does
        // not take for a disk failure. If `read` throws, `isWhole` is still true and the real
        // failure code goes out.
        xRead(pointer, target, length, offset) {
          let isWhole = true;
          const result = attempt(capi.SQLITE_IOERR_READ, () => {
            isWhole = fileAt(pointer).read({ offset: Number(offset), bytes: memoryAt(target, length) });
          });
          return isWhole ? result : capi.SQLITE_IOERR_SHORT_READ;
        },
        // Copied with `slice`, because the engine may reuse its memory as soon as the call
        // returns.
        xWrite: (pointer, source, length, offset) =>
          attempt(capi.SQLITE_IOERR_WRITE, () =>
            fileAt(pointer).write({ offset: Number(offset), bytes: memoryAt(source, length).slice() }),
          ),
        xTruncate: (pointer, size) => attempt(capi.SQLITE_IOERR_TRUNCATE, () => fileAt(pointer).truncate(Number(size))),
        xSync: (pointer) => attempt(capi.SQLITE_IOERR_FSYNC, () => fileAt(pointer).flush()),
        xFileSize: (pointer, out) =>
          attempt(capi.SQLITE_IOERR_FSTAT, () => wasm.poke64(out, BigInt(fileAt(pointer).size))),
        xClose: (pointer) =>
          attempt(capi.SQLITE_IOERR_CLOSE, () => {
            const { handle } = fileAt(pointer);
            // Forgotten before it is closed, so that a failing close leaves no entry behind.
            openFiles.delete(pointer);
            files.close(handle);
          }),
        xLock: () => capi.SQLITE_OK,
        xUnlock: () => capi.SQLITE_OK,
        xCheckReservedLock: (_pointer, out) => attempt(capi.SQLITE_IOERR, () => wasm.poke32(out, 0)),
        xFileControl: () => capi.SQLITE_NOTFOUND,
        // Promises that a write cut short by a power failure does not change the bytes next to it.
        xDeviceCharacteristics: () => capi.SQLITE_IOCAP_POWERSAFE_OVERWRITE as Sqlite3Result,
      },
    },
    vfs: {
      struct: vfs,
      name,
      methods: {
        xOpen: (_vfs, fileName, pointer, flags, outFlags) =>
          attempt(capi.SQLITE_CANTOPEN, () => {
            const handle = files.open(nameAt(fileName), (flags & capi.SQLITE_OPEN_CREATE) !== 0);
            if (handle === null) throw new Error(`${nameAt(fileName)} is missing`);
            openFiles.set(pointer, new BufferedFile(files, handle, (flags & capi.SQLITE_OPEN_WAL) !== 0));
            if (flags & capi.SQLITE_OPEN_MAIN_DB) mainPointer = pointer;
            // The engine finds a file's methods through this first field of its struct, so it is
            // filled in only once the file is open.
            wasm.pokePtr(pointer, io.pointer);
            if (outFlags) wasm.poke32(outFlags, flags);
          }),
        xDelete: (_vfs, fileName) =>
          attempt(capi.SQLITE_IOERR_DELETE, () => {
            assertHeld();
            files.remove(nameAt(fileName));
          }),
        xAccess: (_vfs, fileName, _flags, out) =>
          attempt(capi.SQLITE_IOERR_ACCESS, () => wasm.poke32(out, Number(files.exists(nameAt(fileName))))),
        xFullPathname: (_vfs, fileName, length, out) =>
          attempt(capi.SQLITE_CANTOPEN, () => wasm.cstrncpy(out, fileName, length)),
        xCurrentTimeInt64: (_vfs, out) =>
          attempt(capi.SQLITE_ERROR, () => wasm.poke64(out, BigInt(UNIX_EPOCH_IN_JULIAN_MS + Date.now()))),
        xSleep: () => capi.SQLITE_OK,
        xGetLastError: () => capi.SQLITE_OK,
      },
    },
  });

  return {
    name,
    assertHeld,
    mainFile: () => fileAt(mainPointer),
    takeFailure() {
      // Emptied so that a later error, perhaps from mere SQL, does not name an old disk failure as
      // its cause.
      const taken = failure;
      failure = undefined;
      return taken;
    },
    remove() {
      capi.sqlite3_vfs_unregister(vfs.pointer);
      vfs.dispose();
      io.dispose();
    },
  };
}
