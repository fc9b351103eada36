import {
  bool,
  date,
  double,
  embedded,
  int,
  listOf,
  mixed,
  objectId,
  oneOf,
  optional,
  text,
  withDefault,
} from '../schema/properties';
import { type RecordOf, recordType } from '../schema/recordType';

export type TransactionStatus = 'Unpaid' | 'Paid' | 'Voided' | 'Refunded' | 'Transferred' | 'Split';
export type TransItemStatus = Exclude<TransactionStatus, 'Split'>;

/** One tax of a bill or of a line. */
export const TaxDtlsV2 = embedded({
  taxCode: int,
  taxRate: double,
  taxableAmt: int,
  amount: int,
  titleName: text,
  isInclusive: bool,
  isAppliedToNett: bool,
  isDiscInclusive: bool,
});
export type TaxDtlsV2 = RecordOf<typeof TaxDtlsV2>;

export const PaymentV2 = embedded({
  payMethodName: text,
  payAmt: int,
});
export type PaymentV2 = RecordOf<typeof PaymentV2>;

/** Never sent. How an unsent record's upload tells what other terminals have done since. See `knownVersionOf`. */
const SHARED_STATE = {
  /** What the properties that were changed here held when the back end and this terminal last agreed. */
  known: optional(mixed),
  /** What was sent and not answered: the back end may hold it by now. */
  offered: optional(mixed),
};

/** A bill. Its lines are a query: `transItemsOf`. In optional texts, null and "" both mean no value. */
export const TransactionV2 = recordType({
  key: 'id',
  properties: {
    _id: objectId,
    id: text,
    outletId: text,
    outletName: text,
    tableId: text,
    tableName: text,
    quarnTableId: int,
    tableUserName: text,
    headCount: int,
    receiptNo: text,
    memberId: optional(text),
    requestedVouchers: optional(text),
    startDatetime: date,
    /** Equal to `startDatetime` until the bill is completed. */
    endDatetime: date,
    subtotal: int,
    grandTotal: int,
    roundOff: int,
    status: oneOf<TransactionStatus>(),
    /** The method of each entered payment, in the order of `payments`. */
    quarnSubFuncId: listOf(int),
    payments: listOf(PaymentV2),
    currency: text,
    paymentUserName: text,
    totalPayAmt: int,
    changeAmt: int,
    taxDtls: listOf(TaxDtlsV2),
    transactionRemark: text,
    refundRemarks: text,
    paidSplitTransIds: listOf(text),
    transferredToTransId: optional(text),
    /** 0 none, 1 amount, 2 percentage. */
    billDiscFeat: int,
    billDiscParam: int,
    billDiscAmount: int,
    voucherDiscBeforeTax: optional(int),
    voucherDiscAfterTax: optional(int),
    voucherDetails: optional(text),
    paymentGatewayType: optional(text),
    paymentGatewayTransId: optional(text),
    paymentGatewayOrderId: optional(text),
    paymentGatewayTransStatus: optional(text),
    paymentGatewayPaymentMethod: optional(text),
    paymentGatewayRawResponse: optional(text),
    isAutoTable: optional(bool),
    synced: bool,
    ...SHARED_STATE,
    grabOutletId: optional(text),
    grabDetails: optional(text),
    posId: optional(text),
    /** Real bills are `isTest != true`: older ones have no value. */
    isTest: optional(bool),
    /** Never sent. The state of a gateway payment. */
    gatewayAttempt: optional(text),
    /** Never sent. This terminal has uploaded the bill or a line of it, and not searched for missed lines since. */
    awaitsLineSearch: optional(bool),
    /** Never sent. It was this terminal's upload that closed the bill in the back end. */
    wasClosedHere: optional(bool),
    /** Never sent. This terminal voided the bill knowing that it was paid, which its payments may not show. */
    wasVoidedPaid: optional(bool),
    /** Never sent. This terminal has set `posId`, by making or completing the bill. Older bills have no value. */
    wasSoldHere: optional(bool),
    /** Never sent. A guest may hold its ordering link, so it is no draft that can be dropped. */
    hasLinkOut: optional(bool),
  },
  indexes: [
    // No index begins with the status: the sales list would take it and sort every paid bill.
    { on: ['outletId', 'endDatetime', 'status', 'receiptNo'] },
    { on: ['outletId', 'startDatetime', 'status', 'receiptNo'] },
    { on: ['endDatetime'] },
    { on: ['receiptNo'] },
    { on: ['tableId', 'status'] },
    { on: ['outletId'], where: "status == 'Unpaid'" },
    { on: ['outletId'], where: 'synced == false' },
    { on: ['outletId'], where: 'isTest == true' },
    { on: ['outletId'], where: 'gatewayAttempt != nil' },
    { on: ['outletId'], where: 'awaitsLineSearch == true' },
  ],
  indexedLists: ['paidSplitTransIds'],
  // Every new receipt number asks how many bills the outlet has.
  tallied: ['outletId'],
  links: { transItems: { from: 'id', to: 'TransItemV2', by: 'transactionId' } },
  unsent: { where: 'synced == false AND isTest != true' },
});
export type TransactionV2 = RecordOf<typeof TransactionV2>;

/** A line of a bill. The bill is a query: `transactionOf`. */
export const TransItemV2 = recordType({
  key: 'id',
  properties: {
    _id: objectId,
    id: text,
    itemId: text,
    pluNo: text,
    titleName: text,
    desc: text,
    /** Of one unit, before modifiers. */
    price: int,
    categoryId: text,
    categoryNo: int,
    qty: double,
    taxDtls: listOf(TaxDtlsV2),
    /** (price + modifiersSubtotal) × qty. */
    subtotal: int,
    startDatetime: date,
    endDatetime: date,
    status: oneOf<TransItemStatus>(),
    transactionId: text,
    noteRemarks: text,
    modifiers: listOf(text),
    /** One JSON text for each modifier, with its price at the time. */
    modifierDetails: listOf(text),
    modifiersSubtotal: withDefault(int, 0),
    isDiscountable: bool,
    billDiscFeat: int,
    billDiscParam: int,
    billDiscAmount: int,
    voucherDiscAmount: optional(int),
    salesCategoryId: int,
    salesCategoryName: text,
    itemDiscFeat: int,
    itemDiscParam: int,
    itemDiscAmount: int,
    currency: text,
    synced: bool,
    ...SHARED_STATE,
    isTest: optional(bool),
    /** Never sent. The line on the kitchen's ticket from which this one was split or copied. */
    kitchenLineId: optional(text),
    /** Never sent. The main bill's line that this line of a split part pays. */
    splitFromId: optional(text),
    /** Never sent. When this terminal handed the line to the kitchen. */
    kitchenSentAt: optional(date),
    /** Never sent. A guest's page may have made the line, and it is to be held against the menu; false once it was. */
    isUnchecked: optional(bool),
  },
  indexes: [
    { on: ['transactionId'] },
    { on: ['status', 'endDatetime'] },
    { on: ['transactionId'], where: 'synced == false' },
    { on: ['transactionId'], where: 'isTest == true' },
    { on: ['splitFromId'], where: 'splitFromId != nil' },
    { on: ['status'], where: 'isUnchecked == true' },
  ],
  links: { transaction: { from: 'transactionId', to: 'TransactionV2', by: 'id' } },
  unsent: { where: 'synced == false AND isTest != true' },
});
export type TransItemV2 = RecordOf<typeof TransItemV2>;

/** Where an outlet's receipt numbers stood when its bills were deleted. */
export const ReceiptMark = recordType({
  key: 'outletId',
  properties: {
    outletId: text,
    sequence: int,
  },
});
