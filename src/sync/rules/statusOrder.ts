import type { TransactionV2 } from '@/core/database';

/** What a bill or line can still become. A status that is not listed is final. */
const LATER_STATUSES = new Map([
  ['Unpaid', ['Paid', 'Voided', 'Refunded', 'Transferred', 'Split']],
  ['Paid', ['Voided', 'Refunded']],
]);
const CLOSED_STATUSES = ['Voided', 'Refunded', 'Transferred', 'Split'];

/** Whether the back end's row has gone where the local record cannot follow from, so that the local one is stale. */
export function isOverruled(localStatus: string, remoteStatus: unknown): boolean {
  if (typeof remoteStatus !== 'string' || remoteStatus === localStatus) return false;
  return CLOSED_STATUSES.includes(remoteStatus) || LATER_STATUSES.get(remoteStatus)?.includes(localStatus) === false;
}

/** Whether nobody would ever be asked to pay an unpaid line that stayed on this bill. */
export function strandsUnpaidLines(bill: TransactionV2): boolean {
  // The lines of a split bill stay unpaid for good: their copies were paid.
  if (bill.status === 'Unpaid' || bill.status === 'Split') return false;
  // The back end marks a gateway payment before this terminal completes the bill, lines included.
  const awaitsCompletion = bill.status === 'Paid' && !bill.payments.some(({ payMethodName }) => payMethodName);
  return !(awaitsCompletion && bill.gatewayAttempt);
}
