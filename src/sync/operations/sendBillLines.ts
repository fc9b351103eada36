import type { TransactionV2, TransItemV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { announce } from '@/sales/operations/announcements';
import { createTransaction } from '@/sales/operations/billCreation';
import { type TransItemRow, toTransItemRow } from '../rules/billRows';
import { isOverruled, strandsUnpaidLines } from '../rules/statusOrder';
import { takeBackendBill } from './billPull';
import { connectedSocket } from './realtimeNotices';
import { catchUpWithBills, isSameRow, readRemote, sendBills, type Upload } from './sendBills';
import { upsertRows } from './upsertRows';

const TRANSACTION_ITEMS = { table: 'transaction_items', keyColumn: 'id' };

const billIdsOf = (lines: readonly TransItemV2[]) => [...new Set(lines.map((line) => line.transactionId))];

function rowOf({ terminal, scope }: Upload, line: TransItemV2): TransItemRow {
  const outletId = terminal.db.get('TransactionV2', line.transactionId)?.outletId || scope.outletId;
  return toTransItemRow(line, scope.ownerId, outletId);
}

/** The kitchen has the lines already, and their stock is taken: only the bill is new. */
function moveToNewBill(terminal: Terminal, closed: TransactionV2, lines: readonly TransItemV2[]): void {
  const { outletId, outletName, isAutoTable } = closed;
  terminal.db.write((tx) => {
    const { id } = createTransaction(terminal, closed, { isTest: false });
    const bill = tx.update('TransactionV2', id, { outletId, outletName, isAutoTable });
    for (const before of lines) {
      const line = tx.update('TransItemV2', before.id, { transactionId: id, synced: false });
      announce(terminal, { type: 'lineChanged', origin: 'pos', bill, before, line });
    }
  });
}

/** Unpaid lines that the back end never had were not on the bill when it was closed, and would never be paid. */
function rescueStrandedLines(upload: Upload, unknownUnpaid: readonly TransItemV2[]): { leftBehind: TransItemV2[] } {
  const leftBehind: TransItemV2[] = [];
  for (const billId of billIdsOf(unknownUnpaid)) {
    const bill = upload.terminal.db.get('TransactionV2', billId);
    if (!bill || !strandsUnpaidLines(bill)) continue;
    const lines = unknownUnpaid.filter((line) => line.transactionId === billId);
    try {
      moveToNewBill(upload.terminal, bill, lines);
    } catch (error) {
      upload.failures.push(error);
      leftBehind.push(...lines);
    }
  }
  return { leftBehind };
}

function recordAccepted(upload: Upload, rows: TransItemRow[]): void {
  const { terminal, accepted } = upload;
  const [first] = rows;
  if (!first) return;
  terminal.db.write((tx) => {
    for (const sent of rows) {
      accepted.add(sent.id);
      const now = tx.get('TransItemV2', sent.id);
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
  const remote = await readRemote(scope, TRANSACTION_ITEMS, dueIds);
  const isStale = (line: TransItemV2) => isOverruled(line.status, remote.get(line.id)?.status);
  const unknownUnpaid = () => dueOf(dueIds).filter((line) => line.status === 'Unpaid' && !remote.has(line.id));

  for (const billId of billIdsOf(dueOf(dueIds).filter(isStale))) await takeBackendBill(terminal, scope, billId);
  await catchUpWithBills(upload, billIdsOf(unknownUnpaid()));
  const { leftBehind } = rescueStrandedLines(upload, unknownUnpaid());
  await sendBills(upload, billIdsOf(dueOf(dueIds)));

  const rows = dueOf(dueIds)
    .filter((line) => !isStale(line) && !leftBehind.some(({ id }) => id === line.id))
    .map((line) => rowOf(upload, line));
  await upsertRows(scope, TRANSACTION_ITEMS, rows, {
    onAccepted(keys) {
      const accepted = rows.filter(({ id }) => keys.includes(id));
      recordAccepted(upload, accepted);
    },
    onRefused: (error) => upload.failures.push(error),
  });
}
