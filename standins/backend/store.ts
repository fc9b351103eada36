/*
 * Keeps the back end's rows in memory and applies the rules of a table to them. `Store` finds or
 * makes a `Table` for a schema and name, refusing pairs that do not exist. A new row goes through
 * `convert`, `complete` and `commit` in that order: names and values are checked, gaps are filled,
 * and the result is stored. Each commit is reported through `onChange` before the maps change, and
 * `contents` gives the present state in the same form, so changes can be replayed.
 */
import { randomUUID } from 'node:crypto';
import type { Json, JsonObject } from '../http';
import { type ColumnType, stamp, toColumnValue } from './columns';
import {
  columnTypesOf,
  DEFAULT_SCHEMA,
  type Declaration,
  OWNER_COLUMN,
  PRIVATE_SCHEMA,
  SHARED_SCHEMA,
} from './declaration';
import { restError } from './refusals';
import { isTableName, TABLES, type TableName } from './tables';

/** One write to one table. Rows are never changed in place, only replaced. */
export interface Change {
  schema: string;
  table: TableName;
  put: JsonObject[];
  /**
   * Keys in the form that `keyOf` gives, not rows.
   */
  remove: string[];
}

export class Table {
  readonly declaration: Declaration;
  readonly columns: Map<string, ColumnType>;
  readonly key: string[];
  private readonly rowsByKey = new Map<string, JsonObject>();
  /**
   * The highest number seen so far in each serial column.
   */
  private readonly lastSerials = new Map<string, number>();
  private readonly sortings = new Map<string, readonly JsonObject[]>();

  constructor(
    readonly schema: string,
    readonly name: TableName,
    private readonly onChange: (change: Change) => void,
  ) {
    this.declaration = TABLES[name];
    this.columns = columnTypesOf(this.declaration.columns);
    if (schema === SHARED_SCHEMA) this.columns.set(OWNER_COLUMN, 'text');
    // A key of several columns is written with commas: `company_id,device_id` becomes two entries.
    this.key = (this.declaration.key ?? 'id').split(',');
    for (const [column, type] of this.columns) if (type === 'serial') this.lastSerials.set(column, 0);
  }

  rows(): JsonObject[] {
    // A new array, which the caller may sort, but the row objects in it are the stored ones and
    // must not be changed.
    return [...this.rowsByKey.values()];
  }

  /** Kept under the order's name until the next write. */
  sortedRows(name: string, order: (a: JsonObject, b: JsonObject) => number): readonly JsonObject[] {
    // The name alone identifies the order. Two different orders under one name would both get the
    // result of whichever came first.
    const sorted = this.sortings.get(name) ?? this.rows().sort(order);
    this.sortings.set(name, sorted);
    return sorted;
  }

  keyOf(row: JsonObject): string {
    // Parts `c1` and `d1` give "c1", a line break and "d1". A single number 7 gives "7", which
    // agrees with the `String(key)` in `get`.
    return this.key.map((column) => row[column]).join('\n');
  }

  get(key: Json | undefined): JsonObject | undefined {
    // A null key finds nothing, so it cannot match a row whose key happens to be the text "null".
    return key === null || key === undefined ? undefined : this.rowsByKey.get(String(key));
  }

  /** The type of a column that a read names. */
  typeOf(column: string): ColumnType {
    const type = this.columns.get(column);
    if (!type) throw restError('42703', `column ${this.name}.${column} does not exist`);
    return type;
  }

  /** The values of a write as the columns keep them. */
  convert(values: Partial<JsonObject>): JsonObject {
    const converted: JsonObject = {};
    for (const [column, value] of Object.entries(values)) {
      const type = this.columns.get(column);
      if (!type) {
        throw restError('PGRST204', `Could not find the '${column}' column of '${this.name}' in the schema cache`);
      }
      // An undefined value is left out, so that `complete` can apply the default. A null goes on
      // to the conversion like other values.
      if (value !== undefined) converted[column] = toColumnValue(type, value);
    }
    return converted;
  }

