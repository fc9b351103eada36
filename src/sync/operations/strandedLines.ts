import type { TransItemV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { announce } from '@/sales/operations/announcements';
import { createTransaction } from '@/sales/operations/billCreation';
import { strandsUnpaidLines } from '../rules/statusOrder';
import { takeBackendBill } from './billPull';
import type { CompanyScope } from './companyScope';
import { fetchPaged } from './fetchPaged';

// One terminal can close a bill without knowing of lines that another has added. Nobody would be asked to pay those,
// so whichever of the two uploads last moves them to a new bill on that table.

export const billIdsOf = (lines: readonly TransItemV2[]) => [...new Set(lines.map((line) => line.transactionId))];

/** Moves those of the unpaid lines whose bill is closed. The kitchen has them and their stock is taken already. */
export function moveStrandedLines(terminal: Terminal, unpaid: readonly TransItemV2[]): void {
  for (const billId of billIdsOf(unpaid)) {
    const closed = terminal.db.get('TransactionV2', billId);
    if (!closed || !strandsUnpaidLines(closed)) continue;
    const { outletId, outletName, isAutoTable } = closed;
    terminal.db.write((tx) => {
      const { id } = createTransaction(terminal, closed, { isTest: false });
      const bill = tx.update('TransactionV2', id, { outletId, outletName, isAutoTable });
      for (const before of unpaid.filter((line) => line.transactionId === billId)) {
        const line = tx.update('TransItemV2', before.id, { transactionId: id, synced: false });
        announce(terminal, { type: 'lineChanged', origin: 'pos', bill, before, line });
      }
    });
  }
}

/** For bills that were closed here and are still open in the back end: moves the lines that the closing missed. */
export async function rescueUnseenLines(terminal: Terminal, scope: CompanyScope, billIds: string[]): Promise<void> {
  if (billIds.length === 0) return;
  const { db } = terminal;
  const billByLine = new Map<string, string>();
  await fetchPaged({
    table: 'transaction_items',
    buildPageQuery: () =>
      scope.selectOwned('transaction_items', 'id, transaction_id').in('transaction_id', billIds).eq('status', 'Unpaid'),
    cursorField: 'id',
    onPage(rows) {
      for (const row of rows) billByLine.set(String(row.id), String(row.transaction_id));
    },
  });

  const withUnknownLines = [...billByLine].filter(([id]) => !db.get('TransItemV2', id)).map(([, billId]) => billId);
  for (const billId of new Set(withUnknownLines)) await takeBackendBill(terminal, scope, billId);
  scope.generation.assertCurrent();
  const stillThere = [...billByLine]
    .flatMap(([id]) => db.get('TransItemV2', id) ?? [])
    .filter((line) => line.status === 'Unpaid' && line.transactionId === billByLine.get(line.id));
  moveStrandedLines(terminal, stillThere);
}
