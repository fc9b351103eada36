/*
 * Weighs the net sales of each item against its production cost and words the outcome for screen
 * and slip. The compute step is a generator: it adds the lines up in a map of items while its
 * caller drives it, and works out profits, order and totals only after the last line. The wording
 * step takes that finished result and does no sums of its own. Items without a known cost stay
 * apart all the way through, so that their sales never pass for pure profit.
 */
import type { TransItemV2 } from '@/core/database';
import { formatMoney, multiply } from '@/core/money';
import { sumBy } from '@/core/numbers';
import type { Translate } from '@/resources/texts';
import { formatMargin, formatReportQty } from './figures';
import { addQty, entryOf } from './groups';
import type { DateRange } from './periods';
import { netOf } from './salesSums';
import { type FigureLine, type ReportTile, type ReportView, rangeRow, toPrintRows } from './sections';
import { type Pieces, passOver, type ResultOf } from './steps';

export const PROFIT_COLUMNS = ['itemId', 'titleName', 'qty', 'subtotal', 'itemDiscAmount'] as const;

interface ItemSales {
  key: string;
  title: string;
  qty: number;
  sales: number;
  /** Null for an item without a production cost, and then so are its profit and margin. */
  cost: number | null;
}

interface ProfitLine extends ItemSales {
  profit: number | null;
  margin: number | null;
}

/**
 * Margin is a fraction of sales: sales of 30 at a cost of 12 give a profit of 18 and a margin of
 * 0.6. With sales of 0 there is nothing to divide by, so the margin is null while the profit is
 * still minus the cost.
 */
function profitOf(sales: number, cost: number) {
  return { profit: sales - cost, margin: sales === 0 ? null : (sales - cost) / sales };
}

const sumOf = (items: readonly ItemSales[], figure: 'sales' | 'cost') => sumBy(items, (item) => item[figure] ?? 0);

/** Items without a cost are listed last, and left out of the totals. */
export function* computeProfitBreakdown(
  lines: Pieces<{ line: Pick<TransItemV2, (typeof PROFIT_COLUMNS)[number]> }>,
  productionCostOf: (itemId: string) => number,
) {
  // The empty id is entered beforehand with cost 0, so a line without an item id is never looked
  // up. Other ids are looked up once and then reused for their later lines.
  const unitCosts = new Map<string, number>([['', 0]]);
  const items = new Map<string, ItemSales>();
  yield* passOver(lines, ({ line }) => {
    const { itemId, titleName: title, qty } = line;
    // Lines without an item id are told apart by title instead; otherwise they would all fall into
    // one item.
    const key = itemId || title;
    const unitCost = entryOf(unitCosts, itemId, () => productionCostOf(itemId));
    const item = entryOf(items, key, () => ({ key, title, qty: 0, sales: 0, cost: null }));
    item.qty = addQty(item.qty, qty);
    item.sales += netOf(line);
    // A cost of 0 counts as unknown and leaves the item's cost null. Two lines of 2 and 3 pieces
    // at a unit cost of 4 bring it from null to 8, then to 20.
    if (unitCost > 0) item.cost = (item.cost ?? 0) + (Number.isInteger(qty) ? unitCost * qty : multiply(unitCost, qty));
  });

  const all = [...items.values()];
  // The null test also narrows the cost to a number, which profitOf demands.
  const costed = all.flatMap((item) => (item.cost === null ? [] : { ...item, ...profitOf(item.sales, item.cost) }));
  const uncosted = all.filter(({ cost }) => cost === null).map((item) => ({ ...item, profit: null, margin: null }));
  const [sales, cost] = [sumOf(costed, 'sales'), sumOf(costed, 'cost')];
  // Best profit first and losses at the end of the costed items, then the uncosted ones by sales.
  // Sorting in place is harmless here, as both arrays were freshly built above.
  const sorted: ProfitLine[] = [
    ...costed.sort((a, b) => b.profit - a.profit),
    ...uncosted.sort((a, b) => b.sales - a.sales),
  ];
  return {
    lines: sorted,
    sales,
    cost,
    ...profitOf(sales, cost),
    missingCostCount: uncosted.length,
    missingCostSales: sumOf(uncosted, 'sales'),
  };
}

export type ProfitBreakdown = ResultOf<typeof computeProfitBreakdown>;

/**
 * The cells must stay in the order sales, cost, profit, margin, because the column headings are
 * taken from the tiles, which have that order. A profit of exactly 0 gets no tone.
 */
function figureLine({ key, title, qty, sales, cost, profit, margin }: ProfitLine, t: Translate): FigureLine {
  const tone = profit === null ? 'muted' : profit < 0 ? 'danger' : undefined;
  return {
    key,
    name: title,
    note: `${t('report.qty')} ${formatReportQty(qty)}`,
    cells: [
      { text: formatMoney(sales) },
      cost === null ? { text: t('profitReport.noCost'), tone } : { text: formatMoney(cost) },
      { text: profit === null ? '-' : formatMoney(profit), tone, isBold: true },
      { text: formatMargin(margin), tone },
    ],
  };
}

export function wordProfitReport(figures: ProfitBreakdown, t: Translate, range: DateRange): ReportView {
  const { lines, missingCostCount: count } = figures;
  const amount = formatMoney(figures.missingCostSales);
  const tone = figures.profit < 0 ? 'danger' : 'accent';
  const tiles: ReportTile[] = [
    { label: t('profitReport.sales'), value: formatMoney(figures.sales) },
    { label: t('profitReport.cost'), value: formatMoney(figures.cost) },
    { label: t('profitReport.profit'), value: formatMoney(figures.profit), tone },
    { label: t('profitReport.margin'), value: formatMargin(figures.margin), tone },
  ];
  // This row goes to the slip alone; the screen gives the same amount in its warning.
  const leftOut = count > 0 ? [{ label: t('profitReport.salesWithoutCost'), value: amount }] : [];
  const printedLines = lines.map(({ title, qty, profit, margin }) => ({
    label: title,
    qty: formatReportQty(qty),
    value: profit === null ? t('profitReport.noCost') : `${formatMoney(profit)} (${formatMargin(margin)})`,
    isWords: true,
  }));
  return {
    tiles,
    warning: count > 0 ? t('profitReport.missingCostNotice', { count, amount }) : undefined,
    note: t('profitReport.basisNote'),
    table: {
      title: t('profitReport.itemsTitle'),
      icon: 'TrendingUp',
      headings: [t('profitReport.item'), ...tiles.map(({ label }) => label)],
      lines: lines.map((line) => figureLine(line, t)),
      empty: t('itemsReport.emptyItems'),
    },
    printData: [
      rangeRow(t('itemsReport.daterange'), range),
      ...toPrintRows([
        { title: t('profitReport.summary'), rows: [...tiles, ...leftOut] },
        { title: t('profitReport.itemsTitle'), rows: printedLines },
      ]),
    ],
  };
}
