import type { TransactionStatus, TransactionV2 } from '@/core/database';

/** Ordered or sold, and not taken back or moved away. Only such a line holds stock. */
export function isLive({ status }: { readonly status: TransactionStatus }): boolean {
  return status === 'Unpaid' || status === 'Paid';
}

/** A bill that nobody has paid carries one payment without a name, or none. */
export function hasNamedPayment(bill: Pick<TransactionV2, 'payments' | 'quarnSubFuncId'>): boolean {
  return bill.quarnSubFuncId.length > 0 || bill.payments.some(({ payMethodName }) => payMethodName);
}

/** Vouchers can settle a bill without any payment. */
export function hasVoucherDiscount(bill: Pick<TransactionV2, 'voucherDiscBeforeTax' | 'voucherDiscAfterTax'>): boolean {
  return (bill.voucherDiscBeforeTax ?? 0) + (bill.voucherDiscAfterTax ?? 0) > 0;
}

/** Voided, merged or split by someone who knew of no payment. */
export function isClosedUnpaid(bill: TransactionV2): boolean {
  return ['Voided', 'Transferred', 'Split'].includes(bill.status) && !hasNamedPayment(bill) && !bill.wasVoidedPaid;
}

/** Refunded, or voided after it was paid. */
export function wasPaidBack({ status, wasVoidedPaid }: Pick<TransactionV2, 'status' | 'wasVoidedPaid'>): boolean {
  return status === 'Refunded' || (status === 'Voided' && Boolean(wasVoidedPaid));
}

/** The back end marks a gateway payment "Paid" by itself; such a bill has an amount and no payment on it yet. */
export function awaitsSettlement(bill: TransactionV2, grandTotal: number): boolean {
  if (bill.status !== 'Paid') return bill.status === 'Unpaid';
  return !hasNamedPayment(bill) && grandTotal > 0;
}
