import type { TransactionV2 } from '@/core/database';

export type TransactionStatus = 'Unpaid' | 'Paid' | 'Voided' | 'Refunded' | 'Transferred' | 'Split';

/** Ordered or sold, and not taken back or moved away. Only such a line holds stock. */
export function isLive({ status }: { readonly status: string }): boolean {
  return status === 'Unpaid' || status === 'Paid';
}

/** The back end marks a gateway payment "Paid" by itself; such a bill has an amount and no payment on it yet. */
export function awaitsSettlement(bill: TransactionV2, grandTotal: number): boolean {
  if (bill.status !== 'Paid') return bill.status === 'Unpaid';
  const hasPayment = bill.quarnSubFuncId.length > 0 || bill.payments.some(({ payMethodName }) => payMethodName);
  return !hasPayment && grandTotal > 0;
}
