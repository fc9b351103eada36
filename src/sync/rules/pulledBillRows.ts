/*
 * Turns untyped bill and line rows from the back end into the values of local records. A schema
 * for each kind of row first brings the fields to known types, and a value that its schema refuses
 * fails the whole parse. Given a local record, both mappings turn it back into a row and lay the
 * pulled one over it before parsing, then ask it again for what rows do not carry. Nothing is
 * stored here: the result is returned, marked as synced.
 */
import * as v from 'valibot';
import type { NewRecord, TransactionStatus, TransactionV2, TransItemStatus, TransItemV2 } from '@/core/database';
import { toFiniteNumber } from '@/core/money';
import { parseAutoTableNumber } from '@/sales/rules/autoTableNumbers';
import { lineObjectIdOf, paidLineIdOf } from '@/sales/rules/derivedIds';
import { toTransactionRow, toTransItemRow } from './billRows';
import { entriesOf, isText } from './columns';
import { GUEST_SOURCE } from './guestLines';

const filled = v.pipe(v.string(), v.nonEmpty());
/**
 * A numeric id becomes text, so 42 and "42" name the same record; an empty text is refused.
 */
const key = v.pipe(v.union([filled, v.number()]), v.transform(String));
/**
 * Null or a missing key becomes "", and a number its digits; an object or a boolean fails the row.
 */
const text = v.pipe(v.nullish(v.union([v.string(), v.number()]), ''), v.transform(String));
const anything = v.optional(v.unknown(), null);
/** Longer than any that a terminal makes: a guest's page can send whole novels. */
const textUpTo = (length: number) =>
  v.pipe(
    text,
    v.transform((value) => value.slice(0, length)),
  );
const number = v.pipe(anything, v.transform(toFiniteNumber));
/**
 * Rounds before the check, so 1250.6 becomes 1251, while a value beyond the safe integers fails
 * the row.
 */
const whole = v.pipe(number, v.transform(Math.round), v.safeInteger());
const flag = v.pipe(anything, v.transform(Boolean));
/**
 * `new Date` does not throw on nonsense but gives an invalid date, which the closing `v.date()`
 * refuses.
 */
const time = v.pipe(
  filled,
  v.transform((iso) => new Date(iso)),
  v.date(),
);
/** Whatever the text says: another program's status is kept as it came. */
const asStatus = <Status extends TransactionStatus>() => v.transform((word: string) => word as Status);
/**
 * A null or missing list is empty, but one entry that does not fit fails the row.
 */
const listOf = <Entry extends v.GenericSchema>(entry: Entry) => v.nullish(v.array(entry), []);

/** Taxes and payments are sent as objects and come back as one JSON text each. */
const jsonTexts = <Entries extends v.ObjectEntries>(entries: Entries) =>
  listOf(v.union([v.pipe(v.string(), v.parseJson(), v.object(entries)), v.object(entries)]));

/**
 * The rate may keep a fraction; the amounts are rounded.
 */
const taxes = jsonTexts({
  taxCode: whole,
  taxRate: number,
  taxableAmt: whole,
  amount: whole,
  titleName: text,
  isInclusive: flag,
  isAppliedToNett: flag,
  isDiscInclusive: flag,
});

const payments = jsonTexts({ payMethodName: text, payAmt: whole });

/**
 * The id, status and creation time have no default, so a row without them fails unless the local
 * record supplies them. Keys not named here are dropped: a new column needs an entry here as well
 * as in the mapping.
 */
const billRow = v.object({
  transaction_id: key,
  outlet_id: text,
  outlet_name: text,
  table_number: textUpTo(100),
  tables: v.nullish(v.object({ id_int: v.nullish(whole) })),
  status: v.pipe(filled, asStatus<TransactionStatus>()),
  created_at: time,
  completed_at: v.nullish(time),
  currency: text,
  pax: whole,
  invoice_number: textUpTo(100),
  member_id: text,
  requested_vouchers: anything,
  subtotal_amount: whole,
  grand_total_amount: whole,
  round_off_amount: whole,
  tax_amount_details: taxes,
  quarnSubFuncId: listOf(whole),
  payment_details: payments,
  paymentPosName: text,
  tablePosName: textUpTo(100),
  totalPayAmt: whole,
  changeAmt: whole,
  transaction_remarks: textUpTo(2000),
  refund_remarks: text,
  paidSplitTransIds: listOf(key),
  transferredToTransId: text,
  billDiscFeat: whole,
  billDiscParam: whole,
  billDiscAmount: whole,
  voucher_disc_before_tax: whole,
  voucher_disc_after_tax: whole,
  voucher_details: anything,
  paymentGateway_type: text,
  paymentGateway_transId: text,
  paymentGateway_orderId: text,
  paymentGateway_transStatus: text,
  paymentGateway_paymentMethod: text,
  paymentGateway_rawResponse: anything,
  isAutoTable: flag,
  table_id: text,
  custom_table_id: text,
  grab_outlet_id: text,
  grab_details: anything,
  pos_id: text,
  source_platform: text,
});

