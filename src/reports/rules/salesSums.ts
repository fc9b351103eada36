/*
 * Keeps the running totals behind both sales reports. createSalesSums returns a set of functions
 * that share one object of plain sums and several groupings, all held in a closure. The caller
 * decides what to add and how often: nothing here notices a bill or line added twice. Paid bills,
 * taxes, lines and unsold bills come in separately, since the two reports pick their taxes from
 * different places. The result is to be read after everything has been added.
 */
import type { CategoryV2, TaxDtlsV2, TransactionV2, TransItemV2 } from '@/core/database';
import { amountReturnedIn } from '@/sync/rules/paymentNotes';
import { successorIdOf } from '@/sync/rules/strandedLines';
import { buildTillPaymentLines, type CheckModeResolver } from '@/till/rules/paymentLines';
import { isVoucherPaymentName } from './figures';
import { Groups, totalOf } from './groups';

// What the Sales report and the Sales category report add up in the same way.

export const BILL_COLUMNS = [
  'status',
  'receiptNo',
  'headCount',
  'grandTotal',
  'subtotal',
  'roundOff',
  'billDiscAmount',
  'changeAmt',
  'voucherDiscBeforeTax',
  'voucherDiscAfterTax',
  'payments',
  'taxDtls',
  'transactionRemark',
] as const;

export interface SummedBill extends Pick<TransactionV2, 'id' | (typeof BILL_COLUMNS)[number]> {
  /** The same for all parts of a split bill, each of which carries the whole table's guests. */
  partyId: string;
}

export const LINE_COLUMNS = ['qty', 'subtotal', 'itemDiscAmount', 'categoryNo', 'salesCategoryName'] as const;

export type SummedLine = Pick<TransItemV2, (typeof LINE_COLUMNS)[number]>;

export type ReportCategory = Pick<CategoryV2, 'categoryNo' | 'titleName' | 'categorySortingNo'>;

/**
 * The categories give titles to the category numbers on the lines; the resolver is handed on to
 * the till's own rule for payment lines.
 */
export interface SalesContext {
  categories: readonly ReportCategory[];
  checkModeOf: CheckModeResolver;
}

export type UnsoldBill = Pick<TransactionV2, 'status' | 'grandTotal'>;

export const netOf = (line: Pick<TransItemV2, 'subtotal' | 'itemDiscAmount'>) => line.subtotal - line.itemDiscAmount;

/**
 * `isBefore` sets the order of receipt numbers and has to be strict, true only if `a` comes ahead
 * of `b`.
 */
