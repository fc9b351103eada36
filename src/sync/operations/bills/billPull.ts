import dayjs from 'dayjs';
import type { Write } from '@/core/database';
import { runChunksWhenIdle } from '@/core/idle';
import { perTerminal, type Terminal } from '@/core/terminal';
import { openBillId } from '@/sales/operations/openBill';
import { missingPartIds } from '@/sales/operations/paidParts';
import { keepNumberUnique } from '@/sales/operations/quickDrafts';
import { isSame } from '../../rules/billMerge';
import { entriesOf, isText, type Row } from '../../rules/columns';
import { COUNTED, type CompanyScope, openCompanyScope } from '../foundations/companyScope';
import { fetchPaged, type PagePosition, readAllRows, rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { readSyncCursor, type SyncDataset, saveSyncCursor } from '../foundations/syncCursors';
import { withFailureLine } from '../foundations/syncFailures';
import { inBillTurn, inJointBillTurn, ROWS_A_SLOT, recentWindowStart } from './billTraffic';
import { tellingOfLateDishes } from './lateDishes';
import { mendOpenBills } from './mendOpenBills';
import { forEachRow, mergeSales, storeBill, storeLine } from './mergeSales';
import { tellOfDoubleSales } from './paidTwice';
import { keepUnitsOfParts, type LostUnits } from './partUnits';

export interface BillPullOptions {
  /** The last three days only, leaving the cursor alone. */
  recentOnly?: boolean;
  /** The whole three years whatever the cursor says, written in idle slots. */
  fullReconcile?: boolean;
  /** Where an interrupted pull had got to, as `onProgress` told. */
  after?: PagePosition;
  onProgress?(rowCount: number, position: PagePosition): void | Promise<void>;
}

const BILLS_A_SLOT = 10;

interface PulledTable {
  table: string;
  dataset: SyncDataset;
  columns: string;
  keyColumn: string;
  outletColumn: string;
  countLocal(db: Terminal['db'], outletId: string): number;
  /** Returns the id of the row's bill when the row changed something. A record that waits for its upload stays. */
  store(terminal: Terminal, tx: Write, row: Row, lost: LostUnits): string | undefined;
}

const BILLS: PulledTable = {
  table: 'transactions',
  dataset: 'transactions',
  columns: '*, tables(id_int)',
  keyColumn: 'transaction_id',
  outletColumn: 'outlet_id',
  countLocal(db, outletId) {
    const bills = db.query('TransactionV2');
    return (outletId ? bills.where('outletId == $0', outletId) : bills).slice(0, 1).count();
  },
  store(terminal, tx, row) {
    const id = String(row.transaction_id);
    if (tx.get('TransactionV2', id)?.synced === false) return undefined;
    return storeBill(terminal, tx, row) ? id : undefined;
  },
};

const LINES: PulledTable = {
  table: 'transaction_items',
  dataset: 'transItems',
  columns:
    '*, transactions!inner(outlet_id), items(category_id, description, categories!items_category_id_fkey(category_no))',
  keyColumn: 'id',
  outletColumn: 'transactions.outlet_id',
  countLocal: (db) => db.query('TransItemV2').slice(0, 1).count(),
  store(terminal, tx, row, lost) {
    if (tx.get('TransItemV2', String(row.id))?.synced === false) return undefined;
    return storeLine(terminal, tx, row, lost)?.transactionId;
  },
};

/**
 * The bills to look at once the bills are pulled. A dish that a part has paid may have been taken off, on a bill that did
 * not change itself.
 */
const billsToFollow = perTerminal((_terminal: Pick<Terminal, 'db'>) => new Set<string>());

const openBillsIn = (rows: readonly Row[]) =>
  rows.flatMap((row) => (row.status === 'Unpaid' ? String(row.transaction_id) : []));

function storeRows(terminal: Terminal, tx: Write, source: PulledTable, rows: readonly Row[]): string[] {
  const billIds: string[] = [];
  const lost: LostUnits = new Map();
  tellingOfLateDishes(terminal, tx, openBillsIn(rows), () =>
    forEachRow(source.table, source.keyColumn, rows, (row) => {
      const billId = source.store(terminal, tx, row, lost);
      if (billId) billIds.push(billId);
    }),
  );
  if (lost.size > 0) keepUnitsOfParts(tx, lost);
  return billIds;
}

function select(scope: CompanyScope, source: PulledTable, outletId: string, options?: typeof COUNTED) {
  const query = scope.selectOwned(source.table, source.columns, options);
  return outletId ? query.eq(source.outletColumn, outletId) : query;
}

async function windowStart(terminal: Terminal, scope: CompanyScope, source: PulledTable, options: BillPullOptions) {
  const now = terminal.now();
  const [recent, full] = [recentWindowStart(now), dayjs(now).subtract(3, 'year')];
  if (options.recentOnly) return recent;
  if (options.fullReconcile) return full;
  const localRows = source.countLocal(terminal.db, scope.outletId);
  const cursor = dayjs(await readSyncCursor(terminal, scope, source.dataset, localRows));
  if (!cursor.isValid()) return full;
  // Rows go by the time they were made, so one uploaded late lies behind the cursor.
  return cursor.isBefore(recent) ? cursor : recent;
}

/**
 * The bills that were closed between the reading of the lines and their own, and those that an interrupted pull had read
 * as open. Either may lie days back.
 */
function changedMeanwhile({ db }: Terminal, billIds: ReadonlySet<string>, { after }: BillPullOptions): Set<string> {
  const unpaidLines = db.query('TransItemV2').where("status == 'Unpaid'").select(['transactionId']).all();
  const withUnpaidLines = new Set(unpaidLines.map(({ transactionId }) => transactionId));
  const closed = [...withUnpaidLines].filter((id) => {
    const status = billIds.has(id) ? db.get('TransactionV2', id)?.status : undefined;
    return status !== undefined && status !== 'Unpaid' && status !== 'Split';
  });
  const open = after ? db.query('TransactionV2').where("status == 'Unpaid'").keys() : [];
  return new Set([...closed, ...open]);
}

/** The search for double payments reads far around each bill, and after an absence hundreds have changed. */
async function followChanges(terminal: Terminal, { generation }: CompanyScope, billIds: Iterable<string>) {
  mendOpenBills(terminal);
  // What staff read out follows when another terminal has given the number away.
  keepNumberUnique(terminal, openBillId(terminal));
  const since = recentWindowStart(terminal.now()).toDate();
  const recent = [...billIds].filter((id) => (terminal.db.get('TransactionV2', id)?.endDatetime ?? 0) > since);
  const tell = (ids: string[]) => {
    generation.assertCurrent();
    tellOfDoubleSales(terminal, ids);
  };
  if (recent.length > BILLS_A_SLOT) await runChunksWhenIdle(recent, tell, { chunkSize: BILLS_A_SLOT });
  else tell(recent);
}

async function pullWindow(terminal: Terminal, source: PulledTable, options: BillPullOptions): Promise<string[]> {
  const scope = await openCompanyScope(terminal);
  const since = (await windowStart(terminal, scope, source, options)).toISOString();
  const billIds = new Set<string>();
  const toFollow = billsToFollow(terminal);
  let rowCount = 0;

  function write(rows: Row[]) {
    scope.generation.assertCurrent();
    const written = terminal.db.write((tx) => storeRows(terminal, tx, source, rows));
    for (const id of written) {
      billIds.add(id);
      toFollow.add(id);
    }
  }

  const { maxWatermark } = await fetchPaged({
    table: source.table,
    buildPageQuery: () => select(scope, source, scope.outletId).gte('created_at', since),
    cursorField: source.keyColumn,
    watermarkField: 'created_at',
    after: options.after,
    inTurn: (page) => inBillTurn(terminal, page),
    async onPage(rows, position) {
      if (options.fullReconcile || rows.length > ROWS_A_SLOT)
        await runChunksWhenIdle(rows, write, { chunkSize: ROWS_A_SLOT });
      else write(rows);
      rowCount += rows.length;
      await options.onProgress?.(rowCount, position);
    },
  });
  scope.generation.assertCurrent();
  // Lines come first. Until their bills are here too, a voided table looks like one that its parts have paid.
  if (source === BILLS) {
    const changed = [...toFollow];
    await followChanges(terminal, scope, changed);
    for (const id of changed) toFollow.delete(id);
    await syncBills(terminal, scope, changedMeanwhile(terminal, billIds, options));
  }
  if (!options.recentOnly) await saveSyncCursor(terminal, scope, source.dataset, maxWatermark);
  return [...billIds];
}

function pullOf(source: PulledTable) {
  return (terminal: Terminal, options: BillPullOptions = {}): Promise<string[]> =>
    withFailureLine([`Error syncing ${source.dataset}:`, 'error'], () => pullWindow(terminal, source, options));
}

/** Pulls the selected outlet's lines, and gives the ids of the bills whose lines changed. Run it before the bills. */
export const syncTransItemsSupa = pullOf(LINES);

/** Pulls the selected outlet's bills, and gives the ids of those that changed. */
export const syncTransactionsSupa = pullOf(BILLS);

/** Bills before their lines: a bill read as closed then comes with all that its closing did to them. */
async function readRows(scope: CompanyScope, billIds: Iterable<string>, outletId: string) {
  const read: { bills: Row[]; lines: Row[] } = { bills: [], lines: [] };
  for (const chunk of chunksOf(billIds)) {
    const rowsIn = (source: PulledTable) => select(scope, source, outletId, COUNTED).in('transaction_id', chunk);
    read.bills.push(...rowsOf(BILLS.table, await rowsIn(BILLS).order('created_at')));
    const lines = await readAllRows({
      table: LINES.table,
      buildPageQuery: () => rowsIn(LINES),
      cursorField: LINES.keyColumn,
      watermarkField: 'created_at',
    });
    read.lines.push(...lines);
  }
  scope.generation.assertCurrent();
  return read;
}

/** With the parts that the bills list, here or there. Without them, it is not known what has become of a dish. */
async function readBills({ db }: Terminal, scope: CompanyScope, billIds: readonly string[], outletId: string) {
  const known = billIds.flatMap((id) => db.get('TransactionV2', id)?.paidSplitTransIds ?? []);
  const ids = new Set([...known.filter((id) => db.get('TransactionV2', id)?.synced), ...billIds]);
  const { bills, lines } = await readRows(scope, ids, outletId);
  const paidSplitTransIds = bills.flatMap((row) => entriesOf(row.paidSplitTransIds).filter(isText));
  const missing = missingPartIds(db, { paidSplitTransIds }).filter((id) => !ids.has(id));
  const parts = await readRows(scope, missing, outletId);
  return { bills: [...parts.bills, ...bills], lines: [...parts.lines, ...lines] };
}

async function pullBills(terminal: Terminal, scope: CompanyScope, billIds: readonly string[]): Promise<void> {
  const { bills, lines } = await readBills(terminal, scope, billIds, scope.outletId);
  const changed = terminal.db.write((tx) => [
    ...storeRows(terminal, tx, BILLS, bills),
    ...storeRows(terminal, tx, LINES, lines),
  ]);
  await followChanges(terminal, scope, changed);
}

async function syncBills(terminal: Terminal, scope: CompanyScope, billIds: Iterable<string>): Promise<void> {
  for (const chunk of chunksOf(billIds)) await inBillTurn(terminal, () => pullBills(terminal, scope, chunk));
}

/**
 * Pulls one bill of the selected outlet with its lines, in one write. Unsent local changes stay. Each changed bill is
 * asked for by itself, and on a slow line they would wait for one another without end: those that wait go together.
 */
export function syncTransactionsSupa_byId(terminal: Terminal, billId: string): Promise<void> {
  return inJointBillTurn(terminal, billId, async (billIds) => {
    const scope = await openCompanyScope(terminal);
    for (const chunk of chunksOf(billIds)) await pullBills(terminal, scope, chunk);
  });
}

/** Pulls the recent bills that are open here or in the back end. */
export async function syncOpenBills(terminal: Terminal): Promise<void> {
  const scope = await openCompanyScope(terminal);
  const since = recentWindowStart(terminal.now()).toDate();
  const query = scope.selectOwned(BILLS.table, BILLS.keyColumn).eq('outlet_id', scope.outletId).eq('status', 'Unpaid');
  const there = rowsOf(BILLS.table, await query.gte('created_at', since.toISOString()));
  scope.generation.assertCurrent();
  const here = terminal.db
    .query('TransactionV2')
    .where("outletId == $0 AND status == 'Unpaid' AND startDatetime >= $1", scope.outletId, since);
  await syncBills(terminal, scope, [...there.map((row) => String(row.transaction_id)), ...here.keys()]);
}

/** Pulls the bills that were closed, refunded or corrected in the last day, and that this terminal knows otherwise. */
export async function syncMissedClosings(terminal: Terminal): Promise<void> {
  const scope = await openCompanyScope(terminal);
  const since = dayjs(terminal.now()).subtract(1, 'day').toISOString();
  const closed = await readAllRows({
    table: BILLS.table,
    buildPageQuery: () =>
      scope
        .selectOwned(BILLS.table, 'transaction_id, status, quarnSubFuncId, created_at')
        .eq('outlet_id', scope.outletId)
        .gte('completed_at', since),
    cursorField: BILLS.keyColumn,
    watermarkField: 'created_at',
  });
  scope.generation.assertCurrent();
  const missed = closed.flatMap((row) => {
    const id = String(row.transaction_id);
    const bill = terminal.db.get('TransactionV2', id);
    const isKnown = bill?.status === row.status && isSame(bill?.quarnSubFuncId, row.quarnSubFuncId ?? []);
    return isKnown ? [] : id;
  });
  await syncBills(terminal, scope, missed);
}

/** Pulls the bills that hold these lines now. */
export async function syncBillsOfLines(terminal: Terminal, lineIds: string[]): Promise<void> {
  if (lineIds.length === 0) return;
  const scope = await openCompanyScope(terminal);
  const rows = rowsOf(LINES.table, await scope.selectOwned(LINES.table, 'transaction_id').in('id', lineIds));
  await syncBills(
    terminal,
    scope,
    rows.map((row) => String(row.transaction_id)),
  );
}

/** For an upload, inside its turn: brings bills up to date, with their unsent changes on top. Gives the rows. */
export async function takeBackendBills(terminal: Terminal, scope: CompanyScope, billIds: Iterable<string>) {
  const taken: { bills: Row[]; lines: Row[] } = { bills: [], lines: [] };
  for (const chunk of chunksOf(billIds)) {
    const { bills, lines } = await readBills(terminal, scope, chunk, '');
    terminal.db.write((tx) =>
      tellingOfLateDishes(terminal, tx, openBillsIn(bills), () => mergeSales(terminal, tx, bills, lines)),
    );
    taken.bills.push(...bills);
    taken.lines.push(...lines);
  }
  return taken;
}
