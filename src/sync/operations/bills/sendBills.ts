import type { TransactionV2, Write } from '@/core/database';
import { announce } from '@/sales/operations/announcements';
import { reverseBookingsOf } from '@/sales/operations/billBookings';
import { wasPaidBack } from '@/sales/rules/billStatus';
import { gatewayFields, isSame } from '../../rules/billMerge';
import { toTransactionRow } from '../../rules/billRows';
import type { Row } from '../../rules/columns';
import { backendVersionOf, hasBillMoved, offeredBill } from '../../rules/versions';
import { announceBills } from '../realtime/realtimeNotices';
import { tryPushRedemptions } from '../vouchers/redemptionUpload';
import { insertRows, updateRows } from './guardedWrites';
import { oweLineSearch } from './lineSearches';
import { afterSending, type RemoteRows, readRemote, type Upload, withdrawOffers, writerOf } from './upload';

const TRANSACTIONS = { table: 'transactions', keyColumn: 'transaction_id' };

/** All columns, since a read that named one which older back ends lack would fail. */
export function readRemoteBills(upload: Upload, ids: readonly string[]): Promise<RemoteRows> {
  return readRemote(upload, TRANSACTIONS, ids, '*');
}

export const movedBills = ({ terminal }: Upload, bills: readonly TransactionV2[], remote: RemoteRows) =>
  bills.filter((bill) => hasBillMoved(bill, remote.get(bill.id), terminal.now()));

/** Between them, these change with every closing of a bill, every part, every remark and every gateway's result. */
function guardOf({ status, completed_at, transaction_remarks, paymentGateway_transStatus }: Row = {}): Row {
  return { status, completed_at, transaction_remarks, paymentGateway_transStatus };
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
  terminal.db.write((tx) => {
    for (const bill of bills) tx.update('TransactionV2', bill.id, { offered: offeredBill(bill) });
  });
  return writerOf(upload, TRANSACTIONS, bills, (first, taken) => {
    terminal.db.write((tx) => {
      for (const sent of taken) {
        const now = tx.get('TransactionV2', sent.id);
        if (now)
          tx.update(
            'TransactionV2',
            sent.id,
            afterSending(sent, now, (bill) => toTransactionRow(bill, scope.ownerId)),
          );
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

export async function insertBills(upload: Upload, bills: readonly TransactionV2[]): Promise<void> {
  if (bills.length === 0) return;
  const rows = bills.map((bill) => toTransactionRow(bill, upload.scope.ownerId));
  await insertRows(billWriter(upload, bills), rows);
  withdrawOffers(
    upload,
    'TransactionV2',
    bills.map(({ id }) => id),
  );
}

/** Only what was changed here, so that nobody else's change is overwritten. */
function changedColumns({ terminal, scope }: Upload, bill: TransactionV2, there: Row): Row {
  const theirs = backendVersionOf(bill, there, terminal.now());
  const before: Row = theirs ? toTransactionRow(theirs, scope.ownerId) : {};
  const mine = theirs ? { ...bill, ...gatewayFields(bill, theirs) } : bill;
  const after = Object.entries(toTransactionRow(mine, scope.ownerId));
  return Object.fromEntries(after.filter(([name, value]) => !isSame(value, before[name])));
}

/** Each in one request: a bill that showed as paid before its payments arrived could be paid again. */
export async function updateBills(upload: Upload, bills: readonly TransactionV2[], remote: RemoteRows): Promise<void> {
  if (bills.length === 0) return;
  const writer = billWriter(upload, bills, remote);
  const changes = bills.map((bill) => {
    const there = remote.get(bill.id) ?? {};
    return { row: { transaction_id: bill.id, ...changedColumns(upload, bill, there) }, seen: guardOf(there) };
  });
  await updateRows(writer, changes);
  withdrawOffers(
    upload,
    'TransactionV2',
    bills.map(({ id }) => id),
  );
}
