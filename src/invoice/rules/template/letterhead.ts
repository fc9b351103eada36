/*
 * Supplies the letterhead parts that the layouts place, and the heights they need to do so. Texts
 * are written with tokens, to be filled per bill, while heights are estimated from the shop's
 * present values. Both go through `SHOP_FIELD_LINES` and `labelled`, so the text and its estimate
 * stay in step.
 */
import type { InvoiceTextKey, InvoiceTranslate } from '../invoiceTexts';
import { A4_PAGE_WIDTH_PT, type Align, fitInto, INVOICE_LINE_HEIGHT, type Point, type Size } from '../page';
import { type InvoiceElement, type InvoiceShop, newElementId } from './elements';
import { estimateTextHeight } from './estimates';
import { sniffImageSize } from './imageSize';
import { type ShopToken, shopTokens } from './tokens';

// What the built-in layouts share: the logo, the shop's lines and the bill's details.

const SHOP_FIELD_LINES: [token: ShopToken, label?: InvoiceTextKey][] = [
  ['shopAddress'],
  ['shopPhone', 'invoice.labelPhone'],
  ['shopEmail'],
  ['shopWebsite'],
  ['shopRegNo', 'invoice.labelRegNo'],
  ['shopTaxNo', 'invoice.labelTaxNo'],
];

const labelled = (t: InvoiceTranslate, label: InvoiceTextKey | undefined, value: string) =>
  label ? `${t(label)}: ${value}` : value;

export function shopNameHeight(shop: InvoiceShop, size: number, width: number): number {
  // A blank name still reserves one line.
  return estimateTextHeight(shop.name.trim() || 'Shop', size, width);
}

/**
 * Holds all six lines, even for fields the shop lacks; a line whose tokens are all empty goes when
 * the text is filled.
 */
export function shopLinesText(t: InvoiceTranslate): string {
  return SHOP_FIELD_LINES.map(([token, label]) => labelled(t, label, `{${token}}`)).join('\n');
}

/** Never less than four lines. */
export function shopLinesHeight(t: InvoiceTranslate, shop: InvoiceShop, size: number, width: number): number {
  const values = shopTokens(shop);
  // Leaves out empty fields, as the filled text will.
  const lines = SHOP_FIELD_LINES.filter(([token]) => values[token].trim()).map(([token, label]) =>
    labelled(t, label, values[token]),
  );
  return Math.max(estimateTextHeight(lines.join('\n'), size, width), 4 * size * INVOICE_LINE_HEIGHT);
}

export const invoiceNumberLine = (t: InvoiceTranslate) => labelled(t, 'invoice.labelInvoiceNo', '{invoiceNo}');

export function invoiceDetailsText(t: InvoiceTranslate, withNumber = true): string {
  return [
    ...(withNumber ? [invoiceNumberLine(t)] : []),
    labelled(t, 'invoice.labelDate', '{date} {time}'),
    labelled(t, 'invoice.labelOutlet', '{outlet}'),
    '{table}',
    labelled(t, 'invoice.labelMember', '{member}'),
  ].join('\n');
}

export function isWideLogo(src: string): boolean {
  // A logo of unreadable size is not wide, so it takes the place beside the name. 600 by 200 gives
  // 3 and is wide.
  const size = sniffImageSize(src);
  return size !== null && size.width / size.height > 1.8;
}

const toTenth = (length: number) => Math.round(length * 10) / 10;

/** A logo of unknown size counts as a square. "center" is the middle of the page. */
export function fitLogoElement(src: string, position: Point, box: Size, align: Align): InvoiceElement<'image'> | null {
  if (!src) return null;
  const fitted = fitInto(sniffImageSize(src) ?? { width: 1, height: 1 }, box);
  // The element takes the fitted size, not the box's, so neighbours can start right at the
  // picture's edge.
  const [width, height] = [toTenth(fitted.width), toTenth(fitted.height)];
  // A width of 156 gives (595.28 - 156) / 2, rounded to 219.6. Other alignments keep the given x.
  const x = align === 'center' ? toTenth((A4_PAGE_WIDTH_PT - width) / 2) : position.x;
  return { id: newElementId(), type: 'image', x, y: position.y, width, height, src, align };
}

/**
 * 0 for no logo, so that it never wins a `Math.max`.
 */
export const elementBottom = (element: InvoiceElement<'image'> | null) => (element ? element.y + element.height : 0);
