/*
 * Builds the file name of an invoice from its bill, and reads the one that a download suggests;
 * the first is cleaned, the second is taken or refused.
 */
import { wallTimeInZone } from './invoiceDates';
import type { InvoiceRecord } from './invoiceRecord';

/** File systems take 255 bytes. */
const LONGEST_NAME_BYTES = 250;
const UNUSABLE_NAME = /^[.\s]*$|\p{Cc}|^(con|prn|aux|nul|com\d|lpt\d)\s*(\.|$)/iu;

export function buildInvoiceFileName(
  record: Omit<InvoiceRecord, 'transaction_items'>,
  timeZone?: string,
  prefix = 'Invoice',
): string {
  // A run of other characters becomes one hyphen, so trimming one at each end is enough: "../单 --
  // 7_" gives "单-7_".
  const number = (record.invoice_number ?? '').replace(/[^\p{L}\p{N}_]+/gu, '-').replace(/^-|-$/g, '');
  const instant = record.completed_at || record.created_at;
  const wall = instant && wallTimeInZone(instant, timeZone);
  const date = wall && `${wall.year}-${wall.month}-${wall.day}`;
  return `${[prefix, number, date, record.status !== 'Paid' && record.status].filter(Boolean).join('-')}.pdf`;
}

/**
 * A malformed escape such as "%E0" throws; undefined lets the plain name take over.
 */
function decoded(text: string | undefined): string | undefined {
  try {
    return text && decodeURIComponent(text.trim());
  } catch {
    return undefined;
  }
}

/** The name that a download suggests, ending in ".pdf"; null when there is none that a file can have. */
export function contentDispositionFileName(header: string): string | null {
  const name =
    decoded(/filename\*\s*=\s*UTF-8''([^;]+)/i.exec(header)?.[1]) || /filename\s*=\s*"([^"]+)"/i.exec(header)?.[1];
  // Measured before ".pdf" is added: 250 + 4 still fits.
  if (!name || UNUSABLE_NAME.test(name) || new TextEncoder().encode(name).length > LONGEST_NAME_BYTES) return null;
  return /.\.pdf$/i.test(name) ? name : `${name}.pdf`;
}
