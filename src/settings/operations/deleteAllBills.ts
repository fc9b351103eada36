import { CLEAR_CART_ITEM } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { billsWithAttempts } from '@/gateways/operations/attempts';
import { markReceiptNumber } from '@/sales/operations/billCreation';
import { leaveBill } from '@/sales/operations/openBill';
import { readActiveOperator } from '@/session/operations/activeOperator';
import { allRecordsBut } from '@/session/operations/keptRecords';
import { offerUnsentSales } from '@/sync/operations/bills/billUpload';
import { endGeneration } from '@/sync/operations/foundations/generation';
import { forgetSyncCursors } from '@/sync/operations/foundations/syncCursors';
import { tryPush } from '@/sync/operations/runs/fullPush';

async function handOverSales(terminal: Terminal): Promise<boolean> {
  if (!(await terminal.backend.checkNetwork())) return false;
  await tryPush(terminal);
  return offerUnsentSales(terminal).catch((error) => {
    console.error('The sales were not uploaded, and so not deleted:', error);
    return false;
  });
}

/**
 * Deletes the bills and lines of every outlet, once the back end has taken or refused each. A bill with a payment under
 * way at a gateway stays, or that money would come to nothing. Throws when the disk fails.
 */
export async function deleteAllBills(terminal: Terminal): Promise<'deleted' | 'notAllowed' | 'notUploaded'> {
  const { db, store } = terminal;
  if (!readActiveOperator(terminal).effectiveOperator?.isManager) return 'notAllowed';
  if (!(await handOverSales(terminal))) return 'notUploaded';

  // No waiting until the bills are gone, or one could be made that was never offered.
  markReceiptNumber(terminal);
  endGeneration(terminal);
  const paying = billsWithAttempts(db);
  const theirLines = db.query('TransItemV2').where('transactionId IN $0', paying.keys());
  db.clearAllBut([...allRecordsBut(db, ['TransactionV2', 'TransItemV2', 'WaitingDocket']), paying, theirLines]);
  leaveBill(terminal);
  store.dispatch(CLEAR_CART_ITEM());
  await forgetSyncCursors(terminal);
  return 'deleted';
}
