import type { TypeName, Write } from '@/core/database';
import { type Row, sortedBy, textOf } from '../../rules/columns';
import type { RowMapping } from '../../rules/rowMapping';
import { COUNTED, type CompanyScope } from '../foundations/companyScope';
import { type PageQuery, readAllRows, rowsOf } from '../foundations/fetchPaged';
import { noteLeftOut } from '../foundations/leftOutRows';
import { type FailureLine, withFailureLine } from '../foundations/syncFailures';
import { openTable, type SyncTerminal } from '../foundations/tableTurns';

type Pull = (terminal: SyncTerminal) => Promise<void>;

/** A table that is small enough to be read whole and stored in one write. */
interface MasterTable<N extends TypeName> {
  rows: RowMapping<N>;
  /** The read, where it is not "all of the company's rows". */
  select?(scope: CompanyScope, terminal: SyncTerminal): PageQuery;
  /** A unique column to page by, where it is not `id`. Unlike that one, it may be null. */
  pageBy?: string;
  /** New records are made in this order, in which screens then list them. */
  sortBy: string;
  /** Adds to the rows what their mapping needs from elsewhere. */
  prepare?(rows: Row[], scope: CompanyScope, terminal: SyncTerminal): Row[] | Promise<Row[]>;
  /** The failure of a read without rows, for a table that no terminal can work without. */
  emptyFailure?: string;
  /** A read without rows leaves the records as they are. */
  isNeverEmptied?: boolean;
  /** Gets the rows that were stored. */
  afterWrite?(rows: Row[], terminal: SyncTerminal): void;
  failure: FailureLine;
}

interface StoredRows {
  stored: Row[];
  /** A line for each bad row. */
  leftOut: string[];
}

/** A bad row is logged and skipped; a failing disk fails the write. */
export function storeRows<N extends TypeName>(tx: Write, mapping: RowMapping<N>, rows: readonly Row[]): StoredRows {
  const leftOut: string[] = [];
  const stored = rows.filter((row) => {
    try {
      const record = mapping.toRecord(row);
      return record !== null && tx.upsert(mapping.type, record);
    } catch (error) {
      if (!(error instanceof TypeError)) throw error;
      leftOut.push(`${mapping.table}: ${textOf(row.name) || mapping.keyOf(row)}: ${error.message}`);
      return false;
    }
  });
  if (leftOut.length > 0) console.error(['Sync left out rows:', ...leftOut].join('\n'));
  return { stored, leftOut };
}

/** Makes the local table that of a complete read. */
export function replaceRecords<N extends TypeName>(
  tx: Write,
  mapping: RowMapping<N>,
  rows: readonly Row[],
): StoredRows {
  const returned = new Set(rows.map(mapping.keyOf));
  for (const key of tx.query(mapping.type).keys()) if (!returned.has(key)) tx.delete(mapping.type, key);
  return storeRows(tx, mapping, rows);
}

/** The pull of a whole table, in turn with all other work on it. Requests that wait together share one run. */
export function wholeTablePull(
  table: string,
  failure: FailureLine,
  pull: (terminal: SyncTerminal, scope: CompanyScope) => Promise<void>,
): Pull {
  return (terminal) =>
    withFailureLine(failure, async () => {
      const { scope, runner } = await openTable(terminal, table);
      await runner.runFull(() => pull(terminal, scope));
    });
}

async function readTable(table: string, select: () => PageQuery, pageBy: string | undefined): Promise<Row[]> {
  if (!pageBy) return readAllRows({ table, buildPageQuery: select, cursorField: 'id' });
  // No page can go on from a null, so those rows are read by themselves.
  const [keyless, keyed] = await Promise.all([
    select().is(pageBy, null),
    readAllRows({ table, buildPageQuery: () => select().not(pageBy, 'is', null), cursorField: pageBy }),
  ]);
  return [...rowsOf(table, keyless), ...keyed];
}

/** An account that may not read gets no rows either. Every company has an outlet, so whoever sees one may read. */
export async function mayRead(scope: CompanyScope): Promise<boolean> {
  return rowsOf('outlets', await scope.selectOwned('outlets', 'id').limit(1)).length > 0;
}

/** Nothing is written or deleted before the read is complete. */
export function tablePull<N extends TypeName>(declared: MasterTable<N>): Pull {
  const {
    rows: mapping,
    select,
    pageBy,
    sortBy,
    prepare,
    emptyFailure,
    isNeverEmptied,
    afterWrite,
    failure,
  } = declared;
  const { table } = mapping;
  return wholeTablePull(table, failure, async (terminal, scope) => {
    const buildPageQuery = () => select?.(scope, terminal) ?? scope.selectOwned(table, '*', COUNTED);
    const read = sortedBy(sortBy, await readTable(table, buildPageQuery, pageBy));
    if (read.length === 0 && emptyFailure) throw new Error(emptyFailure);
    const wouldEmpty = read.length === 0 && terminal.db.query(mapping.type).exists();
    if (wouldEmpty && (isNeverEmptied || !(await mayRead(scope)))) return;

    const rows = (await prepare?.(read, scope, terminal)) ?? read;
    scope.generation.assertCurrent();
    const { stored, leftOut } = terminal.db.write((tx) => replaceRecords(tx, mapping, rows));
    noteLeftOut(terminal, table, leftOut);
    afterWrite?.(stored, terminal);
  });
}
