/*
 * Defines what an invoice design consists of and makes new elements with their defaults.
 * `FieldsByKind` is the single source: the kinds, the element types and the defaults all derive
 * from it. `newInvoiceElement` joins a fresh id, a place and the defaults of one kind, with its
 * words in the invoice's language. The layouts change such an element, while the template loader
 * uses it as the pattern for reading a stored one.
 */
import type { InvoiceLanguage, InvoiceTranslate } from '../invoiceTexts';
import {
  type Align,
  INVOICE_CONTENT_WIDTH,
  INVOICE_MARGIN,
  INVOICE_MUTED_COLOR,
  INVOICE_RULE_COLOR,
  INVOICE_TEXT_COLOR,
  type Point,
} from '../page';

export interface InvoiceShop {
  name: string;
  address: string;
  phone: string;
  email: string;
  website: string;
  registrationNo: string;
  taxNo: string;
}

type Labels<Name extends string> = { labels: Record<Name, string> };

/** The height of the last three is the least they take: they grow with the sale and push down what follows. */
interface FieldsByKind {
  /**
   * No height here: a text is as tall as its wrapped lines, so layouts must estimate it to place
   * what follows.
   */
  text: { text: string; fontSize: number; color: string; align: Align; bold: boolean };
  image: { height: number; src: string; align: Align };
  line: { thickness: number; color: string };
  box: { height: number; fill: string; stroke: string; strokeWidth: number; radius: number };
  items: {
    height: number;
    fontSize: number;
    headerFill: string;
    headerColor: string;
    showUnitPrice: boolean;
    showDetails: boolean;
  } & Labels<'qty' | 'item' | 'unitPrice' | 'amount'>;
  totals: { height: number; fontSize: number; color: string; highlightFill: string } & Labels<
    'subtotal' | 'billDiscount' | 'rounding' | 'grandTotal'
  >;
  payments: { height: number; fontSize: number; color: string } & Labels<'title' | 'change'>;
}

export type ElementKind = keyof FieldsByKind;
/**
 * A kind added to `FieldsByKind` does not compile until `defaultsIn` covers it.
 */
type Defaults = { [Kind in ElementKind]: { width: number } & FieldsByKind[Kind] };

/** Its place is the designed one, on page 1. */
export type InvoiceElement<Kind extends ElementKind = ElementKind> = {
  /**
   * Mapping over the kinds and then indexing gives a union with one member per kind, so a check of
   * `type` narrows to the fields of that kind.
   */
  [K in Kind]: { id: string; type: K } & Point & Defaults[K];
}[Kind];

export interface InvoiceTemplate {
  version: 1;
  language: InvoiceLanguage;
  shop: InvoiceShop;
  elements: InvoiceElement[];
}

const PALE_FILL = '#f4f4f5';

/**
 * The loader reads just the fields named here and goes by the type of each default: a number stays
 * a number, a boolean becomes a switch. A field left out here would be lost from stored designs.
 */
function defaultsIn(t: InvoiceTranslate): Defaults {
  return {
    text: {
      width: 200,
      text: t('invoice.newText'),
      fontSize: 11,
      color: INVOICE_TEXT_COLOR,
      align: 'left',
      bold: false,
    },
    image: { width: 80, height: 80, src: '', align: 'left' },
    line: { width: 200, thickness: 1, color: INVOICE_RULE_COLOR },
    box: { width: 200, height: 80, fill: PALE_FILL, stroke: '', strokeWidth: 1, radius: 4 },
    items: {
      width: INVOICE_CONTENT_WIDTH,
      height: 140,
      fontSize: 9.5,
      headerFill: INVOICE_TEXT_COLOR,
      headerColor: '#ffffff',
      showUnitPrice: true,
      showDetails: true,
      labels: {
        qty: t('invoice.colQty'),
        item: t('invoice.colItem'),
        unitPrice: t('invoice.colUnitPrice'),
        amount: t('invoice.colAmount'),
      },
    },
    totals: {
      width: 240,
      height: 100,
      fontSize: 10,
      color: INVOICE_TEXT_COLOR,
      highlightFill: PALE_FILL,
      labels: {
        subtotal: t('transaction.subtotal'),
        billDiscount: t('transaction.billDiscount'),
        rounding: t('transaction.rounding'),
        grandTotal: t('transaction.grandTotal'),
      },
    },
    payments: {
      width: 240,
      height: 70,
      fontSize: 9.5,
      color: INVOICE_MUTED_COLOR,
      labels: { title: t('transaction.payment'), change: t('transaction.change') },
    },
  };
}

export const newElementId = () => crypto.randomUUID();

/**
 * The defaults are built anew on each call, so two elements never share a `labels` object. Without
 * a position the element lands in the top left corner of the margins.
 */
export function newInvoiceElement<Kind extends ElementKind>(
  type: Kind,
  t: InvoiceTranslate,
  position: Point = { x: INVOICE_MARGIN, y: INVOICE_MARGIN },
): InvoiceElement<Kind> {
  const common: { id: string; type: Kind } & Point = { id: newElementId(), type, ...position };
  return { ...common, ...defaultsIn(t)[type] };
}

/** From the bottom up, so that no background covers a text. */
export const INVOICE_LAYER_ORDER: readonly ElementKind[] = [
  'box',
  'line',
  'image',
  'items',
  'totals',
  'payments',
  'text',
];
