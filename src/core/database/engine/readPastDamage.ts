import type { Connection, SqlValue } from './connection';

/** More rows than lie below any one page. So a stretch in which nothing can be read is the damaged end of the table. */
const STRETCH = 1 << 16;

interface Wanted {
  columns: string;
  table: string;
  conditions: readonly string[];
  values: readonly SqlValue[];
}

/** What a damaged table still holds: row by row around the damage, without any index, in order of creation. */
export function readPastDamage(connection: Connection, { columns, table, conditions, values }: Wanted): SqlValue[][] {
  const from = `FROM ${table} NOT INDEXED WHERE _row`;
  const select = `SELECT ${columns} ${[`${from} BETWEEN ? AND ?`, ...conditions].join(' AND ')} ORDER BY _row`;
  const rows: SqlValue[][] = [];

  function isEnd(first: number): boolean {
    try {
      return connection.value(`SELECT 1 ${from} >= ? LIMIT 1`, [first]) === undefined;
    } catch {
      return false;
    }
  }

  /** False when nothing in the range can be read. */
  function readRange(first: number, last: number): boolean {
    try {
      for (const row of connection.run(select, [first, last, ...values])) rows.push(row);
      return true;
    } catch {
      if (first === last) return false;
      const middle = Math.floor((first + last) / 2);
      const isStartReadable = readRange(first, middle);
      return readRange(middle + 1, last) || isStartReadable;
    }
  }

  for (let first = 1; !isEnd(first) && readRange(first, first + STRETCH - 1); first += STRETCH);
  return rows;
}
