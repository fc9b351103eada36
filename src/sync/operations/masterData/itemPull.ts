import { invalidateItemImages } from '@/catalogue/operations/itemImages';
import { REQUEST_TIMEOUT_HEADER, SupabaseRequestError } from '@/core/backend';
import type { ItemV2 } from '@/core/database';
import { logToDesktop } from '@/core/desktop';
import { inIdleSlot, runChunksWhenIdle } from '@/core/idle';
import { batchesOf } from '@/core/lists';
import { REMOVE_RESORT_ITEM } from '@/core/store';
import { perTerminal } from '@/core/terminal';
import { type Row, textOf } from '../../rules/columns';
import {
  batchesByPictureSize,
  type IncomingItem,
  ITEM_COLUMNS_BESIDE_PICTURE,
  isSellableItemRow,
  normaliseItemRow,
} from '../../rules/itemRows';
import type { BillPullOptions } from '../bills/billPull';
import { COUNTED, type CompanyScope } from '../foundations/companyScope';
import { fetchPaged, type PageQuery, readAllRows, rowsOf } from '../foundations/fetchPaged';
import { noteLeftOut } from '../foundations/leftOutRows';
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
/** Without their pictures. */
const ITEMS_A_SLOT = 100;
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

/** Stores the rows that are sellable. Gives their ids, and a line for each that could not be stored. */
async function storeItemRows(terminal: SyncTerminal, scope: CompanyScope, rows: Row[]) {
  const normalised = rows.filter(isSellableItemRow).map(normaliseItemRow);
  const items: IncomingItem[] = [];
  for (const { item } of normalised) if (item) items.push(await withPictureAhead(terminal.db, scope.generation, item));
  const problems = normalised
    .filter((row) => row.problems.length > 0)
    .map((row) => ({ id: row.item?.id ?? '', reason: row.problems.join('; ') }));
  const leftOut = problems.filter(({ id }) => !id);
  for (const batch of batchesByPictureSize(items, PICTURE_CHARACTERS_PER_WRITE)) {
    await inIdleSlot(() => {
      scope.generation.assertCurrent();
      leftOut.push(...writeItems(terminal, batch));
      const newPictures = batch.flatMap(({ id, imageBase64 }) => (imageBase64 === undefined ? [] : id));
      invalidateItemImages(terminal, newPictures);
    });
  }
  logItemSyncProblems(terminal, [...new Set([...problems, ...leftOut])]);
  const titleOf = (itemId: string) => items.find(({ id }) => id === itemId)?.titleName || itemId || '?';
  return {
    ids: items.map(({ id }) => id),
    leftOut: leftOut.map(({ id, reason }) => `items: ${titleOf(id)}: ${reason}`),
  };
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

async function deleteAllBut(terminal: SyncTerminal, scope: CompanyScope, seen: ReadonlySet<string>): Promise<void> {
  scope.generation.assertCurrent();
  const deleteUnseen = (ids: string[]) => {
    scope.generation.assertCurrent();
    const unseen = ids.filter((id) => !seen.has(id)).flatMap((id) => terminal.db.get('ItemV2', id) ?? []);
    deleteItems(terminal, unseen);
  };
  await runChunksWhenIdle(terminal.db.query('ItemV2').keys(), deleteUnseen, { chunkSize: IDS_A_SLOT });
  await deleteUnusedPictures(terminal.db, scope.generation);
}

const selectItems = (scope: CompanyScope) =>
  scope.selectOwned('items', '*').setHeader(REQUEST_TIMEOUT_HEADER, String(PAGE_TIMEOUT_MS));

async function pullAllItems(
  terminal: SyncTerminal,
  scope: CompanyScope,
  { after, onProgress }: Resumable,
): Promise<void> {
  const seen = new Set<string>();
  const leftOut: string[] = [];
  let rowCount = 0;
  await fetchPaged({
    table: 'items',
    buildPageQuery: () => selectItems(scope),
    cursorField: 'id',
    pageSize: PAGE_SIZE,
    after,
    async onPage(rows, position) {
      const page = await storeItemRows(terminal, scope, rows);
      for (const id of page.ids) seen.add(id);
      leftOut.push(...page.leftOut);
      rowCount += rows.length;
      await onProgress?.(rowCount, position);
    },
  });
  noteLeftOut(terminal, 'items', leftOut);
  // A read that went on from an earlier one has not seen every item.
  if (rowCount > 0 && !after) await deleteAllBut(terminal, scope, seen);
}

const readItems = (buildPageQuery: () => PageQuery) =>
  readAllRows({ table: 'items', buildPageQuery, cursorField: 'id' });

/** An older back end lacks some of the columns, and refuses a read that names them. */
export async function readBesidePictures(
  scope: CompanyScope,
  ids?: readonly string[],
  columns = ITEM_COLUMNS_BESIDE_PICTURE,
): Promise<Row[]> {
  const select = () => scope.selectOwned('items', columns.join(), COUNTED);
  try {
    return await readItems(() => (ids ? select().in('id', ids) : select()));
  } catch (error) {
    if (!(error instanceof SupabaseRequestError) || error.code !== '42703') throw error;
    const present = columns.filter((column) => !error.message.includes(`.${column} `));
    if (present.length === columns.length) throw error;
    return readBesidePictures(scope, ids, present);
  }
}

/** Pictures are nearly all of the menu's bytes. Only those that this terminal lacks are read. */
async function pullItemsWithNewPictures(terminal: SyncTerminal, scope: CompanyScope): Promise<void> {
  const rows = await readBesidePictures(scope);
  const picturedRows = await readItems(() => scope.selectOwned('items', 'id', COUNTED).neq('image_base64', ''));
  const pictured = new Set(picturedRows.map(({ id }) => id));
  scope.generation.assertCurrent();
  const isLacking = ({ id }: Row) => pictured.has(id) && !terminal.db.get('ItemV2', textOf(id))?.imageFingerprint;
  const seen = new Set<string>();
  const leftOut: string[] = [];
  async function store(page: Row[]) {
    const stored = await storeItemRows(terminal, scope, page);
    for (const id of stored.ids) seen.add(id);
    leftOut.push(...stored.leftOut);
  }
  for (const page of batchesOf(rows.filter(isSellableItemRow), ITEMS_A_SLOT)) {
    const lacking = page.filter(isLacking).map(({ id }) => textOf(id));
    const known = page.filter(({ id }) => !lacking.includes(textOf(id)));
    await store(known.map((row) => (pictured.has(row.id) ? row : { ...row, image_base64: null })));
    for (const ids of batchesOf(lacking, PAGE_SIZE)) {
      await store(rowsOf('items', await selectItems(scope).in('id', ids)));
    }
  }
  noteLeftOut(terminal, 'items', leftOut);
  if (rows.length > 0) await deleteAllBut(terminal, scope, seen);
}

/** Pages are stored as they come. Items that are gone, hidden or inactive are deleted once the read is complete. */
export function syncItemsSupa(terminal: SyncTerminal, resumable: Resumable = {}): Promise<void> {
  return withFailureLine(['Error syncing items:', 'error'], async () => {
    const { scope, runner } = await openTable(terminal, 'items');
    // A caller that follows the pages cannot share another's run.
    await (resumable.onProgress ? runner.run : runner.runFull)(() => pullAllItems(terminal, scope, resumable));
  });
}

/**
 * For a terminal that was away for a while. The back end has no column that tells of a replaced picture: that one comes
 * with its notice or with the next `syncItemsSupa`.
 */
export function syncItemsButKnownPictures(terminal: SyncTerminal): Promise<void> {
  return withFailureLine(['Error syncing items:', 'error'], async () => {
    const { scope, runner } = await openTable(terminal, 'items');
    // Not `runFull`: a full pull must not take this one's result for its own.
    await runner.run(() => pullItemsWithNewPictures(terminal, scope));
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
