import type { TransItemV2 } from '@/core/database';
import { type TransItemRow, toTransItemRow } from '../../rules/billRows';
import { announceBills } from '../realtime/realtimeNotices';
import { closeRows, insertRows, updateRows } from './guardedWrites';
import { retakeStock } from './overruledBills';
import { oweLineSearch } from './strandedLines';
import { isSameRow, type RemoteRows, readRemote, type Upload, writerOf } from './upload';

const TRANSACTION_ITEMS = { table: 'transaction_items', keyColumn: 'id' };

export function readRemoteLines(upload: Upload, ids: readonly string[]): Promise<RemoteRows> {
  return readRemote(upload, TRANSACTION_ITEMS, ids, 'id, status, transaction_id');
}

function rowOf({ terminal, scope }: Upload, line: TransItemV2): TransItemRow {
  const outletId = terminal.db.get('TransactionV2', line.transactionId)?.outletId || scope.outletId;
  return toTransItemRow(line, scope.ownerId, outletId);
}

function lineWriter(upload: Upload, rows: readonly TransItemRow[], remote: RemoteRows) {
  const { db } = upload.terminal;
  return writerOf(upload, TRANSACTION_ITEMS, rows, (first, taken) => {
    const billIds = [...new Set(taken.map((row) => row.transaction_id))];
    db.write((tx) => {
      for (const sent of taken) {
        const now = tx.get('TransItemV2', sent.id);
        if (now && isSameRow(rowOf(upload, now), sent)) tx.update('TransItemV2', sent.id, { synced: true });
        if (now && sent.status === 'Paid' && remote.get(sent.id)?.status === 'Voided') retakeStock(tx, now);
      }
      for (const id of billIds) oweLineSearch(tx, id);
    });
    announceBills(upload.terminal, 'update_transaction_item', {
      outlet_id: first.outlet_id,
      transactionId: billIds,
      itemIds: taken.map(({ id }) => id),
    });
  });
}

/** Sends one chunk of lines. Those of a payment, a void or a merge go together; an edit goes by itself. */
export async function sendBillLines(upload: Upload, lines: readonly TransItemV2[], remote: RemoteRows): Promise<void> {
  const rows = lines.map((line) => rowOf(upload, line));
  const writer = lineWriter(upload, rows, remote);
  const known = rows.flatMap((row) => {
    const there = remote.get(row.id);
    if (!there) return [];
    const { status, transaction_id } = there;
    return { row, seen: row.status === 'Unpaid' ? { status, transaction_id } : { status } };
  });
  await insertRows(
    writer,
    rows.filter(({ id }) => !remote.has(id)),
  );
  await updateRows(
    writer,
    known.filter(({ row }) => row.status === 'Unpaid'),
  );
  await closeRows(
    writer,
    known.filter(({ row }) => row.status !== 'Unpaid'),
  );
}
