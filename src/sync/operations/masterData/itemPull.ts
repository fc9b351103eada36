import { invalidateItemImages } from '@/catalogue/operations/itemImages';
import { REQUEST_TIMEOUT_HEADER } from '@/core/backend';
import type { ItemV2 } from '@/core/database';
import { logToDesktop } from '@/core/desktop';
import { inIdleSlot, runChunksWhenIdle } from '@/core/idle';
import { REMOVE_RESORT_ITEM } from '@/core/store';
import { perTerminal } from '@/core/terminal';
import type { Row } from '../../rules/columns';
import { batchesByPictureSize, type IncomingItem, isSellableItemRow, normaliseItemRow } from '../../rules/itemRows';
import type { BillPullOptions } from '../bills/billPull';
import type { CompanyScope } from '../foundations/companyScope';
import { fetchPaged, rowsOf } from '../foundations/fetchPaged';
import { withFailureLine } from '../foundations/syncFailures';
import { openTable, type SyncTerminal } from '../foundations/tableTurns';
import { deleteUnusedPictures, PICTURE_CHARACTERS_PER_WRITE, withPictureAhead } from './itemPictures';
import { withSoldOutMark } from './soldOut';

/** For a caller that shows the progress of the read, and may have to go on with it later. */
type Resumable = Pick<BillPullOptions, 'after' | 'onProgress'>;

interface Problem {
  id: string;
  reason: string;
}

// Rows carry their pictures, so pages are short and may take long.
const PAGE_SIZE = 25;
const PAGE_TIMEOUT_MS = 60_000;
const IDS_A_SLOT = 5000;

const loggedProblemsOf = perTerminal(() => new Set<string>());

/** Each problem once: the catalogue is pulled many times a day. */
function logItemSyncProblems(terminal: SyncTerminal, problems: readonly Problem[]): void {
  const logged = loggedProblemsOf(terminal);
  const items = problems.filter(({ id, reason }) => !logged.has(`${id}|${reason}`) && logged.add(`${id}|${reason}`));
  if (items.length === 0) return;
  console.warn('Item sync left out:', items);
  logToDesktop('warning', `sentry: Item sync left out rows ${JSON.stringify({ level: 'warning', extra: { items } })}`);
}

/** An item that did not change is not written. One that cannot be stored does not hold back the others. */
function writeItems({ db }: SyncTerminal, items: readonly IncomingItem[]): Problem[] {
  return db.write((tx) =>
    items.flatMap((item) => {
      try {
        tx.upsert('ItemV2', withSoldOutMark(tx, item));
        return [];
      } catch (error) {
        if (!(error instanceof TypeError)) throw error;
        return { id: item.id, reason: error.message };
      }
    }),
  );
}

/** Stores the rows that are sellable and returns their ids. */
async function storeItemRows(terminal: SyncTerminal, scope: CompanyScope, rows: Row[]): Promise<string[]> {
  const normalised = rows.filter(isSellableItemRow).map(normaliseItemRow);
  const items: IncomingItem[] = [];
  for (const { item } of normalised) if (item) items.push(await withPictureAhead(terminal.db, scope.generation, item));
  const problems = normalised
    .filter((row) => row.problems.length > 0)
    .map((row) => ({ id: row.item?.id ?? '', reason: row.problems.join('; ') }));
  for (const batch of batchesByPictureSize(items, PICTURE_CHARACTERS_PER_WRITE)) {
    await inIdleSlot(() => {
      scope.generation.assertCurrent();
      problems.push(...writeItems(terminal, batch));
      const newPictures = batch.flatMap(({ id, imageBase64 }) => (imageBase64 === undefined ? [] : id));
      invalidateItemImages(terminal, newPictures);
    });
  }
  logItemSyncProblems(terminal, problems);
  return items.map(({ id }) => id);
}

function deleteItems(terminal: SyncTerminal, items: readonly Pick<ItemV2, 'id' | 'categoryNo'>[]): void {
  const { db, store } = terminal;
  const ids = items.map(({ id }) => id);
  db.write((tx) => {
    for (const id of ids) tx.delete('ItemV2', id);
  });
  invalidateItemImages(terminal, ids);
  for (const { id, categoryNo } of items)
    store.dispatch(REMOVE_RESORT_ITEM({ categoryId: `${categoryNo}`, itemId: id }));
}

const selectItems = (scope: CompanyScope) =>
  scope.selectOwned('items', '*').setHeader(REQUEST_TIMEOUT_HEADER, String(PAGE_TIMEOUT_MS));

async function pullAllItems(
  terminal: SyncTerminal,
  scope: CompanyScope,
  { after, onProgress }: Resumable,
): Promise<void> {
  const seen = new Set<string>();
  let rowCount = 0;
  await fetchPaged({
    table: 'items',
    buildPageQuery: () => selectItems(scope),
    cursorField: 'id',
    pageSize: PAGE_SIZE,
    after,
    async onPage(rows, position) {
      for (const id of await storeItemRows(terminal, scope, rows)) seen.add(id);
      rowCount += rows.length;
      await onProgress?.(rowCount, position);
    },
  });
  // A read that went on from an earlier one has not seen every item.
  if (rowCount === 0 || after) return;
  scope.generation.assertCurrent();
  const deleteUnseen = (ids: string[]) => {
    scope.generation.assertCurrent();
    const unseen = ids.filter((id) => !seen.has(id)).flatMap((id) => terminal.db.get('ItemV2', id) ?? []);
    deleteItems(terminal, unseen);
  };
  await runChunksWhenIdle(terminal.db.query('ItemV2').keys(), deleteUnseen, { chunkSize: IDS_A_SLOT });
  await deleteUnusedPictures(terminal.db, scope.generation);
}

/** Pages are stored as they come. Items that are gone, hidden or inactive are deleted once the read is complete. */
export function syncItemsSupa(terminal: SyncTerminal, resumable: Resumable = {}): Promise<void> {
  return withFailureLine(['Error syncing items:', 'error'], async () => {
    const { scope, runner } = await openTable(terminal, 'items');
    // A caller that follows the pages cannot share another's run.
    await (resumable.onProgress ? runner.run : runner.runFull)(() => pullAllItems(terminal, scope, resumable));
  });
}

export async function syncItemSupaById(terminal: SyncTerminal, itemId: string): Promise<void> {
  if (!itemId) return;
  await withFailureLine(['Error syncing item by id:', 'error'], async () => {
    const { scope, runner } = await openTable(terminal, 'items');
    await runner.run(async () => {
      const rows = rowsOf('items', await selectItems(scope).eq('id', itemId).limit(1));
      await storeItemRows(terminal, scope, rows);
      scope.generation.assertCurrent();
      const local = terminal.db.get('ItemV2', itemId);
      if (local && !rows.some(isSellableItemRow)) deleteItems(terminal, [local]);
    });
  });
}
