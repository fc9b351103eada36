/*
 * Checks the natural comparison, the ranking by name or PLU number, and the filter that picks ids
 * out of a ranked menu. Unless told otherwise an item's id is also its name and PLU number, so
 * expected orders can be written as ids.
 */
import { expect, it } from 'vitest';
import { type ListedItem, listedIds, rankItems } from './menuOrder';
import { compareNatural, naturalKey } from './naturalOrder';

const compare = (a: string, b: string) => Math.sign(compareNatural(naturalKey(a), naturalKey(b)));

function item(id: string, values: Partial<ListedItem> = {}): ListedItem {
  return { id, titleName: id, pluNo: id, categoryNo: 1, assignedOutletId: [], ...values };
}

it.each([
  ['Item 2', 'Item 10', -1],
  ['a', 'A', 0],
  ['Crêpe', 'crepe', 0],
  ['Tea', 'Tea 1', -1],
  ['', 'a', -1],
  ['01b', '1a', 1],
  ['9 Treasures', 'Apple', -1],
  ['A2B10', 'A2B9', 1],
])('compares "%s" with "%s"', (a, b, order) => {
  // Both directions are compared, as a sort needs them to mirror each other. Writing 0 - order
  // avoids -0, which toEqual tells apart from 0.
  expect([compare(a, b), compare(b, a)]).toEqual([order, 0 - order]);
});

it('breaks ties of names by the order they came in, and ties of PLU numbers by their plain text', () => {
  const items = ['2', '10', '1a', '1A'].map((id) => item(id));
  expect(rankItems(items, 'byName').map(({ id }) => id)).toEqual(['1a', '1A', '2', '10']);
  expect(rankItems(items, 'byPlu').map(({ id }) => id)).toEqual(['1A', '1a', '2', '10']);
});

it('ranks a menu that takes many steps as one stable sort would', () => {
  // 3333 items are well above one step, so halves are sorted and merged. They share 401 names,
  // each used eight or nine times, so an unstable merge would show.
  const items = Array.from({ length: 3333 }, (_, n) => item(`${n}`, { titleName: `Dish ${(n * 7919) % 401}` }));
  const sorted = items.toSorted((a, b) => compare(a.titleName, b.titleName));
  expect(rankItems(items, 'byName').map(({ id }) => id)).toEqual(sorted.map(({ id }) => id));
});

it.each([
  ['here', 0, '', ['Iced Tea', 'Tea', 'Toast']],
  ['', 0, 'TEA', ['Iced Tea', 'Steak', 'Tea']],
  ['here', 2, '', ['Toast']],
  ['here', 2, 'tea', []],
])('lists for the outlet "%s", category %i and the search "%s"', (outletId, categoryNo, search, ids) => {
  const items = [
    item('Tea', { assignedOutletId: ['there', 'here'] }),
    item('Toast', { categoryNo: 2, pluNo: 'tea' }),
    item('Steak', { assignedOutletId: ['there'] }),
    item('Iced Tea'),
  ];
  expect(listedIds(rankItems(items, 'byName'), { outletId, categoryNo, search })).toEqual(ids);
});
