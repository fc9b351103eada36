/*
 * Uploads the lines that still wait on this terminal and records which of them the back end took.
 * `sendBillLines` compares them with the back end's state, settles the bills they belong to, and
 * only then upserts the lines. Between the steps it carries over just the ids and that first
 * remote answer. Results gather in the caller's `Upload`, taken ids in `accepted` and refusals in
 * `failures`.
 */
import type { TransItemV2 } from '@/core/database';
import { type TransItemRow, toTransItemRow } from '../rules/billRows';
import { isOverruled } from '../rules/statusOrder';
import { takeBackendBill } from './billPull';
import { connectedSocket } from './realtimeNotices';
import { catchUpWithBills, isSameRow, readRemote, sendBills, type Upload } from './sendBills';
import { billIdsOf, moveStrandedLines } from './strandedLines';
import { upsertRows } from './upsertRows';

const TRANSACTION_ITEMS = { table: 'transaction_items', keyColumn: 'id' };

function rowOf({ terminal, scope }: Upload, line: TransItemV2): TransItemRow {
  // A missing bill, or one with an empty outlet id, falls back to the outlet of the scope.
  const outletId = terminal.db.get('TransactionV2', line.transactionId)?.outletId || scope.outletId;
  return toTransItemRow(line, scope.ownerId, outletId);
}

function recordAccepted(upload: Upload, rows: TransItemRow[]): void {
  const { terminal, accepted } = upload;
  const [first] = rows;
  if (!first) return;
  terminal.db.write((tx) => {
    for (const sent of rows) {
      accepted.add(sent.id);
      const now = tx.get('TransItemV2', sent.id);
      // A line edited while its row was under way builds a different row now, so it stays unsynced
      // for a later push.
      if (now && isSameRow(rowOf(upload, now), sent)) tx.update('TransItemV2', sent.id, { synced: true });
    }
  });
  const socket = connectedSocket(terminal.backend);
  socket?.emit('update_transaction_item', {
    outlet_id: first.outlet_id,
    transactionId: [...new Set(rows.map((row) => row.transaction_id))],
    itemIds: rows.map(({ id }) => id),
    senderId: socket.id,
  });
}

/** As `sendBills`, for lines. Their unsent bills go first: the back end takes no line without its bill. */
export async function sendBillLines(upload: Upload, ids: readonly string[], force = false): Promise<void> {
  const { terminal, scope } = upload;
  const dueOf = (keys: readonly string[]) =>
    keys
      .flatMap((id) => terminal.db.get('TransItemV2', id) ?? [])
      .filter((line) => !line.isTest && (force || !line.synced));

  // Selling goes on during every wait below, so the lines are read anew after each.
  const dueIds = dueOf(ids).map(({ id }) => id);
  const remote = await readRemote(scope, TRANSACTION_ITEMS, dueIds, ['transaction_id']);
  const isStale = (line: TransItemV2) => isOverruled(line.status, remote.get(line.id)?.status);
  const unknownUnpaid = () => dueOf(dueIds).filter((line) => line.status === 'Unpaid' && !remote.has(line.id));

  // The back end may hold a stale line on another bill than this terminal does.
  const remoteBillOf = (line: TransItemV2) => String(remote.get(line.id)?.transaction_id);
  // The set takes each bill over once, however many stale lines point to it.
  for (const billId of new Set(dueOf(dueIds).filter(isStale).map(remoteBillOf)))
    await takeBackendBill(terminal, scope, billId);
  // Bills overruled by the back end are taken over before any line is moved, and the second call
  // reads the lines anew.
  await catchUpWithBills(upload, billIdsOf(unknownUnpaid()));
  moveStrandedLines(terminal, unknownUnpaid());
  // `force` is not passed on, so a bill that is already synced does not go out again with its
  // lines.
  await sendBills(upload, billIdsOf(dueOf(dueIds)));

  const rows = dueOf(dueIds)
    .filter((line) => !isStale(line))
    .map((line) => rowOf(upload, line));
  await upsertRows(scope, TRANSACTION_ITEMS, rows, {
    onAccepted(keys) {
      const accepted = rows.filter(({ id }) => keys.includes(id));
      recordAccepted(upload, accepted);
    },
    onRefused: (error) => upload.failures.push(error),
  });
}
