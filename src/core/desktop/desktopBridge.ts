import { bytesToText, textToBytes } from './bytes';
import { PATHS, shell } from './connection';
import { reloadPage } from './lifecycle';
import { logToDesktop } from './log';
import { baseName, folderName, joinPath, toFileUrl, toNativePath, toPageUrl, toPosixPath } from './paths';
import type { SaveFileRequest } from './shellInterface';

/** The error of a feature that only phones have. Returned, not thrown. */
export function desktopUnavailable(feature: string): Error & { code: 'E_DESKTOP_UNAVAILABLE' } {
  return Object.assign(new Error(`${feature} is not available on desktop`), { code: 'E_DESKTOP_UNAVAILABLE' as const });
}

/** A page never learns where a chosen file lies; the shell asks the browser. */
async function pathOfChosenFile(file: File): Promise<string> {
  const globalName = `chosenFile:${crypto.randomUUID()}`;
  Reflect.set(globalThis, globalName, file);
  try {
    return await shell.call('window:path-of-file', globalName);
  } finally {
    Reflect.deleteProperty(globalThis, globalName);
  }
}

export const desktopBridge = {
  PATHS,
  /** Shows the save dialog, copies the file to the chosen place and reveals it there. */
  saveFile: (request: SaveFileRequest) =>
    shell.call('desktop:save-file', { ...request, sourcePath: toNativePath(request.sourcePath) }),
  /** Opens an http or https address in the system browser and ignores any other. */
  openExternal: (address: string) => shell.call('desktop:open-external', address),
  reload: reloadPage,
  pathOfChosenFile,
  /** Files as bytes; `appFileSystem` has texts and folders. Writing creates the missing folders. */
  files: {
    read: (path: string) => shell.call('file:read', toNativePath(path)),
    readSync: (path: string) => shell.callSync('file:read-sync', toNativePath(path)).slice(),
    write: (path: string, bytes: Uint8Array) => shell.call('file:write', toNativePath(path), bytes),
    existsSync: (path: string) => shell.callSync('file:exists', toNativePath(path)),
  },
  path: { join: joinPath, dirname: folderName, basename: baseName },
  bytes: { fromText: textToBytes, toText: bytesToText },
  toPosixPath,
  toNativePath,
  toFileUrl,
  toPageUrl,
  logToDesktop,
  desktopUnavailable,
};
