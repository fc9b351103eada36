import { appFileSystem, desktopBridge } from '@/core/desktop';
import { createSerialRunner } from '@/core/serialRunner';
import { perTerminal, type Terminal } from '@/core/terminal';

export interface InvoiceFile {
  name: string;
  bytes: Uint8Array;
}

const invoiceFolder = () => `${appFileSystem.CachesDirectoryPath}/invoices`;
const invoiceCachePath = (name: string) => `${invoiceFolder()}/${name.replace(/[\\/:*?"<>|%]+/g, '-')}`;

type Owner = Pick<Terminal, 'db'>;

/** Writes take turns, so that none clears away the file of a later one. `held` are the files that must stay. */
const folderOf = perTerminal(() => ({ writes: createSerialRunner(), held: new Set<string>() }));

/** A file that a viewer or a virus scanner still holds goes with the next invoice. */
const removeIfPossible = (path: string) => appFileSystem.unlink(path).catch(() => {});

async function replaceContent(terminal: Owner, { name, bytes }: InvoiceFile, signal: AbortSignal): Promise<string> {
  const [draft, path] = [invoiceCachePath(`${crypto.randomUUID()}.draft`), invoiceCachePath(name)];
  try {
    signal.throwIfAborted();
    await desktopBridge.files.write(draft, bytes);
    signal.throwIfAborted();
    await appFileSystem.moveFile(draft, path);
  } catch (error) {
    await removeIfPossible(draft);
    throw error;
  }
  // Windows and macOS may list a name in another spelling than it was written in.
  const spelling = (text: string) => text.normalize().toLowerCase();
  const kept = [path, ...folderOf(terminal).held].map(spelling);
  const entries = await appFileSystem.readDir(invoiceFolder());
  await Promise.all(entries.map((entry) => kept.includes(spelling(entry.path)) || removeIfPossible(entry.path)));
  return path;
}

/** Makes this the folder's only file and gives its path. A cancelled request rejects and changes nothing. */
export function storeInvoice(terminal: Owner, file: InvoiceFile, signal: AbortSignal): Promise<string> {
  return folderOf(terminal).writes.run(() => replaceContent(terminal, file, signal));
}

/** Keeps the file until the returned function is called: staff can open another invoice while a save dialog waits. */
export function holdInvoice(terminal: Owner, path: string): () => void {
  const { held } = folderOf(terminal);
  held.add(path);
  return () => void held.delete(path);
}
