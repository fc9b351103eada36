import { updateTransactionStatus } from './billReversal';
import type { Seller } from './bills';
import { findEmptyAutoTableDraft, findEmptyOrder, midnightBefore, startOrder } from './quickDrafts';

// A guest may hold the link of a quick order on which nothing was ordered yet.

/** Comes before a guest sees the order's link, which then works at once, or as soon as the terminal is online. */
export function startLinkedOrder(terminal: Seller, billId: string): void {
  terminal.db.write((tx) => {
    if (!findEmptyAutoTableDraft(tx, billId)) return;
    startOrder(terminal, billId);
    tx.update('TransactionV2', billId, { hasLinkOut: true });
  });
}

/** Comes when the back end's lines are here: no guest has ordered by these links, and their day is over. */
export function giveUpLinkedOrders(terminal: Seller): void {
  const { db, store } = terminal;
  const linked = db.query('TransactionV2').where("status == 'Unpaid' AND hasLinkOut == true");
  for (const id of linked.where('startDatetime < $0', midnightBefore(terminal.now())).keys()) {
    const isBeingFilled = store.getState().cartList.transactionId === id;
    if (!isBeingFilled && findEmptyOrder(db, id)) updateTransactionStatus(terminal, id, 'Voided');
  }
}
