import type { TransactionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { announce } from '@/sales/operations/announcements';
import { type TransactionRow, toTransactionRow } from '../rules/billRows';
import { isOverruled, strandsUnpaidLines } from '../rules/statusOrder';
import { takeBackendBill } from './billPull';
import type { CompanyScope } from './companyScope';
import { type Row, rowsOf } from './fetchPaged';
import { connectedSocket } from './realtimeNotices';
import { rescueUnseenLines } from './strandedLines';
import { upsertRows } from './upsertRows';

/** One attempt to upload, and what has come of it so far. */
export interface Upload {
  terminal: Terminal;
  scope: CompanyScope;
  /** The ids of the bills and lines that the back end took. */
  accepted: Set<string>;
  /** Why single records stayed behind. */
  failures: unknown[];
}

const TRANSACTIONS = { table: 'transactions', keyColumn: 'transaction_id', newerColumn: 'pos_id' };

/** Gateways report to the back end, so it may know more of these than the terminal does. */
const GATEWAY_COLUMNS = [
  'paymentGateway_transId',
  'paymentGateway_type',
  'paymentGateway_orderId',
  'paymentGateway_transStatus',
  'paymentGateway_paymentMethod',
] as const;

export const isSameRow = (one: Row, other: Row) => JSON.stringify(one) === JSON.stringify(other);

/** The status and the named columns of those records that the back end has, by key. */
export async function readRemote(
  scope: CompanyScope,
  { table, keyColumn }: { table: string; keyColumn: string },
  keys: readonly string[],
  columns: readonly string[] = [],
): Promise<Map<string, Row>> {
  if (keys.length === 0) return new Map();
  const query = scope.selectOwned(table, [keyColumn, 'status', ...columns].join(', ')).in(keyColumn, keys);
  const rows = rowsOf(table, await query);
  scope.generation.assertCurrent();
  return new Map(rows.map((row) => [String(row[keyColumn]), row]));
}

/** Reads the back end's side of these bills, and takes over those that were closed behind this terminal's back. */
export async function catchUpWithBills({ terminal, scope }: Upload, ids: readonly string[]): Promise<Map<string, Row>> {
  const remote = await readRemote(scope, TRANSACTIONS, ids, GATEWAY_COLUMNS);
  for (const [id, { status }] of remote) {
    const local = terminal.db.get('TransactionV2', id);
    if (!local || !isOverruled(local.status, status)) continue;
    console.warn(`Bill ${local.receiptNo} is "${local.status}" here but "${status}" in the back end, which holds.`);
    await takeBackendBill(terminal, scope, id);
  }
  return remote;
}

function withGatewayColumns(row: TransactionRow, remote: Row | undefined): Row {
  return { ...row, ...Object.fromEntries(GATEWAY_COLUMNS.map((name) => [name, row[name] ?? remote?.[name] ?? null])) };
}

function recordAccepted({ terminal, scope, accepted }: Upload, bills: TransactionV2[]): void {
  const [first] = bills;
  if (!first) return;
  terminal.db.write((tx) => {
    for (const sent of bills) {
      accepted.add(sent.id);
      const now = tx.get('TransactionV2', sent.id);
      const isUnchanged = now && isSameRow(toTransactionRow(now, scope.ownerId), toTransactionRow(sent, scope.ownerId));
      if (isUnchanged) tx.update('TransactionV2', sent.id, { synced: true });
    }
    announce(terminal, { type: 'uploaded', bills });
  });
  const socket = connectedSocket(terminal.backend);
  const transactionId = bills.map(({ id }) => id);
  socket?.emit('update_transaction', { outlet_id: first.outletId, transactionId, itemIds: [], senderId: socket.id });
}

/** Sends some bills as they are now, in the caller's turn. Throws when the back end cannot be read or reached. */
export async function sendBills(upload: Upload, ids: readonly string[], force = false): Promise<void> {
  const { terminal, scope } = upload;
  const dueOf = (keys: readonly string[]) =>
    keys
      .flatMap((id) => terminal.db.get('TransactionV2', id) ?? [])
      .filter((bill) => !bill.isTest && (force || !bill.synced));

  const dueIds = dueOf(ids).map(({ id }) => id);
  const remote = await catchUpWithBills(upload, dueIds);
  const closing = dueOf(dueIds).filter((bill) => remote.get(bill.id)?.status === 'Unpaid' && strandsUnpaidLines(bill));
  await rescueUnseenLines(
    terminal,
    scope,
    closing.map(({ id }) => id),
  );
  // Read again, since selling has gone on meanwhile.
  const bills = dueOf(dueIds).filter(({ id, status }) => !isOverruled(status, remote.get(id)?.status));
  const rows = bills.map((bill) => withGatewayColumns(toTransactionRow(bill, scope.ownerId), remote.get(bill.id)));
  await upsertRows(scope, TRANSACTIONS, rows, {
    onAccepted(keys) {
      const accepted = bills.filter(({ id }) => keys.includes(id));
      recordAccepted(upload, accepted);
    },
    onRefused: (error) => upload.failures.push(error),
  });
}
