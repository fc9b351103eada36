/*
 * Runs the till rules from payments to rows with fixed amounts in minor units. One resolver, built
 * from five methods, turns payments into lines; the shift block feeds those lines through
 * tillCashEffect into entries, which the summary and closing tests share. The last block checks
 * what is read from and written to storage. Because the entries are shared, changing one amount
 * shifts several expected totals.
 */
import { describe, expect, it } from 'vitest';
import { compactCashCount, denominationsFor, sumCashCount } from './cashCounts';
import {
  billBreakdownFor,
  buildTillPaymentLines,
  makeCheckModeResolver,
  type TillEntryType,
  tillCashEffect,
} from './paymentLines';
import { fromTillEntryRow, fromTillSessionRow, toTillEntryRow, toTillSessionCloseRow } from './tillRows';
import { formatSessionCode, toOutletLetters, toTillSessionView } from './tillSessions';
import { DEFAULT_TILL_SETTINGS, parseTillSettings } from './tillSettings';
import { computeTillClosing, type SummedEntry, summariseTillEntries } from './tillSummary';

/**
 * The ids run from m0 to m4. ' CASH ' is matched by its trimmed, lower-cased name and Tunai by its
 * kind alone, while 'Cash Sales' shows that merely containing the word does not make a method
 * cash.
 */
const methods = [' CASH ', 'Card', 'Cash Sales', 'Coupon', 'Tunai'].map((name, index) => {
  return { id: `m${index}`, name, kind: name === 'Tunai' ? 1 : 0 };
});
/**
 * The setting for m3 makes Coupon counted although it is not cash; the others fall back on count
 * for cash and declare for the rest.
 */
const checkModeOf = makeCheckModeResolver(methods, { m3: 'count' });

/**
 * Object.entries keeps the order in which the names are written, and the first counted one is the
 * method that change is taken from.
 */
const linesOf = (payments: Record<string, number>, change = 0) =>
  buildTillPaymentLines(
    Object.entries(payments).map(([method, amount]) => ({ method, amount })),
    change,
    checkModeOf,
  );

describe('payment lines', () => {
  // Change of 1000 leaves 4000 of 5000 in cash. With only a card it becomes CASH -1000, under the
  // outlet's trimmed name, and against 1000 in cash the line vanishes. Negative change counts as
  // 0, and 'Cash ' with 200 merges with Cash with 300 into 500.
  it.each([
    [{ Card: 3000, Cash: 5000 }, 1000, 'Card 3000 declare, Cash 4000 count'],
    [{ Card: 6000 }, 1000, 'Card 6000 declare, CASH -1000 count'],
    [{ Card: 6000, Cash: 1000 }, 1000, 'Card 6000 declare'],
    [{ 'Cash Sales': 100, Coupon: 200, Points: 300 }, -5, 'Cash Sales 100 declare, Coupon 200 count, Points 300 none'],
    [{ '': 100, Card: 0, 'Cash ': 200, Cash: 300 }, 0, 'Cash 500 count'],
    [{ Card: 100, Tunai: 500 }, 50, 'Card 100 declare, Tunai 450 count'],
  ])('%j with change %i', (payments, change, expected) => {
    const lines = linesOf(payments, change).map(({ method, amount, check }) => `${method} ${amount} ${check}`);
    expect(lines.join(', ')).toBe(expected);
  });

  it('count the discounts of dishes that were sold with the bill', () => {
    const bill = { grandTotal: 900, subtotal: 1000, billDiscAmount: 100, taxDtls: [], roundOff: 0 };
    const statuses = ['Paid', 'Voided', 'Transferred'] as const;
    // Only the Paid dish adds its 50 to the bill's 100; all three together would give 250.
    const lines = statuses.map((status) => ({ status, itemDiscAmount: 50 }));
    expect(billBreakdownFor(bill, lines).discount).toBe(150);
  });
});