  /** A whole new row from converted values. */
  complete(values: JsonObject): JsonObject {
    const row: JsonObject = {};
    for (const [column, type] of this.columns) {
      const value = values[column];
      row[column] = value === undefined ? this.defaultOf(column, type) : value;
    }
    // A uuid, stamp or serial key is generated when it is left out. A text key without a default,
    // such as `outlet_id` in `till_settings`, ends up null and is refused here.
    const missing = this.key.find((column) => row[column] === null);
    if (missing) {
      throw restError(
        '23502',
        `null value in column "${missing}" of relation "${this.name}" violates not-null constraint`,
      );
    }
    // Counted now and not only at the commit, so several new rows of one write get different
    // numbers: 1, 2, 3. Numbers taken by a write that is then refused are not given out again.
    this.noteSerials(row);
    return row;
  }

  duplicateKey(): Error {
    return restError('23505', `duplicate key value violates unique constraint "${this.name}_pkey"`);
  }

  commit(put: JsonObject[], remove: string[] = []): void {
    // An empty write is not reported and leaves the cached orders in place.
    if (!put.length && !remove.length) return;
    // Comes first so that a listener that throws leaves the table as it was.
    this.onChange({ schema: this.schema, table: this.name, put, remove });
    this.sortings.clear();
    // Removals precede additions, so a key that is in both lists ends up with the new row.
    for (const key of remove) this.rowsByKey.delete(key);
    for (const row of put) {
      this.rowsByKey.set(this.keyOf(row), row);
      this.noteSerials(row);
    }
  }

  private noteSerials(row: JsonObject): void {
    // The maximum never goes down: removing the row with number 5 does not free the 5, and an
    // explicit 9 makes the next number 10.
    for (const [column, last] of this.lastSerials) this.lastSerials.set(column, Math.max(last, Number(row[column])));
  }

  private defaultOf(column: string, type: ColumnType): Json {
    if (type === 'uuid') return randomUUID();
    if (type === 'stamp') return stamp();
    if (type === 'serial') return (this.lastSerials.get(column) ?? 0) + 1;
    // `??` and not `||` would matter here only for null and undefined, so defaults of false, 0 or
    // an empty text are kept.
    return this.declaration.defaults?.[column] ?? null;
  }
}

const FIXED_SCHEMAS: Partial<Record<Declaration['home'], string>> = {
  default: DEFAULT_SCHEMA,
  private: PRIVATE_SCHEMA,
  shared: SHARED_SCHEMA,
};

/** The schema in which a company finds this table. */
export function schemaOf(name: TableName, companySchema: string): string {
  // Homes `company` and `own` are not in the map and fall back to the company's schema.
  return FIXED_SCHEMAS[TABLES[name].home] ?? companySchema;
}

function existsIn(schema: string, name: TableName): boolean {
  const { home } = TABLES[name];
  if (home in FIXED_SCHEMAS) return FIXED_SCHEMAS[home] === schema;
  // Tables at home in `company` also exist in the shared schema, those at home in `own` do not.
  // Both are found in any schema name that is not one of the fixed ones, so a new company needs no
  // registration.
  return schema === SHARED_SCHEMA ? home === 'company' : schema !== DEFAULT_SCHEMA && schema !== PRIVATE_SCHEMA;
}

/** All rows of the back end, in memory. */
export class Store {
  /** Told of every change before it takes effect. */
  onChange?: (change: Change) => void;
  private readonly tables = new Map<string, Table>();

  table(schema: string, name: string): Table {
    if (!isTableName(name) || !existsIn(schema, name)) {
      throw restError('PGRST205', `Could not find the table '${schema}.${name}' in the schema cache`);
    }
    const place = `${schema}.${name}`;
    // The arrow function looks `onChange` up at each commit, so a listener set later also hears
    // from tables made earlier.
    const table = this.tables.get(place) ?? new Table(schema, name, (change) => this.onChange?.(change));
    this.tables.set(place, table);
    return table;
  }

  /** The changes that would fill an empty store with the same rows. */
  contents(): Change[] {
    return [...this.tables.values()].map((table) => ({
      schema: table.schema,
      table: table.name,
      put: table.rows(),
      remove: [],
    }));
  }
}
