import { transItemsOf } from '@/core/database';
import { recordTillReversal } from '@/till/operations/tillEntries';
import { isLive } from '../rules/billStatus';
import { SalesError } from '../rules/salesError';
import { announce } from './announcements';
import { reverseBookingsOf } from './billBookings';
import { changeBill, requireBill, type Seller, updateBill } from './bills';
import { updateLine, voidUnitsLeft } from './orderLines';
import { mainBillOf, paidUnitsOn } from './paidParts';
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
    if (before.status === 'Unpaid' && paidUnitsOn(tx, before).size > 0) return voidUnitsLeft(terminal, billId);
    // Their goods and money went to other bills. Voided, a split bill's lines would look forgotten and be billed again.
    if (before.status === 'Split' || before.status === 'Transferred') throw new SalesError('billClosed');
    const liveLines = transItemsOf(tx, billId).all().filter(isLive);

    const main = mainBillOf(tx, billId);
    if (main?.status === 'Unpaid') {
      // The units are to pay again on the main bill, which still holds their stock.
      changeBill(terminal, main, 'paidParts', {
        paidSplitTransIds: main.paidSplitTransIds.filter((id) => id !== billId),
      });
    } else {
      for (const { itemId, qty } of liveLines) adjustStock(tx, before, itemId, qty);
    }

    const closed = { status, endDatetime: terminal.now() };
    const details = status === 'Refunded' ? { refundRemarks } : { wasVoidedPaid: before.status !== 'Unpaid' };
    const bill = updateBill(tx, billId, { ...closed, ...details });
    const lines = liveLines.map(({ id }) => updateLine(tx, id, closed));
    if (before.status === 'Paid') {
      recordTillReversal(terminal, bill, status === 'Refunded' ? 'refund' : 'void');
      reverseBookingsOf(terminal, before);
    }

    const event = { origin: 'pos', bill } as const;
    if (status === 'Refunded') return announce(terminal, { type: 'billRefunded', ...event, before, lines });
    announce(terminal, { type: 'billVoided', ...event, before });
    if (lines.length > 0)
      announce(terminal, { type: 'linesVoided', ...event, cause: 'bill', before: liveLines, lines });
  });
}
