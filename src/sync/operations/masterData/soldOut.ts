import type { DatabaseReader } from '@/core/database';
import { rowsOf } from '../foundations/fetchPaged';
import { logFailure } from '../foundations/syncFailures';
import { openTable, type SyncTerminal } from '../foundations/tableTurns';
import { broadcastDataUpdate } from '../realtime/realtimeNotices';

/** A pulled item, with the mark that the back end has yet to hear of. */
export function withSoldOutMark<Item extends { id: string }>(db: DatabaseReader, item: Item): Item {
  const mark = db.get('SoldOutMark', item.id);
  return mark ? { ...item, isSoldOut: mark.soldOut } : item;
}

export async function pushSoldOutMarks(terminal: SyncTerminal): Promise<void> {
  const { db } = terminal;
  const { scope, runner } = await openTable(terminal, 'items');
  await runner.run(async () => {
    for (const mark of db.query('SoldOutMark').all()) {
      const id = mark.itemId;
      rowsOf('items', await scope.from('items').update({ is_sold_out: mark.soldOut }).eq('id', id).select('id'));
      scope.generation.assertCurrent();
      if (db.get('SoldOutMark', id) === mark) db.write((tx) => tx.delete('SoldOutMark', id));
      broadcastDataUpdate(terminal, { schema: scope.schema, dbTable: ['items'], id });
    }
  });
}

function pushWhenOnline(terminal: SyncTerminal): void {
  if (!terminal.backend.isAppOnline() || !terminal.db.query('SoldOutMark').exists()) return;
  pushSoldOutMarks(terminal).catch((error) => logFailure('Error pushing sold-out items:', error));
}

/** Takes an item off sale or puts it back: here at once, and everywhere when the back end can be told. */
export function markSoldOut(terminal: SyncTerminal, itemId: string, soldOut: boolean): void {
  terminal.db.write((tx) => {
    if (tx.get('ItemV2', itemId)) tx.update('ItemV2', itemId, { isSoldOut: soldOut });
    tx.upsert('SoldOutMark', { itemId, soldOut });
  });
  pushWhenOnline(terminal);
}

/** Another device's mark, which that one reports. An older one that waits here must not undo it. */
export function takeOverSoldOut({ db }: Pick<SyncTerminal, 'db'>, itemId: string, soldOut: boolean): void {
  db.write((tx) => {
    if (tx.get('ItemV2', itemId)) tx.update('ItemV2', itemId, { isSoldOut: soldOut });
    if (tx.get('SoldOutMark', itemId)) tx.update('SoldOutMark', itemId, { soldOut });
  });
}

/** After a short outage no full push runs, and QR guests would go on ordering the dish. */
export function startSoldOutPush(terminal: SyncTerminal): () => void {
  return terminal.backend.onOnlineChange(() => pushWhenOnline(terminal));
}
