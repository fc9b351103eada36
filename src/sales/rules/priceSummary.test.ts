/*
 * Tests checkout's figures from priced lines to change. The table builds lines with the real
 * priceLine, runs them through calculatePricing and compares only the fields that a case names.
 * The random tests after it call priceBill and splitLine directly and check what must hold for
 * whatever bill comes up: parts add up exactly, nothing turns negative and totals end on a
 * multiple of 5. Amounts are whole minor units throughout.
 */
import { seededRandom } from '@tests/support/seededRandom';
import { describe, expect, it } from 'vitest';
import { priceBill } from './billPricing';
import { priceLine, splitLine, type TaxTerms } from './linePricing';
import { calculatePricing, NOTHING_TO_PRICE, type PriceSummaryPayload } from './priceSummary';

/**
 * All flags are off unless given: such a tax is added on top of the price and, in priceLine, is
 * taken on the amount before the item discount.
 */
const tax = (taxCode: number, taxRate: number, flags: Partial<TaxTerms> = {}): TaxTerms => ({
  taxCode,
  taxRate,
  titleName: `Tax ${taxCode}`,
  isInclusive: false,
  isAppliedToNett: false,
  isDiscInclusive: false,
  ...flags,
});
const nett10 = tax(1, 10, { isAppliedToNett: true });
const afterDiscount6 = tax(2, 6, { isDiscInclusive: true });
const inclusive6 = tax(3, 6, { isInclusive: true });

/**
 * Lines share the id 'a' unless a case gives another. Split cases pick units by id, so there a
 * second line needs its own.
 */
const plain = { id: 'a', qty: 1, modifiersSubtotal: 0, itemDiscFeat: 0, itemDiscParam: 0, isDiscountable: true };

/**
 * The overrides go in before pricing, so subtotal, discount and taxes follow from them: a price of
 * 1000 with qty 2 gives a subtotal of 2000.
 */
function line(price: number, more: Partial<typeof plain> = {}, ...taxDtls: TaxTerms[]) {
  const terms = { ...plain, price, taxDtls, ...more };
  return { ...terms, ...priceLine(terms) };
}

type Line = ReturnType<typeof line>;

/**
 * A case states only how it differs from an empty checkout. The short names stand beside the
 * summary's own, so that either can be expected; lineTaxes shows just the first tax of each line.
 */
function summarise(transData: Line[], terms: Partial<PriceSummaryPayload> = {}) {
  const summary = calculatePricing({ ...NOTHING_TO_PRICE, transData, ...terms });
  return {
    ...summary,
    subtotal: summary.subTotal,
    discount: summary.billDiscAmount,
    tax: summary.taxAmount,
    roundOff: summary.roundOff,
    total: summary.grandTotal,
    paid: summary.paidAmount,
    change: summary.change,
    taxes: summary.allTaxDtls.map(({ taxCode, taxableAmt, amount }) => [taxCode, taxableAmt, amount]),
    lineTaxes: summary.lineTaxDtls.map(({ taxDtls }) => taxDtls[0]?.amount),
  };
}

/**
 * Change comes only out of records with hasChange. On a bill of 1000, a card for 1500 and cash of
 * 200 overpay by 700, yet the change is 200.
 */
const cash = (paidAmountInputted: number) => ({ paidAmountInputted, quarnSubFuncId: 1, hasChange: true });
const card = (paidAmountInputted: number) => ({ paidAmountInputted, quarnSubFuncId: 2, hasChange: false });
/**
 * The id has to equal MEMBER_CREDIT_PAYMENT_METHOD_ID, by which settle leaves the record out
 * without creditSelected and otherwise caps it at the amount due.
 */
const balance = (paidAmountInputted: number) => ({ paidAmountInputted, quarnSubFuncId: -98, hasChange: false });
const amountOff = (billDiscParam: number) => ({ billDiscFeat: 1, billDiscParam });
/**
 * The parameter may have a fraction: 12.5 percent of 1004 is 125.5 and comes to 126.
 */
const percentOff = (billDiscParam: number) => ({ billDiscFeat: 2, billDiscParam });
const split = (id: string, qty: number) => ({ isSplit: true, splitTransItem: [{ id, qty }] });
/**
 * The bill discount may lower the 2000 of the first line but not the 550 of the second. With 10
 * percent off it is 200, which leaves 2350; taxes of 235 and 141 make 2726, and rounding by -1
 * gives 2725.
 */
const mixed = [
  line(1000, { qty: 2 }, afterDiscount6, nett10),
  line(550, { isDiscountable: false }, afterDiscount6, nett10),
];

/**
 * Name, unpaid lines, checkout terms and expected fields. In the case of tax shared out, the lines
 * come to 9235 and their tax of 923.5 to 924. Rounded one by one they would give 923, so the line
 * of 1834 bears 184 instead of 183.
 */
type Case = [string, Line[], Partial<PriceSummaryPayload>, Partial<ReturnType<typeof summarise>>];

