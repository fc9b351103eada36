import { createHash } from 'node:crypto';
import { once } from 'node:events';
import fs from 'node:fs';
import net from 'node:net';
import { hasCode, removeFile } from '../durableFiles';

export interface Lock {
  /** Called whenever another process finds the lock taken. */
  onKnock(listener: () => void): void;
  release(): void;
}

/** A named pipe and an abstract socket end with their process. macOS has neither, and gets a socket file. */
export function lockAddress(platform: string, folder: string): string {
  const name = `kelvora-${createHash('sha256').update(folder).digest('hex').slice(0, 32)}`;
  // A socket's path has at most 103 bytes there, which one in the data folder may exceed.
  if (platform === 'darwin') return `/tmp/${name}`;
  return platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;
}

async function listen(address: string): Promise<Lock | null> {
  const server = net.createServer((socket) => socket.destroy()).unref();
  try {
    await once(server.listen(address), 'listening');
  } catch (error) {
    if (hasCode(error, 'EADDRINUSE')) return null;
    throw error;
  }
  return { onKnock: (listener) => void server.on('connection', listener), release: () => void server.close() };
}

function knock(address: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = net.connect(address, () => resolve(true)).on('error', () => resolve(false));
    socket.resume();
  });
}

/** One process at a time holds a folder. Null when another does; that one has then been told. */
export async function takeLock(folder: string): Promise<Lock | null> {
  fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
  const address = lockAddress(process.platform, fs.realpathSync.native(folder));
  const lock = await listen(address);
  if (lock || (await knock(address))) return lock;
  // Nobody answers: the holder has just ended, or was killed and left its socket file.
  if (process.platform === 'darwin') removeFile(address);
  return listen(address);
}
