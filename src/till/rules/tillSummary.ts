/*
 * Turns a shift's entries into the figures of its summary and, at close, compares them with what
 * staff counted and declared. Entries are first cut off at the closing time and put in order, then
 * grouped by type; totals by payment method and by operator are built from the same list.
 * computeTillClosing starts from that summary and adds declared totals and variances, and
 * classifyVariance judges each difference against the tolerance. Nothing here changes the entries
 * passed in.
 */
import { groupBy } from '@/core/lists';
import { sumBy } from '@/core/numbers';
import { countedTotal, signedLines, totalOfLines } from './paymentLines';
import { wholeNumber } from './storedValues';
import type { TillEntryRow } from './tillRows';
import {
  CASH_MOVEMENT_TYPES,
  CASH_MOVEMENTS,
  type CashMovement,
  PAYMENT_CHECK_MODES,
  type PaymentCheckMode,
} from './tillSettings';

/**
 * `expected` is `taken` minus `givenBack`, both of which are kept as positive amounts.
 */
export interface TillMethodFigures {
  name: string;
  check: PaymentCheckMode;
  taken: number;
  givenBack: number;
  expected: number;
  /** At close, for a declared method. */
  declared?: number;
  /**
   * Declared minus expected, so a negative figure means that money is missing.
   */
  variance?: number;
}

interface TillStaffFigures {
  name: string;
  bills: number;
  sales: number;
}

export interface TillSummary extends Record<CashMovement['figure'], number> {
  bills: number;
  sales: number;
  discounts: number;
  tax: number;
  rounding: number;
  refunds: { count: number; amount: number };
  paidVoids: { count: number; amount: number };
  paymentChanges: number;
  methods: TillMethodFigures[];
  memberTopUps: { count: number; cash: number };
  expectedCash: number;
  firstReceiptNo: string | null;
  lastReceiptNo: string | null;
  entries: number;
  lastEntryAt: string | null;
  byStaff: TillStaffFigures[];
  /** Only in a summary stored at close. */
  unpaidBillsAtClose?: number;
  recounts?: number;
}

export type VarianceStatus = 'balanced' | 'over' | 'short';

/**
 * `status` judges the cash alone, while `anyVariance` also covers the declared methods.
 */
export interface TillClosing {
  expectedCash: number;
  countedCash: number;
  variance: number;
  status: VarianceStatus;
  methods: TillMethodFigures[];
  anyVariance: boolean;
  summary: TillSummary;
}

export type SummedEntry = Pick<
  TillEntryRow,
  'entry_type' | 'payments' | 'cash_amount' | 'bill' | 'receipt_no' | 'operator_name' | 'created_at'
> &
  Partial<Pick<TillEntryRow, 'membership_transaction_id'>>;

interface Shift {
  openingFloat: number;
  closedAt?: Date | null;
}

interface ClosingCount extends Shift {
  countedCash: number;
  /** By method name. */
  declaredTotals: Readonly<Record<string, number>>;
  declareMethods: readonly string[];
  tolerance: number;
}

const sumOf = (entries: readonly SummedEntry[], amountOf: (entry: SummedEntry) => unknown) =>
  sumBy(entries, (entry) => wholeNumber(amountOf(entry)));

/** Credit that a member bought or gave back is no sale. */
export const isOfCredit = (entry: SummedEntry) => Boolean(entry.membership_transaction_id);

/**
 * A bill total of 0 stands; only an entry without a bill falls back on its payment lines.
 */
const saleAmount = ({ bill, payments }: SummedEntry) => bill?.total ?? totalOfLines(payments);

const unusedMethod = (name: string, check: PaymentCheckMode) => ({ name, check, taken: 0, givenBack: 0, expected: 0 });

/**
 * Signed lines of 1000 and -300 for one method give taken 1000, givenBack 300 and expected 700.
 * The first line seen for a method fixes its check mode, which is the earliest one when the
 * entries arrive in time order.
 */
function methodFigures(entries: readonly SummedEntry[]): TillMethodFigures[] {
  const byName = new Map<string, TillMethodFigures>();
  for (const { entry_type, payments } of entries) {
    for (const { method, amount, check } of signedLines(entry_type, payments)) {
      const figures = byName.get(method) ?? unusedMethod(method, check);
      figures[amount < 0 ? 'givenBack' : 'taken'] += Math.abs(amount);
      figures.expected += amount;
      byName.set(method, figures);
    }
  }
  // Methods counted with the cash come first, then declared ones, then unchecked ones, following
  // the order of PAYMENT_CHECK_MODES. Reordering that list would reorder the summary.
  const rank = ({ check }: TillMethodFigures) => PAYMENT_CHECK_MODES.indexOf(check);
  return [...byName.values()].sort((a, b) => rank(a) - rank(b) || b.taken - a.taken || a.name.localeCompare(b.name));
}

