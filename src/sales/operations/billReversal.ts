import { recordTillReversal } from '@/till/operations/tillEntries';
import { SalesError } from '../rules/salesError';
import { announce } from './announcements';
import { reverseBookingsOf } from './billBookings';
import { changeBill, requireBill, type Seller, updateBill } from './bills';
import { separateUnitsLeft, updateLine } from './orderLines';
import { completeSplitTransaction, isPaidUpInParts, mainBillOf } from './paidParts';
import { adjustStock } from './stockCounts';

/**
 * Voids or refunds a bill with its lines, stock, till entry, vouchers and member's balance. Doing the same again does
 * nothing, and neither stock nor money goes back twice. What parts of an open bill have paid stays sold.
 */
export function updateTransactionStatus(
  terminal: Seller,
  billId: string,
  status: 'Voided' | 'Refunded',
  refundRemarks = '',
): void {
  terminal.db.write((tx) => {
    const before = requireBill(tx, billId);
    if (before.status === status) return;
    if (before.status === 'Unpaid' && isPaidUpInParts(tx, before)) return completeSplitTransaction(terminal, billId);
    // Their goods and money went to other bills. Voided, a split bill's lines would look forgotten and be billed again.
    if (before.status === 'Split' || before.status === 'Transferred') throw new SalesError('billClosed');
    const taken = separateUnitsLeft(terminal, tx, before);

    const main = mainBillOf(tx, billId);
    if (main?.status === 'Unpaid') {
      // The units are to pay again on the main bill, which still holds their stock.
      changeBill(terminal, main, 'paidParts', {
        paidSplitTransIds: main.paidSplitTransIds.filter((id) => id !== billId),
        // Tells an upload that the bill has changed.
        endDatetime: terminal.now(),
      });
    } else {
      for (const { line } of taken) adjustStock(tx, before, line.itemId, line.qty);
    }

    const closed = { status, endDatetime: terminal.now() };
    const details = status === 'Refunded' ? { refundRemarks } : { wasVoidedPaid: before.status !== 'Unpaid' };
    const bill = updateBill(tx, billId, { ...closed, ...details });
    const lines = taken.map(({ line }) => updateLine(tx, line.id, closed));
    if (before.status === 'Paid') {
      recordTillReversal(terminal, bill, status === 'Refunded' ? 'refund' : 'void');
      reverseBookingsOf(terminal, before);
    }

    const event = { origin: 'pos', bill } as const;
    if (status === 'Refunded') return announce(terminal, { type: 'billRefunded', ...event, before, lines });
    announce(terminal, { type: 'billVoided', ...event, before });
    if (lines.length > 0)
      announce(terminal, {
        type: 'linesVoided',
        ...event,
        cause: 'bill',
        before: taken.map(({ orderedAs }) => orderedAs),
        lines,
      });
  });
}
