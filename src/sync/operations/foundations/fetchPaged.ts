import * as v from 'valibot';
import { dataOrThrow, type RequestFailure, SupabaseRequestError } from '@/core/backend';
import type { Row } from '../../rules/columns';

export interface RowsResult {
  data: unknown;
  error: RequestFailure;
  status: number;
  /** All rows that the filters allow, for a select that asks for it. */
  count?: number | null;
}

/** A select with its filters, to which the pager adds order, position and limit. */
export interface PageQuery extends PromiseLike<RowsResult> {
  gt(column: string, value: string): PageQuery;
  is(column: string, value: null): PageQuery;
  not(column: string, operator: 'is', value: null): PageQuery;
  or(filters: string): PageQuery;
  order(column: string): PageQuery;
  limit(count: number): PageQuery;
}

/** The last row read: its key and, when rows go by time, its time as the back end wrote it. */
export interface PagePosition {
  key: string;
  watermark?: string;
}

export interface PagedRead {
  table: string;
  buildPageQuery(): PageQuery;
  /** A unique column. */
  cursorField: string;
  /** A time column to go by first; `cursorField` then only settles ties. */
  watermarkField?: string;
  pageSize?: number;
  /** Where an interrupted read had got to. */
  after?: PagePosition;
  onPage(rows: Row[], position: PagePosition): void | Promise<void>;
  /** Wraps the reading and handling of each page, for a caller that must not overlap with other work. */
  inTurn?<Result>(page: () => Promise<Result>): Promise<Result>;
}

const rowList = v.array(v.record(v.string(), v.unknown()));

/** The rows of a read or of a write that returns them. Throws `SupabaseRequestError`. */
export function rowsOf(table: string, result: RowsResult): Row[] {
  const data = dataOrThrow(table, result);
  // The library turns a bare 404 into a success without data, and that must not pass for "no rows".
  if (!v.is(rowList, data)) throw new SupabaseRequestError(table, 'The answer is not a list of rows');
  return data;
}

/** Inside a filter expression, commas and brackets of a value would otherwise be read as syntax. */
const quoted = (value: string) => `"${value.replace(/["\\]/g, '\\$&')}"`;

function pageAfter(read: PagedRead, position: PagePosition | undefined): PageQuery {
  const { cursorField, watermarkField, pageSize = 1000 } = read;
  let query = read.buildPageQuery();
  if (position && watermarkField && position.watermark) {
    const [time, key] = [quoted(position.watermark), quoted(position.key)];
    query = query.or(`${watermarkField}.gt.${time},and(${watermarkField}.eq.${time},${cursorField}.gt.${key})`);
  } else if (position) {
    query = query.gt(cursorField, position.key);
  }
  return (watermarkField ? query.order(watermarkField) : query).order(cursorField).limit(pageSize);
}

async function readPage(read: PagedRead, from: PagePosition | undefined) {
  const { table, cursorField, watermarkField } = read;
  const result = await pageAfter(read, from);
  const rows = rowsOf(table, result);
  const last = rows.at(-1);
  if (!last) return null;

  const key = String(last[cursorField] ?? '');
  const position: PagePosition = watermarkField ? { key, watermark: String(last[watermarkField]) } : { key };
  if (!key || (key === from?.key && position.watermark === from.watermark)) {
    throw new SupabaseRequestError(table, `fetchPaged: ${cursorField} did not advance`);
  }
  await read.onPage(rows, position);
  return { position, rowCount: rows.length, isLast: rows.length === result.count };
}

/**
 * Reads every row, each page going on from the last row of the one before, so that rows added or removed meanwhile
 * shift nothing. Unless the rows are counted, only an empty page is the end: the server may cut a page shorter than asked.
 * Throws `SupabaseRequestError`; the pages handled until then stay handled.
 */
export async function fetchPaged(read: PagedRead): Promise<{ rowCount: number; maxWatermark: string | null }> {
  const { inTurn = (page) => page() } = read;
  let position = read.after;
  let rowCount = 0;
  for (;;) {
    const page = await inTurn(() => readPage(read, position));
    if (!page) return { rowCount, maxWatermark: position?.watermark ?? null };
    position = page.position;
    rowCount += page.rowCount;
    if (page.isLast) return { rowCount, maxWatermark: position.watermark ?? null };
  }
}

export async function readAllRows(read: Omit<PagedRead, 'onPage'>): Promise<Row[]> {
  const rows: Row[] = [];
  await fetchPaged({ ...read, onPage: (page) => void rows.push(...page) });
  return rows;
}
