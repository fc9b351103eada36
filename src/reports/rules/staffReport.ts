/*
 * Sums paid bills by the staff who took the payment, and words the sums as a report for screen and
 * paper. computeStaffBreakdown walks the sales a piece at a time and has its rows and grand total
 * ready only once the caller has run it to the end. wordStaffReport takes that result, adds
 * nothing up again, and turns it into names, money and shares.
 */
import type { TransactionV2, TransItemV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import { amountReturnedIn } from '@/sync/rules/paymentNotes';
import { averageBill, classifyStaffName, formatReportQty, type StaffClassification, salesShare } from './figures';
import { addQty, entryOf } from './groups';
import type { DateRange } from './periods';
import { type FigureLine, type ReportView, rangeRow, toPrintRows } from './sections';
import { type Pieces, passOver, type ResultOf } from './steps';

/**
 * StaffSale picks its fields from these two lists, so addSale can read a column only if it is
 * named here.
 */
export const STAFF_BILL_COLUMNS = ['grandTotal', 'billDiscAmount', 'paymentUserName', 'transactionRemark'] as const;
export const STAFF_LINE_COLUMNS = ['qty', 'itemDiscAmount'] as const;

interface StaffSale {
  bill: Pick<TransactionV2, (typeof STAFF_BILL_COLUMNS)[number]>;
  lines: readonly Pick<TransItemV2, (typeof STAFF_LINE_COLUMNS)[number]>[];
}

/**
 * Spread into a new object for each row and for the total, because addSale changes the object it
 * is given.
 */
const NOTHING_SOLD = { bills: 0, sales: 0, discounts: 0, itemsSold: 0 };

type StaffFigures = typeof NOTHING_SOLD;
type StaffRow = StaffClassification & StaffFigures;

function addSale(figures: StaffFigures, { bill, lines }: StaffSale): void {
  figures.bills++;
  // Sales are net of what the remark says was returned: a bill of 50 with 8 returned adds 42, and
  // still counts as one bill.
  figures.sales += bill.grandTotal - amountReturnedIn(bill.transactionRemark);
  figures.discounts += bill.billDiscAmount;
  for (const { qty, itemDiscAmount } of lines) {
    figures.itemsSold = addQty(figures.itemsSold, qty);
    figures.discounts += itemDiscAmount;
  }
}

/** Over paid bills with their paid lines, by who took the payment. */
export function* computeStaffBreakdown(sales: Pieces<StaffSale>) {
  const rows = new Map<string, StaffRow>();
  const total = { ...NOTHING_SOLD };
  yield* passOver(sales, (sale) => {
    const person = classifyStaffName(sale.bill.paymentUserName);
    const row = entryOf(rows, person.key, () => ({ ...person, ...NOTHING_SOLD }));
    addSale(row, sale);
    addSale(total, sale);
  });
  // The highest net sales come first, and equal rows keep the order in which they first appeared.
  // Without sales, the rows are empty and the total is all zeros.
  return { rows: [...rows.values()].sort((a, b) => b.sales - a.sales), total };
}

export type StaffBreakdown = ResultOf<typeof computeStaffBreakdown>;

function shownName({ kind, name }: StaffRow, t: Translate): string {
  if (kind === 'noLogin') return t('staffReport.noStaffLogin');
  return kind === 'unknown' ? t('staffReport.unknown') : name;
}

function figureLine(row: StaffRow, totalSales: number, t: Translate): FigureLine {
  // Only the sign is appended below, so salesShare has to give percent already: 25 reads 25.0%.
  const share = salesShare(row.sales, totalSales).toFixed(1);
  return {
    key: row.key,
    name: shownName(row, t),
    isMuted: row.kind !== 'staff',
    note: `${t('staffReport.itemsSold')} ${formatReportQty(row.itemsSold)} · ${share}%`,
    cells: [
      { text: row.bills },
      { text: formatMoney(row.sales), isBold: true },
      { text: formatMoney(averageBill(row)) },
      { text: formatMoney(row.discounts) },
    ],
  };
}

export function wordStaffReport({ rows, total }: StaffBreakdown, t: Translate, range: DateRange): ReportView {
  const bills = { label: t('staffReport.bills'), value: total.bills };
  const sales = { label: t('staffReport.sales'), value: formatMoney(total.sales) };
  const average = { label: t('staffReport.averageBill'), value: formatMoney(averageBill(total)) };
  const discounts = { label: t('staffReport.discounts'), value: formatMoney(total.discounts) };
  // This order makes the table headings after the staff column, so it must match the cells of
  // figureLine. The tiles have an order of their own.
  const summary = [bills, sales, average, discounts];
  const printedRows = rows.map((row) => ({ label: shownName(row, t), qty: row.bills, value: formatMoney(row.sales) }));
  return {
    tiles: [sales, bills, average, discounts],
    note: t('staffReport.basisNote'),
    table: {
      title: t('staffReport.staffTitle'),
      icon: 'Users',
      headings: [t('staffReport.staff'), ...summary.map(({ label }) => label)],
      lines: rows.map((row) => figureLine(row, total.sales, t)),
      empty: t('staffReport.empty'),
    },
    printData: [
      rangeRow(t('itemsReport.daterange'), range),
      ...toPrintRows([
        { title: t('staffReport.summary'), rows: summary },
        { title: t('staffReport.staffTitle'), rows: printedRows },
      ]),
    ],
  };
}
