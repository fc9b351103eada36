/*
 * Runs the catalogue's operations against a fresh test terminal for each test: the ranking in the
 * background, the search that serves before it, the look-up by code, and the files kept for item
 * pictures. Ranking results arrive in idle slices, so those tests poll with `eventually`. The
 * picture tests share one set-up and look at the real folder on disk.
 */
import fs from 'node:fs';
import path from 'node:path';
import { sampleItem } from '@tests/support/database';
import { eventually } from '@tests/support/steps/anyScreen';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it, onTestFinished } from 'vitest';
import { PATHS } from '@/core/desktop';
import { connectShell } from '@/core/desktop/connection';
import { toNativePath } from '@/core/desktop/paths';
import { SET_ITEMS_ARRANGEMENT } from '@/core/store';
import { forgetItemImageFile, knownItemImage, resolveItemImage } from './itemImages';
import { findItemIdByCode } from './itemLookUp';
import { menuRankingOf, rankOnTheSpot, startMenuRanking } from './menuRanking';

it('ends on the right ranking although items come, go and are renamed while it ranks', async () => {
  const { db, store } = await createTestTerminal();
  db.write((tx) => {
    // Names and PLU numbers run in opposite directions: item 3000 gets PLU 2000 and item 1 gets
    // 4999, so the two arrangements can't be mistaken for each other.
    for (let n = 3000; n > 0; n--)
      tx.create('ItemV2', sampleItem({ id: `${n}`, titleName: `Dish ${n}`, pluNo: `${5000 - n}` }));
  });
  const { read } = menuRankingOf({ db });
  const ids = () => read()?.map(({ id }) => id);
  onTestFinished(startMenuRanking({ db, store }));
  db.write((tx) => {
    tx.delete('ItemV2', '3000');
    tx.update('ItemV2', '2999', { titleName: 'Apple' });
    tx.create('ItemV2', sampleItem({ id: 'new', titleName: 'Zest', pluNo: '1' }));
  });
  // Apple leads, Zest ends, the deleted 3000 is gone, and the dishes stand by number, with 2
  // before 10.
  await eventually(ids).toEqual(['2999', ...Array.from({ length: 2998 }, (_, n) => `${n + 1}`), 'new']);

  store.dispatch(SET_ITEMS_ARRANGEMENT({ itemsArrangementType: 'byPlu' }));
  // The new arrangement first clears the ranking, so `ids()` may be undefined for a while. The
  // renamed 2999 kept its PLU 2001, just before 2002 of item 2998.
  await eventually(() => ids()?.slice(0, 3)).toEqual(['new', '2999', '2998']);
});

it('answers a search before the catalogue is ranked, unless it finds too many', async () => {
  const { db } = await createTestTerminal();
  db.write((tx) => {
    for (let n = 1200; n > 0; n--) tx.create('ItemV2', sampleItem({ id: `${n}`, titleName: `Crêpe ${n}` }));
  });
  const found = (search: string) =>
    rankOnTheSpot(db, 'byName', { outletId: '', categoryNo: 0, search })?.map(({ id }) => id);
  expect(found('CRÊPE 120')).toEqual(['120', '1200']);
  // All 1200 names match, above the limit of 1000.
  expect(found('crêpe')).toBeUndefined();
});

it('finds a scanned item by its PLU number before any barcode', async () => {
  const { db } = await createTestTerminal();
  db.write((tx) => {
    tx.create('ItemV2', sampleItem({ id: 'jar', pluNo: '', barcodes: ['1234', '5678'] }));
    // Its PLU number equals a barcode of the jar, and it belongs to another outlet, yet it is
    // found.
    tx.create('ItemV2', sampleItem({ id: 'tea', pluNo: '1234', assignedOutletId: ['elsewhere'] }));
  });
  // 567 is only part of a barcode. The empty code must find nothing, although the jar's PLU number
  // is empty as well.
  expect(['1234', '5678', '567', ''].map((code) => findItemIdByCode(db, code))).toEqual([
    'tea',
    'jar',
    undefined,
    undefined,
  ]);
});

async function openWithPictures() {
  const terminal = await createTestTerminal();
  connectShell(terminal.shell.shell);
  // The slash and the space can't stay in the file name, and the hyphen also separates the id from
  // the fingerprint there.
  const itemId = 'a/b c-1';
  const folder = path.join(PATHS.caches, 'item-images');
  function show(imageBase64: string, fingerprint: string) {
    terminal.db.write((tx) =>
      tx.upsert('ItemV2', sampleItem({ id: itemId, imageBase64, imageFingerprint: fingerprint })),
    );
    return resolveItemImage(terminal, { itemId, fingerprint }, new AbortController().signal);
  }
  return { terminal, itemId, folder, show };
}

it('keeps one file for an item: that of its present picture', async () => {
  const { terminal, itemId, folder, show } = await openWithPictures();
  const first = await show(btoa('first'), '8:aa');
  expect(fs.readFileSync(toNativePath(first!), 'utf8')).toBe('first');
  expect(knownItemImage(terminal, { itemId, fingerprint: '8:aa' })).toBe(first);
  expect(knownItemImage(terminal, { itemId, fingerprint: '8:bb' })).toBeUndefined();

  // The type in capitals and the line break inside the data must both be coped with.
  const second = await show('data:image/JPEG;base64,c2Vj\r\nb25k', '8:bb');
  expect(fs.readdirSync(folder)).toEqual(['a_b_c-1-8bb.jpg']);
  fs.unlinkSync(toNativePath(second!));
  // The listing of the folder is read only once, so without this call the deleted file would still
  // count as present.
  await forgetItemImageFile(terminal, itemId);
  await show('data:image/JPEG;base64,c2Vj\r\nb25k', '8:bb');
  expect(fs.readFileSync(toNativePath(second!), 'utf8')).toBe('second');

  expect(await show('https://pictures.example/tea.png', '9:cc')).toBeNull();
});

it('shows a picture from its data while no file can be written, and tries again', async () => {
  const { folder, show } = await openWithPictures();
  fs.mkdirSync(PATHS.caches, { recursive: true });
  // A plain file where the folder belongs makes the write fail.
  fs.writeFileSync(folder, 'in the way');
  expect(await show('AAAA', '4:aa')).toBe('data:image/png;base64,AAAA');
  fs.unlinkSync(folder);
  // The data URI was not remembered, so the same fingerprint is resolved again and now gets its
  // file.
  expect(await show('AAAA', '4:aa')).toMatch(/^file:.*\.png$/);
});
