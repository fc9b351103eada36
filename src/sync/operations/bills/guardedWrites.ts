import { SupabaseRequestError } from '@/core/backend';
import { groupBy } from '@/core/lists';
import type { Row } from '../../rules/columns';
import type { CompanyScope } from '../foundations/companyScope';
import { type RowsResult, rowsOf } from '../foundations/fetchPaged';

// Another terminal can write between our read and our write, so no write here is blind. A row that was overtaken is
// neither accepted nor refused: its sender reads again.

export interface WriteTarget {
  table: string;
  keyColumn: string;
}

export interface RowWriter {
  scope: CompanyScope;
  target: WriteTarget;
  /** Told as each request returns, so that a later failure takes nothing back. */
  onAccepted(keys: string[]): void;
  onRefused(key: string, error: SupabaseRequestError): void;
}

/** A row's new values, and those of its present ones that must still hold. */
interface RowChange {
  row: Row;
  seen: Row;
}

type WriteResult = RowsResult & { error: { code: string; message: string } | null };

/** Answers that speak of the session, the route or the server's load, and not of a row. */
const GENERAL_STATUSES = [401, 404, 408, 429];

export function isRefusal(error: unknown): error is SupabaseRequestError {
  if (!(error instanceof SupabaseRequestError) || !error.status) return false;
  return error.status < 500 ? !GENERAL_STATUSES.includes(error.status) : error.status === 500 && !!error.code;
}

/** A bulk write puts null into a listed column that a row lacks, so only rows of one shape go together. */
const shapeOf = (row: Row) => Object.keys(row).join();

const without = (column: string, { [column]: _, ...row }: Row): Row => row;

/** From "Could not find the 'pos_id' column of 'transactions' in the schema cache". */
const missingColumn = ({ error }: WriteResult) =>
  error?.code === 'PGRST204' ? /'([^']+)' column/.exec(error.message)?.[1] : undefined;

/** Makes the request, and gives the keys of the rows it wrote. Rows go without the columns that an older back end lacks. */
async function written(writer: RowWriter, rows: Row[], request: (rows: Row[]) => PromiseLike<WriteResult>) {
  const { table, keyColumn } = writer.target;
  let sent = rows;
  let result = await request(sent);
  for (let column = missingColumn(result); column && column !== keyColumn; column = missingColumn(result)) {
    const missing = column;
    if (!sent.some((row) => missing in row)) break;
    console.warn(`[${table}] ${missing} column missing; uploading without it`);
    sent = sent.map((row) => without(missing, row));
    result = await request(sent);
  }
  writer.scope.generation.assertCurrent();
  return rowsOf(table, result).map((row) => String(row[keyColumn]));
}

function upsert(writer: RowWriter, rows: Row[], { ignoreDuplicates }: { ignoreDuplicates: boolean }) {
  const { table, keyColumn: onConflict } = writer.target;
  return written(writer, rows, (sent) =>
    writer.scope.from(table).upsert(sent, { onConflict, ignoreDuplicates }).select(onConflict),
  );
}

/** Writes the values into those of the rows that are still as seen. */
function update(writer: RowWriter, keys: unknown[], values: Row, seen: Row) {
  const { table, keyColumn } = writer.target;
  return written(writer, [values], ([sent]) => {
    let query = writer.scope.from(table).update(sent).in(keyColumn, keys);
    for (const [column, value] of Object.entries(seen)) {
      query = value === null ? query.is(column, null) : query.eq(column, value);
    }
    return query.select(keyColumn);
  });
}

/** A refused row holds back no other. Any other failure, such as a time-out, ends the upload and is thrown. */
export async function sendPastRefusals<Entry extends { row: Row }>(
  writer: RowWriter,
  entries: Entry[],
  send: (entries: Entry[]) => Promise<string[]>,
): Promise<void> {
  try {
    writer.onAccepted(await send(entries));
  } catch (error) {
    if (!isRefusal(error)) throw error;
    if (entries.length > 1) {
      for (const entry of entries) await sendPastRefusals(writer, [entry], send);
      return;
    }
    const key = String(entries[0]?.row[writer.target.keyColumn]);
    console.error(`The back end refused row ${key}:`, error);
    writer.onRefused(key, error);
  }
}

/** Adds the rows that the back end still lacks. */
export async function insertRows(writer: RowWriter, rows: Row[]): Promise<void> {
  const insert = (entries: { row: Row }[]) =>
    upsert(
      writer,
      entries.map(({ row }) => row),
      { ignoreDuplicates: true },
    );
  for (const group of groupBy(rows, shapeOf).values())
    await sendPastRefusals(
      writer,
      group.map((row) => ({ row })),
      insert,
    );
}

/** For changes that have seen the same, and close together. Several go in two requests: their closing, guarded, then all else. */
async function updateTogether(writer: RowWriter, changes: RowChange[]): Promise<string[]> {
  const { keyColumn } = writer.target;
  const [first] = changes;
  if (!first) return [];
  const keys = changes.map(({ row }) => row[keyColumn]);
  if (changes.length === 1) return update(writer, keys, first.row, first.seen);

  const { status, completed_at } = first.row;
  const won = await update(writer, keys, { status, completed_at }, first.seen);
  const rest = changes
    .filter(({ row }) => won.includes(String(row[keyColumn])))
    .map(({ row }) => without('status', row));
  return rest.length > 0 ? upsert(writer, rest, { ignoreDuplicates: false }) : [];
}

/** Replaces each row in one request of its own, unless it was overtaken. */
export async function updateRows(writer: RowWriter, changes: RowChange[]): Promise<void> {
  for (const change of changes) await sendPastRefusals(writer, [change], (one) => updateTogether(writer, one));
}

/** As `updateRows` in far fewer requests, for rows that may show their new status a moment before the rest. */
export async function closeRows(writer: RowWriter, changes: RowChange[]): Promise<void> {
  for (const group of groupBy(changes, ({ row, seen }) =>
    JSON.stringify([seen, row.status, row.completed_at, shapeOf(row)]),
  ).values()) {
    await sendPastRefusals(writer, group, (some) => updateTogether(writer, some));
  }
}
