import {
  type AppTypes,
  type DatabaseReader,
  type PropertyName,
  type Query,
  type TransactionV2,
  transItemsOf,
} from '@/core/database';
import { sumBy } from '@/core/numbers';
import { withTotals } from '@/sales/rules/billTotals';
import { isPaidStatus } from '../rules/figures';
import { entryOf } from '../rules/groups';
import { JOURNAL_COLUMNS, type JournalRecord } from '../rules/journal';
import type { DateRange } from '../rules/periods';
import { ALL_SALES_CATEGORIES } from '../rules/salesCategoryReport';

// A year of records, read a few at a time and only the columns asked for.

export interface ReportScope {
  outletId: string;
  range: DateRange;
  /** Only while testing mode is on: till and back end never count them. */
  countsTestBills: boolean;
}

type Bills = AppTypes['TransactionV2'];
type Lines = AppTypes['TransItemV2'];
type Span = readonly [first: number, last: number];

/** About how many records make a piece: a few milliseconds, also when they are not in memory. */
const PIECE = { bills: 60, lines: 300, journal: 200, indexEntries: 1000 };
const ALL_TIME: Span = [0, 8.64e15];

const spanOf = ({ start, end }: DateRange): Span => [start.valueOf(), end.valueOf()];
const idsOf = (records: readonly { id: string }[]) => records.map(({ id }) => id);

const within = <T>(records: Query<T>, time: PropertyName<T>, [from, to]: Span) =>
  records.where(`${time} >= $0 AND ${time} <= $1`, new Date(from), new Date(to)).sort(time);

/**
 * Cuts the records into spans of time that hold about `size` each. A cut by count would part records of one instant,
 * and shift under every sale that arrives meanwhile.
 */
function* spansOf<T>(records: Query<T>, time: PropertyName<T>, [first, last]: Span, size: number): Generator<Span> {
  for (let from = first; from <= last; ) {
    const [edge] = within(records, time, [from, last])
      .slice(size, size + 1)
      .values(time);
    const to = edge ? Number(edge) : last;
    yield [from, to];
    from = to + 1;
  }
}

const inSpans = <T>(records: Query<T>, time: PropertyName<T>, whole: Span, size: number) =>
  mapPieces(spansOf(records, time, whole, size), (span) => within(records, time, span));

function countedBills(bills: Query<Bills>, { countsTestBills }: ReportScope) {
  return countsTestBills ? bills : bills.where('isTest != true');
}

const billsOf = (db: DatabaseReader, outletId: string) => db.query('TransactionV2').where('outletId == $0', outletId);

function withPaidLines<Bill extends { id: string }, Name extends PropertyName<Lines>>(
  db: DatabaseReader,
  bills: readonly Bill[],
  columns: readonly Name[],
) {
  const lines = db
    .query('TransItemV2')
    .where('transactionId IN $0', idsOf(bills))
    .select([...columns, 'transactionId', 'status'])
    .all();
  const byBill = new Map<string, typeof lines>();
  for (const line of lines) if (isPaidStatus(line.status)) entryOf(byBill, line.transactionId, () => []).push(line);
  return bills.map((bill) => ({ bill, lines: byBill.get(bill.id) ?? [] }));
}

/** The outlet's bills that `readBills` takes, by their end time, each with its paid lines. */
export function* billPieces<Name extends PropertyName<Lines>, Bill extends { id: string }>(
  db: DatabaseReader,
  scope: ReportScope,
  columns: readonly Name[],
  readBills: (bills: Query<Bills>) => Bill[],
) {
  if (!scope.outletId) return;
  const bills = billsOf(db, scope.outletId);
  for (const stretch of spansOf(bills, 'endDatetime', spanOf(scope.range), PIECE.indexEntries)) {
    yield [];
    // A line may have ended at any time, so only the index by bill finds them all, and there they lie scattered.
    const ids = within(bills, 'endDatetime', stretch).keys();
    yield* mapPieces(db.fetchAhead('TransItemV2', 'transactionId', ids), () => []);
    for (const span of inSpans(bills, 'endDatetime', stretch, PIECE.bills)) {
      yield withPaidLines(db, readBills(countedBills(span, scope)), columns);
    }
  }
}

/** A part's party is the bill that lists it, which may be still open or of another day. */
export function withParties<Bill extends { id: string }>(db: DatabaseReader, bills: readonly Bill[]) {
  const mains = db.query('TransactionV2').where('ANY paidSplitTransIds IN $0', idsOf(bills));
  const mainIds = new Map<string, string>();
  for (const { id, paidSplitTransIds } of mains.select(['paidSplitTransIds']).all()) {
    for (const partId of paidSplitTransIds) mainIds.set(partId, id);
  }
  return bills.map((bill) => ({ ...bill, partyId: mainIds.get(bill.id) ?? bill.id }));
}

/** Open, or voided when no guest had used its link: nothing was sold or taken back on it. */
export function isEmptyOrder(db: DatabaseReader, { id, status }: Pick<TransactionV2, 'id' | 'status'>): boolean {
  const mayBeEmpty = status === 'Unpaid' || status === 'Voided';
  return mayBeEmpty && !transItemsOf(db, id).exists() && db.get('TransactionV2', id)?.isAutoTable === true;
}

/** An order that was voided before its payment holds no total of its own, or an old one. */
export function withVoidedTotals<Bill extends Pick<TransactionV2, 'id' | 'status' | 'grandTotal'>>(
  db: DatabaseReader,
  bills: readonly Bill[],
): Bill[] {
  return bills.map((listed) => {
    const bill = listed.status === 'Voided' && db.get('TransactionV2', listed.id);
    return bill ? { ...listed, grandTotal: withTotals(bill, transItemsOf(db, bill.id).all()).grandTotal } : listed;
  });
}

