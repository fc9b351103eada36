import type { JsonObject } from '../http';
import { compareValues } from './columns';
import { DEFAULT_SCHEMA, OWNER_COLUMN, SHARED_SCHEMA } from './declaration';
import { type Store, schemaOf, type Table } from './store';
import type { Row, TableName, Values } from './tables';

/** Whose rows are meant: a company's schema and, since it may be the shared one, its account. */
export interface Tenant {
  schema: string;
  userId?: string;
}

export function matches(row: JsonObject, where: JsonObject): boolean {
  return Object.entries(where).every(([column, wanted]) => {
    const value = row[column] ?? null;
    return value === null || wanted === null ? value === wanted : compareValues(value, wanted) === 0;
  });
}

/** Typed access to a tenant's tables and the common ones, as the back office has it: no rights are asked for. */
export class Records {
  constructor(
    private readonly store: Store,
    readonly tenant: Tenant = { schema: DEFAULT_SCHEMA },
  ) {}

  /** Copies of the rows that have these values, oldest first. */
  rows<Name extends TableName>(name: Name, where: Values<Name> = {}): Row<Name>[] {
    return this.typed<Name>(this.find(this.table(name), where));
  }

  first<Name extends TableName>(name: Name, where: Values<Name> = {}): Row<Name> | undefined {
    return this.typed<Name>(this.find(this.table(name), where).slice(0, 1))[0];
  }

  /** Adds the rows; one whose key exists takes that row's place. */
  seed<Name extends TableName>(name: Name, rows: Values<Name>[]): Row<Name>[] {
    const table = this.table(name);
    const whole = rows.map((values) => table.complete(this.owned(table, values)));
    const isAnothers = (row: JsonObject) => !matches(table.get(table.keyOf(row)) ?? row, this.owned(table, {}));
    if (whole.some(isAnothers)) throw table.duplicateKey();
    table.commit(whole);
    return this.typed<Name>(whole);
  }

  add<Name extends TableName>(name: Name, values: Values<Name>): Row<Name> {
    const [row] = this.seed(name, [values]);
    if (!row) throw new Error(`No row was added to ${name}.`);
    return row;
  }

  update<Name extends TableName>(name: Name, where: Values<Name>, values: Values<Name>): Row<Name>[] {
    const table = this.table(name);
    const before = this.find(table, where);
    const after = before.map((row) => ({ ...row, ...table.convert(values) }));
    const oldKeys = before.map((row) => table.keyOf(row));
    table.commit(after, table.key.some((column) => column in values) ? oldKeys : []);
    return this.typed<Name>(after);
  }

  remove<Name extends TableName>(name: Name, where: Values<Name> = {}): void {
    const table = this.table(name);
    const keys = this.find(table, where).map((row) => table.keyOf(row));
    table.commit([], keys);
  }

  private table(name: TableName): Table {
    return this.store.table(schemaOf(name, this.tenant.schema), name);
  }

  private owned(table: Table, values: Partial<JsonObject>): JsonObject {
    const { userId } = this.tenant;
    return table.convert(table.schema === SHARED_SCHEMA && userId ? { ...values, [OWNER_COLUMN]: userId } : values);
  }

  private find(table: Table, where: Partial<JsonObject>): JsonObject[] {
    const wanted = this.owned(table, where);
    return table.rows().filter((row) => matches(row, wanted));
  }

  /** Every stored value went through its column's conversion, which is what the row types describe. */
  private typed<Name extends TableName>(rows: JsonObject[]): Row<Name>[] {
    return structuredClone(rows) as Row<Name>[];
  }
}
