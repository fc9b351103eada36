/*
 * Builds the rows of the blocks that grow with the sale: the items table, the totals and the
 * payments. Each row is wrapped and measured here with the writer's font, and its draw function
 * reuses those same lines later, at the y that the page flow chooses. The items table also brings
 * a header for every page it reaches, while totals and payments share labelAmountRows and have
 * none.
 */
import type { InvoiceData, InvoiceItem, InvoiceTotal } from '../data/invoiceData';
import {
  INVOICE_FAINT_COLOR,
  INVOICE_MUTED_COLOR,
  INVOICE_RULE_COLOR,
  INVOICE_TEXT_COLOR,
  normalizeHexColor,
} from '../page';
import type { InvoiceElement } from '../template/elements';
import { estimateTextWidth } from '../template/estimates';
import { type Column, drawInvoiceText, heightOfLines, type TextStyle } from './invoiceText';
import type { FlowRows, Piece } from './pageFlow';
import type { PdfWriter } from './pdfWriter';

const ROW_PADDING = 4;
const CELL_PADDING = 6;
const SEPARATOR = 0.5;

/** Where the texts of each column go. */
function itemCells({ x, width, fontSize, labels, showUnitPrice }: InvoiceElement<'items'>) {
  // The 14 holds the padding on both sides, 2 × 6, and 2 to spare.
  const measured = (label: string) => estimateTextWidth(label, fontSize) + 14;
  const qty = Math.max(32, 3.6 * fontSize, measured(labels.qty));
  // Both money columns get the same width, so the wider of their labels counts. At size 10 that is
  // 80, from 8 × 10, unless a label needs more; at size 8 the floor of 68 wins over 64.
  const amount = Math.max(68, 8 * fontSize, measured(labels.amount), showUnitPrice ? measured(labels.unitPrice) : 0);
  // A hidden column takes no width. Its cell then has a negative width, which does no harm because
  // drawCells leaves that cell out.
  const unitPrice = showUnitPrice ? amount : 0;
  // The name gets what is left: in a table 500 wide at size 10 with short labels and both money
  // columns, 500 - 36 - 80 - 80 = 304. It keeps 40 even where the columns then exceed the table.
  const item = Math.max(width - qty - unitPrice - amount, 40);
  const cell = (left: number, size: number) => ({ x: x + left + CELL_PADDING, width: size - 2 * CELL_PADDING });
  return {
    qty: cell(0, qty),
    item: cell(qty, item),
    unitPrice: cell(qty + item, unitPrice),
    amount: cell(qty + item + unitPrice, amount),
  };
}

export function itemsTableRows(doc: PdfWriter, table: InvoiceElement<'items'>, items: InvoiceItem[]): FlowRows {
  const { x, width, fontSize: size, labels } = table;
  const detailSize = Math.max(size - 1.5, 6);
  const cells = itemCells(table);

  function drawCells(
    texts: Pick<InvoiceItem, 'qty' | 'unitPrice' | 'amount'>,
    name: string[],
    y: number,
    color: string,
  ) {
    drawInvoiceText(doc, [texts.qty], cells.qty, y, { size, color, align: 'center' });
    drawInvoiceText(doc, name, cells.item, y, { size, color });
    if (table.showUnitPrice)
      drawInvoiceText(doc, [texts.unitPrice], cells.unitPrice, y, { size, color, align: 'right' });
    drawInvoiceText(doc, [texts.amount], cells.amount, y, { size, color, align: 'right' });
  }

  const header: Piece = {
    height: heightOfLines(1, size) + 2 * ROW_PADDING,
    draw(y) {
      const fill = normalizeHexColor(table.headerFill, '');
      if (fill) doc.rectangle({ x, y, width, height: header.height }, { fill });
      drawCells(labels, [labels.item], y + ROW_PADDING, normalizeHexColor(table.headerColor, INVOICE_TEXT_COLOR));
    },
  };

  function rowOf(item: InvoiceItem): Piece {
    const name = doc.wrap(item.name, size, cells.item.width);
    const details = table.showDetails
      ? item.details.flatMap((text) => doc.wrap(text, detailSize, cells.item.width))
      : [];
    const nameHeight = heightOfLines(name.length, size);
    // Must count exactly what draw puts down, since the next row starts at this height.
    const height = nameHeight + heightOfLines(details.length, detailSize) + 2 * ROW_PADDING;
    return {
      height,
      draw(y) {
        const top = y + ROW_PADDING;
        drawCells(item, name, top, INVOICE_TEXT_COLOR);
        drawInvoiceText(doc, details, cells.item, top + nameHeight, { size: detailSize, color: INVOICE_FAINT_COLOR });
        // The rule lies in the last half point of the row's own height, so it adds nothing to the
        // layout.
        doc.rectangle({ x, y: y + height - SEPARATOR, width, height: SEPARATOR }, { fill: INVOICE_RULE_COLOR });
      },
    };
  }

  return { header, rows: items.map(rowOf) };
}