/**
 * `quantity` is not rounded, so 0.5 stays 0.5. A missing subtotal stays null instead of 0, so that
 * the mapping can tell it from a free line and work it out.
 */
const lineRow = v.object({
  id: key,
  transaction_id: key,
  item_id: text,
  item_pluNo: text,
  item_name: text,
  item_price: whole,
  items: v.nullish(
    v.object({ description: text, category_id: text, categories: v.nullish(v.object({ category_no: whole })) }),
  ),
  quantity: number,
  subtotal_amount: v.nullish(whole),
  created_at: time,
  completed_at: v.nullish(time),
  status: v.pipe(text, asStatus<TransItemStatus>()),
  remarks: text,
  modifiers: v.pipe(
    anything,
    v.transform((list) => entriesOf(list).filter(isText)),
  ),
  isDiscountable: v.nullish(v.boolean(), true),
  billDiscFeat: whole,
  billDiscParam: whole,
  billDiscAmount: whole,
  salesCategoryId: whole,
  salesCategoryName: text,
  itemDiscFeat: whole,
  itemDiscParam: whole,
  itemDiscAmount: whole,
  tax_amount_details: taxes,
  currency: text,
  source_platform: text,
});

function voucherFields(row: v.InferOutput<typeof billRow>) {
  // With discounts of 0 and 0 the bill gets no voucher keys at all, since spreading undefined adds
  // nothing; 500 and 0 pass.
  if (row.voucher_disc_before_tax + row.voucher_disc_after_tax <= 0) return undefined;
  return {
    voucherDiscBeforeTax: row.voucher_disc_before_tax,
    voucherDiscAfterTax: row.voucher_disc_after_tax,
    voucherDetails: row.voucher_details ? JSON.stringify(row.voucher_details) : null,
  };
}

/** A bill that was made here has null where one from a row has an empty text. */
const isEmpty = (value: unknown) => value === null || value === '' || value === '""';

/**
 * The values of a bill for a pulled row; throws when the row makes no sense. What the row lacks is taken from the
 * `local` record, so that pulling it again changes nothing, and an older back end empties no newer column.
 */
export function setLocalData_transactions(
  pulled: unknown,
  now: Date,
  local?: TransactionV2,
): NewRecord<'TransactionV2'> {
  // The pulled row is spread last, so its keys win even when they hold null; only a key that it
  // lacks falls back on the local record.
  const row = v.parse(billRow, { ...(local && toTransactionRow(local, '')), ...Object(pulled) });
  // Without a completion time, the local end time stays while the status is the same, and `now` is
  // taken when it differs. A bill that is Unpaid here and Paid in the row ends now; the next pull
  // finds it Paid and keeps that time.
  const bill: NewRecord<'TransactionV2'> = {
    id: row.transaction_id,
    outletId: row.outlet_id,
    outletName: row.outlet_name,
    tableName: row.table_number,
    quarnTableId: row.tables?.id_int ?? parseAutoTableNumber(row.table_number || '1'),
    status: row.status,
    startDatetime: row.created_at,
    endDatetime: row.completed_at ?? (local?.status === row.status ? local.endDatetime : now),
    currency: row.currency,
    headCount: row.pax,
    receiptNo: row.invoice_number,
    memberId: row.member_id || null,
    requestedVouchers: row.requested_vouchers ? JSON.stringify(row.requested_vouchers) : null,
    subtotal: row.subtotal_amount,
    grandTotal: row.grand_total_amount,
    roundOff: row.round_off_amount,
    taxDtls: row.tax_amount_details,
    quarnSubFuncId: row.quarnSubFuncId,
    payments: row.payment_details,
    paymentUserName: row.paymentPosName,
    tableUserName: row.tablePosName,
    totalPayAmt: row.totalPayAmt,
    changeAmt: row.changeAmt,
    transactionRemark: row.transaction_remarks,
    refundRemarks: row.refund_remarks,
    paidSplitTransIds: row.paidSplitTransIds,
    transferredToTransId: row.transferredToTransId,
    billDiscFeat: row.billDiscFeat,
    billDiscParam: row.billDiscParam,
    billDiscAmount: row.billDiscAmount,
    ...voucherFields(row),
    paymentGatewayType: row.paymentGateway_type,
    paymentGatewayTransId: row.paymentGateway_transId,
    paymentGatewayOrderId: row.paymentGateway_orderId,
    paymentGatewayTransStatus: row.paymentGateway_transStatus,
    paymentGatewayPaymentMethod: row.paymentGateway_paymentMethod,
    paymentGatewayRawResponse: JSON.stringify(row.paymentGateway_rawResponse || ''),
    synced: true,
    known: null,
    offered: null,
    isAutoTable: row.isAutoTable,
    tableId: row.isAutoTable ? row.custom_table_id : row.table_id,
    grabOutletId: row.grab_outlet_id,
    grabDetails: JSON.stringify(row.grab_details || ''),
    posId: row.pos_id,
    wasSoldHere: local ? local.wasSoldHere : false,
  };
  // If `grabDetails` is null locally and absent from the row, `JSON.stringify('')` gives two quote
  // marks, which count as empty too, so null is kept. A key that the new bill lacks is undefined,
  // which is not empty here, and is not brought back.
  const emptyInBoth = Object.entries(local ?? {}).filter(
    ([name, value]) => isEmpty(value) && isEmpty(bill[name as keyof typeof bill]),
  );
  return { ...bill, ...Object.fromEntries(emptyInBoth) };
}

