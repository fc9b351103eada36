import { type TransactionV2, type TransItemV2, transItemsOf, type Write } from '@/core/database';
import { recordTillReversal } from '@/till/operations/tillEntries';
import { isLive } from '../rules/billStatus';
import { SalesError } from '../rules/salesError';
import { unitsLeft } from '../rules/splitBill';
import { announce } from './announcements';
import { reverseBookingsOf } from './billBookings';
import { changeBill, requireBill, type Seller, updateBill } from './bills';
import { updateLine } from './orderLines';
import { mainBillOf, paidUnitsOn } from './paidParts';
import { adjustStock } from './stockCounts';

/** Units that a split part has paid are that part's to give back. */
function returnStock(tx: Write, bill: TransactionV2, lines: readonly TransItemV2[]): void {
  const paid = paidUnitsOn(tx, bill);
  for (const line of lines) adjustStock(tx, bill, line.itemId, unitsLeft(line, paid));
}

/**
 * Voids or refunds a bill with its lines, stock, till entry, vouchers and member's balance. Doing the same again does
 * nothing, and neither stock nor money goes back twice.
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
      returnStock(tx, before, liveLines);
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
