import { type DatabaseReader, newRecordId, type TransactionV2, type TransItemV2, transItemsOf } from '@/core/database';
import type { AppliedVoucher, PriceSummary, RootState } from '@/core/store';
import { memberOnBillOf } from '@/members/operations/membershipOnComplete';
import type { MemberOnBill } from '@/members/rules/points';
import { type BillFigures, priceBill } from '../rules/billPricing';
import { awaitsSettlement, isLive } from '../rules/billStatus';
import { type Settlement, settle } from '../rules/payments';
import type { CheckoutTerms } from '../rules/priceSummary';
import { SalesError } from '../rules/salesError';
import { linesOfPart } from '../rules/splitBill';
import { requireBill, type Seller, unpaidLinesOf } from './bills';
import { missingPartIds, paidUnitsOn, refusePaidParts } from './paidParts';

/** All that a completion depends on besides the bill, frozen as plain values: it can be stored and completed later. */
export interface CheckedCompletion {
  readonly billId: string;
  /** The bill that will be "Paid": the same one, or the part to be made. The same part is never made twice. */
  readonly paidBillId: string;
  readonly grandTotal: number;
  readonly terms: CheckoutTerms;
  /** Every voucher on the bill, each with its member and copy. */
  readonly vouchers: readonly AppliedVoucher[];
  readonly member?: MemberOnBill;
  /** The journal entry of a payment from a member's credit, which the redemptions then name. */
  readonly memberTransactionId?: string;
}

export interface PricedCompletion {
  bill: TransactionV2;
  /** In the order of `figures.lines`. For a split part, the main bill's lines cut to the chosen units. */
  lines: TransItemV2[];
  figures: BillFigures;
  settlement: Settlement;
}

export function checkoutTermsOf({ paymentPaidAmount, membership }: RootState): CheckoutTerms {
  return {
    paidAmountRecords: paymentPaidAmount.records,
    isSplit: paymentPaidAmount.isSplit,
    splitTransItem: paymentPaidAmount.splitTransItem,
    billDiscFeat: paymentPaidAmount.billDiscFeat,
    billDiscParam: paymentPaidAmount.billDiscParam,
    creditSelected: membership.creditSelected,
    pointsDiscountCents: membership.pointsDiscountCents,
    cashbackDiscountCents: membership.cashbackDiscountCents,
    voucherDiscountCents: membership.voucherDiscountCents,
    voucherDiscountBeforeTaxCents: membership.voucherDiscountBeforeTaxCents,
  };
}

function wholeBill(db: DatabaseReader, { billId, grandTotal }: CheckedCompletion) {
  const bill = requireBill(db, billId);
  if (!awaitsSettlement(bill, grandTotal)) throw new SalesError('billClosed');
  refusePaidParts(db, bill);
  return { bill, lines: transItemsOf(db, billId).all().filter(isLive) };
}

function partOfBill(db: DatabaseReader, { billId, paidBillId, terms }: CheckedCompletion) {
  const bill = db.get('TransactionV2', billId);
  if (db.get('TransactionV2', paidBillId)) throw new SalesError('billClosed');
  if (bill?.status !== 'Unpaid') throw new SalesError('splitBillNotFound');
  if (missingPartIds(db, bill).length > 0) throw new SalesError('partMissing');
  const unpaid = unpaidLinesOf(db, billId).all();
  return { bill, lines: linesOfPart(unpaid, terms.splitTransItem, paidUnitsOn(db, bill)) };
}

/** Prices the lines as they are now, and throws unless they can be settled as checked. */
export function priceCompletion(db: DatabaseReader, checked: CheckedCompletion): PricedCompletion {
  const { bill, lines } = checked.terms.isSplit ? partOfBill(db, checked) : wholeBill(db, checked);
  const figures = priceBill(lines, checked.terms);
  if (figures.grandTotal !== checked.grandTotal) throw new SalesError('totalChanged');
  const settlement = settle(figures.grandTotal, checked.terms);
  if (lines.length === 0 || !settlement.isPaid) throw new SalesError('notCovered');
  return { bill, lines, figures, settlement };
}

/**
 * Throws what the completion would throw, and changes nothing: it comes before a member's credit, cashback or vouchers
 * are taken. `shown` is the summary that the guest agreed to.
 */
export function checkCompletion(
  terminal: Seller,
  billId: string,
  shown: Pick<PriceSummary, 'grandTotal'> = terminal.store.getState().priceSummary,
): CheckedCompletion {
  const state = terminal.store.getState();
  const terms = checkoutTermsOf(state);
  const vouchers = state.voucherSummary.summary?.lines ?? [];
  const paidBillId = terms.isSplit ? newRecordId() : billId;
  const grandTotal = shown.grandTotal;
  const member = memberOnBillOf(terminal);
  const memberTransactionId = member && terms.creditSelected ? newRecordId() : undefined;
  const checked = { billId, paidBillId, grandTotal, terms, vouchers, member, memberTransactionId };
  priceCompletion(terminal.db, checked);
  return checked;
}
