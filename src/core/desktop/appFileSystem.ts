/*
 * Gives the app file access by passing each operation to the shell as a message. Paths are made
 * native on the way out and get forward slashes on the way back. Texts cross as bytes, so reading
 * decodes and writing encodes with the same choice of encoding.
 */
import { bytesToText, textToBytes } from './bytes';
import { PATHS, shell } from './connection';
import { desktopUnavailable } from './desktopBridge';
import { baseName, joinPath, toNativePath, toPosixPath } from './paths';

export interface DirectoryEntry {
  name: string;
  path: string;
  size: number;
  mtime: Date;
  ctime: Date;
  isFile(): boolean;
  isDirectory(): boolean;
}

/**
 * Names other than these two, 'latin1' among them, fall back to UTF-8, although the byte helpers
 * know more.
 */
export const fileEncoding = (name?: string) => (name === 'ascii' || name === 'base64' ? name : 'utf8');

/**
 * Expects a path that is already native. The kind is asked once, so `isFile` and `isDirectory`
 * keep answering as of that moment.
 */
async function entryAt(nativePath: string): Promise<DirectoryEntry> {
  const { size, mtimeMs, ctimeMs, kind } = await shell.call('file:stat', nativePath);
  return {
    name: baseName(nativePath),
    path: toPosixPath(nativePath),
    size,
    mtime: new Date(mtimeMs),
    ctime: new Date(ctimeMs),
    isFile: () => kind === 'file',
    isDirectory: () => kind === 'directory',
  };
}

async function readFile(path: string, encoding?: string): Promise<string> {
  return bytesToText(await shell.call('file:read', toNativePath(path)), fileEncoding(encoding));
}

/** Hands out forward-slash paths, and takes those, native paths and "file://" addresses. */
export const appFileSystem = {
  // The folders are getters because connecting a shell fills `PATHS` in place: values copied while
  // this module loads could still be the empty ones.
  get CachesDirectoryPath() {
    return toPosixPath(PATHS.caches);
  },
  get ExternalCachesDirectoryPath() {
    return toPosixPath(PATHS.caches);
  },
  get TemporaryDirectoryPath() {
    return toPosixPath(PATHS.caches);
  },
  get DocumentDirectoryPath() {
    return toPosixPath(PATHS.documents);
  },
  get ExternalDirectoryPath() {
    return toPosixPath(PATHS.documents);
  },
  get LibraryDirectoryPath() {
    return toPosixPath(PATHS.documents);
  },
  get DownloadDirectoryPath() {
    return toPosixPath(PATHS.documents);
  },
  get MainBundlePath() {
    return toPosixPath(PATHS.assets);
  },

  readFile,
  // Passes on the answer of the shell undecoded, so there is no encoding to choose.
  readFileEnd: (path: string, maxBytes: number) => shell.call('file:read-end', toNativePath(path), maxBytes),
  readFileAssets: (name: string, encoding?: string) => readFile(joinPath(PATHS.assets, name), encoding),
  /** Creates the missing folders. */
  writeFile: async (path: string, content: string, encoding?: string) =>
    shell.call('file:write', toNativePath(path), textToBytes(content, fileEncoding(encoding))),
  /** Creates the file, but not its folder. */
  appendFile: async (path: string, content: string, encoding?: string) =>
    shell.call('file:append', toNativePath(path), textToBytes(content, fileEncoding(encoding))),
  // A failed call also counts as false, so false does not prove that the file is absent.
  exists: (path: string) => shell.call('file:exists', toNativePath(path)).catch(() => false),
  mkdir: (path: string) => shell.call('file:make-folder', toNativePath(path)),
  /** Removes a file, or a folder with all in it. Fails when there is none. */
  unlink: (path: string) => shell.call('file:remove', toNativePath(path)),
  moveFile: (from: string, to: string) => shell.call('file:move', toNativePath(from), toNativePath(to)),
  copyFile: (from: string, to: string) => shell.call('file:copy', toNativePath(from), toNativePath(to)),
  /** Unlike `readDir`, it does not ask about each entry. */
  listNames: (path: string) => shell.call('file:list', toNativePath(path)),
  async readDir(path: string): Promise<DirectoryEntry[]> {
    const folder = toNativePath(path);
    const names = await shell.call('file:list', folder);
    // The entries keep the order of the names. One that cannot be read, say because it was removed
    // since the listing, rejects the whole call.
    return Promise.all(names.map((name) => entryAt(joinPath(folder, name))));
  },
  // `path` comes back with forward slashes, while `originalFilepath` repeats what the caller
  // passed.
  stat: async (path: string) => ({ ...(await entryAt(toNativePath(path))), originalFilepath: path }),
  // Rejects rather than throws, so callers handle it like any other failed call.
  hash: (): Promise<never> => Promise.reject(desktopUnavailable('Hashing')),
};
