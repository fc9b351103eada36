/*
 * Draws an invoice in two passes over one writer. layOut first measures the template's elements
 * with the writer's font and lets a PageFlow settle their pages and heights. The pieces are then
 * drawn in the order the flow returns them, from the back layer to the front. Watermark and page
 * numbers follow, because they lie over the content and the number of pages is known only by then.
 */
import type { InvoiceData } from '../data/invoiceData';
import type { FontAssets } from '../fonts';
import { A4_PAGE_HEIGHT_PT, A4_PAGE_WIDTH_PT, INVOICE_FAINT_COLOR, INVOICE_FOOTER_Y, INVOICE_MARGIN } from '../page';
import type { InvoiceElement, InvoiceTemplate } from '../template/elements';
import { fillTemplateText } from '../template/tokens';
import { boxPiece, imagePiece, linePiece, textPiece } from './fixedElements';
import { itemsTableRows, paymentsRows, totalsRows } from './flowBlocks';
import { drawInvoiceText } from './invoiceText';
import { heightOfRows, PageFlow, type Piece } from './pageFlow';
import { createPdfWriter, type PdfWriter } from './pdfWriter';

const WATERMARK = { size: 64, color: '#dc2626', opacity: 0.14, angle: 30, baseline: 'middle' } as const;
const FOOTER = { x: INVOICE_MARGIN, width: A4_PAGE_WIDTH_PT - 2 * INVOICE_MARGIN };
const PAGE_NUMBER_STYLE = { size: 8, color: INVOICE_FAINT_COLOR, align: 'right' } as const;

type SumsElement = InvoiceElement<'totals' | 'payments'>;

const isOfSums = (element: InvoiceElement): element is SumsElement =>
  element.type === 'totals' || element.type === 'payments';

function layOut(doc: PdfWriter, { shop, elements }: InvoiceTemplate, data: InvoiceData): PageFlow {
  const flow = new PageFlow();
  // Runs twice for each such element, once for the common height and once for placing. That is
  // harmless, as building rows only measures and draws nothing.
  const sumsRows = (element: SumsElement) =>
    element.type === 'totals' ? totalsRows(doc, element, data.totals) : paymentsRows(doc, element, data);
  // They stand side by side, so they turn the page together.
  const sumsHeight = Math.max(0, ...elements.filter(isOfSums).map((element) => heightOfRows(sumsRows(element))));

  // The flow places an element against the blocks it already holds, so whatever is designed higher
  // up must be added first. The sorted copy leaves the template's own order alone.
  for (const element of elements.toSorted((a, b) => a.y - b.y)) {
    const add = (piece: Piece | null) => piece && flow.addPiece(element, piece);
    if (element.type === 'items') flow.addFlowBlock(element, itemsTableRows(doc, element, data.items));
    else if (isOfSums(element)) flow.addFlowBlock(element, sumsRows(element), sumsHeight);
    else if (element.type === 'text') add(textPiece(doc, element, fillTemplateText(element.text, shop, data.tokens)));
    else if (element.type === 'image') add(imagePiece(doc, element));
    else if (element.type === 'line') add(linePiece(doc, element));
    else add(boxPiece(doc, element));
  }
  return flow;
}

function drawStatusWatermark(doc: PdfWriter, text: string): void {
  const width = doc.widthOf(text, WATERMARK.size);
  const slope = (WATERMARK.angle * Math.PI) / 180;
  // The text starts at its lower left end and rises, so half its reach goes left of the page's
  // centre and half its rise below it. A text 300 wide at 30 degrees reaches 260 across and 150
  // up, and starts near x 168, y 496.
  const x = (A4_PAGE_WIDTH_PT - width * Math.cos(slope)) / 2;
  const y = (A4_PAGE_HEIGHT_PT + width * Math.sin(slope)) / 2;
  doc.turnTo(1);
  doc.text(text, { x, y }, WATERMARK);
}

function drawPageNumbers(doc: PdfWriter, pageCount: number): void {
  for (let page = 1; page <= pageCount; page++) {
    doc.turnTo(page);
    drawInvoiceText(doc, [`${page} / ${pageCount}`], FOOTER, INVOICE_FOOTER_Y, PAGE_NUMBER_STYLE);
  }
}

export function renderInvoicePdf(
  template: InvoiceTemplate,
  data: InvoiceData,
  options: { assets: FontAssets },
): PdfWriter {
  const doc = createPdfWriter(options.assets);
  let pageCount = 1;
  for (const { page, y, piece } of layOut(doc, template, data).pieces()) {
    // Pieces come by layer and not by page, so the last one need not be on the last page.
    pageCount = Math.max(pageCount, page);
    doc.turnTo(page);
    piece.draw(y);
  }
  if (data.status !== 'Paid' && data.statusLabel) drawStatusWatermark(doc, data.statusLabel.toUpperCase());
  if (pageCount > 1) drawPageNumbers(doc, pageCount);
  return doc;
}