describe('a shift', () => {
  const at = (minute: number) => new Date(Date.UTC(2025, 2, 5, 9, minute));

  function entry(minute: number, type: TillEntryType, paid: Record<string, number> | number, more = {}): SummedEntry {
    const payments = typeof paid === 'number' ? [] : linesOf(paid);
    // Number(paid) is NaN for an object of payments, which does no harm: tillCashEffect reads the
    // amount only for cash movements, and those are given as plain numbers here.
    const cash_amount = tillCashEffect(type, payments, Number(paid));
    const blank = { bill: null, receipt_no: `#${minute}`, operator_name: 'Mei' };
    return { ...blank, entry_type: type, payments, cash_amount, created_at: at(minute).toISOString(), ...more };
  }

  const bill = { total: 4500, subtotal: 4400, discount: 150, tax: 251, rounding: -1 };
  // Minute 3 stands before minute 1 on purpose, so the first receipt has to be found by something
  // other than array position. ' MEI ' has to end up under Mei.
  const entries = [
    entry(3, 'sale', { Card: 7000 }, { operator_name: 'Raj' }),
    entry(1, 'sale', { Cash: 4000, Points: 500 }, { bill }),
    entry(2, 'sale', { Cash: 1000 }, { operator_name: ' MEI ' }),
    entry(4, 'refund', { Cash: 1000 }),
    entry(5, 'payment_change', { Card: -7000, Cash: 7000 }),
    entry(6, 'member_top_up', { Cash: 2000, Card: 300 }),
    entry(7, 'cash_in', -50),
    entry(8, 'cash_out', 700),
    entry(9, 'cash_drop', 5000),
    entry(10, 'no_sale', 99),
    entry(11, 'refund', { Cash: 500 }, { membership_transaction_id: 'top-up' }),
  ];

  it('sums its entries', () => {
    // Expected cash is the float of 10000 + 4000 + 1000 in sales - 1000 refunded + 7000 corrected
    // + 2000 topped up + 50 in - 700 out - 5000 dropped - 500 of a returned top-up = 16850. That
    // last refund lowers the top-ups to 1500 and stays out of the refund count.
    expect(summariseTillEntries(entries, { openingFloat: 10000 })).toMatchObject({
      ...{ bills: 3, sales: 12500, discounts: 150, tax: 251, rounding: -1, firstReceiptNo: '#1', lastReceiptNo: '#3' },
      ...{ cashIn: 50, cashOut: 700, cashDrops: 5000, noSales: 1, paymentChanges: 1, expectedCash: 16850 },
      refunds: { count: 1, amount: 1000 },
      memberTopUps: { count: 1, cash: 1500 },
      methods: [
        { name: 'Cash', taken: 14000, givenBack: 1500, expected: 12500 },
        { name: 'Card', taken: 7300, givenBack: 7000, expected: 300 },
        { name: 'Points', check: 'none' },
      ],
      byStaff: [
        { name: 'Raj', bills: 1, sales: 7000 },
        { name: 'Mei', bills: 2, sales: 5500 },
      ],
    });
  });

  const closeWith = (countedCash: number, declaredTotals: Record<string, number>) => {
    const declareMethods = ['Card ', 'Card', 'Wallet'];
    // Closing at minute 3 includes the sale of that very minute and leaves out the later entries,
    // so 5000 in cash and 7000 by card are expected. 'Card ' and 'Card' must merge into one
    // method.
    const count = { openingFloat: 0, closedAt: at(3), tolerance: 50, declareMethods, countedCash, declaredTotals };
    return computeTillClosing(entries, count);
  };

  // A difference of exactly 50 is still within tolerance; 51 is not. The last case declares no
  // card total: the status follows the cash and stays balanced, but anyVariance reports the
  // missing 7000.
  it.each([
    [4950, { 'Card ': 7000 }, 'balanced', false],
    [4949, { Card: 7000 }, 'short', true],
    [5051, { Card: 7000 }, 'over', true],
    [5000, {}, 'balanced', true],
  ])('closes on %i in cash and %j as %s', (counted, declared, status, anyVariance) => {
    const closing = closeWith(counted, declared);
    expect(closing).toMatchObject({ expectedCash: 5000, status, anyVariance });
    // Wallet had no payments, yet it is listed because its total is asked for at close.
    expect(closing.summary.methods.map(({ name }) => name)).toEqual(['Cash', 'Card', 'Points', 'Wallet']);
  });
});

describe('stored values', () => {
  it('normalises settings', () => {
    const raw = {
      enabled: 'true',
      tolerance: '50',
      default_float: 12.5,
      reasons: '{"cash_out": [" Ice ", "", 4]}',
      payment_checks: { a: 'Count', b: 'none' },
    };
    // 12.5 rounds up to 13, the blank reason and the number 4 are dropped, and 'Count' is refused
    // because modes are case-sensitive.
    expect(parseTillSettings(raw)).toEqual({
      ...DEFAULT_TILL_SETTINGS,
      tolerance: 50,
      default_float: 13,
      reasons: { cash_in: [], cash_out: ['Ice'], cash_drop: [], no_sale: [] },
      payment_checks: { b: 'none' },
    });
    expect(parseTillSettings({ tolerance: -1, reasons: '{' })).toEqual(DEFAULT_TILL_SETTINGS);
  });

  it('counts cash', () => {
    // 100 × 2 + 50 × 3 = 350: the key that is no number and the negative quantity add nothing.
    expect(sumCashCount({ 100: 2, 50: '3', note: 4, 10: -1 })).toBe(350);
    expect(compactCashCount({ 5000: 2.7, 100: 0 })).toEqual({ 5000: 2 });
    expect([denominationsFor('myr')[0], denominationsFor('EUR')[0]]).toEqual([10000, undefined]);
  });

  it('names a session', () => {
    // Months count from 0 in Date, so 2 is March and gives 0305.
    expect(formatSessionCode(toOutletLetters(0), 3, new Date(2025, 2, 5, 8, 7))).toBe('A3-250305-0807');
  });

  it('sends back the rows it read, with the owner only in the shared schema', () => {
    const row = {
      id: 'e',
      session_id: 's',
      entry_type: 'sale',
      payments: linesOf({ Cash: 5 }),
      cash_amount: 5,
      created_at: '2025-03-05T09:00:00.000Z',
    };
    const readIn = (companySchema: string) => fromTillEntryRow(row, { companySchema, ownedUserId: '' });
    expect(toTillEntryRow(readIn('app_public'), 'me')).toMatchObject({ ...row, bill: null, owned_user_id: 'me' });
    expect(toTillEntryRow(readIn('cafe'), 'me')).not.toHaveProperty('owned_user_id');
    // Broken JSON gives no payments, and a bill that parses to a number instead of an object
    // becomes null.
    expect(toTillEntryRow({ ...readIn('cafe'), payments: '[', bill: '7' })).toMatchObject({ payments: [], bill: null });

    // A variance of 0 and a cash_left of null must survive the round trip as they are, since one
    // is a result and the other the lack of one.
    const closing = { status: 'closed', variance: 0, cash_left: null, settings: { tolerance: 20 } };
    const session = fromTillSessionRow({ id: 7, pos_id: 'P1', ...closing }, { companySchema: 'cafe', ownedUserId: '' });
    expect(toTillSessionCloseRow(session)).toMatchObject(closing);
    expect(toTillSessionView(session, 99)).toMatchObject({ posTitle: 'P1', tolerance: 20, summary: null });
  });
});
