/*
 * Checks when a stored bill shows a discount row, and when that row may name its rate.
 */
import { expect, test } from 'vitest';
import { DISCOUNT } from './linePricing';
import { type BillTotals, storedBillRows } from './totalRows';

const bill: BillTotals = {
  subtotal: 40_000,
  billDiscFeat: DISCOUNT.none,
  billDiscParam: 0,
  billDiscAmount: 0,
  voucherDiscBeforeTax: null,
  taxDtls: [],
  voucherDiscAfterTax: null,
  roundOff: 0,
  grandTotal: 40_000,
};

// The parameter is stored as a whole number.
test.each([
  ['none', {}, undefined],
  ['10 %', { billDiscFeat: DISCOUNT.percentage, billDiscParam: 10, billDiscAmount: 4000 }, { amount: -4000, rate: 10 }],
  ['0.4 %', { billDiscFeat: DISCOUNT.percentage, billDiscParam: 0, billDiscAmount: 160 }, { amount: -160 }],
  ['5.00 that nothing may be taken off of', { billDiscFeat: DISCOUNT.amount, billDiscParam: 500 }, { amount: 0 }],
])('the row of a discount of %s', (_, discount: Partial<BillTotals>, expected) => {
  // One line bears the whole discount, so the rate can be held against it: 160 off 40,000 is 0.4
  // %, which the stored 0 does not give.
  const lines = [{ subtotal: 40_000, itemDiscAmount: 0, billDiscAmount: discount.billDiscAmount ?? 0 }];
  const row = storedBillRows({ ...bill, ...discount }, lines).find(({ kind }) => kind === 'billDiscount');
  // An undefined expectation means no row at all. `toEqual` passes over a `rate` that is
  // undefined.
  expect(row).toEqual(expected && { kind: 'billDiscount', ...expected });
});