function staffFigures(sales: readonly SummedEntry[]): TillStaffFigures[] {
  const byName = new Map<string, TillStaffFigures>();
  for (const sale of sales) {
    const name = sale.operator_name.trim();
    // Names that differ only in case or outer spaces share one line, so "Cashier 1" and "cashier 1
    // " are added together under the spelling that came first.
    const figures = byName.get(name.toLowerCase()) ?? { name, bills: 0, sales: 0 };
    figures.bills += 1;
    figures.sales += saleAmount(sale);
    byName.set(name.toLowerCase(), figures);
  }
  return [...byName.values()].sort((a, b) => b.sales - a.sales || a.name.localeCompare(b.name));
}

// Times in this shape sort as texts, which spares parsing thousands of them.
export const byTime = (a: SummedEntry, b: SummedEntry) =>
  a.created_at < b.created_at ? -1 : Number(a.created_at > b.created_at);

/**
 * An entry made at the very moment of closing still belongs to the shift. Without a closing time
 * the same array comes back, not a copy, so callers must not sort it in place.
 */
export function entriesUntil<Entry extends SummedEntry>(closedAt: Shift['closedAt'], entries: readonly Entry[]) {
  const end = closedAt?.toISOString();
  return end ? entries.filter(({ created_at }) => created_at <= end) : entries;
}

export function summariseTillEntries(all: readonly SummedEntry[], { openingFloat, closedAt }: Shift): TillSummary {
  // toSorted leaves the caller's list alone. The first and last receipt numbers and lastEntryAt
  // all rely on this order.
  const entries = entriesUntil(closedAt, all).toSorted(byTime);
  const byType = groupBy(entries, (entry) => entry.entry_type);
  const ofType = (type: string) => byType.get(type) ?? [];
  const movements = Object.fromEntries(
    CASH_MOVEMENT_TYPES.map((type) => {
      const { direction, figure } = CASH_MOVEMENTS[type];
      // The figure's name already tells the direction, so the sum ignores signs: a cash_out of
      // -500 adds 500 to cashOut. A type without direction reports how many entries there were
      // instead.
      const moved = sumOf(ofType(type), (entry) => Math.abs(entry.cash_amount));
      return [figure, direction === 0 ? ofType(type).length : moved];
    }),
  ) as Record<CashMovement['figure'], number>;
  const reversals = (reversed: readonly SummedEntry[]) => ({
    count: reversed.length,
    amount: sumOf(reversed, (entry) => totalOfLines(entry.payments)),
  });
  const [sales, topUps] = [ofType('sale'), ofType('member_top_up')];
  const refunds = ofType('refund');
  // Refunds of member credit are left out of `refunds` below and taken off the top-up cash
  // instead: 5000 topped up and 2000 given back leave 3000. The top-up count is not reduced.
  const creditCash = (some: readonly SummedEntry[]) => sumOf(some, (entry) => countedTotal(entry.payments));
  const receiptNos = sales.map((sale) => sale.receipt_no).filter(Boolean);

  // expectedCash adds the signed cash of every entry to the float, cash movements included: 10000
  // with entries of 2500 and -1000 gives 11500.
  return {
    bills: sales.length,
    sales: sumOf(sales, saleAmount),
    discounts: sumOf(sales, ({ bill }) => bill?.discount),
    tax: sumOf(sales, ({ bill }) => bill?.tax),
    rounding: sumOf(sales, ({ bill }) => bill?.rounding),
    refunds: reversals(refunds.filter((entry) => !isOfCredit(entry))),
    paidVoids: reversals(ofType('void')),
    paymentChanges: ofType('payment_change').length,
    methods: methodFigures(entries),
    memberTopUps: { count: topUps.length, cash: creditCash(topUps) - creditCash(refunds.filter(isOfCredit)) },
    ...movements,
    expectedCash: wholeNumber(openingFloat) + sumOf(entries, (entry) => entry.cash_amount),
    firstReceiptNo: receiptNos[0] ?? null,
    lastReceiptNo: receiptNos.at(-1) ?? null,
    entries: entries.length,
    lastEntryAt: entries.at(-1)?.created_at ?? null,
    byStaff: staffFigures(sales),
  };
}

