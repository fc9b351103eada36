/*
 * Checks that money arithmetic on whole minor units stays exact until a single rounding at the
 * end, and that split amounts add up again. Worked tables cover the rounding modes, products,
 * proportions and refused input; a sweep over many amounts covers sharing out.
 */
import { describe, expect, test } from 'vitest';
import {
  divide,
  exactPercentage,
  multiply,
  percentage,
  proportion,
  roundFraction,
  roundParts,
  shareOut,
  sumFractions,
  toFiniteNumber,
} from '.';

describe('rounding', () => {
  test.each([
    ['HALF_UP', [3, 4, -2, -3, 2, -3, 0]],
    ['HALF_AWAY_FROM_ZERO', [3, 4, -3, -4, 2, -3, 0]],
    ['HALF_EVEN', [2, 4, -2, -4, 2, -3, 0]],
    ['DOWN', [2, 3, -3, -4, 2, -3, -1]],
  ] as const)('%s', (mode, expected) => {
    // A tenth of these is 2.5, 3.5, -2.5, -3.5, 2.4, -2.6 and -0.4. The negative halves tell the
    // modes apart: -2.5 goes to -2 with HALF_UP and to -3 with HALF_AWAY_FROM_ZERO, and DOWN takes
    // even -0.4 to -1.
    const tenths = [25, 35, -25, -35, 24, -26, -4];
    expect(tenths.map((amount) => multiply(amount, 0.1, mode))).toEqual(expected);
    expect(tenths.map((amount) => divide(-amount, -10, mode))).toEqual(expected);
  });
});

describe('products are exact', () => {
  // In doubles 50 × 1.15 falls just below 57.5 and would round to 57. The factor 1 / 6 has no
  // short decimal form, so `multiply` takes the double product, 0.5, and rounds that to 1.
  test.each([
    [1005, 0.07, 70],
    [50, 1.15, 58],
    [1000, 1.0005, 1001],
    [5_000_000, 1e-7, 1],
    [4_000_000_000_000_001, 1.5, 6_000_000_000_000_002],
    [3, 1 / 6, 1],
  ])('%d × %d is %d', (amount, factor, product) => {
    expect(multiply(amount, factor)).toBe(product);
  });

  test('percentages and proportions round only at the end', () => {
    expect(percentage(50, 29)).toBe(15);
    expect(percentage(1004, 12.5)).toBe(126);
    expect(percentage(250, 100)).toBe(250);
    // Multiplying by a rounded 1 / 49 would give slightly less than 1, which DOWN would turn into
    // 0.
    expect(proportion(49, 1, 49, 'DOWN')).toBe(1);
    expect(proportion(600, 0.1, 0.3)).toBe(200);
    expect(proportion(9_000_000_001, 9_000_000_001, 18_000_000_002)).toBe(4_500_000_001);
  });

  test.each([
    [() => multiply(12.5, 2), 'You must provide an integer.'],
    [() => percentage(Number.NaN, 2), 'You must provide an integer.'],
    [() => percentage(250, 100.5), 'You must provide a numeric value between 0 and 100.'],
    [() => percentage(250, -1), 'You must provide a numeric value between 0 and 100.'],
    [() => percentage(250, Number.NaN), 'You must provide a numeric value between 0 and 100.'],
    [() => multiply(1, Number.NaN), 'You must provide a finite number.'],
    [() => divide(1, 0), 'You must not divide by zero.'],
    [() => multiply(2 ** 52, 4), 'The amount is too large.'],
  ])('refuses nonsense (%#)', (calculate, message) => {
    expect(calculate).toThrow(message);
  });
});

describe('parts add up', () => {
  test('a tax is rounded once and its lines make the total', () => {
    const taxes = [1834, 2525, 1634, 1839, 959, 444].map((base) => exactPercentage(base, 10));
    // The bases sum to 9235, so the tax is 923.5 and rounds to 924. Rounding each line by itself
    // would give 923, which is why the first line gets 184 for its 183.4.
    expect(roundFraction(sumFractions(taxes))).toBe(924);
    expect(roundParts(taxes)).toEqual([184, 253, 163, 184, 96, 44]);
  });

  test.each([
    [100, [300, 300, 300], [34, 33, 33]],
    [10, [0, 1, 2], [0, 3, 7]],
    [-100, [1, 1, 1], [-33, -33, -34]],
    [7, [0.5, 1.25], [2, 5]],
    [100, [0, 0], [0, 0]],
    [100, [], []],
  ])('%d over %j', (amount, weights, shares) => {
    expect(shareOut(amount, weights)).toEqual(shares);
  });

  test('no unit is lost and no share is above its weight', () => {
    const weights = [333, 1, 0, 97, 250, 14];
    // 695 is the sum of the weights, so the last round must give each its full weight.
    for (let amount = 0; amount <= 695; amount++) {
      const shares = shareOut(amount, weights);
      expect(shares.reduce((sum, share) => sum + share)).toBe(amount);
      expect(shares.every((share, index) => share >= 0 && share <= weights[index]!)).toBe(true);
    }
  });
});

test('toFiniteNumber reads what it can and gives 0 for the rest', () => {
  // `Number` itself turns `true` into 1 and '' and null into 0; the other zeros replace NaN and
  // Infinity.
  expect(['12', true, '', 'abc', undefined, null, Infinity].map(toFiniteNumber)).toEqual([12, 1, 0, 0, 0, 0, 0]);
});
