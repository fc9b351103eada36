/*
 * Opens databases in real temporary folders and spoils, moves or blocks their files in between.
 * The tests follow what `openDatabase` and `setDatabaseAside` do with the main file and its `-wal`
 * log, and check that the old content is still there under the new name. Several depend on whether
 * a database is closed before or after its files are touched, since closing can empty the log.
 */
import fs from 'node:fs';
import path from 'node:path';
import { databaseOptionsFor, openTestDatabase, sampleItem } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, vi } from 'vitest';
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { DatabaseOpenError, openDatabase, schemaVersionOf, setDatabaseAside } from './opening';

it('derives the schema version from the release', () => {
  // 10000 + 0 + 29 + 1 = 10030, and 20000 + 1300 + 4 + 1 = 21305: `4-beta` is read as 4, and the
  // fourth part is ignored.
  expect(['1.0.29', '2.13.4-beta.7'].map(schemaVersionOf)).toEqual([10030, 21305]);
});

it('leaves a damaged file untouched, and starts a new one once it is set aside', async () => {
  const folder = temporaryFolder();
  const options = databaseOptionsFor(folder);
  const damaged = 'not a database '.repeat(1000);
  const names = [];
  for (let time = 0; time < 2; time++) {
    fs.writeFileSync(path.join(folder, DATABASE_FILE_NAME), damaged);
    await expect(openDatabase(options)).rejects.toThrow(DatabaseOpenError);
    // Both rounds use the same time, so the second name is free only through the `-2` that
    // `setDatabaseAside` adds.
    names.push(setDatabaseAside(options.files, new Date(0)));
  }
  expect((await openTestDatabase(folder)).query('ItemV2').count()).toBe(0);
  expect(new Set(names).size).toBe(2);
  for (const name of names) expect(fs.readFileSync(path.join(folder, name), 'utf8')).toBe(damaged);
});

it('sets the log aside with its file, so that the latest sales can be rescued', async () => {
  const [folder, rescue] = [temporaryFolder(), temporaryFolder()];
  const options = databaseOptionsFor(folder);
  const db = await openDatabase(options);
  db.write((tx) => tx.create('ItemV2', sampleItem({ id: 'only in the log' })));
  // Must come before `close`: when its last connection closes, SQLite moves the log into the main
  // file and deletes it, and nothing would be left in the log to rescue.
  const name = setDatabaseAside(options.files);
  db.close();
  // File and log move together, because SQLite finds a log by the name of its database.
  for (const suffix of ['', '-wal'])
    fs.renameSync(path.join(folder, name + suffix), path.join(rescue, DATABASE_FILE_NAME + suffix));
  expect((await openTestDatabase(rescue)).query('ItemV2').keys()).toEqual(['only in the log']);
});

it.each([
  ['gone', (file: string) => fs.unlinkSync(file)],
  ['empty', (file: string) => fs.truncateSync(file)],
])('asks before it replaces a file that is %s, until that has succeeded, and keeps its log', async (_, lose) => {
  const [folder, earlier] = [temporaryFolder(), temporaryFolder()];
  // Left open, so that the item is still in the log when the folder is copied.
  (await openTestDatabase(earlier)).write((tx) => tx.create('ItemV2', sampleItem({ id: 'only in the log' })));
  fs.cpSync(earlier, folder, { recursive: true });
  lose(path.join(folder, DATABASE_FILE_NAME));

  // Fails the first time only. The first start is interrupted, the second asks again and creates
  // the file, and the third finds it and does not ask: two calls in all.
  const beforeCreating = vi.fn().mockRejectedValueOnce(new Error('interrupted'));
  const open = () => openDatabase({ ...databaseOptionsFor(folder), beforeCreating });
  await expect(open()).rejects.toThrow('interrupted');
  for (let start = 0; start < 2; start++) (await open()).close();

  expect(beforeCreating).toHaveBeenCalledTimes(2);
  // The first start already set the log aside, before it was interrupted, and the later ones must
  // leave it there.
  const log = fs.readdirSync(folder).find((name) => /^set-aside-.*-wal$/.test(name));
  // Latin-1 gives each byte one character, so a text can be found within the binary log.
  expect(fs.readFileSync(path.join(folder, log!), 'latin1')).toContain('only in the log');
});

it('waits for a backup that holds the file longer than a moment', async () => {
  const folder = temporaryFolder();
  (await openTestDatabase(folder)).close();
  const { files, secretBox } = databaseOptionsFor(folder);
  // Three calls are refused. The fourth gets through and takes the count to -1, which the check
  // below looks for.
  let refusals = 3;
  const open: typeof files.open = (...args) => {
    if (refusals-- > 0) throw Object.assign(new Error('EBUSY: resource busy or locked'), { code: 'EBUSY' });
    return files.open(...args);
  };
  const db = await openDatabase({ files: { ...files, open }, secretBox });
  expect([db.isOpen, refusals < 0]).toEqual([true, true]);
  db.close();
});
