/*
 * Answers requests on a table. A Selection is built from the query first, and the method then
 * decides between reading a page of rows and writing. A write works out the affected rows, applies
 * the faults and builds the answer's body before it commits, so a refusal thrown at any of these
 * steps ends the request with the table unchanged. Preferences in the `prefer` header decide about
 * counting, returning rows and handling duplicates.
 */
import { type Answer, type Call, isObject, type JsonObject } from '../http';
import type { Fault } from './faults';
import { matches } from './records';
import { notAllowed, restError } from './refusals';
import type { Caller } from './rights';
import { Selection } from './selection';
import type { Table } from './store';
import { splitList, unquote, unreadable } from './syntax';
import { type OnDuplicate, planInsert, planUpdate } from './writes';

/**
 * Serves both as the limit when none is given and as the cap on a larger one.
 */
const MAX_ROWS = 1000;

/**
 * Compares whole entries: "return=representation, count=exact" holds two wishes, and a part of one
 * does not count.
 */
const prefers = (call: Call, wish: string) => (call.headers.prefer ?? '').split(/\s*,\s*/).includes(wish);

/**
 * Missing and empty text both give undefined, so callers can fall back with `??`, while "0" gives
 * 0. Signs, decimals and other text are refused.
 */
function wholeNumber(text: string | null | undefined): number | undefined {
  if (text && !/^\d+$/.test(text)) throw unreadable(text);
  return text ? Number(text) : undefined;
}

function windowOf({ query, headers }: Call): { offset: number; limit: number } {
  const [from, to] = (headers.range?.split('-') ?? []).map(wholeNumber);
  // The query's own offset and limit win over the range header. Both ends of a range are included,
  // so "10-19" means offset 10 and limit 19 - 10 + 1 = 10.
  const offset = wholeNumber(query.get('offset')) ?? from ?? 0;
  const limit = wholeNumber(query.get('limit')) ?? (to === undefined ? MAX_ROWS : to - offset + 1);
  return { offset, limit: Math.min(limit, MAX_ROWS) };
}

/**
 * A caller who accepts a single object must get exactly one row; none and several are both
 * refused.
 */
function bodyOf(call: Call, rows: JsonObject[]): JsonObject | JsonObject[] {
  if (!call.headers.accept?.includes('vnd.pgrst.object')) return rows;
  if (rows.length === 1 && rows[0]) return rows[0];
  const details = `The result contains ${rows.length} rows`;
  throw restError('PGRST116', 'Cannot coerce the result to a single JSON object', details);
}

function read(call: Call, selection: Selection, faults: Fault[]): Answer {
  const spoiled = (row: JsonObject): JsonObject => {
    // The fault is matched against the stored row, so it may go by columns that were not selected.
    // Its values go over the shaped row, and the first matching fault wins.
    const spoil = faults.filter((fault) => fault.kind === 'badRow').find(({ where }) => matches(row, where));
    return { ...selection.shape(row), ...spoil?.values };
  };
  const { offset, limit } = windowOf(call);
  const isCounted = prefers(call, 'count=exact');
  // An exact count needs every admitted row. Otherwise offset 40 with limit 20 needs only the
  // first 60, of which the last 20 are the page.
  const found = isCounted ? selection.pick() : selection.pickFirst(offset + limit);
  const page = found.slice(offset, offset + limit).map(spoiled);
  const range = page.length ? `${offset}-${offset + page.length - 1}` : '*';
  const total = isCounted ? found.length : '*';
  return { status: 200, body: bodyOf(call, page), headers: { 'content-range': `${range}/${total}` } };
}

function sentRows(call: Call): JsonObject[] {
  // Makes a list of a single object, so both forms of body are handled alike.
  const rows = [call.body].flat();
  if (!rows.every(isObject)) throw restError('PGRST102', 'Empty or invalid json');
  const listed = call.query.get('columns');
  if (listed === null) return rows;
  const columns = splitList(listed).map(unquote);
  // A listed column that a row lacks is written as null, unless `missing=default` is preferred;
  // then it stays out of the row. Properties that are not listed are dropped.
  const kept = (row: JsonObject) => columns.filter((column) => column in row || !prefers(call, 'missing=default'));
  return rows.map((row) => Object.fromEntries(kept(row).map((column) => [column, row[column] ?? null])));
}

function onDuplicateOf(call: Call, table: Table): OnDuplicate {
  const target = call.query.get('on_conflict')?.split(/\s*,\s*/) ?? table.key;
  for (const column of target) table.typeOf(column);
  // Sorted on both sides, so the order of the columns does not matter. Only the table's full key
  // will do.
  if (target.toSorted().join() !== table.key.toSorted().join()) {
    throw restError('42P10', 'there is no unique or exclusion constraint matching the ON CONFLICT specification');
  }
  if (prefers(call, 'resolution=merge-duplicates')) return 'merge';
  return prefers(call, 'resolution=ignore-duplicates') ? 'ignore' : 'refuse';
}

function affectedRows(call: Call, caller: Caller, selection: Selection): JsonObject[] {
  const { table } = selection;
  if (call.method === 'POST') return planInsert(caller, table, sentRows(call), onDuplicateOf(call, table));
  if (call.method !== 'PATCH' && call.method !== 'DELETE') {
    throw restError('PGRST117', `Unsupported HTTP method: ${call.method}`);
  }
  // Only filters count here; an order or a limit does not make an update or deletion acceptable.
  if (!selection.conditions.length) {
    throw restError('21000', `${call.method === 'PATCH' ? 'UPDATE' : 'DELETE'} requires a WHERE clause`);
  }
  if (call.method === 'DELETE') return selection.pick();
  return planUpdate(caller, table, selection.pick(), sentRows(call)[0] ?? {});
}

function write(call: Call, caller: Caller, selection: Selection, faults: Fault[]): Answer {
  const { table } = selection;
  if (table.declaration.readOnly) throw notAllowed(caller.userId, `permission denied for table ${table.name}`);
  const rows = affectedRows(call, caller, selection);
  // One matching row refuses the whole request, including its other rows.
  if (faults.some((fault) => fault.kind === 'refuseRow' && rows.some((row) => matches(row, fault.where)))) {
    throw restError('23514', `new row for relation "${table.name}" violates check constraint "${table.name}_check"`);
  }

  // Made before the commit: a write whose answer cannot be given, such as two rows for a single one, is undone.
  const shaped = rows.map((row) => selection.shape(row));
  const body = prefers(call, 'return=representation') ? bodyOf(call, shaped) : undefined;
  const keys = rows.map((row) => table.keyOf(row));
  if (call.method === 'DELETE') table.commit([], keys);
  else table.commit(rows);

  const headers = { 'content-range': `*/${prefers(call, 'count=exact') ? rows.length : '*'}` };
  // An empty list counts as a body, so an update that matched nothing still answers 200 when rows
  // were asked for, and 204 when they were not.
  return { status: call.method === 'POST' ? 201 : body ? 200 : 204, body, headers };
}

/** Answers a request to "/rest/v1/<table>". */
export function answerTable(call: Call, caller: Caller, name: string, faults: Fault[]): Answer {
  // Built before the method is looked at, so an unknown table or column in the query is refused
  // for reads and writes alike.
  const selection = Selection.of(caller, caller.table(name), call.query);
  const reads = call.method === 'GET' || call.method === 'HEAD';
  return reads ? read(call, selection, faults) : write(call, caller, selection, faults);
}
