import type { TransactionV2, TransItemV2 } from '@/core/database';
import { hasNamedPayment } from '@/sales/rules/billStatus';
import { knownVersionOf } from '@/sales/rules/knownVersion';
import { changesBetween, isSame, pick, type Versions } from './billMerge';
import { toTransactionRow, toTransItemRow } from './billRows';
import type { Row } from './columns';
import { setLocalData_transactions, setLocalData_transItems } from './pulledBillRows';

// What an upload remembers of a record, so that its own row is known again when the answer was lost.

const OFFERED_OF_BILL = [
  ...['status', 'endDatetime', 'transferredToTransId', 'posId', 'paymentUserName', 'refundRemarks', 'grandTotal'],
  ...['payments', 'quarnSubFuncId', 'totalPayAmt', 'changeAmt', 'paidSplitTransIds', 'transactionRemark'],
  ...['tableId', 'tableName', 'headCount'],
] as (keyof TransactionV2)[];
/** A correction, void or refund leaves these as the payment had them. */
const MARKS_OF_PAYMENT = ['posId', 'paymentUserName', 'totalPayAmt', 'changeAmt'] as (keyof TransactionV2)[];

/** All that can change on a line before its bill is closed. */
export const LINE_COLUMNS = {
  status: 'status',
  transactionId: 'transaction_id',
  qty: 'quantity',
  noteRemarks: 'remarks',
  itemDiscFeat: 'itemDiscFeat',
  itemDiscParam: 'itemDiscParam',
} as const satisfies Partial<Record<keyof TransItemV2, string>>;
const SEEN_OF_LINE = Object.keys(LINE_COLUMNS) as (keyof typeof LINE_COLUMNS)[];
/** Two terminals can make the same change, but hardly in the same millisecond. */
const OFFERED_OF_LINE = [...SEEN_OF_LINE, 'endDatetime'] as const;

export const offeredBill = (bill: TransactionV2) => pick(bill, OFFERED_OF_BILL);
export const offeredLine = (line: TransItemV2) => pick(line, OFFERED_OF_LINE);

/** A payment keeps its time until it is taken back. */
const isSamePayment = (one: TransactionV2, other: TransactionV2) =>
  hasNamedPayment(one) &&
  MARKS_OF_PAYMENT.every((name) => isSame(one[name], other[name])) &&
  (one.status !== other.status || isSame(one.endDatetime, other.endDatetime));

/** Whether the back end's row was made from the offered version, whatever has been done to it since. */
function stemsFrom(offered: TransactionV2, known: TransactionV2 | undefined, theirs: TransactionV2): boolean {
  if (!known) return true;
  if (hasNamedPayment(offered) && !hasNamedPayment(known)) return isSamePayment(offered, theirs);
  const names = Object.keys(changesBetween(known, offered)) as (keyof TransactionV2)[];
  return names.every((name) => isSame(offered[name], theirs[name]));
}

/** For a record of an earlier version of this program, and for one that two terminals have made under one id. */
function assumedVersion(mine: TransactionV2, theirs: TransactionV2): TransactionV2 {
  // Both knew of the payment, which another terminal may have given back since.
  if (isSamePayment(mine, theirs) && mine.status === 'Paid')
    return { ...theirs, ...pick(mine, ['status', 'endDatetime', 'refundRemarks']) };
  if (theirs.status === 'Unpaid' || isSamePayment(mine, theirs)) return theirs;
  if (mine.status === 'Unpaid') return mine;
  return { ...mine, status: 'Unpaid', payments: [], quarnSubFuncId: [], transferredToTransId: null };
}

/** A row without vouchers says nothing of them. Taken for this terminal's, they would never be sent. */
const NO_VOUCHERS = { voucherDiscBeforeTax: null, voucherDiscAfterTax: null, voucherDetails: null };

interface VersionsHere<Type> extends Versions<Type> {
  /** What this terminal had sent last, if it has arrived without an answer. */
  arrived: Type | undefined;
}

