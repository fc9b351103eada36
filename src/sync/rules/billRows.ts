/*
 * Turns a stored bill and its lines into the rows that are uploaded. Most properties are copied
 * under another name, while dates become ISO texts, stored JSON texts become values and empty
 * references become null. A few columns are left out altogether when there is no value for them,
 * which is not the same as sending null.
 */
import type { TaxDtlsV2, TransactionV2, TransItemV2 } from '@/core/database';

// Other terminals, the QR ordering service and the dashboard read these rows: names and forms are fixed.

const SOURCE_PLATFORM = 'POS App';
/**
 * Any other number has no entry, and the callers send null for it.
 */
const DISCOUNT_TYPES: Record<number, 'Amount' | 'Percentage'> = { 1: 'Amount', 2: 'Percentage' };

/** A stored text that is not JSON goes as it is: it must not keep a sale from the back end. */
function jsonValue(text: string | null): unknown {
  try {
    // Null and "" both give null without being parsed, as JSON.parse would throw on "".
    return text ? JSON.parse(text) : null;
  } catch {
    return text;
  }
}

function taxEntry(tax: TaxDtlsV2) {
  // Picked by name, so that nothing else a stored tax entry may hold gets into the row.
  const { taxCode, taxRate, taxableAmt, amount, titleName, isInclusive, isAppliedToNett, isDiscInclusive } = tax;
  return { taxCode, taxRate, taxableAmt, amount, titleName, isInclusive, isAppliedToNett, isDiscInclusive };
}

function voucherColumns(bill: TransactionV2) {
  // A missing amount counts as 0. With 500 before tax and none after, the columns are 500 and 0;
  // with neither, the result is undefined, and spreading that adds no column. The details
  // therefore travel only along with an amount.
  const [beforeTax, afterTax] = [bill.voucherDiscBeforeTax ?? 0, bill.voucherDiscAfterTax ?? 0];
  if (beforeTax + afterTax <= 0) return undefined;
  return {
    voucher_disc_before_tax: beforeTax,
    voucher_disc_after_tax: afterTax,
    voucher_details: jsonValue(bill.voucherDetails),
  };
}

/**
 * An id of "" means none and goes as null, while pos_id is left out entirely. An invalid start or
 * end date makes toISOString throw, so no row comes of such a bill. `ownerId` may be "", which
 * goes as null.
 */
export function toTransactionRow(bill: TransactionV2, ownerId: string) {
  // Decides which of two columns gets the table's id: custom_table_id for an automatic table,
  // table_id otherwise. The other one is sent as null, so a bill never has both.
  const isAutoTable = bill.isAutoTable ?? false;
  return {
    transaction_id: bill.id,
    outlet_id: bill.outletId || null,
    outlet_name: bill.outletName,
    table_number: bill.tableName,
    pax: bill.headCount,
    invoice_number: bill.receiptNo,
    created_at: bill.startDatetime.toISOString(),
    completed_at: bill.endDatetime.toISOString(),
    subtotal_amount: bill.subtotal,
    grand_total_amount: bill.grandTotal,
    round_off_amount: bill.roundOff,
    status: bill.status,
    quarnSubFuncId: bill.quarnSubFuncId,
    payment_details: bill.payments.map(({ payMethodName, payAmt }) => ({ payMethodName, payAmt })),
    currency: bill.currency,
    tablePosName: bill.tableUserName,
    paymentPosName: bill.paymentUserName,
    totalPayAmt: bill.totalPayAmt,
    changeAmt: bill.changeAmt,
    tax_amount_details: bill.taxDtls.map(taxEntry),
    refund_remarks: bill.refundRemarks,
    paidSplitTransIds: bill.paidSplitTransIds,
    transferredToTransId: bill.transferredToTransId || null,
    billDiscType: DISCOUNT_TYPES[bill.billDiscFeat] ?? null,
    billDiscFeat: bill.billDiscFeat,
    billDiscParam: bill.billDiscParam,
    billDiscAmount: bill.billDiscAmount,
    source_platform: SOURCE_PLATFORM,
    paymentGateway_type: bill.paymentGatewayType || null,
    paymentGateway_transId: bill.paymentGatewayTransId || null,
    paymentGateway_orderId: bill.paymentGatewayOrderId || null,
    paymentGateway_transStatus: bill.paymentGatewayTransStatus || null,
    paymentGateway_paymentMethod: bill.paymentGatewayPaymentMethod || null,
    paymentGateway_rawResponse: jsonValue(bill.paymentGatewayRawResponse) || null,
    isAutoTable,
    table_id: isAutoTable ? null : bill.tableId || null,
    custom_table_id: isAutoTable ? bill.tableId || null : null,
    grab_outlet_id: bill.grabOutletId || null,
    grab_details: jsonValue(bill.grabDetails),
    transaction_remarks: bill.transactionRemark || null,
    owned_user_id: ownerId || null,
    ...(bill.posId ? { pos_id: bill.posId } : undefined),
    ...voucherColumns(bill),
  };
}

/**
 * The outlet comes from the caller and goes as it is, even when "", unlike the owner. order_type
 * repeats the name of the sales category. A voucher discount of 0 or none leaves its column out,
 * as with bills.
 */
export function toTransItemRow(line: TransItemV2, ownerId: string, outletId: string) {
  return {
    id: line.id,
    transaction_id: line.transactionId,
    item_id: line.itemId,
    item_pluNo: line.pluNo,
    item_name: line.titleName,
    item_price: line.price,
    quantity: line.qty,
    tax_amount_details: line.taxDtls.map(taxEntry),
    subtotal_amount: line.subtotal,
    created_at: line.startDatetime.toISOString(),
    completed_at: line.endDatetime.toISOString(),
    status: line.status,
    remarks: line.noteRemarks,
    modifiers: line.modifiers,
    isDiscountable: line.isDiscountable,
    billDiscFeat: line.billDiscFeat,
    billDiscParam: line.billDiscParam,
    billDiscAmount: line.billDiscAmount,
    salesCategoryId: line.salesCategoryId,
    salesCategoryName: line.salesCategoryName,
    order_type: line.salesCategoryName,
    itemDiscType: DISCOUNT_TYPES[line.itemDiscFeat] ?? null,
    itemDiscFeat: line.itemDiscFeat,
    itemDiscParam: line.itemDiscParam,
    itemDiscAmount: line.itemDiscAmount,
    currency: line.currency,
    source_platform: SOURCE_PLATFORM,
    outlet_id: outletId,
    owned_user_id: ownerId || null,
    ...(line.voucherDiscAmount ? { voucher_disc_amount: line.voucherDiscAmount } : undefined),
  };
}
/**
 * Follows from the function, so a column added there is part of the type at once.
 */
export type TransItemRow = ReturnType<typeof toTransItemRow>;
