/*
 * Adds up sold lines by category and title, then words the result for screen and paper.
 * `computeItemsBreakdown` is a generator that takes the lines piece by piece and keeps only
 * running groups, not the lines. `wordItemsReport` turns its figures into tiles, sections and
 * print rows without touching the database.
 */
import type { TransItemV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Translate } from '@/resources/texts';
import { formatReportQty } from './figures';
import { entryOf, Groups, totalOf } from './groups';
import type { DateRange } from './periods';
import type { ReportCategory } from './salesSums';
import { groupRows, indented } from './salesWording';
import { type ReportView, rangeRow } from './sections';
import { type Pieces, passOver, type ResultOf } from './steps';

/**
 * Serves both as the list of columns to query and as the type of a line, so a new column reaches
 * the two together.
 */
export const ITEM_COLUMNS = ['titleName', 'categoryNo', 'qty', 'subtotal'] as const;

/** Amounts are before all discounts. Lines without a category come last, in a group without a title. */
export function* computeItemsBreakdown(
  lines: Pieces<{ line: Pick<TransItemV2, (typeof ITEM_COLUMNS)[number]> }>,
  categories: readonly ReportCategory[],
) {
  const byNumber = new Map(categories.map((category) => [category.categoryNo, category]));
  // The key is undefined for lines whose number matches no known category, so a deleted category
  // and a missing one share a group.
  const itemsByCategory = new Map<ReportCategory | undefined, Groups>();
  const names = new Groups();
  yield* passOver(lines, ({ line: { titleName, categoryNo, qty, subtotal } }) => {
    entryOf(itemsByCategory, byNumber.get(categoryNo), () => new Groups()).add(titleName, qty, subtotal);
    // Counted a second time across categories: a title sold 2 times in one category and 3 times in
    // another has 5 here, and can lead although neither group shows it first.
    names.add(titleName, qty, subtotal);
  });

  // `Infinity` places groups without a sorting number after those that have one.
  const categoryDetails = [...itemsByCategory].map(([category, items]) => ({
    title: category?.titleName,
    sortingNo: category?.categorySortingNo ?? Infinity,
    ...totalOf(items.all),
    items: items.byQty,
  }));
  return {
    totalItemsOrdered: totalOf(names.all).qty,
    mostPopularItem: names.leader,
    categoryDetails: categoryDetails.sort((a, b) => a.sortingNo - b.sortingNo),
  };
}

export type ItemsBreakdown = ResultOf<typeof computeItemsBreakdown>;

export function wordItemsReport(figures: ItemsBreakdown, t: Translate, range: DateRange): ReportView {
  const { mostPopularItem: popular } = figures;
  // The missing title is filled in only here, because it depends on the language.
  const groups = figures.categoryDetails.map((group) => ({
    ...group,
    title: group.title ?? t('printingText.uncategorized'),
  }));
  // On screen a category's amount stands in its heading, above its items. On paper the heading is
  // bare and a total row with quantity and amount closes the group.
  const rows = groups.flatMap(({ title, amount, items }) => [
    { label: title, value: formatMoney(amount), heading: true },
    ...indented(groupRows(items)),
  ]);
  // With nothing sold the tile shows '-' and 0, and the section gets one row saying so, while the
  // print data holds just the range.
  return {
    tiles: [
      { label: t('itemsReport.totalItems'), value: formatReportQty(figures.totalItemsOrdered) },
      {
        label: t('itemsReport.popularItems'),
        value: popular?.title || '-',
        isWords: true,
        note: `(${popular?.qty ?? 0} ${t('transaction.order')})`,
      },
    ],
    sections: [
      {
        title: t('itemsReport.topItems'),
        icon: 'Package',
        rows: rows.length > 0 ? rows : [{ label: t('itemsReport.emptyItems') }],
      },
    ],
    printData: [
      rangeRow(t('itemsReport.daterange'), range),
      ...groups.flatMap((group) => [
        { subject: group.title },
        ...group.items.map(({ title, qty, amount }) => ({
          title,
          qty: formatReportQty(qty),
          info: amount === 0 ? '' : formatMoney(amount),
        })),
        { title: t('payment.total'), qty: formatReportQty(group.qty), info: formatMoney(group.amount) },
      ]),
    ],
  };
}
