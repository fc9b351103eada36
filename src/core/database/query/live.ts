/*
 * Keeps the result of a selection up to date and tells subscribers when it changes. `follow` holds
 * the shared part: it remembers the version of each change log it depends on, and on demand passes
 * the changes since then to a `refresh` that decides how little must be read again. Everything
 * rests on identity: a `refresh` returns the old object when nothing changed, and a new object is
 * what counts as news.
 */
import { stopAll } from '@/core/stopAll';
import type { Change, ChangeLog } from '../changeLog';
import type { Key } from '../schema/recordType';
import type { Row } from '../snapshots';
import type { Table } from '../table';
import type { Selection } from './selection';

/** A value that follows the database. It holds nothing that needs releasing but its subscriptions. */
export interface Live<Value> {
  /** Always up to date, and the same object until something in it changes. */
  current(): Value;
  /** Told after the running synchronous block, once for all its writes, and only when the value changed. */
  subscribe(listener: (value: Value, before: Value) => void): () => void;
}

export interface RowChanges<K = Key> {
  readonly inserted: readonly K[];
  readonly changed: readonly K[];
  readonly deleted: readonly K[];
}

/** `refresh` gets no changes when anything may have changed: there were too many to remember, or a link was touched. */
function follow<Value>(
  { table, links }: Selection,
  load: () => Value,
  refresh: (before: Value, changes: readonly Change[] | undefined) => Value,
): Live<Value> {
  // Logs of linked types are followed too, since a write there can alter a match without touching
  // this table.
  const logs = [table.changes, ...links.map(({ log }) => log)];
  const versions = new Map(logs.map((log) => [log, log.version]));
  const news = (log: ChangeLog) => log.since(versions.get(log) ?? 0);
  let value = load();

  const current = () => {
    // Once the connection is closed, the last value is kept.
    if (logs.some((log) => log.version !== versions.get(log)) && table.connection.isOpen) {
      // A log that no longer remembers its changes gives undefined, which counts as touched.
      const isLinkTouched = links.some(({ log, matters }) => news(log)?.some(matters) ?? true);
      value = refresh(value, isLinkTouched ? undefined : news(table.changes));
      // The versions move on after the refresh: it needs the changes since the old ones, and if it
      // throws, the next call tries again.
      for (const log of logs) versions.set(log, log.version);
    }
    return value;
  };
  return {
    current,
    subscribe(listener) {
      // Each subscriber keeps the value it was last told. The shared value may already have been
      // renewed by another reader, and comparing with that would lose the change.
      let told = current();
      const tell = () => {
        const before = told;
        // Set before the listener runs, so that one which throws or writes is not told the same
        // change twice. If several logs call, the later calls find nothing new.
        told = current();
        if (told !== before) listener(told, before);
      };
      return stopAll(...logs.map((log) => log.subscribe(tell)));
    },
  };
}

/** Whole records keep their identity by themselves; parts of records are read anew and compared. */
function keepIfEqual<Read extends Row | undefined>(
  selection: Selection,
  before: Row | undefined,
  row: Read,
): Row | Read {
  return before && !selection.isWhole && JSON.stringify(before) === JSON.stringify(row) ? before : row;
}

const byKey = (table: Table, rows: readonly Row[]) => new Map(rows.map((row) => [table.keyOf(row), row]));

function refreshRows(
  selection: Selection,
  before: readonly Row[],
  changes: readonly Change[] | undefined,
): readonly Row[] {
  const { table } = selection;
  const relevant = changes?.filter((change) => selection.isRearrangedBy(change) || selection.shows(change));
  // An empty list means that nothing relevant happened; undefined means that it is not known, and
  // leads to a full read below.
  if (relevant?.length === 0) return before;
  if (!relevant) {
    const known = byKey(table, before);
    return selection.rows().map((row) => keepIfEqual(selection, known.get(table.keyOf(row)), row));
  }

  const outdated = new Set(relevant.map(({ key }) => key));
  // Reads a row again only if its key is among the relevant changes or it was not held before.
  const rowNow = (key: Key, kept: Row | undefined): Row | undefined =>
    kept && !outdated.has(key) ? kept : keepIfEqual(selection, kept, selection.row(key));
  const moved = new Set(relevant.filter((change) => selection.isRearrangedBy(change)).map(({ key }) => key));
  // A moved record matters if it was in the result or may enter it. Otherwise the keys and their
  // order stand, and the rows are replaced in place without running the query.
  const isRearranged =
    moved.size > 0 && (before.some((row) => moved.has(table.keyOf(row))) || selection.mayBeEnteredBy([...moved]));
  if (!isRearranged) return before.map((row) => rowNow(table.keyOf(row), row) ?? row);
  const known = byKey(table, before);
  // Asks for the new order of keys alone; rows that are already known and not outdated are used
  // again.
  return selection
    .keys()
    .map((key) => rowNow(key, known.get(key)))
    .filter((row) => row !== undefined);
}

const areSame = (a: readonly Row[], b: readonly Row[]) =>
  a === b || (a.length === b.length && a.every((row, index) => row === b[index]));

export function liveRows(selection: Selection): Live<readonly Row[]> {
  const { current, subscribe } = follow<readonly Row[]>(
    selection,
    () => selection.rows(),
    (before, changes) => {
      const rows = refreshRows(selection, before, changes);
      return areSame(rows, before) ? before : rows;
    },
  );
  // Rows that were read inside a write that was then undone come back as another, equal list.
  return {
    current,
    subscribe: (listener) => subscribe((rows, before) => areSame(rows, before) || listener(rows, before)),
  };
}

export function liveCount(selection: Selection): Live<number> {
  return follow(
    selection,
    () => selection.count(),
    (before, changes) =>
      changes?.some((change) => selection.isRearrangedBy(change)) === false ? before : selection.count(),
  );
}

export function liveRecord(selection: Selection, key: Key): Live<Row | undefined> {
  return follow(
    selection,
    () => selection.row(key),
    (before, changes) => {
      // Undefined changes do not equal false either, so the record is then read again.
      if (changes?.some((change) => change.key === key && selection.shows(change)) === false) return before;
      return keepIfEqual(selection, before, selection.row(key));
    },
  );
}

/**
 * "Changed" means another object under the same key. Rows that merely swap places give three empty
 * lists.
 */
export function compareRows(table: Table, before: readonly Row[], after: readonly Row[]): RowChanges {
  const [old, now] = [byKey(table, before), byKey(table, after)];
  return {
    inserted: [...now.keys()].filter((key) => !old.has(key)),
    changed: [...now.keys()].filter((key) => old.has(key) && old.get(key) !== now.get(key)),
    deleted: [...old.keys()].filter((key) => !now.has(key)),
  };
}
