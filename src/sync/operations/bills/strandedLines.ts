import { type DatabaseReader, type TransactionV2, type TransItemV2, transItemsOf, type Write } from '@/core/database';
import { announce } from '@/sales/operations/announcements';
import { createTransaction } from '@/sales/operations/billCreation';
import { linesLeftBehind, STRANDING_STATUSES, strandsUnsentLines, successorIdOf } from '../../rules/strandedLines';
import { rowsOf } from '../foundations/fetchPaged';
import { recentWindowStart, takeBackendBills } from './billPull';
import { dueLines, type Upload } from './upload';

// One terminal can close a bill without knowing of lines that another has added. Nobody would be asked to pay those,
// so whoever finds them moves them to a new bill on that table. The kitchen has them and their stock is taken already.

export const billIdsOf = (lines: readonly TransItemV2[]) => [...new Set(lines.map((line) => line.transactionId))];

/**
 * Of two writes that cross, only the later one's sender is sure to see both, and the rows may not show that they
 * crossed. So its duty to search is stored, and outlives a lost request or a restart.
 */
export function oweLineSearch(tx: Write, billId: string): void {
  if (tx.get('TransactionV2', billId)) tx.update('TransactionV2', billId, { awaitsLineSearch: true });
}

export function billsAwaitingLineSearch(db: DatabaseReader, outletId: string) {
  return db.query('TransactionV2').where('outletId == $0 AND awaitsLineSearch == true', outletId);
}

/** The first successor that is open or yet to be made. Another terminal may have made one, and closed it since. */
async function findSuccessorId(upload: Upload, billId: string): Promise<string> {
  const id = successorIdOf(billId);
  await takeBackendBills(upload.terminal, upload.scope, [id]);
  const isClosed = (upload.terminal.db.get('TransactionV2', id)?.status ?? 'Unpaid') !== 'Unpaid';
  return isClosed ? findSuccessorId(upload, id) : id;
}

function openSuccessor({ terminal }: Upload, closed: TransactionV2, id: string): TransactionV2 {
  const { outletId, outletName, isAutoTable } = closed;
  createTransaction(terminal, closed, { id, isTest: false });
  return terminal.db.write((tx) => tx.update('TransactionV2', id, { outletId, outletName, isAutoTable }));
}

/** Gives the bills that took lines. `strandedOn` is asked again after the wait, during which selling goes on. */
async function moveLines(
  upload: Upload,
  billIds: Iterable<string>,
  strandedOn: (bill: TransactionV2) => TransItemV2[],
): Promise<string[]> {
  const { terminal } = upload;
  const stranded = (billId: string) => {
    const closed = terminal.db.get('TransactionV2', billId);
    const lines = closed ? strandedOn(closed) : [];
    return closed && lines.length > 0 ? { closed, lines } : undefined;
  };
  const successorIds: string[] = [];
  for (const billId of billIds) {
    if (!stranded(billId)) continue;
    const id = await findSuccessorId(upload, billId);
    const found = stranded(billId);
    if (!found) continue;
    terminal.db.write((tx) => {
      const bill = tx.get('TransactionV2', id) ?? openSuccessor(upload, found.closed, id);
      for (const before of found.lines) {
        const line = tx.update('TransItemV2', before.id, { transactionId: id, synced: false });
        announce(terminal, { type: 'lineChanged', origin: 'pos', bill, before, line });
      }
    });
    successorIds.push(id);
  }
  return successorIds;
}

/** Moves unpaid lines that the back end lacks, so that whoever closed their bill cannot have known them. */
export function moveUnsentLines(upload: Upload, billIds: readonly string[], unknownIds: ReadonlySet<string>) {
  return moveLines(upload, billIds, (bill) =>
    strandsUnsentLines(bill)
      ? dueLines(upload, [bill.id]).filter(({ id, status }) => status === 'Unpaid' && unknownIds.has(id))
      : [],
  );
}

/** Moves the outlet's recent lines that stand unpaid on closed bills in the back end. Gives the bills to send. */
export async function moveLinesLeftBehind(upload: Upload): Promise<string[]> {
  const { terminal, scope } = upload;
  const query = scope
    .selectOwned('transaction_items', 'id, transaction_id, transactions!inner(outlet_id, status)')
    .eq('status', 'Unpaid')
    .gte('created_at', recentWindowStart(terminal.now()).toISOString())
    .eq('transactions.outlet_id', scope.outletId)
    .in('transactions.status', STRANDING_STATUSES);
  const rows = rowsOf('transaction_items', await query);
  const [lineIds, billIds] = [
    new Set(rows.map(({ id }) => id)),
    new Set(rows.map((row) => String(row.transaction_id))),
  ];
  await takeBackendBills(terminal, scope, billIds);
  const successorIds = await moveLines(upload, billIds, (bill) =>
    linesLeftBehind(bill, transItemsOf(terminal.db, bill.id).all()).filter(({ id }) => lineIds.has(id)),
  );
  scope.generation.assertCurrent();
  // The caller's turn has kept other uploads out, so the search has seen all that these bills were waiting for.
  const searched = billsAwaitingLineSearch(terminal.db, scope.outletId).keys();
  terminal.db.write((tx) => {
    for (const id of searched) tx.update('TransactionV2', id, { awaitsLineSearch: false });
  });
  return successorIds;
}