/** Rows carry no modifier prices, which can also lower that of the item. */
function modifiersSubtotalOf({ modifiers, quantity, subtotal_amount, item_price }: v.InferOutput<typeof lineRow>) {
  if (modifiers.length === 0 || quantity === 0 || subtotal_amount == null) return 0;
  // A subtotal of 2600 for 2 units at 1000 gives 300 a unit; 1800 gives -100. Quantity 0 has to be
  // ruled out before this division.
  return Math.round(subtotal_amount / quantity) - item_price;
}

/** As `setLocalData_transactions`, for a line. */
export function setLocalData_transItems(pulled: unknown, now: Date, local?: TransItemV2): NewRecord<'TransItemV2'> {
  const row = v.parse(lineRow, { ...(local && toTransItemRow(local, '', '')), ...Object(pulled) });
  const status = row.status || 'Unpaid';
  // A guest's line is news only until it has a local record. From then on the stored `isUnchecked`
  // carries over, so pulling a line with units again does not flag it anew.
  const isGuestsNews = !local && row.source_platform === GUEST_SOURCE;
  // No terminal sends an open line without units.
  const isDoubtful = status === 'Unpaid' && (isGuestsNews || row.quantity <= 0);
  // An existing record keeps its `_id`; a new one gets it from the row's id. A missing subtotal is
  // worked out: 0.5 units at 1250 come to 625.
  return {
    _id: local?._id ?? lineObjectIdOf(row.id),
    id: row.id,
    transactionId: row.transaction_id,
    itemId: row.item_id,
    pluNo: row.item_pluNo,
    titleName: row.item_name,
    desc: row.items?.description ?? '',
    price: row.item_price,
    categoryId: row.items?.category_id ?? '',
    categoryNo: row.items?.categories?.category_no ?? 0,
    qty: row.quantity,
    subtotal: row.subtotal_amount ?? Math.round(row.item_price * row.quantity),
    startDatetime: row.created_at,
    endDatetime: row.completed_at ?? (local?.status === status ? local.endDatetime : now),
    status,
    noteRemarks: row.remarks,
    modifiers: row.modifiers,
    modifiersSubtotal: local?.modifiersSubtotal ?? modifiersSubtotalOf(row),
    isDiscountable: row.isDiscountable,
    billDiscFeat: row.billDiscFeat,
    billDiscParam: row.billDiscParam,
    billDiscAmount: row.billDiscAmount,
    salesCategoryId: row.salesCategoryId,
    salesCategoryName: row.salesCategoryName,
    itemDiscFeat: row.itemDiscFeat,
    itemDiscParam: row.itemDiscParam,
    itemDiscAmount: row.itemDiscAmount,
    taxDtls: row.tax_amount_details,
    currency: row.currency,
    synced: true,
    known: null,
    offered: null,
    splitFromId: local?.splitFromId ?? paidLineIdOf(row.id, row.transaction_id) ?? null,
    isUnchecked: isDoubtful || (local?.isUnchecked ?? null),
  };
}
