import type { Change, ChangeLog } from '../changeLog';
import type { SqlValue } from '../engine/connection';
import { readPastDamage } from '../engine/readPastDamage';
import { fromColumn, quoted } from '../schema/layout';
import type { Key } from '../schema/recordType';
import type { Row } from '../snapshots';
import { type Column, columnList, decodeRow, type Table } from '../table';
import type { LinkedNames } from './filter';

interface Clauses {
  readonly conditions: readonly string[];
  readonly values: readonly SqlValue[];
  readonly order: readonly string[];
  /** The properties that decide which records are selected, and in what order. */
  readonly decisive: readonly string[];
  readonly linked: readonly LinkedNames[];
  readonly isSearch: boolean;
  readonly offset: number;
  readonly limit: number;
  /** Whole records when absent. */
  readonly columns?: readonly Column[];
}

const EVERYTHING: Clauses = {
  conditions: [],
  values: [],
  order: [],
  decisive: [],
  linked: [],
  isSearch: false,
  offset: 0,
  limit: Infinity,
};

const touches = (change: Change, names: readonly string[]) =>
  change.names?.some((name) => names.includes(name)) ?? true;

/** The SQL side of a query: immutable, and without static types. */
export class Selection {
  constructor(
    readonly table: Table,
    private readonly clauses = EVERYTHING,
  ) {}

  /** Equal for two selections that always give the same rows. */
  get signature(): string {
    return JSON.stringify(this.statement(columnList(this.clauses.columns ?? []) || '*'));
  }

  get isWhole(): boolean {
    return !this.clauses.columns;
  }

  /** The changes to other types that can bring a record in or take it out. */
  get links(): { log: ChangeLog; matters(change: Change): boolean }[] {
    return this.clauses.linked.map(({ typeName, names }) => ({
      log: this.table.tableNamed(typeName).changes,
      matters: (change) => touches(change, names),
    }));
  }

  where(source: string, args: readonly unknown[]): Selection {
    const { sql, slots, names, linked, isSearch } = this.table.filter(source, args);
    const { conditions, values, decisive } = this.unsliced();
    return this.with({
      conditions: [...conditions, sql],
      values: [...values, ...slots.map((slot) => slot(args))],
      decisive: [...decisive, ...names],
      linked: [...this.clauses.linked, ...linked],
      isSearch: this.clauses.isSearch || isSearch,
    });
  }

  sort(name: string, isDescending: boolean): Selection {
    const term = `${quoted(this.table.column(name).name)}${isDescending ? ' DESC' : ''}`;
    const { order, decisive } = this.unsliced();
    return this.with({ order: [...order, term], decisive: [...decisive, name] });
  }

  slice(start: number, end: number): Selection {
    const isPosition = (value: number) => value >= 0 && value === Math.floor(value);
    if (!isPosition(start) || !isPosition(end)) throw new RangeError(`Cannot slice from ${start} to ${end}`);
    const { offset, limit } = this.clauses;
    return this.with({ offset: offset + start, limit: Math.max(0, Math.min(end, limit) - start) });
  }

  select(names: readonly string[]): Selection {
    const { table } = this;
    return this.with({ columns: [...new Set([table.keyColumn.name, ...names])].map((name) => table.column(name)) });
  }

  rows(): Row[] {
    const { table } = this;
    const { columns } = this.clauses;
    const rows = this.read(columnList(columns ?? table.columns));
    return rows.map((values) => (columns ? decodeRow(columns, values) : table.snapshotOf(values)));
  }

  row(key: Key): Row | undefined {
    const { columns } = this.clauses;
    return columns ? this.table.pick(key, columns) : this.table.get(key);
  }

  keys(): Key[] {
    return this.read(columnList([this.table.keyColumn])).map(([key]) => key as Key);
  }

  values(name: string): unknown[] {
    const { property } = this.table.column(name);
    if (this.table.connection.isRescue) return this.read(quoted(name)).map(([value]) => fromColumn(property, value));
    const sql = `SELECT ${quoted(name)} ${this.source()} ${this.orderBy} LIMIT +? OFFSET +?`;
    const rows = this.table.connection.run(sql, [...this.clauses.values, this.limit, this.clauses.offset]);
    return rows.map(([value]) => fromColumn(property, value));
  }

  count(): number {
    const { values, offset } = this.clauses;
    const { connection } = this.table;
    if (!this.isSliced) return Number(connection.value(`SELECT count(*) ${this.source()}`, values));
    const sql = `SELECT count(*) FROM (SELECT 1 ${this.source()} LIMIT +? OFFSET +?)`;
    return Number(connection.value(sql, [...values, this.limit, offset]));
  }

  delete(): number {
    return this.table.delete(...this.statement('_row'));
  }

  /** Whether the change can have brought its record in, taken it out or moved it. */
  isRearrangedBy(change: Change): boolean {
    return touches(change, this.clauses.decisive);
  }

  /** Whether a selected row shows the change. */
  shows({ names }: Change): boolean {
    const { columns } = this.clauses;
    return !names || !columns || columns.some(({ name }) => names.includes(name));
  }

  /** False when changes to these records, none of which is selected so far, certainly leave the rows as they are. */
  mayBeEnteredBy(keys: readonly Key[]): boolean {
    if (this.clauses.offset > 0) return true;
    const sql = `SELECT 1 ${this.source(`${quoted(this.table.keyColumn.name)} = ?`)}`;
    return keys.some((key) => this.table.connection.value(sql, [...this.clauses.values, key]) !== undefined);
  }

  private read(columns: string): SqlValue[][] {
    const { connection, name } = this.table;
    const { conditions, values } = this.clauses;
    if (connection.isRescue) return readPastDamage(connection, { columns, table: quoted(name), conditions, values });
    return connection.run(...this.statement(columns));
  }

  private get isSliced(): boolean {
    return this.clauses.offset > 0 || this.clauses.limit !== Infinity;
  }

  private get limit(): number {
    return this.clauses.limit === Infinity ? -1 : this.clauses.limit;
  }

  private unsliced(): Clauses {
    if (this.isSliced) throw new Error('Filter and sort before slicing');
    return this.clauses;
  }

  private source(...more: string[]): string {
    const conditions = [...this.clauses.conditions, ...more];
    return `FROM ${quoted(this.table.name)}${conditions.length > 0 ? ` WHERE ${conditions.join(' AND ')}` : ''}`;
  }

  /** Ties, and everything when there is no sort, come in order of creation. */
  private get orderBy(): string {
    const { conditions, order } = this.clauses;
    // The plus keeps the planner from walking the whole table to save itself a sort of the few matches.
    const creation = conditions.length > 0 && order.length === 0 ? '+_row' : '_row';
    return `ORDER BY ${[...order, creation].join(', ')}`;
  }

  private statement(columns: string): [sql: string, values: readonly SqlValue[]] {
    const { values, offset, isSearch } = this.clauses;
    const { orderBy } = this;
    if (!this.isSliced && !isSearch) return [`SELECT ${columns} ${this.source()} ${orderBy}`, values];
    // Found by row number first, which an index can often do alone, the other records are never read,
    // and these in the order in which they lie in the file.
    // With the plus, a new slice is no new plan.
    const found = `SELECT _row ${this.source()} ${orderBy} LIMIT +? OFFSET +?`;
    const sql = `SELECT ${columns} FROM ${quoted(this.table.name)} WHERE _row IN (${found}) ${orderBy}`;
    return [sql, [...values, this.limit, offset]];
  }

  private with(clauses: Partial<Clauses>): Selection {
    return new Selection(this.table, { ...this.clauses, ...clauses });
  }
}
