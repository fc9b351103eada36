/*
 * Turns the shared sales figures into labelled rows: cards for the screen and sections for the
 * slip. Small helpers map groups to rows, and both outputs are built from them, so amounts are
 * formatted alike in the two places. salesCards hands out loose parts which each report arranges
 * and adds to, while slipSections gives a fixed sequence. Nothing is added up here and the figures
 * are not changed; the helpers return new rows.
 */
import { formatMoney } from '@/core/money';
import { paymentTitle } from '@/payments/rules/paymentMethods';
import type { Translate } from '@/resources/texts';
import { formatReportQty } from './figures';
import type { Group } from './groups';
import type { SalesBreakdown } from './salesSums';
import type { ReportSection, ReportSectionRow } from './sections';

// The cards and the parts of the slip that the Sales report and the Sales category report share.

export const NOT_AVAILABLE = 'N/A';

/** `untitled` names the group of those without a title. */
export function groupRows(groups: readonly Group[], untitled = ''): ReportSectionRow[] {
  // `||` rather than `??`, because a missing title is an empty string and not null. If the caller
  // names no substitute, the label stays empty.
  return groups.map(({ title, qty, amount }) => ({
    label: title || untitled,
    qty: formatReportQty(qty),
    value: formatMoney(amount),
  }));
}

/**
 * For groups whose count is of no interest, such as taxes and payment methods.
 */
const amountRows = (groups: readonly Group[]): ReportSectionRow[] =>
  groups.map(({ title, amount }) => ({ label: title, value: formatMoney(amount) }));

/**
 * Swaps the stored method name for its title on screen or paper, and keeps count and amount. It
 * works on copies, so the figures keep the stored names and can be worded again in another
 * language.
 */
export const namedMethods = (methods: readonly Group[], t: Translate) =>
  methods.map((method) => ({ ...method, title: paymentTitle(method.title, t) }));

/**
 * Marks rows as belonging to the one above them. The rows passed in are left as they are, so the
 * same ones can also be used without an indent.
 */
export const indented = (rows: readonly ReportSectionRow[]) => rows.map((row) => ({ ...row, indent: true }));

export const paxText = (figures: SalesBreakdown, t: Translate) => `${figures.totalHeadCount} ${t('transaction.pax')}`;

/** It tells why subtotal and taxes come to more than the total. Most days have none. */
const givenBackRows = ({ totalGivenBack }: SalesBreakdown, t: Translate): ReportSectionRow[] =>
  totalGivenBack > 0 ? [{ label: t('till.givenBack'), value: formatMoney(totalGivenBack) }] : [];

/**
 * Returns parts rather than a finished list, because the two reports put different rows between
 * them. The Sales report, for one, sets its voucher row between the discounts and the rounding.
 */
export function salesCards(figures: SalesBreakdown, t: Translate) {
  const { refunds, voids, paymentDetails, categoryDetails } = figures;
  // On the cards a count carries its unit in the text; the slip prints the bare number.
  const bills = (count: number) => `${count} ${t('transaction.title')}`;
  const orders = (count: number) => `${count} ${t('transaction.order')}`;
  // Total sales must remain the first of the totals, as the Sales category report takes that row
  // out by position. The number of categories involved counts groups, including the one for lines
  // without a known category: two known categories and one such line make 3. Without payments, the
  // methods hold one row with a label and no value, so that the card is not empty. An empty
  // receipt number is shown as not available.
  return {
    totals: [
      { label: t('salesReport.totalSales'), value: formatMoney(figures.totalGrandTotal), emphasize: true },
      { label: t('salesReport.totalSubtotal'), value: formatMoney(figures.totalSubTotal) },
      { label: t('salesReport.totalCustomer'), value: paxText(figures, t) },
      { label: t('salesReport.totalTransaction'), value: orders(figures.totalTransactions) },
    ],
    discounts: [
      { label: t('salesReport.totalDiscountGiven'), value: formatMoney(figures.totalDiscountGiven) },
      { label: t('salesReport.billsDiscount'), value: formatMoney(figures.totalBillDiscount), indent: true },
      { label: t('salesReport.itemsDiscount'), value: formatMoney(figures.totalItemDiscount), indent: true },
    ],
    roundingAndTaxes: [
      { label: t('salesReport.roundingAmount'), value: formatMoney(figures.totalRounding) },
      { label: t('salesReport.totalTax'), value: formatMoney(figures.totalTax) },
      ...indented(amountRows(figures.taxDetails)),
    ],
    methods:
      paymentDetails.length > 0
        ? amountRows(namedMethods(paymentDetails, t))
        : [{ label: t('salesReport.noPaymentMethod') }],
    collected: { label: t('salesReport.totalCollected'), value: formatMoney(figures.totalCollected), emphasize: true },
    categories: {
      title: t('salesReport.categories'),
      icon: 'LayoutGrid',
      rows: [
        { label: t('salesReport.categoriesInvolved'), value: categoryDetails.length },
        ...indented(groupRows(categoryDetails, t('salesReport.noCategoriesInvolved'))),
      ],
    } satisfies ReportSection,
    reversals: {
      title: t('salesReport.voidRefund'),
      icon: 'Undo2',
      rows: [
        { label: t('salesReport.refundBills'), value: bills(refunds.qty) },
        { label: t('salesReport.refundAmount'), value: formatMoney(refunds.amount) },
        ...givenBackRows(figures, t),
        { label: t('salesReport.voidBills'), value: bills(voids.qty) },
        { label: t('salesReport.voidAmount'), value: formatMoney(voids.amount) },
      ],
    } satisfies ReportSection,
    splits: { label: t('salesReport.splittedBills'), value: bills(figures.splitBills) },
    receiptsAndPending: [
      { label: t('salesReport.beginningReceiptNumber'), value: figures.beginningReceiptNumber || NOT_AVAILABLE },
      { label: t('salesReport.endReceiptNumber'), value: figures.endReceiptNumber || NOT_AVAILABLE },
      { label: t('salesReport.pendingBillsNumber'), value: orders(figures.pendingBills) },
    ],
  };
}

