/*
 * Checks what becomes of stored records when a database file is opened with another schema or
 * version. Before each test a new folder gets a file with one `Thing`, which is closed again; the
 * test then reopens that file with altered types and reads the record back. The spy on
 * `console.log` counts migrations by the line they write, so it is cleared before the file is
 * made.
 */
import { databaseOptionsFor } from '@tests/support/database';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { openWithTypes } from '../database';
import { APP_OBJECT_TYPES } from '../records';
import {
  bool,
  date,
  detached,
  double,
  embedded,
  int,
  listOf,
  optional,
  renamedFrom,
  text,
  withDefault,
} from './properties';
import { recordType, type Schema } from './recordType';

const Thing = recordType({
  key: 'id',
  properties: { id: text, note: text, size: int, tags: listOf(text), parts: listOf(embedded({ name: text })) },
  indexes: [{ on: ['note'] }],
});
const thing = { id: 'a', note: 'kept', size: 3, tags: ['x'], parts: [{ name: 'lid' }] };

const log = vi.spyOn(console, 'log');
let folder: string;

/**
 * Every call opens the same file of the current test. Tests that close by hand get a second
 * `close` at the end, which must therefore do no harm.
 */
async function open<S extends Schema>(schema: S, version = 1) {
  const db = await openWithTypes(schema, version, databaseOptionsFor(folder));
  onTestFinished(() => db.close());
  return db;
}

beforeEach(async () => {
  log.mockClear().mockImplementation(() => {});
  folder = temporaryFolder();
  const db = await open({ Thing });
  db.write((tx) => tx.create('Thing', thing));
  db.close();
});

it('fills added properties with their default, else null or nothing, even within one release', async () => {
  const properties = {
    ...Thing.properties,
    size: double,
    parts: listOf(embedded({ name: text, count: withDefault(int, 2), colour: optional(text) })),
    usesLeft: withDefault(int, 1),
    order: optional(text, "it's fixed"),
    isEnabled: optional(bool, false),
    remark: optional(text),
    seenAt: optional(date),
    title: text,
    rate: double,
    isOn: bool,
    codes: listOf(int),
    picture: detached(withDefault(text, '')),
  };
  const Added = recordType({ key: 'id', properties: { id: int } });
  // The condition is evaluated in SQL, so the record is found only if the defaults are really
  // stored, not just supplied on reading. `size` goes from int to double and keeps its 3.
  const db = await open({ Thing: recordType({ key: 'id', properties, indexedLists: ['tags'] }), Added });
  expect(db.query('Thing').where('ANY tags == "x" AND usesLeft == 1 AND isEnabled == false').all()).toEqual([
    {
      ...thing,
      parts: [{ name: 'lid', count: 2, colour: null }],
      usesLeft: 1,
      order: "it's fixed",
      isEnabled: false,
      remark: null,
      seenAt: null,
      title: '',
      rate: 0,
      isOn: false,
      codes: [],
    },
  ]);
  // A detached property is left out of the records that a query gives, and has to be read by
  // itself.
  expect(db.read('Thing', 'a', 'picture')).toBe('');
  expect(db.query('Added').count()).toBe(0);
  expect(log.mock.calls).toEqual([['Migration started...']]);
});

it('runs on the first start of a release and not again', async () => {
  // The first opening migrates because the app's types are new to the file, the second because
  // version 2 is. The other three add nothing, not even the step back to 1.
  for (const version of [1, 2, 2, 1, 2]) (await open({ Thing, ...APP_OBJECT_TYPES }, version)).close();
  expect(log).toHaveBeenCalledTimes(2);
});

it('keeps what a build does not know, for the build that does', async () => {
  const narrow = await open({ Thing: recordType({ key: 'id', properties: { id: text } }) });
  // Written without the columns this schema lacks, so the full schema later finds "", 0 and empty
  // lists in them.
  narrow.write((tx) => tx.create('Thing', { id: 'b' }));
  narrow.close();
  (await open({})).close();
  expect((await open({ Thing })).query('Thing').all()).toEqual([
    thing,
    { id: 'b', note: '', size: 0, tags: [], parts: [] },
  ]);
});

it('carries values over to a property with a new name', async () => {
  const { id, note, size, tags } = Thing.properties;
  const picture = detached(withDefault(text, ''));
  const before = await open({ Thing: { ...Thing, properties: { ...Thing.properties, picture } } });
  before.write((tx) => tx.update('Thing', 'a', { picture: 'of a pot' }));
  before.close();

  const properties = {
    ...{ id, tags },
    remark: renamedFrom('note', note),
    weight: renamedFrom('size', size),
    parts: listOf(embedded({ title: renamedFrom('name', text) })),
    photo: renamedFrom('picture', picture),
  };
  const Renamed = recordType({ key: 'id', properties, indexes: [{ on: ['remark'] }] });
  // The second start meets a file whose properties already have their new names, and must not lose
  // the values.
  for (let start = 0; start < 2; start++) {
    const db = await open({ Thing: Renamed });
    expect(db.query('Thing').where('remark == "kept"').all()).toEqual([
      { id: 'a', tags: ['x'], remark: 'kept', weight: 3, parts: [{ title: 'lid' }] },
    ]);
    expect(db.read('Thing', 'a', 'photo')).toBe('of a pot');
    db.close();
  }
});

it('starts a property afresh when it becomes another kind', async () => {
  // A text cannot be read as a list, so `note` becomes empty while the other properties stay.
  const db = await open({ Thing: { ...Thing, properties: { ...Thing.properties, note: listOf(text) } } });
  expect(db.get('Thing', 'a')).toEqual({ ...thing, note: [] });
});

it('leaves the file as it was when it fails', async () => {
  const db = await open({ Thing });
  db.write((tx) => tx.create('Thing', { ...thing, id: 'b' }));
  db.close();
  // Both records have size 3, so making `size` the key breaks uniqueness midway. The old schema
  // then opens without a migration, which shows that neither the new types nor version 2 were
  // recorded.
  await expect(open({ Thing: recordType({ key: 'size', properties: Thing.properties }) }, 2)).rejects.toThrow('UNIQUE');
  log.mockClear();
  expect((await open({ Thing })).query('Thing').keys()).toEqual(['a', 'b']);
  expect(log).not.toHaveBeenCalled();
});

it('starts a new tally from the stored records, and keeps it through every kind of change', async () => {
  const db = await open({ Thing: recordType({ key: 'id', properties: Thing.properties, tallied: ['note'] }) });
  const tallies = () => ['kept', 'new'].map((note) => db.tally('Thing', 'note', note));
  expect(tallies()).toEqual([1, 0]);
  db.write((tx) => {
    // With "a" that makes 1201 records noted "kept". The update moves one to "new" and the delete
    // takes one away, which leaves 1199 and 1.
    for (let number = 0; number < 1200; number++) tx.create('Thing', { ...thing, id: `${number}`, size: 0 });
    tx.update('Thing', 'a', { note: 'new' });
    tx.delete('Thing', '0');
  });
  // The update fails because its record has just been deleted. The rollback must restore the tally
  // along with the record, so "new" stays at 1.
  expect(() => db.write((tx) => tx.delete('Thing', 'a') && tx.update('Thing', 'a', {}))).toThrow();
  expect(tallies()).toEqual([1199, 1]);
  db.write((tx) => tx.deleteAll(tx.query('Thing').where('size == 0')));
  expect(tallies()).toEqual([0, 1]);
});
