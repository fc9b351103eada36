/*
 * Reads and writes the records of one type in SQLite, with one frozen snapshot per record shared
 * by its holders. Reads look among the live snapshots first and decode a row only when there is
 * none. Writes encode the input, compare it with what is stored, run the SQL, then replace the
 * snapshot and log the change, with an undo handed to the writer. Detached values live in side
 * tables keyed by the row number, so they are written after their record and never enter a
 * snapshot.
 */
import type { SecretBox } from '@/core/desktop/storage';
import { type Change, ChangeLog } from './changeLog';
import type { Connection, SqlValue } from './engine/connection';
import { compileFilter, type Filter, nilArgumentsIn } from './query/filter';
import { fromColumn, quoted, sideTable, tallyName, toColumn } from './schema/layout';
import type { Property } from './schema/properties';
import { type Key, type RecordType, storedProperty } from './schema/recordType';
import { type Row, Snapshots } from './snapshots';
import type { Writer } from './writer';

export interface Column {
  readonly name: string;
  /** For messages: "TransactionV2.grandTotal". */
  readonly place: string;
  readonly property: Property;
}

/** What the tables of one database share. */
interface TableContext {
  connection: Connection;
  writer: Writer;
  secretBox: SecretBox;
  /**
   * Gives the other tables of the database, whose types a filter needs when it follows a link.
   */
  tableNamed: (name: string) => Table;
}

/**
 * The value is already in its stored form, and sealed if the property asks for it.
 */
type Assignment = readonly [column: Column, value: SqlValue];

/**
 * Bounds the compiled filters that one table keeps. At the limit all are dropped and compiled
 * again on demand.
 */
const MAX_FILTERS = 200;

export const columnList = (columns: readonly Column[]) => columns.map(({ name }) => quoted(name)).join(', ');

export function decodeRow(columns: readonly Column[], values: readonly SqlValue[]): Row {
  // A plain loop: a year's report decodes 400,000 rows.
  const row: Record<string, unknown> = {};
  let index = 0;
  // Values are matched by position, so the statement must have selected exactly these columns in
  // this order.
  for (const { name, property } of columns) row[name] = fromColumn(property, values[index++]);
  return Object.freeze(row);
}

/** The records of one type, without their static types: `Database` puts those on. */
export class Table {
  readonly changes = new ChangeLog();
  /** What a snapshot holds. */
  readonly columns: readonly Column[];
  readonly keyColumn: Column;
  readonly connection: Connection;
  readonly tableNamed: TableContext['tableNamed'];
  private readonly writer: Writer;
  private readonly secretBox: SecretBox;
  private readonly detachedColumns: readonly Column[];
  /**
   * Where the key stands in a row of `columns`, so that a known record is found before anything is
   * decoded.
   */
  private readonly keyPosition: number;
  private readonly snapshots = new Snapshots();
  private readonly filters = new Map<string, Filter>();
  /**
   * `byKey` and `rowNumber` each contain one placeholder for the key, which callers must bind at
   * that position.
   */
  private readonly sql: Record<'byKey' | 'select' | 'insert' | 'rowNumber', string>;

  constructor(
    readonly name: string,
    private readonly type: RecordType,
    { connection, writer, secretBox, tableNamed }: TableContext,
  ) {
    this.connection = connection;
    this.tableNamed = tableNamed;
    this.writer = writer;
    this.secretBox = secretBox;
    // The declaration's order becomes the order of `columns`, on which the select, the insert and
    // the decoding all rely.
    const all = Object.entries(type.properties).map(([key, property]) => ({
      name: key,
      place: `${name}.${key}`,
      property,
    }));
    this.columns = all.filter(({ property }) => !property.isDetached);
    this.detachedColumns = all.filter(({ property }) => property.isDetached);
    // Throws at construction if the key is undeclared or detached.
    this.keyColumn = this.column(type.key);
    this.keyPosition = this.columns.findIndex((column) => column.name === type.key);
    const byKey = `WHERE ${quoted(type.key)} = ?`;
    this.sql = {
      byKey,
      select: `SELECT ${columnList(this.columns)} FROM ${quoted(name)} ${byKey}`,
      insert: `INSERT INTO ${quoted(name)} (${columnList(this.columns)}) VALUES (${this.columns.map(() => '?')})`,
      rowNumber: `(SELECT _row FROM ${quoted(name)} ${byKey})`,
    };
  }

  column(name: string): Column {
    return { name, place: `${this.name}.${name}`, property: storedProperty(this.name, this.type.properties, name) };
  }

