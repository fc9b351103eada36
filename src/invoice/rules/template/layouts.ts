/*
 * Builds the three ready-made designs as lists of elements with fixed places. Each works from the
 * top down: it fits the logo, estimates how tall the shop's name and lines become, and puts the
 * table below whichever column ends lower. Everything under the table hangs on `tableY`. The
 * heights are estimated from the shop's real values, although the elements hold tokens such as
 * {shopName}, so a design suits the shop it was made for.
 */
import type { InvoiceTranslate } from '../invoiceTexts';
import {
  A4_PAGE_WIDTH_PT,
  INVOICE_ACCENT_COLOR as ACCENT,
  INVOICE_CONTENT_WIDTH as FULL_WIDTH,
  INVOICE_TEXT_COLOR,
  INVOICE_MARGIN as LEFT,
  INVOICE_MUTED_COLOR as MUTED,
  type Size,
} from '../page';
import { type ElementKind, type InvoiceElement, type InvoiceShop, newInvoiceElement } from './elements';
import {
  elementBottom,
  fitLogoElement,
  invoiceDetailsText,
  invoiceNumberLine,
  isWideLogo,
  shopLinesHeight,
  shopLinesText,
  shopNameHeight,
} from './letterhead';

/** `logo` is a data URI, or "". */
type Layout = (t: InvoiceTranslate, shop: InvoiceShop, logo: string) => InvoiceElement[];

const WHITE = '#ffffff';
/**
 * With the default width of 240 the totals end at 555, the right edge of the content.
 */
const TOTALS_X = 315;
/** From the top of the items table to the payments and totals. */
const SUMS_OFFSET = 156;
/**
 * `as const` keeps "right" a literal, which `Align` demands.
 */
const DETAILS_STYLE = { fontSize: 9.5, color: MUTED, align: 'right' } as const;

/**
 * The changes are spread last and only one level deep: passing `labels` would replace the whole
 * set.
 */
function makerOf(t: InvoiceTranslate) {
  return <Kind extends ElementKind>(kind: Kind, x: number, y: number, changes?: Partial<InvoiceElement<Kind>>) => ({
    ...newInvoiceElement(kind, t, { x, y }),
    ...changes,
  });
}

interface ShopBlock {
  top: number;
  right: number;
  logoBox: Size;
  wideLogoBox: Size;
  gapBelowLogo: number;
  nameSize: number;
  gapBelowName: number;
}

/** The shop's name and lines stand beside the logo, or below a wide one. */
function shopAtLeft(t: InvoiceTranslate, shop: InvoiceShop, src: string, block: ShopBlock) {
  // Example from the classic layout: a 200 by 400 logo fits its 150 by 64 box as 32 by 64, so the
  // name starts at 40 + 32 + 14 = 86. A 600 by 200 one becomes 156 by 52, and the name moves below
  // it to 40 + 52 + 12 = 104.
  const make = makerOf(t);
  const isWide = isWideLogo(src);
  const logo = fitLogoElement(src, { x: LEFT, y: block.top }, isWide ? block.wideLogoBox : block.logoBox, 'left');
  const x = logo && !isWide ? logo.x + logo.width + 14 : LEFT;
  const top = isWide ? elementBottom(logo) + block.gapBelowLogo : block.top;
  const width = block.right - x;
  const linesTop = top + shopNameHeight(shop, block.nameSize, width) + block.gapBelowName;
  // A tall logo can reach lower than the lines beside it, so the lower end counts. Only the placed
  // text is rounded; `bottom` keeps the exact sum.
  return {
    bottom: Math.max(linesTop + shopLinesHeight(t, shop, 9, width), elementBottom(logo)),
    elements: [
      ...(logo ? [logo] : []),
      make('text', x, top, { width, text: '{shopName}', fontSize: block.nameSize, bold: true }),
      make('text', x, Math.round(linesTop), { width, text: shopLinesText(t), fontSize: 9, color: MUTED }),
    ],
  };
}

function thanks(t: InvoiceTranslate, y: number, fontSize: number, color: string) {
  return makerOf(t)('text', LEFT, y, {
    width: FULL_WIDTH,
    text: t('invoice.thankYou'),
    fontSize,
    color,
    align: 'center',
  });
}