export function createSalesSums(
  { categories, checkModeOf }: SalesContext,
  isBefore: (a: string, b: string) => boolean,
) {
  const titles = new Map(categories.map(({ categoryNo, titleName }) => [categoryNo, titleName]));
  // Ids of parties whose guests are already counted.
  const parties = new Set<string>();
  const taxes = new Groups();
  const methods = new Groups();
  const byCategory = new Groups();
  const bySalesCategory = new Groups();
  const unsold = new Groups();
  const sums = {
    totalTransactions: 0,
    totalHeadCount: 0,
    totalGrandTotal: 0,
    /** For dishes of bills that stay paid. It is off the total already. */
    totalGivenBack: 0,
    totalSubTotal: 0,
    totalRounding: 0,
    totalBillDiscount: 0,
    totalItemDiscount: 0,
    totalVoucherDiscount: 0,
    totalPaymentAmount: 0,
    changeAmount: 0,
    beginningReceiptNumber: '',
    endReceiptNumber: '',
  };

  // `change` includes money given back later. Cash of 50 on a bill of 47 with 10 returned comes
  // with a change of 13, so 37 is collected, the same as the bill's total less the return.
  function addPayments(bill: SummedBill, change: number): void {
    const voucherDiscount = (bill.voucherDiscBeforeTax ?? 0) + (bill.voucherDiscAfterTax ?? 0);
    sums.totalVoucherDiscount += voucherDiscount;
    sums.changeAmount += change;
    const payments = bill.payments.map(({ payMethodName, payAmt }) => ({ method: payMethodName, amount: payAmt }));
    for (const { method, amount } of payments) {
      // A voucher is never money collected. Its payment counts as a discount only if the bill
      // records no voucher discount; with 5 recorded and a voucher payment of 5, the discount is 5
      // and not 10.
      if (!isVoucherPaymentName(method)) sums.totalPaymentAmount += amount;
      else if (voucherDiscount === 0) sums.totalVoucherDiscount += amount;
    }
    // The till's rule gets all payments, vouchers too, and these are dropped only from its
    // outcome.
    for (const { method, amount } of buildTillPaymentLines(payments, change, checkModeOf)) {
      if (!isVoucherPaymentName(method)) methods.add(method, 1, amount);
    }
  }

  // An empty string means no receipt yet, so the first one becomes both ends. After "A3", "A1" and
  // "A2", the ends are "A1" and "A3", whatever the order of arrival.
  function addReceipt(receiptNo: string): void {
    const { beginningReceiptNumber: first, endReceiptNumber: last } = sums;
    if (!first || isBefore(receiptNo, first)) sums.beginningReceiptNumber = receiptNo;
    if (!last || isBefore(last, receiptNo)) sums.endReceiptNumber = receiptNo;
  }

  return {
    addBill(bill: SummedBill): void {
      sums.totalTransactions++;
      // Two parts of a split bill for 4 guests add 4, not 8. A follow-up bill is recognised by the
      // successor id noted here, so it has to be added after the first one.
      if (!parties.has(bill.partyId)) sums.totalHeadCount += bill.headCount;
      // A bill for dishes that came too late for the first one is on the same table, and has its guests.
      parties.add(bill.partyId).add(successorIdOf(bill.partyId));
      const returned = amountReturnedIn(bill.transactionRemark);
      sums.totalGivenBack += returned;
      // Only the grand total is lowered by what was given back; subtotal, rounding and discounts
      // stay as billed.
      sums.totalGrandTotal += bill.grandTotal - returned;
      sums.totalSubTotal += bill.subtotal;
      sums.totalRounding += bill.roundOff;
      sums.totalBillDiscount += bill.billDiscAmount;
      addPayments(bill, bill.changeAmt + returned);
      if (bill.receiptNo) addReceipt(bill.receiptNo);
    },
    addTaxes(taxDtls: readonly TaxDtlsV2[]): void {
      for (const { titleName, amount } of taxDtls) taxes.add(titleName, 1, amount);
    },
    addLine(line: SummedLine): void {
      sums.totalItemDiscount += line.itemDiscAmount;
      // A category number that is not in the list falls under the empty title, so the line still
      // counts towards the items ordered.
      byCategory.add(titles.get(line.categoryNo) ?? '', line.qty, netOf(line));
      bySalesCategory.add(line.salesCategoryName, line.qty, netOf(line));
    },
    addUnsold: ({ status, grandTotal }: UnsoldBill) => unsold.add(status, 1, grandTotal),
    // The plain sums are copied at the time of the call, so later additions do not change those in
    // a result already handed out.
    result: () => ({
      ...sums,
      totalItemsOrdered: totalOf(byCategory.all).qty,
      totalTax: totalOf(taxes.all).amount,
      totalDiscountGiven: sums.totalBillDiscount + sums.totalItemDiscount + sums.totalVoucherDiscount,
      totalCollected: sums.totalPaymentAmount - sums.changeAmount,
      taxDetails: taxes.all,
      /** Each less the change that came out of it. */
      paymentDetails: methods.all,
      /** In these two, lines without one stand under an empty title. */
      categoryDetails: byCategory.all,
      salesCategoryDetails: bySalesCategory.all,
      refunds: unsold.of('Refunded'),
      voids: unsold.of('Voided'),
      splitBills: unsold.of('Split').qty,
      pendingBills: unsold.of('Unpaid').qty,
    }),
  };
}

export type SalesBreakdown = ReturnType<ReturnType<typeof createSalesSums>['result']>;