/** Throws when the row makes no sense. */
export function versionsOfBill(mine: TransactionV2, row: Row, now: Date): VersionsHere<TransactionV2> {
  const theirs = { ...mine, ...NO_VOUCHERS, ...setLocalData_transactions(row, now, mine) } as TransactionV2;
  const known = knownVersionOf(mine);
  const offered = mine.offered ? { ...mine, ...Object(mine.offered) } : undefined;
  const arrived = offered && stemsFrom(offered, known, theirs) ? offered : undefined;
  return { mine, theirs, arrived, known: arrived ?? known ?? assumedVersion(mine, theirs) };
}

/** Several lines close in two requests, and the first answer can be lost: the rest of their payment was never sent then. */
function asFarAsSent(offered: TransItemV2, known: TransItemV2 | undefined, theirs: TransItemV2): TransItemV2 {
  if (!known) return offered;
  const names = Object.keys(changesBetween(known, offered)) as (keyof TransItemV2)[];
  return {
    ...offered,
    ...pick(
      known,
      names.filter((name) => isSame(known[name], theirs[name])),
    ),
  };
}

/** Of a merge's copy, which two terminals can have made, the `original` tells what both knew. */
export function versionsOfLine(
  mine: TransItemV2,
  row: Row,
  now: Date,
  original?: TransItemV2,
): VersionsHere<TransItemV2> {
  const theirs = { ...mine, ...setLocalData_transItems(row, now, mine) } as TransItemV2;
  const known = knownVersionOf(mine);
  const offered: TransItemV2 | undefined = mine.offered ? { ...mine, ...Object(mine.offered) } : undefined;
  const isOffered =
    offered &&
    OFFERED_OF_LINE.every(
      (name) => isSame(offered[name], (known ?? offered)[name]) || isSame(offered[name], theirs[name]),
    );
  const arrived = isOffered ? asFarAsSent(offered, known, theirs) : undefined;
  // Whoever has fewer units has taken some off.
  const qty = Math.max(mine.qty, theirs.qty, (original && knownVersionOf(original)?.qty) ?? 0);
  const assumed = { ...theirs, transactionId: mine.transactionId, qty };
  if (theirs.status !== 'Unpaid') assumed.status = mine.status;
  return { mine, theirs, arrived, known: arrived ?? known ?? assumed };
}

function unlessSenseless<Result>(read: () => Result): Result | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}

/** Nothing when the row makes no sense, which must not keep a payment from the back end. */
export const backendVersionOf = (mine: TransactionV2, row: Row, now: Date) =>
  unlessSenseless(() => versionsOfBill(mine, row, now).theirs);

export const backendVersionOfLine = (mine: TransItemV2, row: Row, now: Date) =>
  unlessSenseless(() => versionsOfLine(mine, row, now).theirs);

/**
 * Whether another terminal, or an upload of this one's without an answer, has changed the record. It goes by all columns
 * that are sent, and takes what the row lacks for unchanged.
 */
function hasMoved<Type extends TransactionV2 | TransItemV2>(
  record: Type,
  read: (known: Type) => Partial<Type>,
  toRow: (version: Type) => Row,
): boolean {
  const known = knownVersionOf(record);
  const theirs = unlessSenseless(() => read(known ?? record));
  if (!known || !theirs) return theirs !== undefined;
  return Object.keys(changesBetween(toRow(known), toRow({ ...known, ...theirs }))).length > 0;
}

export function hasBillMoved(bill: TransactionV2, row: Row | undefined, now: Date): boolean {
  const read = (known: TransactionV2) => setLocalData_transactions(row, now, known) as TransactionV2;
  return row !== undefined && hasMoved(bill, read, (version) => toTransactionRow(version, ''));
}

export function hasLineMoved(line: TransItemV2, row: Row | undefined, now: Date): boolean {
  const known = knownVersionOf(line);
  if (!row || !known) return row !== undefined;
  // These tell also where the rest of the row makes no sense.
  if (SEEN_OF_LINE.some((name) => !isSame(known[name], row[LINE_COLUMNS[name]]))) return true;
  const read = (before: TransItemV2) => setLocalData_transItems(row, now, before) as TransItemV2;
  return hasMoved(line, read, (version) => toTransItemRow(version, '', ''));
}