const classic: Layout = (t, shop, logo) => {
  const make = makerOf(t);
  const head = shopAtLeft(t, shop, logo, {
    top: 40,
    right: 333,
    logoBox: { width: 150, height: 64 },
    wideLogoBox: { width: 200, height: 52 },
    gapBelowLogo: 12,
    nameSize: 18,
    gapBelowName: 6,
  });
  // The details at the right start at 78 and take five lines of 9.5 × 1.2, which end at 135. That
  // floor keeps the rule below them when the shop's block is short: 135 + 14 = 149.
  const ruleY = Math.round(Math.max(head.bottom, 135) + 14);
  const tableY = ruleY + 18;
  return [
    ...head.elements,
    make('text', 345, 40, { width: 210, text: t('invoice.title'), fontSize: 24, align: 'right', bold: true }),
    make('text', 345, 78, { width: 210, text: invoiceDetailsText(t), ...DETAILS_STYLE }),
    make('line', LEFT, ruleY, { width: FULL_WIDTH }),
    make('items', LEFT, tableY),
    make('payments', LEFT, tableY + SUMS_OFFSET),
    make('totals', TOTALS_X, tableY + SUMS_OFFSET),
    thanks(t, tableY + 288, 10, MUTED),
  ];
};

const modern: Layout = (t, shop, logo) => {
  const make = makerOf(t);
  const head = shopAtLeft(t, shop, logo, {
    top: 128,
    right: 325,
    logoBox: { width: 130, height: 56 },
    wideLogoBox: { width: 180, height: 48 },
    gapBelowLogo: 10,
    nameSize: 14,
    gapBelowName: 4,
  });
  // The same floor for four lines of details from 128: 128 + 45.6 = 173.6. A one-line name without
  // a logo gives a block down to 192, so the table starts at 214.
  const tableY = Math.round(Math.max(head.bottom, 173.6) + 22);
  // The number stands in the coloured band, which is why the details below are asked to leave it
  // out.
  const numberAndDate = `${invoiceNumberLine(t)}\n{date} {time}`;
  return [
    make('box', 0, 0, { width: Math.ceil(A4_PAGE_WIDTH_PT), height: 104, fill: ACCENT, strokeWidth: 0, radius: 0 }),
    make('text', LEFT, 34, { width: 260, text: t('invoice.title'), fontSize: 26, color: WHITE, bold: true }),
    make('text', 295, 38, { width: 260, text: numberAndDate, fontSize: 10, color: WHITE, align: 'right' }),
    ...head.elements,
    make('text', 335, 128, { width: 220, text: invoiceDetailsText(t, false), ...DETAILS_STYLE }),
    make('items', LEFT, tableY, { headerFill: ACCENT }),
    make('payments', LEFT, tableY + SUMS_OFFSET),
    make('totals', TOTALS_X, tableY + SUMS_OFFSET, { highlightFill: '#ccfbf1' }),
    make('line', LEFT, tableY + 278, { width: FULL_WIDTH, thickness: 2, color: ACCENT }),
    thanks(t, tableY + 290, 10, ACCENT),
  ];
};

/**
 * Here the shop is centred above the title, so the blocks follow one another and no two columns
 * need comparing.
 */
const minimal: Layout = (t, shop, src) => {
  const make = makerOf(t);
  const logoBox = isWideLogo(src) ? { width: 220, height: 56 } : { width: 160, height: 60 };
  const logo = fitLogoElement(src, { x: LEFT, y: 40 }, logoBox, 'center');
  const nameTop = logo ? elementBottom(logo) + 10 : 40;
  const linesTop = nameTop + shopNameHeight(shop, 16, FULL_WIDTH) + 4;
  const ruleY = Math.round(linesTop + shopLinesHeight(t, shop, 9, FULL_WIDTH) + 14);
  // The details start 14 below the rule and take 57, so they end 16 above the table.
  const tableY = ruleY + 87;
  const centred = { width: FULL_WIDTH, align: 'center' } as const;
  return [
    ...(logo ? [logo] : []),
    make('text', LEFT, nameTop, { ...centred, text: '{shopName}', fontSize: 16, bold: true }),
    make('text', LEFT, Math.round(linesTop), { ...centred, text: shopLinesText(t), fontSize: 9, color: MUTED }),
    make('line', LEFT, ruleY, { width: FULL_WIDTH, thickness: 0.75 }),
    make('text', LEFT, ruleY + 14, { width: 200, text: t('invoice.title'), fontSize: 14, bold: true }),
    make('text', 275, ruleY + 14, { width: 280, text: invoiceDetailsText(t), ...DETAILS_STYLE }),
    make('line', LEFT, tableY - 2, { width: FULL_WIDTH, color: INVOICE_TEXT_COLOR }),
    make('items', LEFT, tableY, { headerFill: '', headerColor: MUTED }),
    make('line', TOTALS_X, tableY + 150, { width: 240, color: INVOICE_TEXT_COLOR }),
    make('payments', LEFT, tableY + SUMS_OFFSET),
    make('totals', TOTALS_X, tableY + SUMS_OFFSET, { highlightFill: '' }),
    thanks(t, tableY + 290, 9.5, MUTED),
  ];
};

/**
 * The loader falls back to `classic`, so a change there alters the invoices of outlets without a
 * usable design.
 */
export const INVOICE_TEMPLATES = { classic, modern, minimal };
