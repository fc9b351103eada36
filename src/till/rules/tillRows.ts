/*
 * Converts till sessions and entries between the terminal's own records, which keep nested data as
 * JSON text, and snake_case rows that carry it as objects. Outgoing, a session is split into an
 * opening row and a closing row, while an entry becomes one row in the same shape that the till's
 * arithmetic reads. Incoming, no column is trusted to have its type: each passes through a small
 * coercing helper, and the owner is supplied by the caller instead of being read from the row.
 * Records built from rows are marked as uploaded, so they are not queued to be sent back.
 */
import type { TillEntryV2, TillSessionV2 } from '@/core/database';
import { isRecord, parseJson } from '@/core/json';
import { SHARED_SCHEMA } from '@/core/sharedSchema';
import type { TillBillBreakdown, TillPaymentLine } from './paymentLines';
import { storedObject, wholeNumber } from './storedValues';
import { asCheckMode } from './tillSettings';

/** Whose records they are. */
export interface TillOwner {
  companySchema: string;
  /**
   * May be empty; ownerColumnsFor then puts the signed-in user in its place.
   */
  ownedUserId: string;
}

type Row = Readonly<Record<string, unknown>>;

/**
 * Text that parses to something other than an array gives no lines, and elements that are not
 * records are dropped. An unknown check mode becomes 'none', so such a line is neither counted nor
 * declared at close.
 */
function paymentLinesOf(text: string): TillPaymentLine[] {
  const lines = parseJson(text);
  return (Array.isArray(lines) ? lines.filter(isRecord) : []).map(({ method, amount, check }) => ({
    method: String(method ?? ''),
    amount: wholeNumber(amount),
    check: asCheckMode(check) ?? 'none',
  }));
}

/**
 * Stays null when there is no stored bill, instead of becoming a breakdown of zeros: saleAmount in
 * tillSummary.ts falls back on the payment lines only for a null bill.
 */
function breakdownOf(text: string | null): TillBillBreakdown | null {
  const bill = storedObject(text);
  return (
    bill && {
      total: wholeNumber(bill.total),
      subtotal: wholeNumber(bill.subtotal),
      discount: wholeNumber(bill.discount),
      tax: wholeNumber(bill.tax),
      rounding: wholeNumber(bill.rounding),
    }
  );
}

/**
 * Outside the shared schema the key is left out altogether, not sent as null, so spreading the
 * result adds no column.
 */
function ownerColumnsFor(record: TillOwner, signedInUserId: string): { owned_user_id?: string } {
  return record.companySchema === SHARED_SCHEMA ? { owned_user_id: record.ownedUserId || signedInUserId } : {};
}

/**
 * Status is the literal 'open' even if the session has been closed locally in the meantime; the
 * close travels separately in toTillSessionCloseRow. The `||` turns empty texts into null, while
 * opening_float is passed on as it is, so a float of 0 stays 0.
 */
export function toTillSessionOpenRow(session: TillSessionV2, signedInUserId = '') {
  return {
    id: session.id,
    session_code: session.sessionCode,
    outlet_id: session.outletId,
    outlet_name: session.outletName || null,
    pos_id: session.posId,
    pos_title: session.posTitle || null,
    status: 'open',
    opened_at: session.openedAt.toISOString(),
    opened_by_id: session.openedById || null,
    opened_by_name: session.openedByName,
    opening_float: session.openingFloat,
    opening_count: storedObject(session.openingCount),
    opening_expected: session.openingExpected,
    opening_note: session.openingNote || null,
    ...ownerColumnsFor(session, signedInUserId),
  };
}

/**
 * Holds neither the id nor the owner, so the caller has to say which row it updates. `now` only
 * stamps updated_at; the closing time comes from the session.
 */
export function toTillSessionCloseRow(session: TillSessionV2, now = new Date()) {
  return {
    status: 'closed',
    closed_at: session.closedAt?.toISOString() ?? null,
    closed_by_id: session.closedById || null,
    closed_by_name: session.closedByName || null,
    expected_cash: session.expectedCash,
    counted_cash: session.countedCash,
    variance: session.variance,
    closing_count: storedObject(session.closingCount),
    cash_left: session.cashLeft,
    variance_note: session.varianceNote || null,
    approved_by_id: session.approvedById || null,
    approved_by_name: session.approvedByName || null,
    settings: storedObject(session.settings),
    summary: storedObject(session.summary),
    updated_at: now.toISOString(),
  };
}

