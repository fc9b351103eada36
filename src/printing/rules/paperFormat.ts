/*
 * Builds the text rows of documents from column descriptions. Small helpers pair a width with a
 * way to treat text that is too long, and the formatters hand such columns to `formatColumns`.
 * `PaperFormat` gathers the formatters for one kind of paper, so that a document can ask for a row
 * without knowing its widths. `reportFormats` and `taxFormat` take the widths as arguments, and
 * `WIDE_PAPER` fills them in for 40 columns.
 */
import { type Column, formatColumns } from './columnLayout';

/** How the rows that documents share are laid out on one kind of paper. */
export interface PaperFormat {
  /** In columns: the length of a rule. */
  width: number;
  item(quantity: string, name: string, price: string): string;
  sum(label: string, amount: string): string;
  total(label: string, amount: string): string;
  tax(name: string, taxable: string, tax: string): string;
  pair(left: string, right: string): string;
  /**
   * On `WIDE_PAPER` its 3 + 16 columns are printed at double width, and so take up 38 of the 40.
   */
  kitchenItem(quantity: string, name: string): string;
  reportFigure(quantity: string, name: string, amount: string): string;
  reportWords(quantity: string, name: string, words: string): string;
}

export const quantity = (width: number): Column => ({ width, overflow: 'grow' });
export const name = (width: number): Column => ({ width, overflow: 'wrap' });
export const figure = (width: number, overflow: Column['overflow']): Column => ({
  width,
  overflow,
  align: 'right',
  dropsBlanks: true,
});
export const remark = (width: number): Column => ({ width, overflow: 'cut', borrows: true });

export const formatEscColumns4x27x7 = (qty: string, title: string, price: string) =>
  formatColumns({ columns: [quantity(4), name(27), figure(7, 'grow')] }, qty, title, price);

/** Report rows differ from paper to paper only in the room for the name. */
export function reportFormats(nameWidth: number): Pick<PaperFormat, 'reportFigure' | 'reportWords'> {
  // The arguments come quantity first, as in `PaperFormat`, but the row begins with the name. With
  // 21 for the name, the columns come to 21 + 4 + 13 = 38.
  const endingIn = (last: Column) => (qty: string, title: string, value: string) =>
    formatColumns({ columns: [name(nameWidth), figure(4, 'grow'), last] }, title, qty, value);
  return {
    reportFigure: endingIn(figure(13, 'grow')),
    reportWords: endingIn({ ...name(13), align: 'right', borrows: true }),
  };
}

/** Printed at double width. */
export const formatEscColumns3x16 = (qty: string, title: string) =>
  formatColumns({ columns: [quantity(3), name(16)] }, qty, title);

export function taxFormat(nameWidth: number, amountWidth: number): PaperFormat['tax'] {
  // One description serves both amounts, so that taxable and tax stay equally wide.
  const amount = figure(amountWidth, 'break');
  return (...texts) => formatColumns({ columns: [{ width: nameWidth, overflow: 'break' }, amount, amount] }, ...texts);
}

export const formatEscColumns15x10x10 = taxFormat(15, 10);

export const formatEscColumns11x10 = (label: string, amount: string) =>
  formatColumns(
    { columns: [{ width: 11, overflow: 'break', borrows: true }, figure(10, 'break')], continuation: '\r\n' },
    label,
    amount,
  );

export const formatEscColumns22x17 = (left: string, right: string) =>
  formatColumns({ columns: [remark(22), { ...remark(17), align: 'right' }] }, left, right);

export const formatEscColumns8x18x12 = (first: string, second: string, third: string) =>
  formatColumns({ columns: [remark(8), remark(18), figure(12, 'grow')] }, first, second, third);

/** 80 mm. */
export const WIDE_PAPER: PaperFormat = {
  width: 40,
  item: formatEscColumns4x27x7,
  // The empty quantity keeps its column, so that labels start where names do and amounts end where
  // prices do.
  sum: (label, amount) => formatEscColumns4x27x7('', label, amount),
  total: formatEscColumns11x10,
  tax: formatEscColumns15x10x10,
  pair: formatEscColumns22x17,
  kitchenItem: formatEscColumns3x16,
  ...reportFormats(21),
};