// biome-ignore format: one case a line
const cases: Case[] = [
  ['no lines are never paid', [], { paidAmountRecords: [cash(500)] }, { total: 0, paid: 0, change: 0, isPaid: false }],
  ['paid modifiers on a free item', [line(0, { modifiersSubtotal: 500 }, tax(1, 6))], {}, { subtotal: 500, tax: 30, total: 530 }],
  ['a bill discount larger than the bill', [line(2000, {}, nett10)], amountOff(5000), { discount: 2000, tax: 0, total: 0, change: 0 }],
  ['and it spares what is not discountable', [line(2000, {}, nett10), line(550, { isDiscountable: false })], amountOff(5000), { total: 550, isPaid: false }],
  ['an item discount larger than the line', [line(200, { itemDiscFeat: 1, itemDiscParam: 500 })], {}, { total: 0 }],
  ['the same on a line priced elsewhere', [{ ...line(200), itemDiscAmount: 500 }, line(300)], {}, { total: 300 }],
  ['one of three units takes a third of the discount', [line(1000, { qty: 3, itemDiscFeat: 1, itemDiscParam: 600 })], split('a', 1), { total: 800 }],
  ['a split percentage covers modifiers', [line(500, { qty: 3, modifiersSubtotal: 100, itemDiscFeat: 2, itemDiscParam: 10 })], split('a', 1), { subtotal: 540 }],
  ['no more units than are left', [line(1000, { qty: 3 })], { ...split('a', 3), paidUnits: new Map([['a', 2]]) }, { total: 1000 }],
  ['three lines of 333', [line(333), line(333, { id: 'b' }), line(333, { id: 'c' })], {}, { total: 1000 }],
  ['each rounds by itself as a part', [line(333), line(333, { id: 'b' })], split('b', 1), { total: 335 }],
  ['cashback covers the bill', [line(2500)], { cashbackDiscountCents: 2500, paidAmountRecords: [balance(2500)] }, { paid: 0, change: 0, isPaid: true }],
  ['cashback is not counted twice', [line(2500)], { cashbackDiscountCents: 2250, paidAmountRecords: [balance(2250)] }, { change: -250, isPaid: false }],
  ['a left-over balance record pays nothing', [line(2500)], { paidAmountRecords: [balance(2500)] }, { paid: 0, isPaid: false }],
  ['cashback and cash', [line(2500)], { cashbackDiscountCents: 1000, paidAmountRecords: [cash(1500)] }, { change: 0, isPaid: true }],
  ['credit pays what points leave', [line(1100)], { creditSelected: true, pointsDiscountCents: 300, paidAmountRecords: [balance(1100)] }, { paid: 800, change: 0, isPaid: true }],
  ['credit that is short pays nothing', [line(1100)], { creditSelected: true }, { isPaid: false }],
  ['points lower only what is due', [line(1100)], { pointsDiscountCents: 300 }, { total: 1100, change: -800 }],
  ['a card gives no change', [line(1000)], { paidAmountRecords: [card(1500)] }, { change: 0, isPaid: true }],
  ['change is at most the cash', [line(1000)], { paidAmountRecords: [card(1500), cash(200)] }, { change: 200 }],
  ['tax is rounded once and shared out', [1834, 2525, 1634, 1839, 959, 444].map((price) => line(price, {}, tax(1, 10))), {}, { tax: 924, lineTaxes: [184, 253, 163, 184, 96, 44], total: 10160 }],
  ['two taxes and a percentage', mixed, { ...percentOff(10), paidAmountRecords: [cash(5000)] }, { subtotal: 2550, discount: 200, taxes: [[1, 2350, 235], [2, 2350, 141]], total: 2725, roundOff: -1, change: 2275, voucherBaseCents: 2088, voucherBaseBeforeTaxCents: 1800 }],
  ['vouchers before and after tax', mixed, { voucherDiscountBeforeTaxCents: 300, voucherDiscountCents: 500 }, { taxes: [[1, 2250, 225], [2, 2250, 135]], voucherBaseCents: 2320, total: 2110 }],
  ['a voucher stops at its base', mixed, { voucherDiscountCents: 9000 }, { total: 640, isPaid: false }],
  ['percentage shares round by line', [line(1005), line(995)], percentOff(10), { discount: 201 }],
  ['amount shares round by line', [line(300), line(300), line(300)], amountOff(100), { discount: 99, total: 800, roundOff: -1 }],
  ['a fractional percentage is exact', [line(1004)], percentOff(12.5), { discount: 126 }],
  ['inclusive tax adds nothing', [line(1234, {}, inclusive6)], {}, { tax: 70, total: 1235, roundOff: 1 }],
  ['a voucher lowers inclusive tax', [line(1000, {}, inclusive6), line(500, {}, inclusive6)], { voucherDiscountBeforeTaxCents: 300 }, { lineTaxes: [45, 23], total: 1200 }],
  ['a voucher puts no tax on a line given away', [line(125, { qty: 0.5, itemDiscFeat: 2, itemDiscParam: 100 }, afterDiscount6), line(10)], { voucherDiscountBeforeTaxCents: 2000 }, { taxes: [[2, 0, 0]], total: 0 }],
  ['fractional quantities are exact', [line(50, { qty: 1.15 }), line(125, { qty: 0.5 })], {}, { subtotal: 58 + 63 }],
  ['the cart counts with the bill', [line(1000)], { cartItemData: [line(250)] }, { total: 1250 }],
];

