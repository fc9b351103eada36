/*
 * Turns an invoice record into the texts that a template is filled with. buildInvoiceData makes
 * one money formatter for the bill's currency and hands it, with the translator, to the helpers
 * for items, totals and table. Amounts are whole cents until that formatter prints them. The items
 * are those that listedLines picks, while the totals are worked out from the bill's stored sums
 * and all of its lines.
 */
import { formatMoneyAmount, formatMoneyWithSymbol, knownCurrency, toFiniteNumber } from '@/core/money';
import type { TableWording } from '@/core/store';
import { listedLines } from '@/sales/rules/billTotals';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { type BillRow, type BillTotals, storedBillRows } from '@/sales/rules/totalRows';
import { tableWordingText } from '@/tables/rules/tableLabels';
import { type InvoiceTranslate, translateName } from '../invoiceTexts';
import type { DataTokens } from '../template/tokens';
import { formatInvoiceDateTime } from './invoiceDates';
import { type InvoiceLineRecord, type InvoiceRecord, parseTaxDetails, toIntOrZero } from './invoiceRecord';

export interface InvoiceItem {
  qty: string;
  name: string;
  details: string[];
  unitPrice: string;
  amount: string;
}

export interface InvoiceTotal {
  kind: BillRow['kind'];
  /** A bill discount's rate; a voucher's or tax's whole label. The template labels the others. */
  label?: string;
  amount: string;
}

/** All that fills a template, as finished texts. */
export interface InvoiceData {
  /**
   * The status as stored, beside its translation, so that code can compare it in any language.
   */
  status: string;
  statusLabel: string;
  tokens: DataTokens;
  items: InvoiceItem[];
  totals: InvoiceTotal[];
  payments: { label: string; amount: string }[];
  change: string | null;
  note: string | null;
}

/**
 * The translator and the language code have to belong together: dates and table wording go by the
 * code, other words by the translator.
 */
interface InvoiceDataContext {
  t: InvoiceTranslate;
  language: string;
  tableWording: TableWording;
  memberName?: string | null;
  splitInvoiceNos?: readonly string[];
  timeZone?: string;
}

type Money = (amount: unknown) => string;

/**
 * A percentage parameter is a plain number, so 10 gives "10%". Any other type holds cents, so 100
 * gives "-RM1.00".
 */
function discountRate(type: string, parameter: unknown, money: Money): string {
  return type === 'Percentage' ? `${toFiniteNumber(parameter)}%` : `-${money(toIntOrZero(parameter))}`;
}

/**
 * The subtotal is the line's price before its own discount. With 1000 for 3 pieces and 100 off,
 * the unit price is 3.33 and the amount 9.00.
 */
function itemOf(line: InvoiceLineRecord, t: InvoiceTranslate, money: Money): InvoiceItem {
  const quantity = toFiniteNumber(line.quantity);
  const subtotal = toIntOrZero(line.subtotal_amount);
  const discount =
    line.itemDiscType && `${t('invoice.discount')} ${discountRate(line.itemDiscType, line.itemDiscParam, money)}`;
  // A stored unit price wins, even one of 0. Otherwise it is derived, and a quantity of 0 divides
  // by 1 so that no infinite price appears. The current item name goes before the one stored on
  // the line, and empty details are dropped.
  return {
    qty: String(quantity),
    name: line.items?.title_name || line.item_name || '',
    details: [line.salesCategoryName, line.modifiers?.join(', '), line.remarks, discount].flatMap((text) => text || []),
    unitPrice: money(line.unit_price ?? subtotal / (quantity || 1)),
    amount: money(subtotal - (discount ? toIntOrZero(line.itemDiscAmount) : 0)),
  };
}

/** The record's totals as the stored bill had them. */
function billTotalsOf(record: InvoiceRecord): BillTotals {
  const { billDiscType } = record;
  // A type other than "Percentage" counts as a fixed amount. Without a type there is no discount,
  // whatever the parameter says.
  return {
    billDiscFeat: billDiscType ? DISCOUNT[billDiscType === 'Percentage' ? 'percentage' : 'amount'] : DISCOUNT.none,
    billDiscParam: toFiniteNumber(record.billDiscParam),
    billDiscAmount: toFiniteNumber(record.billDiscAmount),
    subtotal: toFiniteNumber(record.subtotal_amount),
    voucherDiscBeforeTax: toFiniteNumber(record.voucher_disc_before_tax),
    taxDtls: parseTaxDetails(record.tax_amount_details).map(({ titleName, isInclusive, amount }) => ({
      titleName: String(titleName ?? ''),
      isInclusive: isInclusive === true,
      amount: toFiniteNumber(amount),
    })),
    voucherDiscAfterTax: toFiniteNumber(record.voucher_disc_after_tax),
    roundOff: toFiniteNumber(record.round_off_amount),
    grandTotal: toFiniteNumber(record.grand_total_amount),
  };
}