  filter(source: string, args: readonly unknown[]): Filter {
    const nilArguments = nilArgumentsIn(args);
    // A filter is compiled for a given set of nil arguments, so the same source with other nils is
    // another entry.
    const key = `${nilArguments} ${source}`;
    const typeNamed = (name: string) => this.tableNamed(name).type;
    const filter = this.filters.get(key) ?? compileFilter(this.name, source, typeNamed, nilArguments);
    if (this.filters.size >= MAX_FILTERS) this.filters.clear();
    this.filters.set(key, filter);
    return filter;
  }

  keyOf(row: Row): Key {
    return row[this.type.key] as Key;
  }

  /** The record for the values of all its columns. */
  snapshotOf(values: readonly SqlValue[]): Row {
    // The values must be those of `columns` in order. A live snapshot wins over them, which keeps
    // one object per record; this holds because each write replaces the snapshot.
    const key = values[this.keyPosition] as Key;
    const known = this.snapshots.get(key);
    if (known) return known;
    const record = decodeRow(this.columns, values);
    this.snapshots.set(key, record);
    return record;
  }

  get(key: Key): Row | undefined {
    const known = this.snapshots.get(key);
    if (known) return known;
    const [values] = this.connection.run(this.sql.select, [key]);
    return values && this.snapshotOf(values);
  }

  /** Some columns of one record. */
  pick(key: Key, columns: readonly Column[]): Row | undefined {
    // Goes straight to the file and leaves the snapshots alone: a partial row must not pass for
    // the record.
    const [values] = this.connection.run(`SELECT ${columnList(columns)} FROM ${quoted(this.name)} ${this.sql.byKey}`, [
      key,
    ]);
    return values && decodeRow(columns, values);
  }

  tally(name: string, value: Key): number {
    if (!this.type.tallied.includes(name)) throw new Error(`${this.name} keeps no tally by "${name}"`);
    const sql = `SELECT records FROM ${quoted(tallyName(this.name, name))} WHERE value = ?`;
    // A value that no record ever had has no row in the tally, and counts as 0.
    return Number(this.connection.value(sql, [value]) ?? 0);
  }

  readDetached(key: Key, name: string): unknown {
    const property = this.type.properties[name];
    if (!property?.isDetached) throw new Error(`${this.name} has no detached property "${name}"`);
    // Tells a missing record, which gives undefined, from a record without a stored value, which
    // `fromColumn` handles.
    if (!this.get(key)) return undefined;
    const sql = `SELECT value FROM ${sideTable(this.name, name)} WHERE owner = ${this.sql.rowNumber}`;
    const stored = this.connection.value(sql, [key]);
    return fromColumn(property, property.isSealed && stored ? this.secretBox.open(String(stored)) : stored);
  }

  create(input: Row): Row {
    this.writer.assertWriting();
    // Everything is encoded and sealed before the insert, so input that does not fit throws before
    // a row is written. A generated property takes the given value if there is one.
    const values = this.columns.map(({ name, place, property }) =>
      toColumn(place, property, property.generate ? (input[name] ?? property.generate()) : input[name]),
    );
    const detached = this.detachedColumns.map((column) => this.assignment(column, input[column.name]));
    this.connection.run(this.sql.insert, values);
    // Decoded from the stored form, not copied from the input, so the caller gets what a later
    // read would give.
    const record = decodeRow(this.columns, values);
    const key = this.keyOf(record);
    this.replace({ key }, record);
    for (const assignment of detached) this.storeDetached(key, assignment);
    return record;
  }

  upsert(input: Row): Row {
    const { name, place, property } = this.keyColumn;
    const key = toColumn(place, property, input[name]);
    // A null key matches no record, so the input goes on to `create`, which may generate one.
    const existing = key === null ? undefined : this.get(key);
    return existing ? this.change(existing, input) : this.create(input);
  }

  update(key: Key, input: Row): Row {
    const existing = this.get(key);
    if (!existing) throw new Error(`There is no ${this.name} "${key}"`);
    // The input may leave the key out or repeat it.
    if ((input[this.type.key] ?? key) !== key) throw new Error(`${this.keyColumn.place} is the key and never changes`);
    return this.change(existing, input);
  }

  /** Deletes the records whose row numbers the statement selects, and counts them. */
  delete(rowNumbers: string, values: readonly SqlValue[]): number {
    this.writer.assertWriting();
    // `RETURNING` gives the keys whose snapshots must go. Detached values are removed by the
    // delete trigger that the migration creates.
    const doomed = this.connection.run(
      `DELETE FROM ${quoted(this.name)} WHERE _row IN (${rowNumbers}) RETURNING ${quoted(this.type.key)}`,
      values,
    );
    for (const [key] of doomed) this.replace({ key: key as Key }, undefined);
    return doomed.length;
  }

  deleteByKey(key: Key): boolean {
    return this.delete(`SELECT _row FROM ${quoted(this.name)} ${this.sql.byKey}`, [key]) > 0;
  }