interface LabelledAmount extends TextStyle {
  label: string;
  amount?: string;
  fill?: string;
}

function labelAmountRows(doc: PdfWriter, { x, width }: Column, entries: LabelledAmount[]): FlowRows {
  // What remains in style is the look of the text; label, amount and fill are taken out first.
  const rows = entries.map(({ label, amount = '', fill, ...style }): Piece => {
    const inset = fill ? CELL_PADDING : 0;
    const column = { x: x + inset, width: width - 2 * inset };
    // The amount stays on one line and reserves at most half the block. In a block 200 wide
    // without fill, an amount 46 wide reserves 50, and the label wraps at 200 - 50 - 8 = 142.
    const amountWidth = Math.min(doc.widthOf(amount, style.size) + 4, width / 2);
    const lines = doc.wrap(label, style.size, column.width - amountWidth - 8);
    const height = heightOfLines(lines.length, style.size) + 2 * ROW_PADDING;
    return {
      height,
      draw(y) {
        if (fill) doc.rectangle({ x, y, width, height }, { fill });
        drawInvoiceText(doc, lines, column, y + ROW_PADDING, style);
        drawInvoiceText(doc, [amount], column, y + ROW_PADDING, { ...style, align: 'right' });
      },
    };
  });
  return { rows };
}

function totalsRowLabel({ kind, label = '' }: InvoiceTotal, { labels }: InvoiceElement<'totals'>): string {
  // These two kinds carry their own name. For the others the template names the row and the label
  // is an addition: "10%" beside a template text "Discount" gives "Discount (10%)".
  if (kind === 'tax' || kind === 'voucher') return label;
  return label ? `${labels[kind]} (${label})` : labels[kind];
}

export function totalsRows(doc: PdfWriter, block: InvoiceElement<'totals'>, totals: InvoiceTotal[]): FlowRows {
  const plain = { size: block.fontSize, color: normalizeHexColor(block.color, INVOICE_TEXT_COLOR) };
  // An empty fill leaves the row unpainted, and its texts are then not inset either.
  const grand = { ...plain, size: block.fontSize + 2, bold: true, fill: normalizeHexColor(block.highlightFill, '') };
  const entries = totals.map((total) => ({
    ...(total.kind === 'grandTotal' ? grand : plain),
    label: totalsRowLabel(total, block),
    amount: total.amount,
  }));
  return labelAmountRows(doc, block, entries);
}

export function paymentsRows(doc: PdfWriter, block: InvoiceElement<'payments'>, data: InvoiceData): FlowRows {
  const style = { size: block.fontSize, color: normalizeHexColor(block.color, INVOICE_MUTED_COLOR) };
  const entries: LabelledAmount[] = data.payments.map((payment) => ({ ...style, ...payment }));
  if (data.change) entries.push({ ...style, label: block.labels.change, amount: data.change });
  if (data.note) entries.push({ ...style, label: data.note });
  // Added last, so that the title appears only above something: with no payment, change or note
  // the block has no rows.
  if (entries.length > 0 && block.labels.title) entries.unshift({ ...style, label: block.labels.title, bold: true });
  return labelAmountRows(doc, block, entries);
}
