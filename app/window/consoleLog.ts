import type { Debuggee, RemoteObject } from '../browser/protocol';
import type { Log } from '../log';

const textOf = ({ value, description }: RemoteObject) => description ?? String(value);

/** The page's own warnings and errors, and those that the browser prints for it. */
export async function logConsole(page: Debuggee, log: Log): Promise<void> {
  const write = (level: string, text: string, url = '', lineIndex = -1) => {
    if (level === 'error' || level === 'warning') log(level, `${text} (${url}:${lineIndex + 1})`);
  };
  page.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    const caller = stackTrace?.callFrames[0];
    write(type, args.map(textOf).join(' '), caller?.url, caller?.lineNumber);
    // The page keeps every printed object alive until its debugger lets go.
    if (args.some(({ objectId }) => objectId)) page.tell('Runtime.releaseObjectGroup', { objectGroup: 'console' });
  });
  page.on('Log.entryAdded', ({ entry }) => write(entry.level, entry.text, entry.url, entry.lineNumber));
  await Promise.all([page.send('Runtime.enable'), page.send('Log.enable')]);
}