function totalsOf(record: InvoiceRecord, t: InvoiceTranslate, money: Money): InvoiceTotal[] {
  const bill = billTotalsOf(record);
  // Voided lines are passed on too: storedBillRows gets the whole bill and decides what counts.
  const lines = record.transaction_items.map((line) => ({
    subtotal: toIntOrZero(line.subtotal_amount),
    itemDiscAmount: toIntOrZero(line.itemDiscAmount),
    billDiscAmount: toIntOrZero(line.billDiscAmount),
  }));
  const labelOf = (row: BillRow) => {
    if (row.kind === 'voucher') return t('report.voucher');
    if (row.kind === 'tax') return row.isInclusive ? `${row.titleName} (${t('invoice.included')})` : row.titleName;
    if (row.kind !== 'billDiscount') return undefined;
    // Subtracting from 0 instead of negating keeps a zero from becoming -0, which can print with a
    // minus sign.
    if (bill.billDiscFeat === DISCOUNT.amount) return money(0 - bill.billDiscParam);
    // The rate is undefined when it does not explain the stored discount, for instance 13% for 125
    // off 1000. The row then prints without one.
    return row.rate === undefined ? undefined : `${row.rate}%`;
  };
  // Only a rounding of 0 is dropped here.
  return storedBillRows(bill, lines)
    .filter(({ kind, amount }) => kind !== 'rounding' || amount !== 0)
    .map((row) => ({ kind: row.kind, label: labelOf(row), amount: money(row.amount) }));
}

function invoiceTableLabel(record: InvoiceRecord, t: InvoiceTranslate, wording: TableWording, language: string) {
  // The name of the table's own row wins over the number kept on the bill.
  const number = record.tables?.table_number ?? record.table_number;
  if (!number) return null;
  const defaults = { table: t('routes.table'), openNo: t('transaction.openTableNo') };
  // A bill with a table_id reads like "Table 5", one without like "No. 12", unless the outlet has
  // its own wording.
  return tableWordingText({ wording, language, fixed: Boolean(record.table_id), number, defaults });
}

/** The signs of the other currencies are missing from the invoice's font. */
const HAS_ITS_SIGN = /^[ -ÿ€₩₫]*$/;

/**
 * Tests the whole formatted text, not the currency: "€10.00" passes, while the sign of PLN has a
 * letter outside the range, so the result is "PLN 10.00".
 */
function moneyText(amount: number, currency: string): string {
  const text = formatMoneyWithSymbol(amount, currency);
  return HAS_ITS_SIGN.test(text) ? text : `${knownCurrency(currency)} ${formatMoneyAmount(amount, currency)}`;
}

export function buildInvoiceData(record: InvoiceRecord, context: InvoiceDataContext): InvoiceData {
  const { t, language, timeZone } = context;
  // A record without a currency is printed in SGD.
  const money: Money = (amount) => moneyText(toFiniteNumber(amount), record.currency || 'SGD');
  const moment = (instant?: string | null) =>
    instant ? formatInvoiceDateTime(instant, language, timeZone) : { date: '', time: '' };
  // Both moments are formatted because a template can name either; a missing one gives empty
  // texts.
  const [completed, created] = [moment(record.completed_at), moment(record.created_at)];
  const status = record.status ?? '';
  const statusLabel = translateName(t, 'status', status);
  // Empty numbers are left out; when none remain the text is empty and there is no note.
  const splitNumbers = context.splitInvoiceNos?.filter(Boolean).join(', ');

  // The plain date and time are those of completion, or of creation while the bill is still open.
  // Absent values become empty strings in the tokens, while change and note become null, so that
  // the drawing code can tell that there is nothing to print.
  return {
    status,
    statusLabel,
    tokens: {
      invoiceNo: record.invoice_number ?? '',
      ...(record.completed_at ? completed : created),
      completedDate: completed.date,
      completedTime: completed.time,
      createdDate: created.date,
      createdTime: created.time,
      outlet: record.outlets?.name ?? '',
      table: invoiceTableLabel(record, t, context.tableWording, language) ?? '',
      status: statusLabel,
      member: context.memberName ?? '',
      transactionId: record.transaction_id ?? '',
      grandTotal: money(record.grand_total_amount),
    },
    items: listedLines(record, record.transaction_items).map((line) => itemOf(line, t, money)),
    totals: totalsOf(record, t, money),
    payments: parseTaxDetails(record.payment_details)
      .filter(({ payMethodName, payAmt }) => payMethodName && toFiniteNumber(payAmt))
      .map(({ payMethodName, payAmt }) => ({
        label: translateName(t, 'report', String(payMethodName)),
        amount: money(payAmt),
      })),
    change: record.changeAmt ? money(record.changeAmt) : null,
    note: splitNumbers ? `${t('transaction.splitBillInvoice')}: ${splitNumbers}` : null,
  };
}