  /** Copies records as they are stored, with their place in the order of creation, to a file with the same tables. */
  copyTo(target: Connection, keys: Iterable<Key>): void {
    const sources = [
      { table: quoted(this.name), ofRecord: this.sql.byKey },
      ...this.detachedColumns.map(({ name }) => ({
        table: sideTable(this.name, name),
        ofRecord: `WHERE owner = ${this.sql.rowNumber}`,
      })),
    ];
    for (const key of keys) {
      for (const { table, ofRecord } of sources) {
        // `SELECT *` includes `_row`, so owners in the side tables still point at their records in
        // the target. Sealed values are copied sealed.
        const [values] = this.connection.run(`SELECT * FROM ${table} ${ofRecord}`, [key]);
        if (values) target.run(`INSERT INTO ${table} VALUES (${values.map(() => '?')})`, values);
      }
    }
  }

  /** All records but these have left the file. */
  forgetAllBut(keys: ReadonlySet<Key>): void {
    this.snapshots.keepOnly(keys);
    this.changes.addUnknown();
  }

  private change(existing: Row, input: Row): Row {
    this.writer.assertWriting();
    const key = this.keyOf(existing);
    // Undefined means untouched, while null is a value. Generated properties are skipped silently,
    // since they stay for life. Detached names are absent from the snapshot, so any value given
    // for them passes on to `holds`.
    const given = (columns: readonly Column[]) =>
      columns
        .filter(
          ({ name, property }) => input[name] !== undefined && input[name] !== existing[name] && !property.generate,
        )
        .map((column) => this.assignment(column, input[column.name]));
    // Compares stored forms, because equal dates or lists may be different objects: two `Date`
    // objects at 5 ms both encode to 5.
    const differing = given(this.columns).filter(
      ([{ name, place, property }, value]) => value !== toColumn(place, property, existing[name]),
    );
    const differingDetached = given(this.detachedColumns).filter((assignment) => !this.holds(key, assignment));
    const names = [...differing, ...differingDetached].map(([{ name }]) => name);
    // Nothing differs, so there is no write, no logged change and the snapshot keeps its identity.
    if (names.length === 0) return existing;

    const changed = { ...existing };
    for (const [{ name, property }, value] of differing) changed[name] = fromColumn(property, value);
    // If only detached values differ, the main row is not updated, yet a new snapshot and the
    // changed names are still published.
    if (differing.length > 0) {
      const settings = differing.map(([{ name }]) => `${quoted(name)} = ?`);
      const values = differing.map(([, value]) => value);
      this.connection.run(`UPDATE ${quoted(this.name)} SET ${settings} ${this.sql.byKey}`, [...values, key]);
    }
    this.replace({ key, names }, Object.freeze(changed));
    for (const assignment of differingDetached) this.storeDetached(key, assignment);
    return changed;
  }

  private assignment(column: Column, input: unknown): Assignment {
    const value = toColumn(column.place, column.property, input);
    // Encoding comes first, so the check sees the plain value. Null and the empty text are stored
    // unsealed.
    return [column, column.property.isSealed && value ? this.secretBox.seal(String(value)) : value];
  }

  /** Compared inside the engine, lengths first: the value may be a picture of many megabytes. */
  private holds(key: Key, [{ name, property }, value]: Assignment): boolean {
    // `?1` is the value, and the bare placeholder inside `rowNumber` then becomes number 2, the
    // key. `IS` lets null equal null. A stored text of 5 bytes against a new one of 3 gives 0
    // without comparing contents.
    const isEqual = this.connection.value(
      `SELECT CASE WHEN octet_length(value) IS octet_length(?1) THEN value IS ?1 ELSE 0 END
       FROM ${sideTable(this.name, name)} WHERE owner = ${this.sql.rowNumber}`,
      [value, key],
    );
    // Without a row in the side table the record holds the fallback, so writing the fallback
    // changes nothing.
    return isEqual === undefined ? value === property.fallback : isEqual === 1;
  }

  private storeDetached(key: Key, [{ name }, value]: Assignment): void {
    // The record must exist by now: a null row number would make SQLite choose an owner itself.
    const sql = `INSERT OR REPLACE INTO ${sideTable(this.name, name)} VALUES (${this.sql.rowNumber}, ?)`;
    this.connection.run(sql, [key, value]);
  }

  private replace(change: Change, record: Row | undefined): void {
    const put = (snapshot: Row | undefined) => {
      this.snapshots.set(change.key, snapshot);
      this.changes.add(change);
    };
    // Undefined if nobody holds a snapshot. Undoing then just clears the entry, and the next read
    // goes to the file. The undo logs the change again, since the record changes back.
    const before = this.snapshots.get(change.key);
    put(record);
    this.writer.onUndo(() => put(before));
  }
}
