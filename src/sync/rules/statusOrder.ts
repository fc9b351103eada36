import type { TransactionStatus, TransactionV2, TransItemV2 } from '@/core/database';
import { hasNamedPayment } from '@/sales/rules/billStatus';
import type { Row } from './columns';
import { type BillOutcome, outcomeOfRow } from './pulledBillRows';

// Which of two versions of a bill or line holds: the one that is further along, and of two equals the back end's.
// The one exception: a payment holds against a void, merge or split that was made without knowing of it.

/** What a bill or line can still become. A status that is not listed is final. */
const LATER_STATUSES = new Map<string, TransactionStatus[]>([
  ['Unpaid', ['Paid', 'Voided', 'Refunded', 'Transferred', 'Split']],
  ['Paid', ['Voided', 'Refunded']],
]);
const CLOSED_STATUSES: string[] = ['Voided', 'Refunded', 'Transferred', 'Split'] satisfies TransactionStatus[];
const UNPAID_CLOSINGS: TransactionStatus[] = ['Voided', 'Transferred', 'Split'];

function isFurther(remoteStatus: unknown, localStatus: TransactionStatus): boolean {
  if (typeof remoteStatus !== 'string' || remoteStatus === localStatus) return false;
  return CLOSED_STATUSES.includes(remoteStatus) || LATER_STATUSES.get(remoteStatus)?.includes(localStatus) === false;
}

/** Voided, merged or split by someone who knew of no payment. */
export function isClosedUnpaid(bill: BillOutcome & Partial<Pick<TransactionV2, 'wasVoidedPaid'>>): boolean {
  return UNPAID_CLOSINGS.includes(bill.status) && !hasNamedPayment(bill) && !bill.wasVoidedPaid;
}

/** A correction changes a payment's method, and a void or refund its time; terminal, cashier and amount stay. */
function isSamePayment(local: TransactionV2, remote: BillOutcome): boolean {
  if (local.posId && remote.posId && local.posId !== remote.posId) return false;
  if (local.status === 'Paid' && remote.status === 'Paid' && remote.endDatetime)
    return local.endDatetime.getTime() === remote.endDatetime.getTime();
  return local.paymentUserName === remote.paymentUserName && local.totalPayAmt === remote.totalPayAmt;
}

/** Whether the bill was paid here while another payment reached the back end first. A platform's order is paid once. */
export function isSecondPayment(local: TransactionV2, row: Row | undefined): boolean {
  if (!row || local.synced || local.grabOutletId || !hasNamedPayment(local)) return false;
  const remote = outcomeOfRow(row);
  return remote.status !== 'Unpaid' && hasNamedPayment(remote) && !isSamePayment(local, remote);
}

/** Whether two terminals took the same order from a platform, and the other's record of it arrived first. */
export function isSecondRecordOfOrder(local: TransactionV2, row: Row): boolean {
  return Boolean(local.grabOutletId) && !isSamePayment(local, outcomeOfRow(row));
}

/** Whether the back end's row has gone where the local bill cannot follow from, so that the local one is stale. */
export function isBillOverruled(local: TransactionV2, row: Row | undefined): boolean {
  if (!row) return false;
  if (isSecondPayment(local, row)) return true;
  const remote = outcomeOfRow(row);
  if (isClosedUnpaid(remote) && hasNamedPayment(local) && local.status !== 'Unpaid') return false;
  if (isClosedUnpaid(local) && remote.status === 'Paid') return true;
  if (local.status !== remote.status) return isFurther(remote.status, local.status);
  if (local.grabOutletId) return isSecondRecordOfOrder(local, row);
  if (local.status === 'Transferred') return (local.transferredToTransId ?? '') !== remote.transferredToTransId;
  return local.status !== 'Unpaid' && hasNamedPayment(remote) && !hasNamedPayment(local);
}

/** As `isBillOverruled`, for a line. It goes by the line's local `bill`, so that must be brought up to date first. */
export function isLineOverruled(line: TransItemV2, bill: TransactionV2 | undefined, row: Row | undefined): boolean {
  if (!row || row.status === 'Unpaid') return false;
  const closedWith = line.status === bill?.status && line.status !== 'Unpaid' ? bill : undefined;
  const wasTakenOff = row.status === 'Voided' || row.status === 'Transferred';
  if (wasTakenOff && closedWith && hasNamedPayment(closedWith)) return false;
  if (row.status && row.transaction_id !== line.transactionId) return true;
  if (row.status === 'Paid' && line.status !== 'Paid') return !closedWith || isClosedUnpaid(closedWith);
  return isFurther(row.status, line.status);
}
