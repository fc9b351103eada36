/*
 * Checks the small rules behind the menu screen with plain values: presses on items, badge sums,
 * grid columns, category swipes and modifier choices. Several cases chain functions as a caller
 * would, such as the entries of the bar into the swipe target, or a line's modifiers into two
 * toggles.
 */
import { expect, it } from 'vitest';
import { modifierFields } from '@/sales/rules/cartLines';
import { categoryEntries, isSwipeLongEnough, swipeTarget } from './categoryBar';
import { outcomeOfLongPress, outcomeOfTap, quantitiesByItem } from './itemPress';
import { gridColumns } from './menuLayout';
import { modifierLabel, modifiersOfLine, offeredModifiers, toggleModifier } from './modifierChoices';

// The columns are open price, open quantity, current price, the outcome of a tap, and that of a
// long press when details are not offered.
it.each([
  [false, false, 0, 'add', undefined],
  [true, false, 0, 'price', 'price'],
  [true, false, 500, 'add', 'price'],
  [false, true, 500, 'quantity', 'quantity'],
  [true, true, 0, 'price', 'price'],
  [true, true, 500, 'quantity', 'price'],
])(
  'open price %s, open quantity %s, at %i: a tap means %s',
  (isOpenItem, isOpenQuantity, price, tap, withoutDetails) => {
    const item = { isOpenItem, isOpenQuantity };
    expect(outcomeOfTap(item, price)).toBe(tap);
    expect([outcomeOfLongPress(item, true), outcomeOfLongPress(item, false)]).toEqual(['details', withoutDetails]);
  },
);

it('sums the lines of an item exactly', () => {
  const lines = [0.1, 0.2].map((qty) => ({ itemId: 'prawns', qty }));
  expect(Object.fromEntries(quantitiesByItem([...lines, { itemId: 'tea', qty: 2 }]))).toEqual({ prawns: 0.3, tea: 2 });
});

// 1366 / 215 rounds down to 6, less one is 5. At 600 that would leave 1, so the minimum of 2
// holds; 1440 by 2560 is portrait and gets 3.
it.each([
  [1024, 680, 3],
  [1366, 900, 5],
  [1920, 1080, 7],
  [1440, 2560, 3],
  [600, 400, 2],
])('gives a window of %i by %i so many columns: %i', (width, height, columns) => {
  expect(gridColumns(width, height)).toBe(columns);
});

// At this width a swipe must exceed 72, so -72 leads nowhere. An unknown selection counts as the
// first entry, "All": left leads to Rice, right to nothing.
it.each([
  ['', -73, 'Rice'],
  ['', 73, undefined],
  ['Rice', -72, undefined],
  ['Rice', 73, 'All'],
  ['Tea', -200, undefined],
])('on "%s", a swipe of %i leads to %s', (selectedId, travel, expected) => {
  const visible = ['Rice', 'Tea'].map((id, index) => ({ id, categoryNo: index + 1, titleName: id }));
  const target = swipeTarget(categoryEntries(visible, true, 'All'), selectedId, travel);
  expect(isSwipeLongEnough(travel, 1366) ? target?.titleName : undefined).toBe(expected);
});

/**
 * Two share a name, so a lookup by name alone would always find the first. The third has an empty
 * id, which no link can match.
 */
const SMALL = { id: 'm1', modifierNo: 1, modifierName: 'Large' };
const DEAR = { id: 'm2', modifierNo: 2, modifierName: 'Large' };
const UNLINKABLE = { id: '', modifierNo: 3, modifierName: 'Egg' };
const MODIFIERS = [SMALL, DEAR, UNLINKABLE];

it('offers the linked modifiers, or all to an item without links', () => {
  expect(offeredModifiers(MODIFIERS, ['m2', ''])).toEqual([DEAR]);
  expect(offeredModifiers(MODIFIERS, [])).toEqual(MODIFIERS);
});

it('tells modifiers of one name apart on a line, and keeps one that has left the catalogue', () => {
  const detail = (id: string, name: string) => ({ id, name, price: 0, type: 'modifier' as const });
  const chosen = modifiersOfLine(
    modifierFields([detail('m2', 'Large'), detail('', 'Egg'), detail('m9', 'Gone')]),
    MODIFIERS,
  );
  // The first is found by its id, Egg by its name because its id is empty, and "Gone" by neither,
  // so it has no number.
  expect(chosen.map(({ modifierNo }) => modifierNo)).toEqual([2, 3, undefined]);
  // Number 1 was not chosen and is appended; number 2 was, and is taken out. `toEqual` lets an
  // undefined `modifierNo` pass as absent.
  expect(toggleModifier(toggleModifier(chosen, SMALL), DEAR)).toEqual([
    { name: 'Egg', modifierNo: 3 },
    { name: 'Gone' },
    { name: 'Large', modifierNo: 1 },
  ]);
});

// A blank Chinese name falls back to the other one, and Malay does not use it even when it is
// filled.
it.each([
  ['tw', '加蛋', '加蛋'],
  ['cn', ' ', 'Egg'],
  ['ms', '加蛋', 'Egg'],
])('names a modifier in %s', (language, modifierName_CN, label) => {
  expect(modifierLabel({ modifierName: 'Egg', modifierName_CN }, language)).toBe(label);
});
