/*
 * Adds up whole bills for the Sales report and words the figures for screen and slip. Each bill
 * arrives with its lines and is sorted by status: a paid one feeds the bill, tax and line sums,
 * while another is merely counted under its status. The sums live in one object from
 * createSalesSums, read once after the last bill. The wording step arranges shared cards and slip
 * sections around the few rows that are its own.
 */
import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import { formatReportQty } from './figures';
import type { DateRange } from './periods';
import { createSalesSums, type SalesBreakdown, type SalesContext, type SummedBill, type SummedLine } from './salesSums';
import { groupRows, NOT_AVAILABLE, paxText, salesCards, slipSections, slipTotals } from './salesWording';
import { type ReportView, rangeRow, toPrintRows } from './sections';
import { type Pieces, passOver, type Steps } from './steps';

/** Over bills of every status, each with its paid lines. */
export function* computeSalesBreakdown(
  bills: Pieces<{ bill: SummedBill; lines: readonly SummedLine[] }>,
  context: SalesContext,
): Steps<SalesBreakdown> {
  // Receipt numbers are compared by character code, so capitals come before small letters.
  const sums = createSalesSums(context, (a, b) => a < b);
  yield* passOver(bills, ({ bill, lines }) => {
    // The lines of an unpaid, split, voided or refunded bill are not looked at, so its items,
    // taxes and payments stay out of the totals.
    if (bill.status !== 'Paid') return sums.addUnsold(bill);
    sums.addBill(bill);
    // As receipt and till do. A line may have no taxes, or provisional ones.
    sums.addTaxes(bill.taxDtls);
    for (const line of lines) sums.addLine(line);
  });
  // Reached only when passOver has finished, so a caller must run the generator to its end to get
  // the figures.
  return sums.result();
}

export function wordSalesReport(figures: SalesBreakdown, t: Translate, range: DateRange): ReportView {
  const cards = salesCards(figures, t);
  // With no groups at all, one row says so. The other fallback name is for a group that exists but
  // has an empty title.
  const salesCategories =
    figures.salesCategoryDetails.length > 0
      ? groupRows(figures.salesCategoryDetails, 'Unknown Sales Category')
      : [{ label: t('salesReport.noCategoriesInvolved'), qty: 0, value: NOT_AVAILABLE }];
  // The voucher row is indented because it continues the discounts above it: bill, item and
  // voucher discounts together make up the total given. It must therefore come straight after
  // them.
  const breakdown = [
    ...cards.totals,
    {
      label: t('salesReport.totalItems'),
      value: `${formatReportQty(figures.totalItemsOrdered)} ${t('itemDetails.items')}`,
    },
    ...cards.discounts,
    { label: t('salesReport.vouchersDiscount'), value: formatMoney(figures.totalVoucherDiscount), indent: true },
    ...cards.roundingAndTaxes,
  ];
  const overall = [
    { label: t('salesReport2.totalCustomer'), value: paxText(figures, t), isWords: true },
    {
      label: t('salesReport2.totalTransaction'),
      value: t('salesReport2.orders', { count: figures.totalTransactions }),
      isWords: true,
    },
    ...slipTotals(figures, t),
  ];
  return {
    tiles: [
      { label: t('salesReport.totalSales'), value: formatMoney(figures.totalGrandTotal) },
      { label: t('salesReport.totalCustomer'), value: paxText(figures, t) },
    ],
    sections: [
      { title: t('salesReport.salesBreakdown'), icon: 'Receipt', rows: breakdown },
      { title: t('salesReport.paymentMethods'), icon: 'CreditCard', rows: [...cards.methods, cards.collected] },
      cards.categories,
      { title: t('salesReport.salesCategory'), icon: 'Tags', rows: salesCategories },
      cards.reversals,
      { title: t('salesReport.others'), icon: 'FileText', rows: [cards.splits, ...cards.receiptsAndPending] },
    ],
    printData: [
      rangeRow(t('salesReport2.dateRange'), range),
      ...toPrintRows([
        { title: t('salesReport2.overall'), rows: overall },
        ...slipSections(figures, t, salesCategories),
      ]),
    ],
  };
}
