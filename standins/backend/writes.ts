/*
 * Works out what an insert or update would leave in a table, without storing it. Both planners
 * convert the values, build each complete row, and check the caller's right to it and then its
 * parent row. The first failure throws, so the caller gets either the whole plan or none of it.
 */
import type { JsonObject } from '../http';
import { OWNER_COLUMN, SHARED_SCHEMA } from './declaration';
import { notAllowed, restError } from './refusals';
import type { Caller } from './rights';
import type { Table } from './store';

export type OnDuplicate = 'refuse' | 'merge' | 'ignore';

function checkRight(caller: Caller, table: Table, row: JsonObject): void {
  if (caller.mayTouch(table, row)) return;
  throw notAllowed(caller.userId, `new row violates row-level security policy for table "${table.name}"`);
}

/**
 * Only the column that the declaration names as parent is checked; a table without a parent or a
 * link for it passes.
 */
function checkParent(caller: Caller, table: Table, row: JsonObject): void {
  const { parent = '', links } = table.declaration;
  const target = links?.[parent];
  if (!target || caller.table(target).get(row[parent])) return;
  throw restError(
    '23503',
    `insert or update on table "${table.name}" violates foreign key constraint "${table.name}_${parent}_fkey"`,
    `Key is not present in table "${target}".`,
  );
}

/** The rows that an insert would store. Nothing is stored yet: one refused row refuses them all. */
export function planInsert(caller: Caller, table: Table, rows: JsonObject[], onDuplicate: OnDuplicate): JsonObject[] {
  // The owner is laid down first, so an owner among the given values replaces it, and checkRight
  // then judges that one.
  const owner: JsonObject = table.schema === SHARED_SCHEMA ? { [OWNER_COLUMN]: caller.userId } : {};
  const planned = new Map<string, JsonObject>();
  for (const values of rows.map((row) => table.convert(row))) {
    const fresh = table.complete({ ...owner, ...values });
    checkRight(caller, table, fresh);
    const key = table.keyOf(fresh);
    const existing = table.get(key);
    // A key counts as a duplicate whether it is stored already or appeared earlier in the same
    // request.
    if (existing || planned.has(key)) {
      if (onDuplicate === 'ignore') continue;
      if (onDuplicate === 'refuse') throw table.duplicateKey();
      if (planned.has(key)) throw restError('21000', 'ON CONFLICT DO UPDATE command cannot affect row a second time');
    }
    // Merging needs the right to the stored row too; otherwise an insert with a known key could
    // overwrite a row that the caller may not touch.
    if (existing) checkRight(caller, table, existing);
    // Only the given values go over the stored row, not the defaults in fresh: {a: 1, b: 2} merged
    // with {a: 5} keeps b at 2.
    const row = existing ? { ...existing, ...values } : fresh;
    checkParent(caller, table, row);
    planned.set(key, row);
  }
  return [...planned.values()];
}

/** The rows as an update would leave them. */
export function planUpdate(caller: Caller, table: Table, rows: JsonObject[], values: JsonObject): JsonObject[] {
  const converted = table.convert(values);
  return rows.map((before) => {
    const row = { ...before, ...converted };
    // Compared after conversion, so an update may repeat the key as long as it stays the same.
    if (table.keyOf(row) !== table.keyOf(before)) throw notAllowed(caller.userId, 'The key of a row never changes');
    checkRight(caller, table, row);
    checkParent(caller, table, row);
    return row;
  });
}
