import type { Change } from '../changeLog';
import type { SqlValue } from '../engine/connection';
import { quoted } from '../schema/layout';
import type { Key } from '../schema/recordType';
import type { Row } from '../snapshots';
import { type Column, columnList, decodeRow, type Table } from '../table';

interface Clauses {
  readonly conditions: readonly string[];
  readonly values: readonly SqlValue[];
  readonly order: readonly string[];
  /** The properties that decide which records are selected, and in what order. */
  readonly decisive: readonly string[];
  readonly offset: number;
  readonly limit: number;
  /** Whole records when absent. */
  readonly columns?: readonly Column[];
}

const EVERYTHING: Clauses = { conditions: [], values: [], order: [], decisive: [], offset: 0, limit: Infinity };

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

  where(source: string, args: readonly unknown[]): Selection {
    const { sql, slots, names } = this.table.filter(source);
    const { conditions, values, decisive } = this.unsliced();
    return this.with({
      conditions: [...conditions, sql],
      values: [...values, ...slots.map((slot) => slot(args))],
      decisive: [...decisive, ...names],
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
    const rows = table.connection.run(...this.statement(columnList(columns ?? table.columns)));
    return rows.map((values) => (columns ? decodeRow(columns, values) : table.snapshotOf(values)));
  }

  row(key: Key): Row | undefined {
    const { columns } = this.clauses;
    return columns ? this.table.pick(key, columns) : this.table.get(key);
  }

  keys(): Key[] {
    return this.table.connection.run(...this.statement(columnList([this.table.keyColumn]))).map(([key]) => key as Key);
  }

  count(): number {
    const { values, offset, limit } = this.clauses;
    const sql = this.isSliced
      ? `SELECT count(*) FROM (SELECT 1 ${this.source()} LIMIT ${this.limit} OFFSET ${offset})`
      : `SELECT count(*) ${this.source()}`;
    return Math.min(limit, Number(this.table.connection.value(sql, values)));
  }

  delete(): number {
    return this.table.delete(...this.statement('_row'));
  }

  /** Whether the change can have brought its record in, taken it out or moved it. */
  isRearrangedBy({ names }: Change): boolean {
    return !names || names.some((name) => this.clauses.decisive.includes(name));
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
  private statement(columns: string): [sql: string, values: readonly SqlValue[]] {
    const { conditions, values, order, offset } = this.clauses;
    // The plus keeps the planner from walking the whole table to save itself a sort of the few matches.
    const creation = conditions.length > 0 && order.length === 0 ? '+_row' : '_row';
    const sql = `SELECT ${columns} ${this.source()} ORDER BY ${[...order, creation].join(', ')}`;
    return this.isSliced ? [`${sql} LIMIT +? OFFSET +?`, [...values, this.limit, offset]] : [sql, values];
  }

  private with(clauses: Partial<Clauses>): Selection {
    return new Selection(this.table, { ...this.clauses, ...clauses });
  }
}
