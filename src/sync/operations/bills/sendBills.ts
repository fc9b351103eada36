import type { TransactionV2 } from '@/core/database';
import { announce } from '@/sales/operations/announcements';
import { toTransactionRow } from '../../rules/billRows';
import { entriesOf, isText, type Row } from '../../rules/columns';
import { connectedSocket } from '../realtime/realtimeNotices';
import { insertRows, updateRows } from './guardedWrites';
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

export function readRemoteBills(upload: Upload, ids: readonly string[]): Promise<RemoteRows> {
  return readRemote(upload, TRANSACTIONS, ids, [...GATEWAY_COLUMNS, 'paidSplitTransIds']);
}

/** A bill sent without the parts that another terminal has taken payment for would ask for them again. */
export function adoptPaidParts({ terminal }: Upload, bills: readonly TransactionV2[], remote: RemoteRows): void {
  terminal.db.write((tx) => {
    const isPaid = (partId: string) => (tx.get('TransactionV2', partId)?.status ?? 'Paid') === 'Paid';
    for (const { id, paidSplitTransIds } of bills) {
      const listed = entriesOf(remote.get(id)?.paidSplitTransIds).filter(isText).filter(isPaid);
      tx.update('TransactionV2', id, { paidSplitTransIds: [...new Set([...paidSplitTransIds, ...listed])] });
    }
  });
}

function billWriter(upload: Upload, bills: readonly TransactionV2[], remote?: RemoteRows) {
  const { terminal, scope } = upload;
  const rowOf = (bill: TransactionV2) => toTransactionRow(bill, scope.ownerId);
  return writerOf(upload, TRANSACTIONS, bills, (first, taken) => {
    terminal.db.write((tx) => {
      for (const sent of taken) {
        const now = tx.get('TransactionV2', sent.id);
        if (now && isSameRow(rowOf(now), rowOf(sent))) tx.update('TransactionV2', sent.id, { synced: true });
        const wasOpen = (remote?.get(sent.id)?.status ?? 'Unpaid') === 'Unpaid';
        if (now && wasOpen) tx.update('TransactionV2', sent.id, { wasClosedHere: sent.status !== 'Unpaid' });
        oweLineSearch(tx, sent.id);
      }
      announce(terminal, { type: 'uploaded', bills: taken });
    });
    const socket = connectedSocket(terminal.backend);
    const transactionId = taken.map(({ id }) => id);
    socket?.emit('update_transaction', { outlet_id: first.outletId, transactionId, itemIds: [], senderId: socket.id });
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
    const gateway = Object.fromEntries(GATEWAY_COLUMNS.map((name) => [name, row[name] ?? known?.[name] ?? null]));
    return { row: { ...row, ...gateway }, seen: { status: known?.status } };
  });
  return updateRows(billWriter(upload, bills, remote), changes);
}
