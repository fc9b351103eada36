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
  const where = [`${from} BETWEEN ? AND ?`, ...conditions].join(' AND ');
  // Without the limit, the engine would look for more behind the last row, on a page that may be lost.
  const select = `SELECT ${columns} ${where} ORDER BY _row LIMIT ?`;
  const rows: SqlValue[][] = [];

  function attempt(sql: string, given: readonly SqlValue[]): SqlValue[][] | undefined {
    try {
      return connection.run(sql, given);
    } catch {
      return undefined;
    }
  }
  const isEnd = (row: number) => attempt(`SELECT 1 ${from} >= ? LIMIT 1`, [row])?.length === 0;
  const isLost = (row: number) => !attempt(`SELECT 1 ${from} = ?`, [row]);

  let [first, size, lost] = [1, STRETCH, 0];
  while (lost < STRETCH && !isEnd(first)) {
    const found = attempt(select, [first, first + size - 1, ...values, size]);
    if (found) {
      for (const row of found) rows.push(row);
      first += size;
      size = Math.min(2 * size, STRETCH);
      lost = 0;
    } else if (size > 1) {
      size /= 2;
    } else {
      // Rows are lost by the page. The longer the gap, the wider the steps through it, up to the last one.
      const step = 1 + Math.floor(lost / 8);
      const passed = isLost(first + step) ? step : 1;
      first += passed;
      lost += passed;
    }
  }
  return rows;
}
