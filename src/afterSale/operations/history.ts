import dayjs from 'dayjs';
import type { DatabaseReader, QueryArgument, TransactionStatus } from '@/core/database';
import { createTimePages, type PageBounds, type TimePages } from './timePages';

export interface HistoryFilter {
  readonly kind: 'transactions' | 'memberTransactions';
  readonly outletId: string;
  /** Sales go by their opening instead of their last change of status. */
  readonly isByStart: boolean;
  readonly day?: Date;
  /** A piece of the receipt number. */
  readonly search: string;
}

/** A sale has both times; an entry of the members' journal has only the first. */
export interface HistoryRow {
  readonly id: string;
  readonly _id?: string;
  readonly receiptNo: string;
  readonly status: string;
  readonly startDatetime: Date;
  readonly endDatetime?: Date;
  readonly transactionRemark?: string;
}

type TimeField = 'startDatetime' | 'endDatetime';

interface Narrowable<Query> {
  where(filter: string, ...args: QueryArgument[]): Query;
  slice(start: number, end: number): Query;
}

const CLOSED: TransactionStatus[] = ['Paid', 'Refunded', 'Voided', 'Split', 'Transferred'];
const SALES_A_STEP = 3000;
const SHOWN = ['receiptNo', 'status', 'startDatetime'] as const;

function narrow<Query extends Narrowable<Query>>(all: Query, filter: HistoryFilter, time: TimeField, page: PageBounds) {
  const day = filter.day && dayjs(filter.day).startOf('day');
  // One bound at each end, or the index would serve the wider one.
  const before = page.before ?? day?.add(1, 'day').toDate();
  const from = 'from' in page ? page.from : day?.toDate();
  const search = filter.search.trim();
  let query = all.where('outletId == $0', filter.outletId);
  if (before) query = query.where(`${time} < $0`, before);
  if (from) query = query.where(`${time} >= $0`, from);
  if (search) query = query.where('receiptNo CONTAINS[c] $0', search);
  // After the search, which leaves few rows to ask: the tests are made in this order, on three years of bills.
  if (filter.kind === 'transactions') query = query.where('status IN $0', CLOSED);
  return 'limit' in page ? query.slice(0, page.limit) : query;
}

const timeFieldOf = ({ kind, isByStart }: HistoryFilter): TimeField =>
  kind === 'transactions' && !isByStart ? 'endDatetime' : 'startDatetime';

/**
 * A search that finds little walks the index of all the outlet's sales in one go. This brings it into memory
 * beforehand, a trip to the shell at a time.
 */
export function* readAheadOfSearch(db: DatabaseReader, outletId: string, isByStart: boolean): Generator<void, void> {
  const filter: HistoryFilter = { kind: 'transactions', outletId, isByStart, search: '' };
  const time = timeFieldOf(filter);
  const sales = db.query('TransactionV2').sort(time, 'desc');
  let before: Date | undefined;
  do {
    [before] = narrow(sales, filter, time, { before, limit: SALES_A_STEP })
      .slice(SALES_A_STEP - 1)
      .values(time);
    yield;
  } while (before);
}

interface History extends TimePages<HistoryRow> {
  /** The time by which a row is listed. */
  timeOf(row: HistoryRow): Date;
}

/** The outlet's finished sales or its members' journal, newest first. */
export function openHistory(db: DatabaseReader, filter: HistoryFilter): History {
  const isSales = filter.kind === 'transactions';
  const time = timeFieldOf(filter);
  const timeOf = (row: HistoryRow) => row[time] ?? row.startDatetime;
  const sales = db.query('TransactionV2').sort(time, 'desc');
  const journal = db.query('MembershipTransaction').sort('startDatetime', 'desc');
  const openPage = (page: PageBounds) =>
    isSales
      ? narrow(sales.select([...SHOWN, '_id', 'endDatetime', 'transactionRemark']), filter, time, page).live()
      : narrow(journal.select(SHOWN), filter, time, page).live();
  return { ...createTimePages<HistoryRow>(openPage, timeOf), timeOf };
}
