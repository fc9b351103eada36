import { type DatabaseReader, posDetailsOf, type TransactionV2, transItemsOf, type Write } from '@/core/database';
import type { RootState } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { unsentChanges } from '../rules/knownVersion';
import { SalesError } from '../rules/salesError';
import { announce, type BillChange } from './announcements';

/** What selling needs of a terminal. The back end is not part of it. */
export type Seller = Pick<Terminal, 'db' | 'store' | 'now'>;

export function requireBill(db: DatabaseReader, billId: string): TransactionV2 {
  const bill = db.get('TransactionV2', billId);
  if (!bill) throw new SalesError('billNotFound');
  return bill;
}

/** A bill that was closed meanwhile, perhaps on another terminal, is as good as gone. */
export function requireUnpaidBill(db: DatabaseReader, billId: string): TransactionV2 {
  const bill = requireBill(db, billId);
  if (bill.status !== 'Unpaid') throw new SalesError('billNotFound');
  return bill;
}

/** The bill that this one was merged into in the end, as far as this terminal knows; itself when it was not. */
export function billTakingOver(db: DatabaseReader, bill: TransactionV2): TransactionV2 {
  const passed = new Set<string>();
  let last = bill;
  // Two terminals can merge two bills into each other.
  while (last.status === 'Transferred' && !passed.has(last.id)) {
    passed.add(last.id);
    last = db.get('TransactionV2', last.transferredToTransId) ?? last;
  }
  return last;
}

export function unpaidLinesOf(db: DatabaseReader, billId: string) {
  return transItemsOf(db, billId).where("status == 'Unpaid'");
}

/** Two terminals can each open a bill on one table; in this order they all pick the same one first. */
export function openBillsOnTable(db: DatabaseReader, tableId: string) {
  return db
    .query('TransactionV2')
    .where("tableId == $0 AND status == 'Unpaid'", tableId)
    .sort('startDatetime')
    .sort('id');
}

export function selectedPos({ db, store }: Pick<Terminal, 'db' | 'store'>) {
  return posDetailsOf(db, store.getState().generalSetting.isSelected_POSID)
    .select(['id_int', 'TblType', 'TblLayoutType', 'TblAutoOnly'])
    .first();
}

export function sellingCurrency({ generalSetting, displaySettings }: RootState): string {
  return generalSetting.currency || displaySettings.currency_name || 'MYR';
}

/** Every change of a bill waits for its upload. */
export function updateBill(tx: Write, billId: string, changes: Partial<TransactionV2>): TransactionV2 {
  return tx.update('TransactionV2', billId, unsentChanges(requireBill(tx, billId), changes));
}

export function changeBill(
  terminal: Pick<Terminal, 'db'>,
  before: TransactionV2,
  change: BillChange,
  changes: Partial<TransactionV2>,
): TransactionV2 {
  return terminal.db.write((tx) => {
    const bill = updateBill(tx, before.id, changes);
    announce(terminal, { type: 'billChanged', origin: 'pos', before, bill, change });
    return bill;
  });
}
