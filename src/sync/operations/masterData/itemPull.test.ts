import { randomBytes } from 'node:crypto';
import type { Company, Standins } from '@standins/index';
import { openSignedInTerminal, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { type DatabaseReader, picturePiecesOf } from '@/core/database';
import { SET_RESORT_ITEMS_LIST } from '@/core/store';
import { syncItemSupaById, syncItemsButKnownPictures, syncItemsSupa } from './itemPull';

/**
 * A large picture lies in several pieces, so they are joined before comparing.
 */
const pictureOf = (db: DatabaseReader, itemId: string) => [...picturePiecesOf(db, itemId)].join('');

const PATH = '/rest/v1/items';
let world: Standins;
let company: Company;
let terminal: TestTerminal;

const ids = () => terminal.db.query('ItemV2').keys();

beforeEach(async () => {
  world = await startTestStandins();
  company = world.addCompany();
  // The ids run from item-10 to item-69. With two digits throughout, their order as text is also
  // their order as numbers.
  const item = (index: number) => ({ id: `item-${10 + index}`, category_id_int: 2, image_base64: 'AAAA' });
  world.seed(
    company,
    'items',
    Array.from({ length: 60 }, (_, index) => item(index)),
  );
  terminal = await openSignedInTerminal(world, company);
});

it('reads in short pages, and writes only the item whose picture changed', async () => {
  await syncItemsSupa(terminal);
  // At 25 rows a page, 60 rows fill three pages. The fourth request finds nothing more and ends
  // the read.
  expect([ids().length, world.requests(PATH).length]).toEqual([60, 4]);

  const before = terminal.db.query('ItemV2').all();
  world.update(company, 'items', { id: 'item-11' }, { image_base64: 'BBBB' });
  await syncItemsSupa(terminal);
  // `includes` compares by identity, so a record that was written again with equal values would be
  // caught here too.
  const written = terminal.db
    .query('ItemV2')
    .all()
    .filter((item) => !before.includes(item));
  // The unchanged `_id` shows that the record was updated in place, not deleted and created anew.
  expect(written).toMatchObject([{ id: 'item-11', _id: before[1]?._id }]);

  world.update(company, 'items', { id: 'item-10' }, { price: 1 });
  world.update(company, 'items', { id: 'item-12' }, { image_base64: null });
  await syncItemsSupa(terminal);
  // For item-10 the pull left out the picture because its fingerprint matched, and the upsert must
  // then keep the stored one. A null from the back end, as for item-12, does clear it.
  expect([10, 11, 12].map((no) => pictureOf(terminal.db, `item-${no}`))).toEqual(['AAAA', 'BBBB', '']);
});

it('after an outage reads what changed, and only the pictures that are new', async () => {
  await syncItemsSupa(terminal);
  const before = terminal.db.query('ItemV2').all();
  await syncItemsButKnownPictures(terminal);
  expect(terminal.db.query('ItemV2').all()).toEqual(before);

  // Four cases in one pull: a changed field, a picture taken away, an item gone, and an item new
  // with its picture.
  world.update(company, 'items', { id: 'item-10' }, { price: 450 });
  world.update(company, 'items', { id: 'item-11' }, { image_base64: null });
  world.remove(company, 'items', { id: 'item-12' });
  world.seed(company, 'items', [{ id: 'item-99', price: 5, image_base64: 'CCCC' }]);
  world.forgetTraffic();
  // An older back end.
  const body = { code: '42703', message: 'column items.barcodes does not exist' };
  // The refusal names `items.barcodes`, so `readBesidePictures` drops that column and asks again.
  // The fault strikes once, and the second read goes through.
  world.addFault({ path: PATH, kind: 'status', status: 400, body, times: 1 });
  await syncItemsButKnownPictures(terminal);
  expect(terminal.db.get('ItemV2', 'item-10')?.price).toBe(450);
  expect([10, 11, 12, 99].map((no) => pictureOf(terminal.db, `item-${no}`))).toEqual(['AAAA', '', '', 'CCCC']);
  // One item went and one came, so the count stays at 60.
  expect([ids().length, ids().includes('item-12')]).toEqual([60, false]);
  // Only a read of all columns carries pictures. Its id filter must name item-99 alone, the one
  // item with a picture at the back end and no fingerprint here.
  const withPictures = world.requests(PATH).filter(({ query }) => query.includes('select=*'));
  expect(withPictures.map(({ query }) => /in\.[^&]*/.exec(decodeURIComponent(query))?.[0])).toEqual(['in.(item-99)']);
});

it('stores a large picture in small writes, never shows a part of it, and drops it with its last item', async () => {
  // 1,500,000 bytes become 2,000,000 base64 characters, which are stored as eight pieces of
  // 250,000.
  const picture = randomBytes(1_500_000).toString('base64');
  const pieces = terminal.db.query('ItemPicturePiece');
  await syncItemsSupa(terminal);
  const shownMeanwhile = new Set<string>();
  // Looks at the shown picture whenever a piece is written, which is when a half-stored one could
  // appear.
  onTestFinished(pieces.watch(() => shownMeanwhile.add(pictureOf(terminal.db, 'item-10').slice(0, 10))));
  // Spied on only after the first pull, so that its writes are not measured.
  const writes = vi.spyOn(terminal.shell.databaseFiles, 'write');

  // Both items get the same picture. Pieces are keyed by fingerprint, so they are stored once and
  // shared.
  for (const id of ['item-10', 'item-11']) world.update(company, 'items', { id }, { image_base64: picture });
  await syncItemsSupa(terminal);
  const sizes = writes.mock.calls.map(([, runs]) => runs.reduce((sum, { bytes }) => sum + bytes.length, 0));
  expect(Math.max(...sizes)).toBeLessThan(picture.length / 2);
  // While pieces were being written, item-10 still showed its old picture, because the item names
  // the new fingerprint only after the last piece.
  expect([pictureOf(terminal.db, 'item-10') === picture, [...shownMeanwhile]]).toEqual([true, ['AAAA']]);

  world.update(company, 'items', { id: 'item-10' }, { image_base64: 'BBBB' });
  await syncItemsSupa(terminal);
  // The pieces survive the change of item-10, as item-11 still names their fingerprint.
  expect([pictureOf(terminal.db, 'item-10'), pictureOf(terminal.db, 'item-11') === picture]).toEqual(['BBBB', true]);

  world.remove(company, 'items', { id: 'item-11' });
  await syncItemsSupa(terminal);
  // `deleteAllBut` deletes items before it looks for unused pieces, so one pull clears both.
  expect(pieces.count()).toBe(0);
});

it.each([
  ['all items', syncItemsSupa],
  ['each item', (one: TestTerminal) => Promise.all([10, 11, 12, 13].map((no) => syncItemSupaById(one, `item-${no}`)))],
])('a pull of %s deletes the hidden, inactive and deleted ones, with their place in the menu', async (_, pull) => {
  await syncItemsSupa(terminal);
  // Gives the first four items a place in the menu, so that the removal of three of them can be
  // seen in the store.
  terminal.store.dispatch(
    SET_RESORT_ITEMS_LIST({
      categoryNo: 2,
      items: ids()
        .slice(0, 4)
        .map((id) => ({ id })),
    }),
  );
  world.update(company, 'items', { id: 'item-10' }, { isVisible: false });
  // Null counts as inactive, just as false would.
  world.update(company, 'items', { id: 'item-11' }, { isActive_POS: null });
  world.remove(company, 'items', { id: 'item-12' });
  world.update(company, 'items', { id: 'item-13' }, { price: 450 });

  await pull(terminal);
  // Three of 60 are gone, and the first record left is item-13 with its new price.
  expect([ids().length, terminal.db.query('ItemV2').first()?.price]).toEqual([57, 450]);
  expect(terminal.store.getState().resortItem.items[2]).toEqual([{ id: 'item-13' }]);
});

it('keeps the pages before a failure, and deletes nothing', async () => {
  // This item is stored here and then removed at the back end, so a complete read would delete it.
  await syncItemSupaById(terminal, 'item-69');
  world.remove(company, 'items', { id: 'item-69' });
  world.addFault({ path: PATH, kind: 'status', status: 403, after: 2 });
  await expect(syncItemsSupa(terminal)).rejects.toThrow(/^items: /);
  // Two pages of 25 were stored before the third failed, and item-69 is still there: 51.
  expect(ids()).toHaveLength(51);
});

it('keeps the record of an item that cannot be stored, goes on, and logs that once', async () => {
  // Stores a good record first, which the bad row must not replace or remove.
  await syncItemSupaById(terminal, 'item-20');
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  world.addFault({ path: PATH, kind: 'badRow', where: { id: 'item-20' }, values: { price: 1e300 } });
  await syncItemsSupa(terminal);
  await syncItemsSupa(terminal);
  // `storeItemRows` also returns the id of an item whose write failed. It therefore counts as
  // seen, and `deleteAllBut` spares it.
  expect(ids()).toHaveLength(60);
  expect(warn.mock.calls).toEqual([
    ['Item sync left out:', [{ id: 'item-20', reason: 'ItemV2.price must be a whole number' }]],
  ]);
});

it('lets the requests made during a pull share one more', async () => {
  world.addFault({ path: PATH, kind: 'hold', times: 1 });
  const running = syncItemsSupa(terminal);
  // Waits until the first run has sent its request. Only then are the later calls made during a
  // pull.
  await expect.poll(() => world.requests(PATH)).toHaveLength(1);
  const waiting = [syncItemsSupa(terminal), syncItemsSupa(terminal), syncItemsSupa(terminal)];
  world.releaseAnswers();
  await Promise.all([running, ...waiting]);
  // Four requests for the running pull and four for the one shared by the three that waited.
  // Without sharing there would be 16.
  expect(world.requests(PATH)).toHaveLength(8);
});
