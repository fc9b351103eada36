import type { Connection } from './engine/connection';
import type { Selection } from './query/selection';
import type { Key } from './schema/recordType';
import type { Table } from './table';

/** Tables, indexes and triggers as they are stored, with what the planner was told about them. */
function copySchema(source: Connection, target: Connection): void {
  const definitions = source.run(
    "SELECT sql FROM sqlite_schema WHERE name NOT GLOB 'sqlite_*' ORDER BY type != 'table'",
  );
  for (const [sql] of definitions) target.run(String(sql));
  target.run('ANALYZE sqlite_schema');
  for (const row of source.run('SELECT * FROM sqlite_stat1'))
    target.run('INSERT INTO sqlite_stat1 VALUES (?, ?, ?)', row);
  target.run(`PRAGMA user_version = ${source.value('PRAGMA user_version')}`);
}

/**
 * Deleting years of records would fetch every page of the file and leave their bytes in it. So the few that stay move
 * to a new file, and the old one is never read through.
 */
export function clearAllBut(connection: Connection, tables: readonly Table[], kept: readonly Selection[]): void {
  if (connection.isInTransaction) throw new Error('The database cannot be cleared inside a write');
  const keysIn = (table: Table) => kept.flatMap((selection) => (selection.table === table ? selection.keys() : []));
  const keptKeys = new Map<Table, Set<Key>>(tables.map((table) => [table, new Set(keysIn(table))]));
  connection.replaceFile((fresh) => {
    fresh.run('BEGIN');
    copySchema(connection, fresh);
    for (const [table, keys] of keptKeys) table.copyTo(fresh, keys);
    fresh.run('COMMIT');
  });
  for (const [table, keys] of keptKeys) table.forgetAllBut(keys);
}
