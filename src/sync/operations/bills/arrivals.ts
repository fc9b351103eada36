import type { TransactionV2, TransItemV2, Write } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { announce } from '@/sales/operations/announcements';
import { reverseBookingsOf } from '@/sales/operations/billBookings';
import { wasPaidBack } from '@/sales/rules/billStatus';
import { knownVersionOf } from '@/sales/rules/knownVersion';
import { announceBills } from '../realtime/realtimeNotices';
import { tryPushRedemptions } from '../vouchers/redemptionUpload';
import { billIdsOf, oweLineSearch } from './lineSearches';

// What follows an upload. It happens when the answer comes, or else when the next upload finds that this one had arrived.

/** Now that the refund holds in the back end, so does it for what other terminals have booked on the bill. */
function finishRefund(terminal: Terminal, tx: Write, billId: string): void {
  const bill = tx.get('TransactionV2', billId);
  if (!bill) return;
  reverseBookingsOf(terminal, bill);
  tx.afterCommit(() => void tryPushRedemptions(terminal));
}

function closesHere(sent: TransactionV2): boolean {
  const known = knownVersionOf(sent);
  return !known || known.status === 'Unpaid' || (sent.status === 'Paid' && known.status !== 'Paid');
}

/** `sent` as they went up, with the versions that they replaced. */
export function afterBillsArrived(terminal: Terminal, tx: Write, sent: readonly TransactionV2[]): void {
  const [first] = sent;
  if (!first) return;
  for (const bill of sent) {
    if (closesHere(bill) && tx.get('TransactionV2', bill.id))
      tx.update('TransactionV2', bill.id, { wasClosedHere: bill.status !== 'Unpaid' });
    if (wasPaidBack(bill)) finishRefund(terminal, tx, bill.id);
    oweLineSearch(tx, bill.id);
  }
  announce(terminal, { type: 'uploaded', bills: sent });
  const notice = { outlet_id: first.outletId, transactionId: sent.map(({ id }) => id), itemIds: [] };
  tx.afterCommit(() => announceBills(terminal, 'update_transaction', notice));
}

/** As `afterBillsArrived`. */
export function afterLinesArrived(terminal: Terminal, tx: Write, sent: readonly TransItemV2[]): void {
  const billIds = billIdsOf(sent);
  const [firstId] = billIds;
  if (!firstId) return;
  // A line that has moved may have been paid, in a part, where it was.
  const leftIds = billIdsOf(sent.flatMap((line) => knownVersionOf(line) ?? []));
  for (const id of new Set([...billIds, ...leftIds])) oweLineSearch(tx, id);
  const { selectedOutlet_id } = terminal.store.getState().generalSetting;
  const outlet_id = tx.get('TransactionV2', firstId)?.outletId || selectedOutlet_id;
  const notice = { outlet_id, transactionId: billIds, itemIds: sent.map(({ id }) => id) };
  tx.afterCommit(() => announceBills(terminal, 'update_transaction_item', notice));
}
