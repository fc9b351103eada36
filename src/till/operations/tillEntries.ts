import {
  type DatabaseReader,
  type MembershipTransaction,
  newRecordId,
  type TillEntryV2,
  type TillSessionV2,
  type TransactionV2,
  transItemsOf,
} from '@/core/database';
import { sumBy } from '@/core/numbers';
import type { Terminal } from '@/core/terminal';
import { isCash } from '@/payments/rules/paymentMethods';
import { besideIdOf, platformSaleIdOf, returnIdOf, surplusReturnIdOf } from '@/sales/rules/derivedIds';
import { amountReturnedIn, costOfItems, surplusReturnedIn } from '@/sync/rules/paymentNotes';
import {
  billBreakdownFor,
  buildTillPaymentLines,
  linesToReturn,
  makeCheckModeResolver,
  type PaymentMethodRef,
  paymentDifference,
  signedLines,
  type TillBillBreakdown,
  type TillEntryType,
  type TillPaymentLine,
  tillCashEffect,
} from '../rules/paymentLines';
import { wholeNumber } from '../rules/storedValues';
import type { TillContext } from '../rules/tillContext';
import { tillEntryAsRow } from '../rules/tillRows';
import type { TillSettings } from '../rules/tillSettings';
import { findOpenTillSession, readTillContext } from './openSession';

type Cashier = Pick<Terminal, 'db' | 'store' | 'now'>;

interface TillEntryFields {
  id?: string;
  entryType: TillEntryType;
  cashAmount: number;
  payments?: readonly TillPaymentLine[];
  bill?: TillBillBreakdown;
  transactionId?: string;
  membershipTransactionId?: string;
  receiptNo?: string;
  reason?: string;
  note?: string;
  operatorId?: string;
  operatorName?: string;
  approvedByName?: string;
}

export function paymentMethodRefs(db: DatabaseReader): PaymentMethodRef[] {
  const methods = db.query('PaymentMethodV2').all();
  return methods.map(({ id, titleName, quarnFuncId }) => ({ id, name: titleName, kind: quarnFuncId }));
}

/** Tells the names under which this outlet takes cash, and "Cash" also once it has no such method. */
export function cashTestOf(db: DatabaseReader): (methodName: string) => boolean {
  const checkModeOf = makeCheckModeResolver(paymentMethodRefs(db), {});
  return (methodName) => isCash(methodName) || checkModeOf(methodName) === 'count';
}

export function tillLinesForTransaction(
  db: DatabaseReader,
  bill: Pick<TransactionV2, 'payments' | 'changeAmt'>,
  settings: TillSettings,
): TillPaymentLine[] {
  const payments = bill.payments.map(({ payMethodName, payAmt }) => ({ method: payMethodName, amount: payAmt }));
  const checkModeOf = makeCheckModeResolver(paymentMethodRefs(db), settings.payment_checks);
  return buildTillPaymentLines(payments, bill.changeAmt, checkModeOf);
}

function entriesFor(db: DatabaseReader, billId: string, types: readonly TillEntryType[]) {
  return db.query('TillEntryV2').where('transactionId == $0 AND entryType IN $1', billId, types);
}

/** Joins the caller's write, whose failure it shares. */
export function createTillEntry(
  { db, now }: Pick<Terminal, 'db' | 'now'>,
  context: TillContext,
  session: TillSessionV2,
  fields: TillEntryFields,
): TillEntryV2 {
  return db.write((tx) =>
    tx.create('TillEntryV2', {
      ...fields,
      id: fields.id ?? newRecordId(),
      companySchema: context.companySchema,
      ownedUserId: context.ownedUserId,
      sessionId: session.id,
      outletId: session.outletId,
      posId: session.posId,
      payments: JSON.stringify(fields.payments ?? []),
      cashAmount: wholeNumber(fields.cashAmount),
      bill: fields.bill && JSON.stringify(fields.bill),
      reason: fields.reason?.trim() || null,
      note: fields.note?.trim() || null,
      operatorName: fields.operatorName ?? '',
      createdAt: now(),
      uploaded: false,
    }),
  );
}

/** The open till as it takes one bill's entries; none for a test bill, and while the till is off or closed. */
function tillFor(terminal: Cashier, bill: TransactionV2) {
  const context = readTillContext(terminal);
  const session = context.enabled && !bill.isTest ? findOpenTillSession(terminal.db, context) : undefined;
  if (!session) return undefined;
  return {
    session,
    linesOf: (version: TransactionV2) => tillLinesForTransaction(terminal.db, version, context.settings),
    book(entryType: TillEntryType, payments: readonly TillPaymentLine[], more: Partial<TillEntryFields> = {}) {
      createTillEntry(terminal, context, session, {
        ...more,
        entryType,
        payments,
        cashAmount: tillCashEffect(entryType, payments),
        transactionId: bill.id,
        receiptNo: bill.receiptNo,
        operatorName: more.operatorName || context.operatorName,
      });
    },
  };
}

/** At most once a bill. */
export function recordTillSale(terminal: Cashier, bill: TransactionV2): void {
  const till = tillFor(terminal, bill);
  if (!till || entriesFor(terminal.db, bill.id, ['sale']).exists()) return;
  const breakdown = billBreakdownFor(bill, transItemsOf(terminal.db, bill.id).all());
  const id = bill.grabOutletId ? platformSaleIdOf(bill.id) : undefined;
  till.book('sale', till.linesOf(bill), { id, bill: breakdown, operatorName: bill.paymentUserName });
}

