/*
 * Writes a table of 2,000 rows, blanks some of its pages in the file and expects `readPastDamage`
 * to return exactly the other rows, in order and with a limited number of statements.
 */
import fs from 'node:fs';
import path from 'node:path';
import { databaseOptionsFor } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, test, vi } from 'vitest';
import { Connection } from './connection';
import { readPastDamage } from './readPastDamage';
import { PAGE_BYTES } from './treePages';

test('every row on a sound page is read, without a search for each that is lost', async () => {
  const folder = temporaryFolder();
  const { files } = databaseOptionsFor(folder);
  const connection = await Connection.open(files, 'x');
  connection.run('CREATE TABLE bill (_row INTEGER PRIMARY KEY, text)');
  const upTo2000 = 'WITH RECURSIVE up(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM up WHERE n < 2000) SELECT n FROM up';
  // The padding makes each text over 200 characters long, which spreads the rows over many pages.
  connection.run(`INSERT INTO bill SELECT n, printf('<%d>%200s', n, '') FROM (${upTo2000})`);
  connection.close();

  const file = path.join(folder, 'x');
  const bytes = fs.readFileSync(file);
  const lost = new Set<number>();
  // Starts at the second page, since the first holds the file header and the schema.
  for (let offset = PAGE_BYTES; offset < bytes.length; offset += PAGE_BYTES) {
    const page = bytes.subarray(offset, offset + PAGE_BYTES);
    if (!['<700>', '<780>', '<2000>'].some((text) => page.includes(text))) continue;
    // A page takes all its rows with it, so they are noted before it is blanked.
    for (const [, row] of page.toString('latin1').matchAll(/<(\d+)>/g)) lost.add(Number(row));
    page.fill(0);
  }
  fs.writeFileSync(file, bytes);

  const damaged = await Connection.open(files, 'x', true);
  // Watched only from here, so the statements of opening do not count.
  const run = vi.spyOn(damaged, 'run');
  const rows = readPastDamage(damaged, { columns: '_row', table: 'bill', conditions: [], values: [] });
  damaged.close();
  expect(lost.size).toBeGreaterThan(60);
  expect(rows.flat()).toEqual(Array.from({ length: 2000 }, (_, index) => index + 1).filter((row) => !lost.has(row)));
  expect(run.mock.calls.length).toBeLessThan(1000);
});
