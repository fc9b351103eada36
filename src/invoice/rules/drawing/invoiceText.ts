import { ALIGN_SHARE, type Align, INVOICE_LINE_HEIGHT } from '../page';
import type { PdfWriter } from './pdfWriter';

export interface TextStyle {
  size: number;
  color: string;
  align?: Align;
  bold?: boolean;
}

export interface Column {
  x: number;
  width: number;
}

export const heightOfLines = (count: number, size: number) => count * size * INVOICE_LINE_HEIGHT;

/** Lines that are wrapped already, one below the other from `y`, each in the middle of its line's height. */
export function drawInvoiceText(doc: PdfWriter, lines: readonly string[], column: Column, y: number, style: TextStyle) {
  const { size, align = 'left' } = style;
  for (const [index, line] of lines.entries()) {
    if (!line) continue;
    const x = column.x + (column.width - doc.widthOf(line, size)) * ALIGN_SHARE[align];
    doc.text(line, { x, y: y + heightOfLines(index, size) + 0.1 * size }, { ...style, baseline: 'top' });
  }
}
