/*
 * Moves an unpaid bill to another table, or folds several bills into one that is open on a table.
 * Either way the rows change inside a database write, which also announces the bill before and
 * after along with its lines. A merge keeps the source rows: their lines are copied to the target,
 * then lines and bill are marked as transferred.
 */
import type { TransactionV2 } from '@/core/database';
import { mergedCopyIdOf } from '../rules/derivedIds';
import { SalesError } from '../rules/salesError';
import { announce } from './announcements';
import { openBillsOnTable, requireUnpaidBill, type Seller, unpaidLinesOf, updateBill } from './bills';
import { submitCart } from './cart';
import { copyLine, kitchenLink, updateLine } from './orderLines';
import { refusePaidParts } from './paidParts';

export function updateTransactionTable(
  terminal: Seller,
  billId: string,
  { tableId, tableName, quarnTableId }: Pick<TransactionV2, 'tableId' | 'tableName' | 'quarnTableId'>,
): void {
  terminal.db.write((tx) => {
    const before = requireUnpaidBill(tx, billId);
    // A numbered order becomes its table's.
    const bill = updateBill(tx, billId, { tableId, tableName, quarnTableId, isAutoTable: false });
    announce(terminal, { type: 'billMoved', origin: 'pos', before, bill, lines: unpaidLinesOf(tx, billId).all() });
  });
}

function mergeInto(terminal: Seller, before: TransactionV2, targets: readonly TransactionV2[]): void {
  const target = targets.find(({ isTest }) => Boolean(isTest) === Boolean(before.isTest));
  // Open bills that are all of the other kind, test or real, give a different error from a table
  // without any.
  if (!target) throw new SalesError(targets.length > 0 ? 'mixesTestAndReal' : 'billNotFound');
  terminal.db.write((tx) => {
    refusePaidParts(tx, before);
    const moving = unpaidLinesOf(tx, before.id).all();
    // A copy is there already when another terminal's merge of this bill has arrived in part.
    const copies = moving
      .map((line) => ({ line, id: mergedCopyIdOf(line.id) }))
      .filter(({ id }) => !tx.get('TransItemV2', id))
      .map(({ line, id }) => copyLine(tx, line, { id, transactionId: target.id, ...kitchenLink(line) }));
    // Marks every moved line, also one whose copy was there already. With five lines and two
    // earlier copies, five are transferred and `copies` holds three.
    const lines = moving.map(({ id }) => updateLine(tx, id, { status: 'Transferred' }));
    const bill = updateBill(tx, before.id, { status: 'Transferred', transferredToTransId: target.id });
    announce(terminal, { type: 'billMerged', origin: 'pos', before, bill, target, lines, copies });
  });
}

/** Folds the bills into the open bill of that table, all or none. The cart goes onto its own bill first. */
export function mergeTransactionTable(terminal: Seller, sourceIds: readonly string[], targetTableId: string): void {
  terminal.db.write((tx) => {
    const openId = terminal.store.getState().openTrans.transactionId;
    // A merge moves only the lines it finds on the bill, so the cart's must be there before.
    if (openId) submitCart(terminal, openId);
    // A source that is already on that table must not become its own target.
    const targets = openBillsOnTable(tx, targetTableId).where('NOT id IN $0', sourceIds).all();
    for (const sourceId of sourceIds) mergeInto(terminal, requireUnpaidBill(tx, sourceId), targets);
  });
}
