/*
 * Starts at one bill and follows its transfer target and successor id from bill to bill, then
 * reads the lines of the bills it found, in the order it reached them.
 */
import { type DatabaseReader, type TransactionV2, transItemsOf } from '@/core/database';
import type { BillFamily } from '@/kds/rules/billFamily';
import { successorIdOf } from '@/sync/rules/strandedLines';

/** The bill, and all that its lines can have gone on to. */
export function readBillFamily(db: DatabaseReader, billId: string): BillFamily {
  const bills = new Map<string, TransactionV2>();
  // A bill is entered before its links are followed, so two bills merged into each other end the
  // walk.
  function add(id: string | null) {
    const bill = db.get('TransactionV2', id);
    if (!bill || bills.has(bill.id)) return;
    bills.set(bill.id, bill);
    if (bill.status === 'Unpaid') return;
    add(bill.transferredToTransId);
    add(successorIdOf(bill.id));
  }
  add(billId);
  return { bills, lines: [...bills.keys()].flatMap((id) => transItemsOf(db, id).all()) };
}
