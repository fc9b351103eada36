import { appendFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { replaceFile } from '@app/durableFiles';
import type { Change, Store } from './store';

/** The line break comes first, so that a change cut short by a kill does not spoil the one after it. */
const lineOf = (change: Change) => `\n${JSON.stringify(change)}`;

function changesIn(file: string): Change[] {
  return readFileSync(file, 'utf8')
    .split('\n')
    .flatMap((line) => {
      try {
        return [JSON.parse(line)];
      } catch {
        return [];
      }
    });
}

/**
 * Keeps the store in a folder: restores it from there, or has `fill` make its first contents. From then on every
 * change is in the file before a terminal hears that it was accepted.
 */
export function keepInFolder(store: Store, folder: string, fill: () => void): void {
  const file = path.join(folder, 'backend.jsonl');
  if (existsSync(file)) {
    for (const change of changesIn(file)) {
      const table = store.table(change.schema, change.table);
      // Columns may have been declared since the rows were written.
      const rows = change.put.map((row) => table.complete(row));
      table.commit(rows, change.remove);
    }
  } else {
    fill();
    mkdirSync(folder, { recursive: true });
    replaceFile(file, store.contents().map(lineOf).join(''));
  }
  store.onChange = (change) => appendFileSync(file, lineOf(change));
}