/** The bill with what staff have given back for some of its dishes, which left the till as change does. */
export function withSurplusReturned<Bill extends Pick<TransactionV2, 'changeAmt' | 'transactionRemark'>>(bill: Bill) {
  return { ...bill, changeAmt: bill.changeAmt + amountReturnedIn(bill.transactionRemark) };
}

/** Staff have given back the money for these of a paid bill's dishes, as its notes name them. */
export function recordSurplusReturn(terminal: Cashier, bill: TransactionV2, surplus: readonly string[]): void {
  const till = tillFor(terminal, bill);
  if (!till) return;
  const before = withSurplusReturned(bill);
  const after = { ...before, changeAmt: before.changeAmt + sumBy(surplus, costOfItems) };
  const lines = paymentDifference(till.linesOf(after), till.linesOf(before));
  const returned = surplusReturnedIn(bill.transactionRemark).length + surplus.length;
  if (lines.length > 0) till.book('refund', lines, { id: surplusReturnIdOf(bill.id, returned) });
}

/** For a bill that was paid, at most once, and in whichever session is open now. */
export function recordTillReversal(terminal: Cashier, bill: TransactionV2, entryType: 'refund' | 'void'): void {
  const till = tillFor(terminal, bill);
  if (!till) return;
  const returned = surplusReturnedIn(bill.transactionRemark).map((_, index) => surplusReturnIdOf(bill.id, index + 1));
  const returns = [returnIdOf(bill.id, till.session.posId), ...returned];
  if (entriesFor(terminal.db, bill.id, ['refund', 'void']).where('NOT id IN $0', returns).exists()) return;
  const lines = linesToReturn(till.linesOf(withSurplusReturned(bill)));
  if (lines.length > 0) till.book(entryType, lines);
}

/**
 * What this till took for a bill beside the payments that are shown, and still has. Nothing while another terminal's
 * entry for the bill is on its way.
 */
export function secondPaymentLines(terminal: Cashier, bill: TransactionV2): TillPaymentLine[] {
  const { db } = terminal;
  const { posId, settings } = readTillContext(terminal);
  const entries = db.query('TillEntryV2').where('transactionId == $0 AND posId == $1', bill.id, posId).all();
  const taken = entries.map(tillEntryAsRow).flatMap((entry) => signedLines(entry.entry_type, entry.payments));
  const kept = [
    bill.status === 'Paid' && bill.posId === posId && bill,
    db.get('TransactionV2', besideIdOf({ id: bill.id, posId })),
  ];
  const shown = kept.flatMap((paid) => (paid ? tillLinesForTransaction(db, paid, settings) : []));
  const lines = paymentDifference(linesToReturn(shown), linesToReturn(paymentDifference([], taken)));
  return lines.every(({ amount }) => amount > 0) ? lines : [];
}

/** Staff have given a second payment back. */
export function recordTillReturn(terminal: Cashier, bill: TransactionV2): void {
  const till = tillFor(terminal, bill);
  const lines = secondPaymentLines(terminal, bill);
  if (till && lines.length > 0) till.book('refund', lines, { id: returnIdOf(bill.id, till.session.posId) });
}

/**
 * Whether the bill's payment is still to be counted: in this session or, where two terminals opened the till during an
 * outage, in the other one. Its entry may be on its way from another terminal.
 */
function isUncounted(db: DatabaseReader, session: TillSessionV2, { id, posId, endDatetime }: TransactionV2): boolean {
  const sales = entriesFor(db, id, ['sale']).all();
  if (posId && posId !== session.posId) return false;
  if (sales.length > 0) return sales.some(({ sessionId }) => db.get('TillSessionV2', sessionId)?.status === 'open');
  return Boolean(posId) && endDatetime >= session.openedAt;
}

/** The money of a sale in a closed session was counted there: this one notes the correction without amounts. */
export function recordTillPaymentChange(terminal: Cashier, before: TransactionV2, bill: TransactionV2): void {
  const till = tillFor(terminal, bill);
  if (!till) return;
  const difference = paymentDifference(till.linesOf(before), till.linesOf(bill));
  if (difference.length === 0) return;
  till.book('payment_change', isUncounted(terminal.db, till.session, bill) ? difference : []);
}

type TopUpEntry = 'member_top_up' | 'refund';

function bookTopUp(terminal: Cashier, topUp: MembershipTransaction, entryType: TopUpEntry, operator: string): void {
  const context = readTillContext(terminal);
  const session = context.enabled && findOpenTillSession(terminal.db, context);
  if (!session) return;
  const payments = tillLinesForTransaction(terminal.db, { payments: topUp.payments, changeAmt: 0 }, context.settings);
  createTillEntry(terminal, context, session, {
    entryType,
    payments,
    cashAmount: tillCashEffect(entryType, payments),
    membershipTransactionId: topUp.id,
    receiptNo: topUp.receiptNo,
    operatorName: operator || context.operatorName,
  });
}

/** What a member paid for credit; nothing while the till is off. */
export function recordTillTopUp(terminal: Cashier, topUp: MembershipTransaction): void {
  bookTopUp(terminal, topUp, 'member_top_up', topUp.paymentUserName);
}

/** The same money, given back from whichever session is open now. */
export function recordTillTopUpRefund(terminal: Cashier, topUp: MembershipTransaction): void {
  bookTopUp(terminal, topUp, 'refund', '');
}
