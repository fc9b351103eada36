import type { TransactionV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { reverseEntriesOfBill, reverseOwnEntriesOfBill } from '@/members/operations/reversal';
import { reverseOwnRedemptions, reverseRedemptionsForTransaction } from '@/vouchers/operations/redemptions';
import { awaitsSettlement, hasNamedPayment, hasVoucherDiscount } from '../rules/billStatus';
import { knownVersionOf } from '../rules/knownVersion';
import type { Seller } from './bills';

/**
 * Paid here, and not yet taken by the back end, where another terminal's payment of the same bill may stand. Or a gateway
 * alone has called the bill paid: whoever took that money has booked it, and is still to send the payment.
 */
export function mayHaveComeSecond({ store }: Pick<Terminal, 'store'>, bill: TransactionV2): boolean {
  if (!hasNamedPayment(bill) && !hasVoucherDiscount(bill)) return true;
  const known = knownVersionOf(bill);
  const isPaymentKnown = known !== undefined && !awaitsSettlement(known, known.grandTotal);
  return !isPaymentKnown && bill.posId === store.getState().generalSetting.isSelected_POSID;
}

/**
 * Undoes what a bill's payment did to members and vouchers. While it may have come second, what other terminals booked
 * on the bill stands; the upload that finds it the first calls this again.
 */
export function reverseBookingsOf(terminal: Seller, bill: TransactionV2): void {
  const by = terminal.store.getState().userAuth.userName || null;
  if (mayHaveComeSecond(terminal, bill)) {
    reverseOwnRedemptions(terminal, bill.id, by);
    reverseOwnEntriesOfBill(terminal, bill.id, {});
  } else {
    reverseRedemptionsForTransaction(terminal, bill.id, by);
    reverseEntriesOfBill(terminal, bill.id);
  }
}
