/*
 * Adds up sales by the lines of the chosen sales categories, together with the bills those lines
 * belong to. Paid lines pass first and feed two things: the sums shared with the Sales report, and
 * a grouping by item title. Unsold bills follow, and then the result joins both. It therefore
 * holds two sales figures, one of lines and one of whole bills, and the wording step labels them
 * apart on the tiles and in the breakdown.
 */
import type { TaxDtlsV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import { averageBill, formatReportQty } from './figures';
import { Groups, totalOf } from './groups';
import type { DateRange } from './periods';
import {
  createSalesSums,
  netOf,
  type SalesContext,
  type SummedBill,
  type SummedLine,
  type UnsoldBill,
} from './salesSums';
import { groupRows, salesCards, slipSections, slipTotals } from './salesWording';
import { type ReportView, rangeRow, toPrintRows } from './sections';
import { type Pieces, passOver, type ResultOf } from './steps';

export const ALL_SALES_CATEGORIES = -1;

/**
 * Taxes are optional on a line, and a line without them adds none.
 */
interface CategoryLine extends SummedLine {
  titleName: string;
  taxDtls?: readonly TaxDtlsV2[];
}

/** A bill counts in full as soon as one of its lines does. Only its taxes can be told apart by sales category. */
export function* computeSalesCategoryBreakdown(
  paidLines: Pieces<{ line: CategoryLine; bill: SummedBill }>,
  unsoldBills: Pieces<UnsoldBill>,
  context: SalesContext & { isOneCategory: boolean },
) {
  // Receipt numbers are ordered by the rules of the locale, where "a1" comes before "B1". A plain
  // comparison of strings would put the capital first.
  const collator = new Intl.Collator();
  const sums = createSalesSums(context, (a, b) => collator.compare(a, b) < 0);
  const items = new Groups();
  // A bill comes along again with each of its lines, so its id is remembered to add its own
  // amounts once.
  const billsMet = new Set<string>();
  yield* passOver(paidLines, ({ line, bill }) => {
    sums.addLine(line);
    // Items are grouped by title, so two items with the same title count as one, also in the
    // number of unique items.
    items.add(line.titleName, line.qty, netOf(line));
    // With one category, the taxes come from its lines; otherwise from the bill, once. If a bill
    // has 6 of tax and two lines in the category carry 2 each, the report for that category shows
    // 4 and the report for all shows 6.
    if (context.isOneCategory) sums.addTaxes(line.taxDtls ?? []);
    // What belongs to the line has to stand above this return, and what belongs to the bill below
    // it. A bill total placed above would be added once per line.
    if (billsMet.has(bill.id)) return;
    billsMet.add(bill.id);
    sums.addBill(bill);
    if (!context.isOneCategory) sums.addTaxes(bill.taxDtls);
  });
  // The method can be handed over bare because it is an arrow function that does not use `this`.
  yield* passOver(unsoldBills, sums.addUnsold);

  const itemDetails = items.byQty;
  // For a bill of 50 with one matching line of 20 net, this is 20, whereas totalGrandTotal takes
  // the full 50.
  const totalSales = totalOf(itemDetails).amount;
  return {
    ...sums.result(),
    /** Of the lines, less their item discounts. */
    totalSales,
    averageTransactionValue: averageBill({ sales: totalSales, bills: billsMet.size }),
    itemDetails,
    topItem: items.leader,
  };
}

export type SalesCategoryBreakdown = ResultOf<typeof computeSalesCategoryBreakdown>;

export function wordSalesCategoryReport(
  figures: SalesCategoryBreakdown,
  t: Translate,
  range: DateRange,
  chosenName: string,
): ReportView {
  const { topItem, itemDetails, totalTransactions } = figures;
  const cards = salesCards(figures, t);
  const salesCategories = groupRows(figures.salesCategoryDetails, t('salesCategoryReport.allSalesCategories'));
  const items = groupRows(itemDetails);
  const itemsOrdered = {
    label: t('salesCategoryReport.totalItems'),
    value: formatReportQty(figures.totalItemsOrdered),
  };
  const uniqueItems = { label: t('salesCategoryReport.uniqueItems'), value: itemDetails.length };
  const chosen = { label: t('salesCategoryReport.selectedSalesCategory'), value: chosenName, isWords: true };
  const average = {
    label: t('salesCategoryReport.averageTransactionValue'),
    value: formatMoney(figures.averageTransactionValue),
  };
  const popular = { label: t('salesCategoryReport.mostPopularItem'), isWords: true };
  const noItems = t('salesCategoryReport.noItems');
  // The first of the totals is taken out to get a label saying that it is of bills. This relies on
  // salesCards putting total sales first.
  const [billSales, ...otherTotals] = cards.totals;
  const breakdown = [
    chosen,
    { ...billSales, label: `${t('salesReport.totalSales')} (${t('salesCategoryReport.ofBills')})` },
    ...otherTotals,
    { ...itemsOrdered, label: t('salesReport.totalItems') },
    ...cards.discounts,
    ...cards.roundingAndTaxes,
  ];
  // Without payments, the methods are a single row saying so, and a collected total under it is
  // left off.
  const methods = figures.paymentDetails.length > 0 ? [...cards.methods, cards.collected] : cards.methods;
  const others = [
    cards.splits,
    average,
    uniqueItems,
    { ...popular, value: topItem ? `${topItem.title} (${formatReportQty(topItem.qty)})` : noItems },
    ...cards.receiptsAndPending,
  ];
  // For the slip, where the number of items and of unique items join the totals.
  const overall = [
    { label: t('salesReport2.totalCustomer'), value: figures.totalHeadCount },
    { label: t('salesReport2.totalTransaction'), value: totalTransactions },
    ...slipTotals(figures, t),
    itemsOrdered,
    uniqueItems,
  ];
  return {
    tiles: [
      {
        label: t('salesCategoryReport.totalSales'),
        value: formatMoney(figures.totalSales),
        note: `(${t('salesCategoryReport.ofItems')})`,
      },
      { label: t('salesCategoryReport.totalTransactions'), value: totalTransactions },
      itemsOrdered,
      {
        ...popular,
        value: topItem?.title ?? '-',
        note: topItem && `(${formatReportQty(topItem.qty)} ${t('report.qty')})`,
      },
    ],
    sections: [
      { title: t('salesReport.salesBreakdown'), icon: 'Receipt', rows: breakdown },
      { title: t('salesReport.paymentMethods'), icon: 'CreditCard', rows: methods },
      cards.categories,
      { title: t('salesReport.salesCategory'), icon: 'Tags', rows: salesCategories },
      cards.reversals,
      { title: t('salesReport.others'), icon: 'FileText', rows: others },
      {
        title: t('salesCategoryReport.topItems'),
        icon: 'Package',
        rows: items.length > 0 ? items : [{ label: noItems }],
      },
    ],
    printData: [
      rangeRow(t('itemsReport.daterange'), range),
      { title: chosen.label, info: chosenName, isWords: true },
      ...toPrintRows([
        { title: t('salesReport2.overall'), rows: overall },
        ...slipSections(figures, t, salesCategories),
      ]),
      { title: average.label, info: average.value },
      ...toPrintRows([{ title: t('salesCategoryReport.topItems'), rows: items }]),
    ],
  };
}