/**
 * These rows have no section of their own: each report places them in its overall section, after
 * guests and transactions.
 */
export function slipTotals(figures: SalesBreakdown, t: Translate): ReportSectionRow[] {
  return [
    { label: t('salesReport2.totalSales'), value: formatMoney(figures.totalGrandTotal) },
    { label: t('salesReport2.totalSubtotal'), value: formatMoney(figures.totalSubTotal) },
    { label: t('salesReport2.totalTax'), value: formatMoney(figures.totalTax) },
    { label: t('salesReport2.roundingAmount'), value: formatMoney(figures.totalRounding) },
  ];
}

/** From the discounts to the pending bills. */
export function slipSections(
  figures: SalesBreakdown,
  t: Translate,
  salesCategories: readonly ReportSectionRow[],
): ReportSection[] {
  // The sales category rows come from the caller, since the reports differ in what they show for
  // an untitled group or for none at all.
  const { refunds, voids } = figures;
  // The order here is the order on paper. Unlike the card, the payment section has no row for a
  // day without payments, just the collected total. Vouchers have no row among the discounts,
  // though the total above includes them: with 3 off bills, 2 off items and 5 by voucher, it reads
  // 10. The row for money given back appears only if there was some, next to the refunds.
  return [
    {
      title: t('salesReport2.discounts'),
      rows: [
        { label: t('salesReport2.totalDiscountGiven'), value: formatMoney(figures.totalDiscountGiven) },
        { label: t('salesReport2.billsDiscount'), value: formatMoney(figures.totalBillDiscount) },
        { label: t('salesReport2.itemsDiscount'), value: formatMoney(figures.totalItemDiscount) },
      ],
    },
    { title: t('salesReport2.taxDetails'), rows: amountRows(figures.taxDetails) },
    {
      title: t('salesReport2.paymentMethods'),
      rows: [
        ...amountRows(namedMethods(figures.paymentDetails, t)),
        { label: t('salesReport2.totalCollected'), value: formatMoney(figures.totalCollected) },
      ],
    },
    {
      title: t('salesReport2.voidRefund'),
      rows: [
        { label: t('salesReport2.refundBills'), value: refunds.qty },
        { label: t('salesReport2.refundAmount'), value: formatMoney(refunds.amount) },
        ...givenBackRows(figures, t),
        { label: t('salesReport2.voidBills'), value: voids.qty },
        { label: t('salesReport2.voidAmount'), value: formatMoney(voids.amount) },
      ],
    },
    {
      title: t('salesReport2.categories'),
      rows: groupRows(figures.categoryDetails, t('salesReport.noCategoriesInvolved')),
    },
    { title: t('salesReport2.salesCategory'), rows: salesCategories },
    {
      title: t('salesReport2.others'),
      rows: [
        { label: t('salesReport2.splittedBills'), value: figures.splitBills },
        { label: t('salesReport2.beginningReceiptNumber'), value: figures.beginningReceiptNumber || NOT_AVAILABLE },
        { label: t('salesReport2.endReceiptNumber'), value: figures.endReceiptNumber || NOT_AVAILABLE },
        { label: t('salesReport2.pendingBillsNumber'), value: figures.pendingBills },
      ],
    },
  ];
}
