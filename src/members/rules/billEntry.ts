import type { MembershipTransaction, TransactionV2 } from '@/core/database';
import { paymentNotesIn } from '@/sync/rules/paymentNotes';
import { isReversed } from './balance';

/** Among a bill's entries, that of the payment which it shows. A second payment's was reversed before any refund. */
export function entryOfPayment(
  bill: Pick<TransactionV2, 'status' | 'endDatetime' | 'transactionRemark'>,
  entries: readonly MembershipTransaction[],
): MembershipTransaction | undefined {
  const inForce = entries.find((entry) => !isReversed(entry));
  if (inForce || paymentNotesIn(bill.transactionRemark).length === 0) return inForce ?? entries[0];
  if (bill.status === 'Paid') return undefined;
  return entries.find(({ rewardReversedAt }) => rewardReversedAt && rewardReversedAt >= bill.endDatetime);
}
