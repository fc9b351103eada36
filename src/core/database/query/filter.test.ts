/*
 * Tests filters by comparing the database with plain JavaScript. Each random filter is built twice
 * in step, as query text with its arguments and as a predicate on a bill, and both must select the
 * same bills in the same order. One seeded generator makes every choice, for the stored values as
 * well as the filters, so adding or moving a draw changes all that follow.
 */
import { openTestDatabase, sampleBill, sampleLine } from '@tests/support/database';
import { seededRandom } from '@tests/support/seededRandom';
import { expect, it } from 'vitest';
import { type Database, type QueryArgument, type TransactionV2, transItemsOf } from '..';

type Value = string | number | boolean | Date | null;
type Test = (value: Value) => boolean;

const LARGEST = Number.MAX_SAFE_INTEGER;
/**
 * Texts that a translation to SQL could confuse: equal as numbers but not as texts, wildcards and
 * brackets, a quote, and letters beyond ASCII that differ only in case.
 */
const TEXTS = [
  '',
  'a',
  'A',
  'ab',
  '1',
  '01',
  '1.0',
  '%',
  '_',
  '[a]*?',
  "it's",
  'É',
  'é',
  'Café',
  'ЖУК',
  'жук',
  '椰浆',
  '^]',
];
const INTEGERS = [0, 1, -1, 2 ** 31, LARGEST - 1, LARGEST, -LARGEST];
/**
 * 0.1 + 0.2 is 0.30000000000000004, so it must stay distinct from 0.3. The last is the smallest
 * positive number.
 */
const REALS = [0, 0.1, 0.1 + 0.2, 0.3, 1, 1e21, 5e-324];
/**
 * Includes a time before 1970 and two that are one millisecond apart.
 */
const DATES = [-1, 0, 1_772_452_800_000, 1_772_452_800_001].map((time) => new Date(time));
const STATUSES = ['Unpaid', 'Paid'] as const;
const BOOLEANS = [true, false];

const { between, chance, pick } = seededRandom(11);
const maybe = <T>(values: readonly T[]) => (chance(1 / 3) ? null : pick(values));
const some = <T>(make: () => T) => Array.from({ length: between(0, 3) }, make);

/** What may stand left of an operator, the values it takes, and those that a bill has for it. */
function subjectsOf(db: Database): [string, readonly Value[], (bill: TransactionV2) => readonly Value[]][] {
  // Read once, before the rounds. Lines written later would be missed, but the test writes none.
  const lines = new Map(
    db
      .query('TransactionV2')
      .keys()
      .map((id) => [id, transItemsOf(db, id).all()]),
  );
  const linesOf = (bill: TransactionV2) => lines.get(bill.id) ?? [];
  // A plain property gives a list of one value, `ANY` a list of any length. The lists of values
  // are also compared by identity further down, so they must be passed on as they are, not copied.
  return [
    ['status', STATUSES, (bill) => [bill.status]],
    ['receiptNo', TEXTS, (bill) => [bill.receiptNo]],
    ['gatewayAttempt', TEXTS, (bill) => [bill.gatewayAttempt]],
    ['grandTotal', INTEGERS, (bill) => [bill.grandTotal]],
    ['voucherDiscAfterTax', INTEGERS, (bill) => [bill.voucherDiscAfterTax]],
    ['endDatetime', DATES, (bill) => [bill.endDatetime]],
    ['synced', BOOLEANS, (bill) => [bill.synced]],
    ['isTest', BOOLEANS, (bill) => [bill.isTest]],
    ['ANY paidSplitTransIds', TEXTS, (bill) => bill.paidSplitTransIds],
    ['ANY quarnSubFuncId', INTEGERS, (bill) => bill.quarnSubFuncId],
    ['ANY payments.payMethodName', TEXTS, (bill) => bill.payments.map(({ payMethodName }) => payMethodName)],
    ['payments.@count', [0, 1, 2], (bill) => [bill.payments.length]],
    ['ANY transItems.qty', REALS, (bill) => linesOf(bill).map(({ qty }) => qty)],
    ['ANY transItems.kitchenSentAt', DATES, (bill) => linesOf(bill).map(({ kitchenSentAt }) => kitchenSentAt)],
    ['transItems.@count', [0, 1, 2], (bill) => [linesOf(bill).length]],
  ];
}

/**
 * `valueOf` compares dates by their time. Null gives undefined on either side, so null equals null
 * and nothing else.
 */
const equals = (a: Value, b: Value) => a?.valueOf() === b?.valueOf();
/**
 * JavaScript would take null for 0 in an ordering; here a null on either side makes the comparison
 * false.
 */
const present = (holds: (a: NonNullable<Value>, b: NonNullable<Value>) => boolean) => (a: Value, b: Value) =>
  a !== null && b !== null && holds(a, b);
/**
 * `!=` holds between null and a value, where SQL's own operator would give NULL.
 */
const OPERATORS: Record<string, (a: Value, b: Value) => boolean> = {
  '==': equals,
  '!=': (a, b) => !equals(a, b),
  '<': present((a, b) => a < b),
  '<=': present((a, b) => a <= b),
  '>': present((a, b) => a > b),
  '>=': present((a, b) => a >= b),
};
/**
 * `toLowerCase` also folds letters beyond ASCII, so `ЖУК` contains `жук` when case is ignored.
 */
