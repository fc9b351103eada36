/*
 * Checks which discounts an operator is offered, by rights and by the amount that can be
 * discounted, and how the highest discount is rounded.
 */
import { expect, test } from 'vitest';
import { highestItemDiscount, offeredDiscounts } from './discountOffer';

const OPTIONS = (
  [
    ['10.00', 1, 1000],
    ['amount', 1, 0],
    ['50%', 2, 50],
    ['unknown', 0, 5],
  ] as const
).map(([funcTitle, feature, parameter], subFuncId) => ({ subFuncId, funcTitle, feature, parameter }));

// The fixed 1000 passes at exactly 1000 but not at 999; the typed amount has parameter 0, so it
// stays even at 0.
test.each([
  [{ ableDiscAmt: true, ableDiscPercent: true }, 1000, ['10.00', 'amount', '50%']],
  [{ ableDiscAmt: true, ableDiscPercent: true }, 0, ['amount', '50%']],
  [{ ableDiscAmt: true }, 999, ['amount']],
  [{ ableDiscPercent: true }, 1000, ['50%']],
  [undefined, 1000, []],
])('%o is offered on %i: %j', (operator, discountable, titles) => {
  expect(offeredDiscounts(OPTIONS, operator, discountable).map(({ funcTitle }) => funcTitle)).toEqual(titles);
});

test('the highest discount on a weighed line is a whole amount', () => {
  // 333 × 1.25 is 416.25, which becomes 416.
  expect(highestItemDiscount({ price: 333 }, 1.25)).toBe(416);
});
