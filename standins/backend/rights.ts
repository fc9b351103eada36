/*
 * Settles what one request may see and change, from its user, its schema and the user's
 * memberships. The schema is checked on construction, `mayEnterSchema` then decides about the
 * schema as a whole, and `mayTouch` adds the rules for single rows.
 */
import type { JsonObject } from '../http';
import { DEFAULT_SCHEMA, OWNER_COLUMN, SHARED_SCHEMA } from './declaration';
import { Records } from './records';
import { restError } from './refusals';
import type { Store, Table } from './store';

/** The back end as one request sees it. */
export class Caller {
  private readonly memberships;

  constructor(
    readonly store: Store,
    /** Null for the anonymous key. */
    readonly userId: string | null,
    readonly schema: string,
  ) {
    const records = new Records(store);
    const isServed = [DEFAULT_SCHEMA, SHARED_SCHEMA].includes(schema);
    // Apart from the two fixed schemas, one exists only if a company names it.
    if (!isServed && !records.first('companies', { company_schema: schema })) {
      throw restError('PGRST106', `Invalid schema: ${schema}`);
    }
    this.memberships = userId ? records.rows('user_companies', { user_id: userId }) : [];
  }

  table(name: string): Table {
    return this.store.table(this.schema, name);
  }

  mayEnterSchema(): boolean {
    if (this.schema === DEFAULT_SCHEMA || this.schema === SHARED_SCHEMA) return this.userId !== null;
    return this.memberships.some(({ company_schema }) => company_schema === this.schema);
  }

  /** Row security: what fails here is invisible to reads and refused to writes. */
  mayTouch(table: Table, row: JsonObject): boolean {
    if (!this.mayEnterSchema()) return false;
    // The entry check above has already turned away the anonymous caller, so a null user id cannot
    // match a row whose owner is null.
    if (table.schema === SHARED_SCHEMA) return row[OWNER_COLUMN] === this.userId;
    const { belongsTo } = table.declaration;
    if (!belongsTo) return true;
    if ('user' in belongsTo) return row[belongsTo.user] === this.userId;
    return this.memberships.some(({ company_id }) => company_id === row[belongsTo.company]);
  }
}
