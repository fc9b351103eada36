/*
 * Measures the elements whose size does not grow with the sale: texts, pictures, lines and boxes.
 * Each becomes a piece with a height known now and a draw function that gets its y later, once the
 * page flow has settled the position. Widths, wrapped lines and colours are fixed when the piece
 * is made.
 */
import { ALIGN_SHARE, fitInto, INVOICE_RULE_COLOR, INVOICE_TEXT_COLOR, normalizeHexColor } from '../page';
import type { InvoiceElement } from '../template/elements';
import { isPictureUri } from '../template/imageSize';
import { drawInvoiceText, heightOfLines } from './invoiceText';
import type { Piece } from './pageFlow';
import type { PdfWriter } from './pdfWriter';

// Null is an element that draws nothing and takes no place.

export function textPiece(doc: PdfWriter, element: InvoiceElement<'text'>, filledText: string): Piece | null {
  if (!filledText.trim()) return null;
  const { fontSize: size, align, bold } = element;
  const lines = doc.wrap(filledText, size, element.width);
  const style = { size, align, bold, color: normalizeHexColor(element.color, INVOICE_TEXT_COLOR) };
  return { height: heightOfLines(lines.length, size), draw: (y) => drawInvoiceText(doc, lines, element, y, style) };
}

export function imagePiece(doc: PdfWriter, element: InvoiceElement<'image'>): Piece | null {
  const pixels = isPictureUri(element.src) && doc.pictureSize(element.src);
  if (!pixels) return null;
  // Without a usable pixel size there are no proportions to keep, so the picture fills the
  // element.
  const { width, height } = pixels.width && pixels.height ? fitInto(pixels, element) : element;
  if (width <= 0 || height <= 0) return null;
  const x = element.x + (element.width - width) * ALIGN_SHARE[element.align];
  // The piece counts with the element's full height, even if the fitted picture is lower and sits
  // at its top.
  return { height: element.height, draw: (y) => doc.picture(element.src, { x, y, width, height }) };
}

export function linePiece(doc: PdfWriter, { x, width, thickness, color }: InvoiceElement<'line'>): Piece {
  const fill = normalizeHexColor(color, INVOICE_RULE_COLOR);
  return {
    height: thickness,
    // A thickness of 0.1 is drawn 0.25 high, while the layout still counts 0.1.
    draw: (y) => doc.rectangle({ x, y, width, height: Math.max(thickness, 0.25) }, { fill }),
  };
}

export function boxPiece(doc: PdfWriter, box: InvoiceElement<'box'>): Piece {
  const { x, width, height, strokeWidth, radius } = box;
  const fill = normalizeHexColor(box.fill, '');
  const stroke = strokeWidth > 0 ? normalizeHexColor(box.stroke, '') : '';
  return {
    height,
    draw(y) {
      // A box without fill and stroke paints nothing but keeps its place.
      if (fill || stroke) doc.rectangle({ x, y, width, height }, { fill, stroke, strokeWidth, radius });
    },
  };
}
