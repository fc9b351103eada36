/*
 * Writes bills to the back end's transactions table, as inserts for bills it lacks and as
 * column-wise updates for bills it has. Callers read the remote rows first and hand the same map
 * to the update, which takes from it both the comparison and the guard values. Both paths share
 * one writer, which marks the bills as offered before a request and books the result locally
 * afterwards; the offers are withdrawn at the end.
 */
import type { TransactionV2 } from '@/core/database';
import { gatewayFields, isSame } from '../../rules/billMerge';
import { toTransactionRow } from '../../rules/billRows';
import type { Row } from '../../rules/columns';
import { backendVersionOf, hasBillMoved, offeredBill } from '../../rules/versions';
import { afterBillsArrived } from './arrivals';
import { insertRows, updateRows } from './guardedWrites';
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

/**
 * Call it before the request goes out, since it stores what is offered at once and not when rows
 * are taken. The callback reads the bill again, because it can have changed or gone while the
 * request ran; afterSending then gets both the sent and the present state.
 */
function billWriter(upload: Upload, bills: readonly TransactionV2[]) {
  const { terminal, scope } = upload;
  terminal.db.write((tx) => {
    for (const bill of bills) tx.update('TransactionV2', bill.id, { offered: offeredBill(bill) });
  });
  return writerOf(upload, TRANSACTIONS, bills, (taken) => {
    terminal.db.write((tx) => {
      for (const sent of taken) {
        const now = tx.get('TransactionV2', sent.id);
        if (now)
          tx.update(
            'TransactionV2',
            sent.id,
            afterSending(sent, now, (bill) => toTransactionRow(bill, scope.ownerId)),
          );
      }
      afterBillsArrived(terminal, tx, taken);
    });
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
  // Without a back end version to compare with, `before` is empty and each value is compared with
  // undefined.
  const theirs = backendVersionOf(bill, there, terminal.now());
  const before: Row = theirs ? toTransactionRow(theirs, scope.ownerId) : {};
  // Gateway fields are settled between both versions before the comparison, so a result that the
  // back end already holds isn't sent back as a change.
  const mine = theirs ? { ...bill, ...gatewayFields(bill, theirs) } : bill;
  const after = Object.entries(toTransactionRow(mine, scope.ownerId));
  return Object.fromEntries(after.filter(([name, value]) => !isSame(value, before[name])));
}

/** Each in one request: a bill that showed as paid before its payments arrived could be paid again. */
export async function updateBills(upload: Upload, bills: readonly TransactionV2[], remote: RemoteRows): Promise<void> {
  if (bills.length === 0) return;
  const writer = billWriter(upload, bills);
  const changes = bills.map((bill) => {
    const there = remote.get(bill.id) ?? {};
    // The key is put in by hand, since an unchanged column drops out: if only the remark differs,
    // the row is transaction_id and transaction_remarks.
    return { row: { transaction_id: bill.id, ...changedColumns(upload, bill, there) }, seen: guardOf(there) };
  });
  await updateRows(writer, changes);
  withdrawOffers(
    upload,
    'TransactionV2',
    bills.map(({ id }) => id),
  );
}