/** What the entries came to, as staff count it: the cash, then each other method. */
export function moneyOf(entries: readonly SummedEntry[]): { name?: string; amount: number }[] {
  // With a float of 0, expectedCash is just the cash that these entries moved.
  const { expectedCash, methods } = summariseTillEntries(entries, { openingFloat: 0 });
  // Methods checked by 'count' are left out because staff count them together with the cash, and
  // listing them would show that money twice.
  const others = methods.filter(({ check }) => check !== 'count');
  const amounts = [{ amount: expectedCash }, ...others.map(({ name, expected }) => ({ name, amount: expected }))];
  return amounts.filter(({ amount }) => amount !== 0);
}

/** The terminals' clocks differ, and money of this shift must not pass for the last one's. */
export const CLOCKS_DIFFER_MS = 5 * 60_000;

/** Another terminal had sent it too late for the last shift, whose drawer it was in. */
export function fromLastShift(entries: readonly SummedEntry[], openedAt: Date) {
  // For a till opened at 09:00 only entries from before 08:55 count as the last shift's; one at
  // exactly 08:55 does not.
  const start = new Date(openedAt.getTime() - CLOCKS_DIFFER_MS).toISOString();
  return moneyOf(entries.filter(({ created_at }) => created_at < start));
}

export function classifyVariance(variance: number, tolerance = 0): VarianceStatus {
  // The tolerance is inclusive and a negative one acts as 0. With a tolerance of 100, -100 is
  // balanced and -101 is short.
  if (Math.abs(variance) <= Math.max(0, tolerance)) return 'balanced';
  return variance > 0 ? 'over' : 'short';
}

/** Entries name a method trimmed, so "Card " has to be declared as "Card", and only once. */
function uniqueMethodNames(names: readonly string[]): string[] {
  // Trimming has to come before the Set, or "Card" and "Card " would both survive.
  return [...new Set(names.map((name) => name.trim()))].filter((name) => name !== '');
}

/** A method that was switched off or renamed during the shift still has takings to declare. */
export function declareMethodsOf(offered: readonly string[], { methods }: TillSummary): string[] {
  return uniqueMethodNames([...offered, ...methods.filter(({ check }) => check === 'declare').map(({ name }) => name)]);
}

export function computeTillClosing(entries: readonly SummedEntry[], count: ClosingCount): TillClosing {
  const summary = summariseTillEntries(entries, count);
  // Offered methods without takings join with an expected amount of 0, so that money declared for
  // them still shows up as a variance.
  const unused = uniqueMethodNames(count.declareMethods)
    .filter((name) => !summary.methods.some((method) => method.name === name))
    .map((name) => unusedMethod(name, 'declare'));
  // Names are trimmed here as well, since the lookup below uses the trimmed method name.
  const declaredTotals = new Map(Object.entries(count.declaredTotals).map(([name, total]) => [name.trim(), total]));
  const methods = [...summary.methods, ...unused].map((method): TillMethodFigures => {
    if (method.check !== 'declare') return method;
    // With 3000 expected and 2800 declared, the variance is -200.
    const declared = wholeNumber(declaredTotals.get(method.name));
    return { ...method, declared, variance: declared - method.expected };
  });

  const countedCash = wholeNumber(count.countedCash);
  const variance = countedCash - summary.expectedCash;
  // Each difference is judged on its own, so 500 over in cash cannot hide 500 short on a declared
  // method.
  const variances = [variance, ...methods.map((method) => method.variance ?? 0)];
  return {
    expectedCash: summary.expectedCash,
    countedCash,
    variance,
    status: classifyVariance(variance, count.tolerance),
    methods,
    anyVariance: variances.some((amount) => classifyVariance(amount, count.tolerance) !== 'balanced'),
    summary: { ...summary, methods },
  };
}

/** Equal for two closings that show the same result. */
export function closingSignature({ expectedCash, countedCash, status, anyVariance, methods }: TillClosing): string {
  // Variances are left out because they follow from the expected and the counted or declared
  // amounts. The figures are sorted as texts, so the order of the methods makes no difference.
  const checked = methods.filter(({ check }) => check !== 'count');
  const figures = checked.map(({ name, check, expected, declared }) =>
    JSON.stringify([name, check, expected, declared]),
  );
  return JSON.stringify([expectedCash, countedCash, status, anyVariance, figures.sort()]);
}
