/*
 * Turns a stored bill into the rows that its papers have in common: items, sums, total, status,
 * payments and taxes. The functions keep no state and leave the paper's width to the PaperFormat
 * they are given, so one set of rows serves wide and narrow paper alike. Wording comes from the
 * Speech passed in, in the language of the paper. Amounts are taken from the records as stored and
 * only formatted here; nothing is added up again.
 */
import type { TransactionV2, TransItemV2 } from '@/core/database';
import { getCurrencySymbol, toUnitString } from '@/core/money';
import { hasText } from '@/resources/texts';
import { pricedModifiers } from '@/sales/rules/modifiers';
import { type BillRow, storedBillRows, taxLabel } from '@/sales/rules/totalRows';
import type { PaperFormat } from '../paperFormat';
import { printable } from '../printable';
import { type PrintType, type Speech, sectionHeading } from './parts';

/**
 * The value of itemDiscFeat for which itemDiscParam is a percentage. With other values the
 * parameter is printed as an amount of money.
 */
const PERCENTAGE = 2;
/**
 * Without a locale the collator follows the default of the device, so the order of names can
 * differ between terminals.
 */
const byName = new Intl.Collator().compare;

const minus = (amount: number) => `-${toUnitString(amount)}`;

/**
 * The item comes first, then its discount, note and modifiers, each with an empty quantity so that
 * they stand under the name.
 */
function itemRows({ t }: Speech, paper: PaperFormat, line: TransItemV2): string[] {
  const rows = [paper.item(String(line.qty), line.titleName, toUnitString(line.subtotal))];
  if (line.itemDiscAmount > 0) {
    const terms = line.itemDiscFeat === PERCENTAGE ? `${line.itemDiscParam}%` : minus(line.itemDiscParam);
    rows.push(paper.item('', `${t('printingText.itemDisc')} ${terms}`, minus(line.itemDiscAmount)));
  }
  if (line.noteRemarks) rows.push(paper.item('', `*  ${line.noteRemarks}`, ''));
  for (const { name, price } of pricedModifiers(line)) {
    // A modifier without a price above zero shows its name alone.
    rows.push(paper.item('', `+  ${name}`, price > 0 ? toUnitString(price) : ''));
  }
  return rows;
}

/** The lines that are not voided, by sales category and then in the order they were sold. */
export function billLineRows(
  speech: Speech,
  paper: PaperFormat,
  lines: readonly TransItemV2[],
  withHeadings: boolean,
): string[] {
  // Only an empty list gets this message. A list whose lines are all voided passes on and yields
  // no rows.
  if (lines.length === 0) return [printable(speech.t('printingText.noItems'))];
  const uncategorized = speech.t('printingText.uncategorized');
  const categoryOf = (line: TransItemV2) => line.salesCategoryName || uncategorized;
  // The filter makes a new array, so sorting it leaves the caller's lines in their order. Lines
  // sold at the same moment go by name.
  const sold = lines
    .filter(({ status }) => status !== 'Voided')
    .sort((a, b) => a.startDatetime.getTime() - b.startDatetime.getTime() || byName(a.titleName, b.titleName));
  // The set names each category once. Lines without one share the translated heading, which is
  // sorted among the others by name.
  return [...new Set(sold.map(categoryOf))]
    .sort(byName)
    .flatMap((category) => [
      ...(withHeadings ? sectionHeading(paper, category.toUpperCase()) : []),
      ...sold.filter((line) => categoryOf(line) === category).flatMap((line) => itemRows(speech, paper, line)),
    ]);
}

const SUM_LABELS = {
  subtotal: 'printingText.subtotal',
  billDiscount: 'printingText.billDisc',
  voucher: 'printingText.voucher',
  rounding: 'printingText.rounding',
  grandTotal: 'printingText.total',
} as const;

/**
 * Tax names come from records and take the caller's colon, which may be empty. The fixed labels
 * keep theirs on any paper.
 */
function sumLabel(row: BillRow, { t }: Speech, colon: string): string {
  if (row.kind === 'tax') return taxLabel(row, t) + colon;
  const label = t(SUM_LABELS[row.kind]);
  if (row.kind !== 'billDiscount') return `${label}:`;
  return `${label} ${row.rate === undefined ? '' : `${row.rate} %`}:`;
}

/** From the subtotal to the rounding. `colon` follows the names that come from records; narrow paper has none. */
export function sumRows(
  speech: Speech,
  paper: PaperFormat,
  bill: TransactionV2,
  lines: readonly TransItemV2[],
  colon = ':',
): string[] {
  // The grand total is left out because totalRow prints it in a format of its own.
  return storedBillRows(bill, lines)
    .filter(({ kind }) => kind !== 'grandTotal')
    .map((row) => paper.sum(sumLabel(row, speech, colon), toUnitString(row.amount)));
}

export function totalRow({ t }: Speech, paper: PaperFormat, { grandTotal }: TransactionV2): string {
  return paper.total(`${t('printingText.total')}(${getCurrencySymbol()}):`, toUnitString(grandTotal));
}

export function statusRow({ t }: Speech, { status }: TransactionV2): string {
  // A status without a translation is printed as it is stored, in capitals.
  const key = `printingText.${status.toLowerCase()}`;
  return printable(`****** ${((hasText(key) && t(key)) || status).toUpperCase()} ******`);
}

export function paymentRows(
  { t }: Speech,
  paper: PaperFormat,
  { payments, changeAmt }: TransactionV2,
  printType: PrintType,
  colon = ':',
): string[] {
  // A payment counts only if it has both a name and an amount above zero.
  const isPaid = payments.some(({ payAmt, payMethodName }) => payAmt > 0 && payMethodName);
  // Before settlement the paper says that nothing is paid, even if the bill already holds
  // payments.
  if (printType === 'Presettlement' || !isPaid) return [printable(`- ${t('printingText.noPayment')} -`)];
  // Once one payment counts, all of them are listed, including those of zero. Change gets a row
  // only if some was given.
  return [
    ...payments.map(({ payMethodName, payAmt }) =>
      paper.total(payMethodName.toUpperCase() + colon, toUnitString(payAmt)),
    ),
    ...(changeAmt > 0 ? [paper.total(`${t('printingText.change').toUpperCase()}:`, toUnitString(changeAmt))] : []),
  ];
}

export const taxHeads = ({ t }: Speech) =>
  [t('printingText.rate'), t('printingText.amount'), t('printingText.tax')] as const;

export function taxRows(paper: PaperFormat, { taxDtls }: TransactionV2): string[] {
  return taxDtls.map((tax) => paper.tax(tax.titleName, toUnitString(tax.taxableAmt), toUnitString(tax.amount)));
}