/** The shape that the till's arithmetic works on. */
export function tillEntryAsRow(entry: TillEntryV2) {
  // created_at must stay in the toISOString format, because byTime and entriesUntil compare these
  // times as plain texts.
  return {
    id: entry.id,
    session_id: entry.sessionId,
    outlet_id: entry.outletId,
    pos_id: entry.posId,
    entry_type: entry.entryType,
    transaction_id: entry.transactionId || null,
    membership_transaction_id: entry.membershipTransactionId || null,
    receipt_no: entry.receiptNo || null,
    payments: paymentLinesOf(entry.payments),
    cash_amount: entry.cashAmount,
    bill: breakdownOf(entry.bill),
    reason: entry.reason || null,
    note: entry.note || null,
    operator_id: entry.operatorId || null,
    operator_name: entry.operatorName,
    approved_by_name: entry.approvedByName || null,
    created_at: entry.createdAt.toISOString(),
  };
}

export type TillEntryRow = ReturnType<typeof tillEntryAsRow>;

export function toTillEntryRow(entry: TillEntryV2, signedInUserId = '') {
  return { ...tillEntryAsRow(entry), ...ownerColumnsFor(entry, signedInUserId) };
}

/**
 * Zero and false are not blank. That keeps a variance of 0, a till that balanced, apart from null,
 * where nothing was recorded.
 */
const isBlank = (value: unknown) => value === null || value === undefined || value === '';
const text = (value: unknown) => String(value ?? '');
const optionalText = (value: unknown) => (isBlank(value) ? null : String(value));
const optionalAmount = (value: unknown) => (isBlank(value) ? null : wholeNumber(value));
const optionalJson = (value: unknown) => (isBlank(value) ? null : JSON.stringify(value));

/**
 * The detour through text matters for null: new Date(null) is a valid time in 1970, whereas the
 * text of a blank value gives an invalid date and so null.
 */
function optionalTime(value: unknown): Date | null {
  const time = new Date(text(value));
  return Number.isNaN(time.getTime()) ? null : time;
}

/**
 * A status other than 'closed' reads as open, and an unreadable opening time becomes the current
 * time because the field cannot be null. With both upload flags true, isTillSessionPendingUpload
 * is false for the result. The openedHere, closedHere and closeRejected values are only defaults,
 * which mergeDownloadedSession replaces with those of a local record.
 */
export function fromTillSessionRow(row: Row, { companySchema, ownedUserId }: TillOwner): TillSessionV2 {
  return {
    id: text(row.id),
    companySchema,
    ownedUserId,
    sessionCode: text(row.session_code),
    outletId: text(row.outlet_id),
    outletName: text(row.outlet_name),
    posId: text(row.pos_id),
    posTitle: text(row.pos_title),
    status: row.status === 'closed' ? 'closed' : 'open',
    openedAt: optionalTime(row.opened_at) ?? new Date(),
    openedById: optionalText(row.opened_by_id),
    openedByName: text(row.opened_by_name),
    openingFloat: wholeNumber(row.opening_float),
    openingCount: optionalJson(row.opening_count),
    openingExpected: optionalAmount(row.opening_expected),
    openingNote: optionalText(row.opening_note),
    closedAt: optionalTime(row.closed_at),
    closedById: optionalText(row.closed_by_id),
    closedByName: optionalText(row.closed_by_name),
    expectedCash: optionalAmount(row.expected_cash),
    countedCash: optionalAmount(row.counted_cash),
    variance: optionalAmount(row.variance),
    closingCount: optionalJson(row.closing_count),
    cashLeft: optionalAmount(row.cash_left),
    varianceNote: optionalText(row.variance_note),
    approvedById: optionalText(row.approved_by_id),
    approvedByName: optionalText(row.approved_by_name),
    settings: optionalJson(row.settings),
    summary: optionalJson(row.summary),
    openedHere: false,
    closedHere: false,
    openUploaded: true,
    closeUploaded: true,
    closeRejected: false,
  };
}

/**
 * Payments that are not an array are stored as an empty list, so paymentLinesOf can always parse
 * the text again.
 */
export function fromTillEntryRow(row: Row, { companySchema, ownedUserId }: TillOwner): TillEntryV2 {
  return {
    id: text(row.id),
    companySchema,
    ownedUserId,
    sessionId: text(row.session_id),
    outletId: text(row.outlet_id),
    posId: text(row.pos_id),
    entryType: text(row.entry_type),
    transactionId: optionalText(row.transaction_id),
    membershipTransactionId: optionalText(row.membership_transaction_id),
    receiptNo: optionalText(row.receipt_no),
    payments: JSON.stringify(Array.isArray(row.payments) ? row.payments : []),
    cashAmount: wholeNumber(row.cash_amount),
    bill: optionalJson(row.bill),
    reason: optionalText(row.reason),
    note: optionalText(row.note),
    operatorId: optionalText(row.operator_id),
    operatorName: text(row.operator_name),
    approvedByName: optionalText(row.approved_by_name),
    createdAt: optionalTime(row.created_at) ?? new Date(),
    uploaded: true,
  };
}
