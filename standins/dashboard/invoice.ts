/*
 * Answers a request for a transaction's invoice with a PDF. inputOf gathers the bill, its lines,
 * outlet, company and logo from the company's rows into the input of buildInvoice, and invoice
 * draws it and wraps the bytes with their headers. A transaction that is not found ends in a 404
 * before any font is read.
 */
import type { InvoiceInput } from '@/invoice/rules/buildInvoice';
import { detectImageMime, toImageDataUrl } from '@/printing/rules/imageTexts';
import { readInvoiceFonts } from '../../scripts/invoiceFonts';
import type { Answer } from '../http';
import { type CompanyCall, failure, type RawAnswer, type Route } from './route';

function inputOf({ records, parameters: [transaction_id = ''], query, path }: CompanyCall): InvoiceInput | undefined {
  const bill = records.first('transactions', { transaction_id });
  if (!bill) return undefined;
  const outlet = records.first('outlets', { id: bill.outlet_id ?? '' });
  // Takes the first terminal that has a receipt image, whichever outlet it belongs to.
  const logo = records.rows('pos_details').find((pos) => pos.rcpt_image_base64)?.rcpt_image_base64;
  const lines = records.rows('transaction_items', { transaction_id });
  // The company is the one whose id stands between slashes in the request path. Split bills keep
  // their order, with an empty number for one that is not found.
  return {
    transaction: {
      ...bill,
      outlets: outlet,
      transaction_items: lines.map((line) => ({ ...line, items: records.first('items', { id: line.item_id ?? '' }) })),
    },
    outlet: outlet && {
      template: outlet.invoice_a4_template,
      tableWording: outlet.table_wording,
      location: outlet.location,
    },
    company: records.rows('companies').find(({ id }) => path.includes(`/${id}/`)),
    receiptLogo: logo ? toImageDataUrl(logo, detectImageMime(logo)) : undefined,
    splitInvoiceNos: bill.paidSplitTransIds?.map(
      (id) => records.first('transactions', { transaction_id: String(id) })?.invoice_number ?? '',
    ),
    language: query.get('lang') ?? '',
    timeZone: query.get('tz') || undefined,
  };
}

/** Like the real dashboard, it draws with the terminal's engine, but from the back end's rows. */
async function invoice(call: CompanyCall): Promise<Answer | RawAnswer> {
  const input = inputOf(call);
  if (!input) return failure(404, 'Transaction not found');
  // The engine is loaded when an invoice is asked for, not when the server starts.
  const [{ buildInvoice }, fonts] = await Promise.all([import('@/invoice/rules/buildInvoice'), readInvoiceFonts()]);
  const first = buildInvoice({ ...input, assets: fonts.subset });
  // Missing glyphs show only after drawing, so the invoice is drawn with the font subset first and
  // again with the full fonts only if some were lacking.
  const { doc, fileName } = first.doc.hasMissingGlyphs() ? buildInvoice({ ...input, assets: fonts.full }) : first;
  // Null gives the default header, whose second name carries the real file name percent-encoded.
  // An empty string is kept by "??" and then drops the header below.
  const disposition =
    call.invoiceDisposition ?? `attachment; filename="Invoice.pdf"; filename*=UTF-8''${encodeURIComponent(fileName)}`;
  return {
    status: 200,
    headers: { 'content-type': 'application/pdf', ...(disposition && { 'content-disposition': disposition }) },
    content: doc.bytes(),
  };
}

export const INVOICE_ROUTE: Route = { method: 'GET', path: /^\/transactions\/([^/]+)\/invoice$/, answer: invoice };
