import type { TransactionV2, TransItemV2 } from '@/core/database';
import { getCurrencySymbol, toUnitString } from '@/core/money';
import { hasText } from '@/resources/texts';
import { isDiscountRateExact } from '@/sales/rules/billPricing';
import { pricedModifiers } from '@/sales/rules/modifiers';
import type { PaperFormat } from '../paperFormat';
import { printable } from '../printable';
import { type PrintType, type Speech, sectionHeading } from './parts';

const PERCENTAGE = 2;
const byName = new Intl.Collator().compare;

const minus = (amount: number) => `-${toUnitString(amount)}`;

function itemRows({ t }: Speech, paper: PaperFormat, line: TransItemV2): string[] {
  const rows = [paper.item(String(line.qty), line.titleName, toUnitString(line.subtotal))];
  if (line.itemDiscAmount > 0) {
    const terms = line.itemDiscFeat === PERCENTAGE ? `${line.itemDiscParam}%` : minus(line.itemDiscParam);
    rows.push(paper.item('', `${t('printingText.itemDisc')} ${terms}`, minus(line.itemDiscAmount)));
  }
  if (line.noteRemarks) rows.push(paper.item('', `*  ${line.noteRemarks}`, ''));
  for (const { name, price } of pricedModifiers(line)) {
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
  if (lines.length === 0) return [printable(speech.t('printingText.noItems'))];
  const uncategorized = speech.t('printingText.uncategorized');
  const categoryOf = (line: TransItemV2) => line.salesCategoryName || uncategorized;
  const sold = lines
    .filter(({ status }) => status !== 'Voided')
    .sort((a, b) => a.startDatetime.getTime() - b.startDatetime.getTime() || byName(a.titleName, b.titleName));
  return [...new Set(sold.map(categoryOf))]
    .sort(byName)
    .flatMap((category) => [
      ...(withHeadings ? sectionHeading(paper, category.toUpperCase()) : []),
      ...sold.filter((line) => categoryOf(line) === category).flatMap((line) => itemRows(speech, paper, line)),
    ]);
}

/** From the subtotal to the rounding. `colon` follows the names that come from records; narrow paper has none. */
export function sumRows(
  { t }: Speech,
  paper: PaperFormat,
  bill: TransactionV2,
  lines: readonly TransItemV2[],
  colon = ':',
): string[] {
  const voucher = (amount: number | null) =>
    amount !== null && amount > 0 ? [paper.sum(`${t('printingText.voucher')}:`, minus(amount))] : [];
  const hasRate = bill.billDiscFeat === PERCENTAGE && isDiscountRateExact(bill.billDiscParam, lines);
  const rate = hasRate ? `${bill.billDiscParam} %` : '';
  const hasDiscount = bill.billDiscFeat > 0 && bill.billDiscParam > 0;
  return [
    paper.sum(`${t('printingText.subtotal')}:`, toUnitString(bill.subtotal)),
    ...(hasDiscount ? [paper.sum(`${t('printingText.billDisc')} ${rate}:`, minus(bill.billDiscAmount))] : []),
    ...voucher(bill.voucherDiscBeforeTax),
    ...bill.taxDtls.map(({ titleName, amount }) => paper.sum(titleName + colon, toUnitString(amount))),
    ...voucher(bill.voucherDiscAfterTax),
    paper.sum(`${t('printingText.rounding')}:`, toUnitString(bill.roundOff)),
  ];
}

export function totalRow({ t }: Speech, paper: PaperFormat, { grandTotal }: TransactionV2): string {
  return paper.total(`${t('printingText.total')}(${getCurrencySymbol()}):`, toUnitString(grandTotal));
}

export function statusRow({ t }: Speech, { status }: TransactionV2): string {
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
  const isPaid = payments.some(({ payAmt, payMethodName }) => payAmt > 0 && payMethodName);
  if (printType === 'Presettlement' || !isPaid) return [printable(`- ${t('printingText.noPayment')} -`)];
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
