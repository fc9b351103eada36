import { formatMoneyWithSymbol, toFiniteNumber } from '@/core/money';
import type { TableWording } from '@/core/store';
import { isDiscountRateExact } from '@/sales/rules/billPricing';
import { tableWordingText } from '@/tables/rules/tableLabels';
import { type InvoiceTranslate, translateName } from '../invoiceTexts';
import type { DataTokens } from '../template/tokens';
import { formatInvoiceDateTime } from './invoiceDates';
import { type InvoiceLineRecord, type InvoiceRecord, listedLines, parseTaxDetails, toIntOrZero } from './invoiceRecord';

export interface InvoiceItem {
  qty: string;
  name: string;
  details: string[];
  unitPrice: string;
  amount: string;
}

export interface InvoiceTotal {
  kind: 'subtotal' | 'billDiscount' | 'voucher' | 'tax' | 'rounding' | 'grandTotal';
  /** A bill discount's rate; a voucher's or tax's whole label. The template labels the others. */
  label?: string;
  amount: string;
}

/** All that fills a template, as finished texts. */
export interface InvoiceData {
  status: string;
  statusLabel: string;
  tokens: DataTokens;
  items: InvoiceItem[];
  totals: InvoiceTotal[];
  payments: { label: string; amount: string }[];
  change: string | null;
  note: string | null;
}

interface InvoiceDataContext {
  t: InvoiceTranslate;
  language: string;
  tableWording: TableWording;
  memberName?: string | null;
  splitInvoiceNos?: readonly string[];
  timeZone?: string;
}

type Money = (amount: unknown) => string;

function discountRate(type: string, parameter: unknown, money: Money): string {
  return type === 'Percentage' ? `${toFiniteNumber(parameter)}%` : `-${money(toIntOrZero(parameter))}`;
}

function itemOf(line: InvoiceLineRecord, t: InvoiceTranslate, money: Money): InvoiceItem {
  const quantity = toFiniteNumber(line.quantity);
  const subtotal = toIntOrZero(line.subtotal_amount);
  const discount =
    line.itemDiscType && `${t('invoice.discount')} ${discountRate(line.itemDiscType, line.itemDiscParam, money)}`;
  return {
    qty: String(quantity),
    name: line.items?.title_name || line.item_name || '',
    details: [line.salesCategoryName, line.modifiers?.join(', '), line.remarks, discount].flatMap((text) => text || []),
    unitPrice: money(subtotal / (quantity || 1)),
    amount: money(subtotal - (discount ? toIntOrZero(line.itemDiscAmount) : 0)),
  };
}

function isRateRounded({ billDiscType, billDiscParam, transaction_items }: InvoiceRecord): boolean {
  const lines = transaction_items.map((line) => ({
    subtotal: toIntOrZero(line.subtotal_amount),
    itemDiscAmount: toIntOrZero(line.itemDiscAmount),
    billDiscAmount: toIntOrZero(line.billDiscAmount),
  }));
  return billDiscType === 'Percentage' && !isDiscountRateExact(toFiniteNumber(billDiscParam), lines);
}

function totalsOf(record: InvoiceRecord, t: InvoiceTranslate, money: Money): InvoiceTotal[] {
  const totals: InvoiceTotal[] = [{ kind: 'subtotal', amount: money(record.subtotal_amount) }];
  const addVoucher = (amount: unknown) => {
    if (toFiniteNumber(amount) > 0)
      totals.push({ kind: 'voucher', label: t('report.voucher'), amount: `-${money(amount)}` });
  };
  if (record.billDiscType) {
    const label = isRateRounded(record) ? undefined : discountRate(record.billDiscType, record.billDiscParam, money);
    totals.push({ kind: 'billDiscount', label, amount: `-${money(record.billDiscAmount)}` });
  }
  addVoucher(record.voucher_disc_before_tax);
  for (const { titleName, amount } of parseTaxDetails(record.tax_amount_details)) {
    totals.push({ kind: 'tax', label: String(titleName ?? ''), amount: money(amount) });
  }
  addVoucher(record.voucher_disc_after_tax);
  if (record.round_off_amount) totals.push({ kind: 'rounding', amount: money(record.round_off_amount) });
  return [...totals, { kind: 'grandTotal', amount: money(record.grand_total_amount) }];
}

function invoiceTableLabel(record: InvoiceRecord, t: InvoiceTranslate, wording: TableWording, language: string) {
  const number = record.tables?.table_number ?? record.table_number;
  if (!number) return null;
  const defaults = { table: t('routes.table'), openNo: t('transaction.openTableNo') };
  return tableWordingText({ wording, language, fixed: Boolean(record.table_id), number, defaults });
}

export function buildInvoiceData(record: InvoiceRecord, context: InvoiceDataContext): InvoiceData {
  const { t, language, timeZone } = context;
  const money: Money = (amount) => formatMoneyWithSymbol(toFiniteNumber(amount), record.currency || 'SGD');
  const moment = (instant?: string | null) =>
    instant ? formatInvoiceDateTime(instant, language, timeZone) : { date: '', time: '' };
  const [completed, created] = [moment(record.completed_at), moment(record.created_at)];
  const status = record.status ?? '';
  const statusLabel = translateName(t, 'status', status);
  const splitNumbers = context.splitInvoiceNos?.filter(Boolean).join(', ');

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
