import type { Debuggee, RemoteObject } from '../browser/protocol';
import type { Log } from '../log';

/** The description of a record, such as a refusal by the back end, is just "Object". */
function textOf({ value, description, preview }: RemoteObject): string {
  if (description !== 'Object' || !preview) return description ?? String(value);
  return `{${preview.properties.map((property) => `${property.name}: ${property.value}`).join(', ')}}`;
}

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
