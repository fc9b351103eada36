/*
 * Pins down the numbers given to outlets, terminals, receipts and orders, mostly as tables of
 * input and expected result.
 */
import { expect, it } from 'vitest';
import { formatAutoTableName, nextAutoTableNumber, parseAutoTableNumber } from './autoTableNumbers';
import { nextReceiptNumber, outletLetters, posNumberOf, receiptPrefix } from './receiptNumbers';

it('writes outlet numbers as letters', () => {
  expect([0, 1, 26, 27, 702, 703].map(outletLetters)).toEqual(['', 'A', 'Z', 'AA', 'ZZ', 'AAA']);
  expect([receiptPrefix(28, 1, true), receiptPrefix(0, 3, false)]).toEqual(['TEST#AB1-', '#A3-']);
});

// The first code to end in a number keeps it. TAB2 comes after POS2, so like BAR and PATIO it
// takes a number still free: 3, 4 and 5 in list order.
it.each([
  [
    ['POS1', 'POS2', 'Kiosk 07'],
    [1, 2, 7],
  ],
  [['BAR'], [1]],
  [
    ['BAR', 'POS1', 'PATIO', 'POS2', 'TAB2'],
    [3, 1, 4, 2, 5],
  ],
])('the terminals %j are numbered %j', (codes, numbers) => {
  expect(codes.map((code) => posNumberOf(code, codes))).toEqual(numbers);
});

// The next number is one above the larger of the count and the highest known one, even under
// another prefix. QR17 does not count.
it.each([
  [[], 0, '#A1-0000001'],
  [['#A2-0000041', undefined], 30, '#A1-0000042'],
  [['#A1-0000005'], 30, '#A1-0000031'],
  [['QR17', '#A1-0000009'], 2, '#A1-0000010'],
  [['#A1-9999999'], 1, '#A1-10000000'],
])('after %j and %i bills comes %s', (known, count, next) => {
  expect(nextReceiptNumber('#A1-', known, count)).toBe(next);
});

it('reads back every order number that it writes', () => {
  expect([1, 100, 101].map((number) => formatAutoTableName(number, true))).toEqual(['A1', 'A100', 'B1']);
  // Passes 2600, where 26 letters of a hundred numbers each run out.
  for (let number = 1; number < 2800; number++) {
    expect(parseAutoTableNumber(formatAutoTableName(number, true))).toBe(number);
  }
  expect(['a5', 'GrabFood', ' 7 bar'].map(parseAutoTableNumber)).toEqual([0, 0, 7]);
});

// Without daily numbering the lowest gap is filled; with it, numbering goes on above both figures.
it.each([
  [[1, 2, 4], 0, false, 3],
  [[2, 3], 9, false, 1],
  [[1, 2, 4], 0, true, 5],
  [[5, 9], 12, true, 13],
  [[], 0, true, 1],
])('with %j in use, %i used today and daily numbering %s, the next order is %i', (inUse, today, isDaily, next) => {
  expect(nextAutoTableNumber(new Set(inUse), today, isDaily)).toBe(next);
});
