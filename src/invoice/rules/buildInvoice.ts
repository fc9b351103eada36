import { parseTableWording } from '@/tables/rules/parseTableWording';
import { buildInvoiceFileName } from './data/fileNames';
import { buildInvoiceData } from './data/invoiceData';
import type { InvoiceRecord } from './data/invoiceRecord';
import type { PdfWriter } from './drawing/pdfWriter';
import { renderInvoicePdf } from './drawing/renderInvoicePdf';
import type { FontAssets } from './fonts';
import { invoiceTextsFor } from './invoiceTexts';
import { loadInvoiceTemplate } from './template/loadTemplate';

export interface InvoiceInput {
  transaction: InvoiceRecord;
  outlet?: { template?: unknown; tableWording?: unknown; location?: string | null };
  company?: { title?: string | null; location?: string | null };
  /** A data URI, for an outlet without a design of its own. */
  receiptLogo?: string;
  memberName?: string | null;
  splitInvoiceNos?: readonly string[];
  /** The app's; a stored template names its own. */
  language: string;
  /** An IANA name; the terminal's own zone without it. */
  timeZone?: string;
}

/** Brings the PDF library with it: the page imports this file only when an invoice is asked for. */
export function buildInvoice(input: InvoiceInput & { assets: FontAssets }): { doc: PdfWriter; fileName: string } {
  const { transaction, outlet, company, memberName, splitInvoiceNos, timeZone, assets } = input;
  const template = loadInvoiceTemplate(outlet?.template, {
    language: input.language,
    company: { title: company?.title, location: outlet?.location || company?.location },
    logo: input.receiptLogo,
  });
  const { language } = template;
  const tableWording = parseTableWording(outlet?.tableWording);
  const context = { t: invoiceTextsFor(language), language, memberName, splitInvoiceNos, timeZone, tableWording };
  return {
    doc: renderInvoicePdf(template, buildInvoiceData(transaction, context), { assets }),
    fileName: buildInvoiceFileName(transaction, timeZone),
  };
}