describe('the price summary', () => {
  it.each(cases)('%s', (_name, lines, terms, expected) => {
    expect(summarise(lines, terms)).toMatchObject(expected);
  });

  // A percentage that is too high is an error, whereas an amount that is too high is cut to what
  // can be discounted.
  it('refuses a percentage above 100', () => {
    expect(() => summarise([line(100)], percentOff(101))).toThrow('between 0 and 100');
  });
});

describe('parts add up, on a thousand random bills', () => {
  const { between, pick, chance } = seededRandom(6);
  const sum = (amounts: number[]) => amounts.reduce((a, b) => a + b, 0);
  // The codes must differ, because the check below adds up the line taxes by code.
  const taxes = [nett10, afterDiscount6, inclusive6, tax(4, 7), tax(5, 29, { isDiscInclusive: true })];

  function randomLine(): Line {
    // The kind is drawn first because it sets the range of the parameter: up to 4000 as an amount,
    // which may exceed the line and so tests the cap, but no more than 100 as a percentage.
    const itemDiscFeat = between(0, 2);
    const terms = {
      qty: pick([1, 2, 3, 7, 0.35, 1.15]),
      modifiersSubtotal: pick([0, 0, 55, 150]),
      isDiscountable: chance(0.8),
      itemDiscFeat,
      itemDiscParam: between(0, itemDiscFeat === 1 ? 4000 : 100),
    };
    return line(between(0, 3000), terms, ...taxes.filter(() => chance(0.4)));
  }

  it('lines make the bill, and nothing turns negative', () => {
    for (let round = 0; round < 1000; round++) {
      // Halving a whole number gives percentages in steps of 0.5, up to 100. Zero amounts keep
      // bills without a discount or voucher in the mix.
      const terms = {
        ...pick([amountOff(0), amountOff(between(1, 20000)), percentOff(between(1, 200) / 2)]),
        voucherDiscountBeforeTaxCents: pick([0, between(1, 9000)]),
        voucherDiscountCents: pick([0, between(1, 9000)]),
      };
      const bill = priceBill(Array.from({ length: between(1, 8) }, randomLine), terms);
      const lineTaxes = bill.lines.flatMap(({ taxDtls }) => taxDtls);
      // Equality is exact: a tax that is rounded once for the bill must be spread over the lines
      // without losing or gaining a unit.
      for (const { taxCode, amount } of bill.taxDtls) {
        expect(sum(lineTaxes.filter((entry) => entry.taxCode === taxCode).map((entry) => entry.amount))).toBe(amount);
      }
      expect(bill.billDiscAmount).toBeLessThanOrEqual(bill.discountableSubtotal);
      // One minimum covers the total and each tax amount and base; on a bill without taxes only
      // the total is left to check.
      expect(Math.min(bill.grandTotal, ...lineTaxes.flatMap((t) => [t.amount, t.taxableAmt]))).toBeGreaterThanOrEqual(
        0,
      );
      // The nearest multiple of 5 is at most 2 away, as when 638 becomes 640.
      expect(bill.grandTotal % 5).toBe(0);
      expect(Math.abs(bill.roundOff)).toBeLessThanOrEqual(2);
    }
  });

  // splitLine takes each share as the difference between two running shares, so what rounding
  // takes from one part comes back in a later one.
  it('split parts make the line and its discount', () => {
    for (let round = 0; round < 1000; round++) {
      // A discount is always present here, and an amount of up to 9000 can exceed the line.
      const itemDiscFeat = between(1, 2);
      const itemDiscParam = between(1, itemDiscFeat === 1 ? 9000 : 100);
      const whole = line(between(1, 3000), { qty: between(2, 9), itemDiscFeat, itemDiscParam });
      const parts: Line[] = [];
      // The step runs after the body, so the part just added exists and its units count as paid
      // for the next one.
      for (let paid = 0; paid < whole.qty; paid += parts.at(-1)!.qty) {
        // Takes at least one unit and no more than are left, so the loop ends exactly at the whole
        // quantity.
        parts.push(splitLine(whole, paid, between(1, whole.qty - paid)));
      }
      expect(sum(parts.map((part) => part.itemDiscAmount))).toBe(whole.itemDiscAmount);
      expect(sum(parts.map((part) => part.subtotal))).toBe(whole.subtotal);
    }
  });
});
