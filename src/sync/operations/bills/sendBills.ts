import type { TransactionV2, Write } from '@/core/database';
import { announce } from '@/sales/operations/announcements';
import { reverseBookingsOf } from '@/sales/operations/billBookings';
import { wasPaidBack } from '@/sales/rules/billStatus';
import { toTransactionRow } from '../../rules/billRows';
import { entriesOf, isText, type Row, textOf } from '../../rules/columns';
import { paymentNotesIn, withPaymentNotes } from '../../rules/paymentNotes';
import { announceBills } from '../realtime/realtimeNotices';
import { tryPushRedemptions } from '../vouchers/redemptionUpload';
import { insertRows, updateRows } from './guardedWrites';
import { awaitsPaymentNote, secondPaymentNoteOf } from './overruledBills';
import { oweLineSearch } from './strandedLines';
import { isSameRow, type RemoteRows, readRemote, type Upload, writerOf } from './upload';

const TRANSACTIONS = { table: 'transactions', keyColumn: 'transaction_id', newerColumn: 'pos_id' };

/** Gateways report to the back end, so it may know more of these than the terminal does. */
const GATEWAY_COLUMNS = [
  'paymentGateway_transId',
  'paymentGateway_type',
  'paymentGateway_orderId',
  'paymentGateway_transStatus',
  'paymentGateway_paymentMethod',
] as const;

/** None is ever blanked, and a terminal that still waits does not overwrite how the same payment has ended. */
function gatewayColumns(row: Row, known: Row | undefined): Row {
  const isWaiting = ['pending', 'Cancelled'].includes(String(row.paymentGateway_transStatus));
  const hasEnded = ['success', 'failed'].includes(String(known?.paymentGateway_transStatus).toLowerCase());
  const isBehind = isWaiting && hasEnded && row.paymentGateway_orderId === known?.paymentGateway_orderId;
  return Object.fromEntries(
    GATEWAY_COLUMNS.map((name) => [name, (isBehind ? null : row[name]) ?? known?.[name] ?? null]),
  );
}

/** All columns, since a read that named one which older back ends lack would fail. */
export function readRemoteBills(upload: Upload, ids: readonly string[]): Promise<RemoteRows> {
  return readRemote(upload, TRANSACTIONS, ids, '*');
}

/** Between them, these change with every closing of a bill, every note of a second payment and every gateway's result. */
function guardOf({ status, completed_at, transaction_remarks, paymentGateway_transStatus }: Row = {}): Row {
  return { status, completed_at, transaction_remarks, paymentGateway_transStatus };
}

/** A bill must not be sent without what other terminals have taken for it: paid parts, and second payments. */
export function adoptOtherPayments({ terminal }: Upload, bills: readonly TransactionV2[], remote: RemoteRows): void {
  terminal.db.write((tx) => {
    const isPaid = (partId: string) => (tx.get('TransactionV2', partId)?.status ?? 'Paid') === 'Paid';
    for (const { id, paidSplitTransIds, transactionRemark } of bills) {
      const row = remote.get(id);
      // Only an open bill asks again for the units of a part that was taken back.
      const listed = entriesOf(row?.paidSplitTransIds)
        .filter(isText)
        .filter((partId) => row?.status === 'Split' || isPaid(partId));
      tx.update('TransactionV2', id, {
        paidSplitTransIds: [...new Set([...paidSplitTransIds, ...listed])],
        transactionRemark: withPaymentNotes(transactionRemark, paymentNotesIn(textOf(row?.transaction_remarks))),
      });
    }
  });
}

/** Names in the back end's remark each of these bills' payments that came second, and changes nothing else there. */
export function noteSecondPayments(upload: Upload, bills: readonly TransactionV2[], remote: RemoteRows): Promise<void> {
  const changes = bills.flatMap((bill) => {
    const known = remote.get(bill.id);
    if (!awaitsPaymentNote(bill, known)) return [];
    const transaction_remarks = withPaymentNotes(textOf(known?.transaction_remarks), [secondPaymentNoteOf(bill)]);
    return { row: { transaction_id: bill.id, transaction_remarks }, seen: guardOf(known) };
  });
  return updateRows(
    writerOf(upload, TRANSACTIONS, bills, (first, noted) => sendNotice(upload, first, noted)),
    changes,
  );
}

function sendNotice({ terminal }: Upload, { outletId }: TransactionV2, bills: readonly TransactionV2[]): void {
  const transactionId = bills.map(({ id }) => id);
  announceBills(terminal, 'update_transaction', { outlet_id: outletId, transactionId, itemIds: [] });
}

/** Now that the refund holds in the back end, so does it for what other terminals have booked on the bill. */
function finishRefund({ terminal }: Upload, tx: Write, billId: string): void {
  const bill = tx.get('TransactionV2', billId);
  if (!bill) return;
  reverseBookingsOf(terminal, bill);
  tx.afterCommit(() => void tryPushRedemptions(terminal));
}

function billWriter(upload: Upload, bills: readonly TransactionV2[], remote?: RemoteRows) {
  const { terminal, scope } = upload;
  const rowOf = (bill: TransactionV2) => toTransactionRow(bill, scope.ownerId);
  return writerOf(upload, TRANSACTIONS, bills, (first, taken) => {
    terminal.db.write((tx) => {
      for (const sent of taken) {
        const now = tx.get('TransactionV2', sent.id);
        if (now && isSameRow(rowOf(now), rowOf(sent))) tx.update('TransactionV2', sent.id, { synced: true });
        const known = remote?.get(sent.id);
        const wasOpen = !known || known.status === 'Unpaid' || (sent.status === 'Paid' && known.status !== 'Paid');
        if (now && wasOpen) tx.update('TransactionV2', sent.id, { wasClosedHere: sent.status !== 'Unpaid' });
        if (wasPaidBack(sent)) finishRefund(upload, tx, sent.id);
        oweLineSearch(tx, sent.id);
      }
      announce(terminal, { type: 'uploaded', bills: taken });
    });
    sendNotice(upload, first, taken);
  });
}

export function insertBills(upload: Upload, bills: readonly TransactionV2[]): Promise<void> {
  return insertRows(
    billWriter(upload, bills),
    bills.map((bill) => toTransactionRow(bill, upload.scope.ownerId)),
  );
}

/** Each in one request: a bill that showed as paid before its payments arrived could be paid again. */
export function updateBills(upload: Upload, bills: readonly TransactionV2[], remote: RemoteRows): Promise<void> {
  const changes = bills.map((bill) => {
    const [row, known]: [Row, Row?] = [toTransactionRow(bill, upload.scope.ownerId), remote.get(bill.id)];
    return { row: { ...row, ...gatewayColumns(row, known) }, seen: guardOf(known) };
  });
  return updateRows(billWriter(upload, bills, remote), changes);
}
