import { appFileSystem, desktopBridge } from '@/core/desktop';
import { perTerminal, type Terminal } from '@/core/terminal';

export interface InvoiceFile {
  name: string;
  bytes: Uint8Array;
}

const invoiceFolder = () => `${appFileSystem.CachesDirectoryPath}/invoices`;
const invoiceCachePath = (name: string) => `${invoiceFolder()}/${name.replace(/[\\/:*?"<>|%]+/g, '-')}`;

/** Writes take turns, so that none clears away the file of a later one. */
const turnsOf = perTerminal((): { last: Promise<unknown> } => ({ last: Promise.resolve() }));

/** A file that a viewer or a virus scanner still holds goes with the next invoice. */
const removeIfPossible = (path: string) => appFileSystem.unlink(path).catch(() => {});

async function replaceContent({ name, bytes }: InvoiceFile, signal: AbortSignal): Promise<string> {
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
  const others = (await appFileSystem.readDir(invoiceFolder())).filter(
    (entry) => spelling(entry.path) !== spelling(path),
  );
  await Promise.all(others.map((entry) => removeIfPossible(entry.path)));
  return path;
}

/** Makes this the folder's only file and gives its path. A cancelled request rejects and changes nothing. */
export function storeInvoice(terminal: Pick<Terminal, 'db'>, file: InvoiceFile, signal: AbortSignal): Promise<string> {
  const turns = turnsOf(terminal);
  const stored = turns.last.then(() => replaceContent(file, signal));
  turns.last = stored.catch(() => {});
  return stored;
}