function ofSalesCategory(lines: Query<Lines>, salesCategoryId: number) {
  return salesCategoryId === ALL_SALES_CATEGORIES ? lines : lines.where('salesCategoryId == $0', salesCategoryId);
}

export const outletsOnly = (bills: Query<Bills>) => bills.select(['outletId']).all();

/** Nearly every bill ended with its lines. By that time they lie side by side, by their ids all over the index. */
function ownersOf<Bill extends { id: string }>(
  lines: readonly { transactionId: string }[],
  span: Span,
  bills: Query<Bills>,
  read: (bills: Query<Bills>) => Bill[],
): Map<string, Bill> {
  const missing = new Set(lines.map(({ transactionId }) => transactionId));
  const owners = new Map<string, Bill>();
  const take = (query: Query<Bills>) => {
    for (const bill of read(query)) if (missing.delete(bill.id)) owners.set(bill.id, bill);
  };
  if (missing.size > 0) take(within(bills, 'endDatetime', span).slice(0, PIECE.lines));
  if (missing.size > 0) take(bills.where('id IN $0', [...missing]));
  return owners;
}

/** The paid lines of the outlet's bills, by their own end time, each with its bill. */
export function* paidLinePieces<Name extends PropertyName<Lines>, Bill extends { id: string; outletId: string }>(
  db: DatabaseReader,
  scope: ReportScope & { salesCategoryId?: number },
  columns: readonly Name[],
  readBills: (bills: Query<Bills>) => Bill[],
) {
  const { outletId, range, salesCategoryId = ALL_SALES_CATEGORIES } = scope;
  if (!outletId) return;
  const paid = db.query('TransItemV2').where("status == 'Paid'");
  for (const span of spansOf(paid, 'endDatetime', spanOf(range), PIECE.lines)) {
    yield [];
    const lines = ofSalesCategory(within(paid, 'endDatetime', span), salesCategoryId)
      .select([...columns, 'transactionId'])
      .all();
    yield [];
    // The outlet is left out of the queries, which might otherwise walk all its bills.
    const bills = ownersOf(lines, span, countedBills(db.query('TransactionV2'), scope), readBills);
    yield lines.flatMap((line) => {
      const bill = bills.get(line.transactionId);
      return bill?.outletId === outletId ? [{ line, bill }] : [];
    });
  }
}

/**
 * The bills that are not paid and hold a line of the sales category. Closed ones go by their own end time, since a
 * line voided earlier and the lines of a split bill keep theirs.
 */
export function* unsoldBillPieces(db: DatabaseReader, scope: ReportScope & { salesCategoryId: number }) {
  const lines = ofSalesCategory(db.query('TransItemV2'), scope.salesCategoryId);
  function holding(wanted: Query<Lines>, query: Query<Bills>) {
    const unsold = withVoidedTotals(db, query.select(['status', 'grandTotal']).all());
    const held = wanted.where('transactionId IN $0', idsOf(unsold)).select(['transactionId']).all();
    const holders = new Set(held.map(({ transactionId }) => transactionId));
    return unsold.filter(({ id }) => holders.has(id));
  }
  if (!scope.outletId) return;
  const bills = billsOf(db, scope.outletId);
  for (const span of inSpans(bills, 'endDatetime', spanOf(scope.range), PIECE.indexEntries)) {
    yield holding(lines, countedBills(span, scope).where("status IN {'Voided', 'Refunded', 'Split'}"));
  }
  const { start, end } = scope.range;
  yield holding(
    lines.where('endDatetime >= $0 AND endDatetime <= $1', start.toDate(), end.toDate()),
    countedBills(bills.where("status == 'Unpaid'"), scope),
  );
}

/** The members' journal goes by start time, and leaves the range's end out. Without a range, all of it. */
export function* journalPieces(db: DatabaseReader, owner: 'outletId' | 'memberId', id: string, range?: DateRange) {
  const [first, end] = range ? spanOf(range) : ALL_TIME;
  const records = db.query('MembershipTransaction').where(`${owner} == $0`, id);
  for (const span of inSpans(records, 'startDatetime', [first, end - 1], PIECE.journal)) {
    yield span.select([...JOURNAL_COLUMNS, 'outletId']).all();
  }
}

/**
 * An entry keeps what was tendered. Its bill knows the change, also beside points and cashback; where the bill is not
 * here or was corrected, the change is what exceeds the total. The bill also tells a void from a refund.
 */
export function withBills(db: DatabaseReader, records: readonly JournalRecord[]) {
  const ids = records.flatMap(({ transactionId }) => transactionId ?? []);
  const bills = db.query('TransactionV2').where('id IN $0', ids).select(['id', 'changeAmt', 'status']).all();
  const billOf = new Map<string | null, (typeof bills)[number]>(bills.map((bill) => [bill.id, bill]));
  return records.map((record) => {
    const excess = sumBy(record.payments, ({ payAmt, cashbackId }) => (cashbackId ? 0 : payAmt)) - record.grandTotal;
    const bill = billOf.get(record.transactionId);
    const status = record.status === 'Refunded' && bill?.status === 'Voided' ? bill.status : record.status;
    return { ...record, status, change: Math.max(excess, bill?.changeAmt ?? 0) };
  });
}

export function* mapPieces<From, To>(pieces: Iterable<From>, change: (piece: From) => To): Generator<To> {
  for (const piece of pieces) yield change(piece);
}
