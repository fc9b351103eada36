import { type TransactionV2, type TransItemV2, transItemsOf, type Write } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { updateBill } from '@/sales/operations/bills';
import { completeSplitTransaction, isPaidUpInParts, partLinesOf } from '@/sales/operations/paidParts';
import { isSameOrder } from '@/sales/rules/splitBill';
import { successorIdOf } from '../../rules/strandedLines';
import { takeBackendBills } from './billPull';
import { billIdsOf } from './lineSearches';
import { readRemoteLines } from './sendBillLines';
import type { Upload } from './upload';

// A line that a closing has missed moves to another bill, while a third terminal may have taken a part for it.

/** The parts that have paid some units of these lines go on paying them wherever they are. */
export function listParts(
  terminal: Terminal,
  tx: Write,
  bill: TransactionV2,
  closed: TransactionV2,
  lines: readonly TransItemV2[],
): boolean {
  const paying = partLinesOf(tx, closed).filter((partLine) => lines.some((line) => isSameOrder(partLine, line)));
  const paidSplitTransIds = [...new Set([...bill.paidSplitTransIds, ...billIdsOf(paying)])];
  if (paidSplitTransIds.length === bill.paidSplitTransIds.length) return false;
  if (isPaidUpInParts(tx, updateBill(tx, bill.id, { paidSplitTransIds }))) completeSplitTransaction(terminal, bill.id);
  return true;
}

/** This terminal may have moved a line that a part has paid, or have been paid for one that has moved. */
export async function takeMovedLines(upload: Upload, searched: readonly string[]): Promise<void> {
  const { terminal, scope } = upload;
  const { db } = terminal;
  const closedBills = () =>
    searched.flatMap((id) => db.get('TransactionV2', id) ?? []).filter(({ status }) => status !== 'Unpaid');
  const passedOn = closedBills().filter(({ id, transferredToTransId }) =>
    db.get('TransactionV2', transferredToTransId || successorIdOf(id)),
  );
  await takeBackendBills(
    terminal,
    scope,
    passedOn.map(({ id }) => id),
  );
  const lineIds = closedBills().flatMap((bill) =>
    partLinesOf(db, bill).flatMap(({ splitFromId }) => splitFromId ?? []),
  );
  const places = new Set(
    [...(await readRemoteLines(upload, lineIds)).values()].map((row) => String(row.transaction_id)),
  );
  await takeBackendBills(
    terminal,
    scope,
    [...places].filter((id) => !searched.includes(id)),
  );
}

/** A part goes on paying for lines that had moved to another bill before it was known there. */
export function followMovedLines(terminal: Terminal, billId: string): string[] {
  return terminal.db.write((tx) => {
    const closed = tx.get('TransactionV2', billId);
    if (!closed || closed.status === 'Unpaid') return [];
    const lines = transItemsOf(tx, billId).all();
    const leading = partLinesOf(tx, closed).filter((partLine) => !lines.some((line) => isSameOrder(partLine, line)));
    if (leading.length === 0) return [];
    const open = tx.query('TransactionV2').where("outletId == $0 AND status == 'Unpaid'", closed.outletId).all();
    return open.flatMap((bill) => {
      const unpaid = transItemsOf(tx, bill.id).where("status == 'Unpaid'").all();
      const moved = unpaid.filter((line) => leading.some((partLine) => isSameOrder(partLine, line)));
      return listParts(terminal, tx, bill, closed, moved) ? bill.id : [];
    });
  });
}
