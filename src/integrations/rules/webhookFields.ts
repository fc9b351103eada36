import type { TransactionV2, TransItemV2 } from '@/core/database';
import type { WebhookField } from '@/core/store';

// What may leave the terminal is listed by name, so that a new property of a record stays here until it is added.

// biome-ignore format: a list of words
const BILL_FIELDS = [
  '_id', 'id', 'outletId', 'outletName', 'tableId', 'tableName', 'quarnTableId', 'tableUserName', 'headCount',
  'receiptNo', 'memberId', 'requestedVouchers', 'startDatetime', 'endDatetime', 'subtotal', 'grandTotal', 'roundOff',
  'transItems', 'status', 'quarnSubFuncId', 'payments', 'currency', 'paymentUserName', 'totalPayAmt', 'changeAmt',
  'taxDtls', 'transactionRemark', 'refundRemarks', 'paidSplitTransIds', 'transferredToTransId', 'billDiscFeat',
  'billDiscParam', 'billDiscAmount', 'voucherDiscBeforeTax', 'voucherDiscAfterTax', 'voucherDetails',
  'paymentGatewayType', 'paymentGatewayTransId', 'paymentGatewayOrderId', 'paymentGatewayTransStatus',
  'paymentGatewayPaymentMethod', 'paymentGatewayRawResponse', 'isAutoTable', 'synced', 'grabOutletId', 'grabDetails',
  'posId', 'isTest',
] satisfies (keyof TransactionV2 | 'transItems')[];

// biome-ignore format: a list of words
const LINE_FIELDS = [
  '_id', 'id', 'itemId', 'pluNo', 'titleName', 'desc', 'price', 'categoryId', 'categoryNo', 'qty', 'taxDtls',
  'subtotal', 'startDatetime', 'endDatetime', 'status', 'transactionId', 'transaction', 'noteRemarks', 'modifiers',
  'modifierDetails', 'modifiersSubtotal', 'isDiscountable', 'billDiscFeat', 'billDiscParam', 'billDiscAmount',
  'voucherDiscAmount', 'salesCategoryId', 'salesCategoryName', 'itemDiscFeat', 'itemDiscParam', 'itemDiscAmount',
  'currency', 'synced', 'isTest',
] satisfies (keyof TransItemV2 | 'transaction')[];

type Offered = ReadonlyMap<string, unknown>;

export const fieldNamesFor = (trigger: string): readonly string[] =>
  /item/i.test(trigger) ? LINE_FIELDS : BILL_FIELDS;

function offer(names: readonly string[], record: object): Offered {
  return new Map(names.filter((name) => name in record).map((name) => [name, Reflect.get(record, name)]));
}

/** Its lines do not lead back to it. */
export function offeredOfBill(bill: TransactionV2, lines: readonly TransItemV2[]): Offered {
  return offer(BILL_FIELDS, { ...bill, transItems: lines.map((line) => Object.fromEntries(offer(LINE_FIELDS, line))) });
}

/** `transaction` lists the bills that hold the line, which is one, without their lines. */
export function offeredOfLine(line: TransItemV2, bill: TransactionV2): Offered {
  return offer(LINE_FIELDS, { ...line, transaction: [Object.fromEntries(offer(BILL_FIELDS, bill))] });
}

/** The JSON text of the enabled fields under their chosen names, or nothing when there is none. */
export function webhookBody(settings: readonly WebhookField[], offered: Offered): string | undefined {
  const entries = settings
    .filter(({ isEnable, propertyTitle }) => isEnable && offered.has(propertyTitle))
    .map(({ propertyTitle, value }) => [value || propertyTitle, offered.get(propertyTitle)]);
  return entries.length > 0 ? JSON.stringify(Object.fromEntries(entries)) : undefined;
}