const TEXT_OPERATORS: typeof OPERATORS = {
  ...OPERATORS,
  CONTAINS: present((a, b) => `${a}`.includes(`${b}`)),
  'CONTAINS[c]': present((a, b) => `${a}`.toLowerCase().includes(`${b}`.toLowerCase())),
};

function randomComparison(values: readonly Value[], args: QueryArgument[]): [string, Test] {
  // `push` returns the new length, so the first argument becomes `$0`.
  const bound = (value: QueryArgument) => `$${args.push(value) - 1}`;
  // Dates and reals are always bound: as JSON, a date would turn into a text and 5e-324 would keep
  // its exponent. Other values are written into the filter about half the time, to cover literals
  // too.
  const operand = (value: Value) =>
    values === DATES || values === REALS || chance(1 / 2) ? bound(value) : JSON.stringify(value);
  if (chance(1 / 4)) {
    const members = some(() => maybe(values));
    // The inner array joins with commas, as in `{1,null}`. The set may be empty, and then matches
    // nothing.
    const set = chance(1 / 2) ? bound(members) : `{${members.map(operand)}}`;
    return [`IN ${set}`, (value) => members.some((member) => equals(value, member))];
  }
  const [operator, holds] = pick(Object.entries(values === TEXTS ? TEXT_OPERATORS : OPERATORS));
  const other = chance(1 / 8) ? null : pick(values);
  return [`${operator} ${operand(other)}`, (value) => holds(value, other)];
}

function randomFilter(
  subjects: ReturnType<typeof subjectsOf>,
  args: QueryArgument[],
  depth: number,
): [string, (bill: TransactionV2) => boolean] {
  if (depth === 0) {
    const [subject, values, valuesIn] = pick(subjects);
    const [comparison, test] = randomComparison(values, args);
    // `some` gives `ANY` its meaning: one matching value is enough, and a bill without values
    // never matches.
    return [`${subject} ${comparison}`, (bill) => valuesIn(bill).some(test)];
  }
  // Each part gets a smaller depth than the whole, which ends the recursion.
  const [left, isLeft] = randomFilter(subjects, args, between(0, depth - 1));
  // `left` is a single comparison, another `NOT` or a pair in parentheses, so `NOT` covers all of
  // it without parentheses of its own.
  if (chance(1 / 3)) return [`NOT ${left}`, (bill) => !isLeft(bill)];
  const [right, isRight] = randomFilter(subjects, args, between(0, depth - 1));
  return chance(1 / 2)
    ? [`(${left} AND ${right})`, (bill) => isLeft(bill) && isRight(bill)]
    : [`(${left} OR ${right})`, (bill) => isLeft(bill) || isRight(bill)];
}

async function openRandomBills(): Promise<Database> {
  const db = await openTestDatabase();
  db.write((tx) => {
    for (let count = 0; count < 60; count++) {
      const values = sampleBill({
        status: pick(STATUSES),
        receiptNo: pick(TEXTS),
        gatewayAttempt: maybe(TEXTS),
        grandTotal: pick(INTEGERS),
        voucherDiscAfterTax: maybe(INTEGERS),
        endDatetime: pick(DATES),
        synced: pick(BOOLEANS),
        isTest: maybe(BOOLEANS),
        paidSplitTransIds: some(() => pick(TEXTS)),
        quarnSubFuncId: some(() => pick(INTEGERS)),
        payments: some(() => ({ payMethodName: pick(TEXTS), payAmt: 1 })),
      });
      const transactionId = tx.create('TransactionV2', values).id;
      some(() =>
        tx.create('TransItemV2', sampleLine({ transactionId, qty: pick(REALS), kitchenSentAt: maybe(DATES) })),
      );
    }
  });
  return db;
}

it('selects what a plain evaluation of the same filter does', async () => {
  const db = await openRandomBills();
  const bills = db.query('TransactionV2');
  const [all, subjects] = [bills.all(), subjectsOf(db)];
  for (let round = 0; round < 3000; round++) {
    const args: QueryArgument[] = [];
    const [filter, holds] = randomFilter(subjects, args, between(0, 3));
    // Filtering keeps the order of `all`, so the comparison below checks the order of the keys as
    // well.
    const expected = all.filter(holds).map(({ id }) => id);
    expect(bills.where(filter, ...args).keys(), `${filter} with ${JSON.stringify(args)}`).toEqual(expected);
  }
});

it('takes lists far longer than a statement has room for arguments', async () => {
  const bills = (await openRandomBills()).query('TransactionV2');
  // Names every bill but the first among 100,000 ids that do not exist, so `NOT` must leave
  // exactly that one. A list cut short or split carelessly would let others through.
  const ids = [...Array.from({ length: 100_000 }, (_, number) => `absent ${number}`), ...bills.keys().slice(1)];
  expect(bills.where('NOT id IN $0', ids).keys()).toEqual(bills.keys().slice(0, 1));
});
