/*
 * Copies the back end's stock counts into the terminal's database and drops local ones that have
 * gone there. One pull walks the whole table page by page, the other reads a single item, and both
 * store through `storeCounts` and remove through `deleteMissing`. Deleting comes last, because it
 * needs the full set of returned ids.
 */
import type { RecordQuery, Write } from '@/core/database';
import { STOCK_ROWS } from '../../rules/catalogueRows';
import { type Row, textOf } from '../../rules/columns';
import { isNewCount } from '../../rules/stockStamps';
import { COUNTED } from '../foundations/companyScope';
import { fetchPaged, readAllRows } from '../foundations/fetchPaged';
import { noteLeftOut } from '../foundations/leftOutRows';
import { withFailureLine } from '../foundations/syncFailures';
import { openTable, type SyncTerminal } from '../foundations/tableTurns';
import { storeRows, wholeTablePull } from '../masterData/tablePull';

// A count that waits for its upload is neither overwritten nor deleted here.

const { table } = STOCK_ROWS;

function storeCounts(tx: Write, rows: readonly Row[]): string[] {
  // Comparing with `false` lets rows through that have no local record yet, where `synced` is
  // undefined.
  const settled = rows.filter(({ id }) => tx.get('ItemStockV2', textOf(id))?.synced !== false);
  for (const row of settled) {
    const stock = tx.get('ItemStockV2', textOf(row.id));
    // This has to precede `storeRows`, since `isNewCount` compares the row with the record as it
    // was before. A new count starts with nothing sold beyond it.
    if (stock && isNewCount(stock, row)) tx.update('ItemStockV2', stock.id, { oversold: 0 });
  }
  return storeRows(tx, STOCK_ROWS, settled).leftOut;
}

function deleteMissing(tx: Write, candidates: RecordQuery<'ItemStockV2'>, returned: ReadonlySet<unknown>): void {
  for (const id of candidates.where('synced == true').keys()) if (!returned.has(id)) tx.delete('ItemStockV2', id);
}

export const syncItemStockSupa = wholeTablePull(
  table,
  ['Error syncing - Item stocks:', 'error'],
  async (terminal, scope) => {
    const { db } = terminal;
    const returned = new Set<unknown>();
    const leftOut: string[] = [];
    await fetchPaged({
      table,
      buildPageQuery: () => scope.selectOwned(table, '*', COUNTED),
      cursorField: 'id',
      onPage(rows) {
        // Checked for each page, as the generation may have ended while the page was being
        // fetched.
        scope.generation.assertCurrent();
        leftOut.push(...db.write((tx) => storeCounts(tx, rows)));
        // Every returned id counts, even of a row that was skipped or left out, so its local
        // record is not deleted as missing.
        for (const { id } of rows) returned.add(id);
      },
    });
    scope.generation.assertCurrent();
    noteLeftOut(terminal, table, leftOut);
    // An answer without any rows deletes nothing here, unlike in the pull of one item.
    if (returned.size > 0) db.write((tx) => deleteMissing(tx, tx.query('ItemStockV2'), returned));
  },
);

/** The counts of one item: in the given outlets, or without any in all of them. */
export async function syncItemStockSupaByItemId(
  terminal: SyncTerminal,
  itemId: string,
  outletIds: readonly string[],
): Promise<void> {
  if (!itemId) return;
  await withFailureLine(['Error syncing - Item stock by item id:', 'error'], async () => {
    const { scope, runner } = await openTable(terminal, table);
    const buildPageQuery = () => {
      const ofItem = scope.selectOwned(table, '*').eq('item_id', itemId);
      return outletIds.length > 0 ? ofItem.in('outlet_id', outletIds) : ofItem;
    };
    await runner.run(async () => {
      // All pages are read before the write begins, so storing and deleting happen in one
      // transaction.
      const rows = await readAllRows({ table, buildPageQuery, cursorField: 'id' });
      scope.generation.assertCurrent();
      terminal.db.write((tx) => {
        // The candidates are limited to the same item and outlets as the request, or counts that
        // were not asked for would look missing.
        const ofItem = tx.query('ItemStockV2').where('item_id == $0', itemId);
        const candidates = outletIds.length > 0 ? ofItem.where('outlet_id IN $0', outletIds) : ofItem;
        storeCounts(tx, rows);
        deleteMissing(tx, candidates, new Set(rows.map(({ id }) => id)));
      });
    });
  });
}
