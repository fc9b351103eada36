/*
 * Times drawing an invoice of 60 lines and turning it into bytes, once with the subset font and a
 * Latin dish name, once with the full font and a Chinese one. The font file is read in the set-up,
 * so the figure leaves loading out.
 */
import { appFileSystem } from '@/core/desktop';
import { buildInvoice } from '@/invoice/rules/buildInvoice';
import { INVOICE_FONT_FILE, INVOICE_SUBSET_FONT_FILE } from '@/invoice/rules/fonts';
import type { Timing } from '../timing';

function drawing(name: string, limitMs: number, fontFile: string, dish: string): Timing {
  // Shared by the two closures below: setUp puts the font in and run passes the same object on, so
  // setUp has to finish first.
  const assets = { fontBase64: '' };
  // The totals agree with the lines: 60 at 1250 make 75,000.
  const transaction = {
    invoice_number: '#A1-0000001',
    completed_at: '2026-03-05T06:30:00Z',
    status: 'Paid',
    currency: 'MYR',
    subtotal_amount: 75_000,
    grand_total_amount: 75_000,
    payment_details: [{ payMethodName: 'Cash', payAmt: 75_000 }],
    transaction_items: Array.from({ length: 60 }, (_, index) => ({
      item_name: `${dish} ${index + 1}`,
      salesCategoryName: 'Dine In',
      quantity: 1,
      subtotal_amount: 1250,
    })),
  };
  return {
    name: `invoices: ${name}`,
    limitMs,
    rounds: 9,
    async setUp() {
      assets.fontBase64 = await appFileSystem.readFileAssets(fontFile, 'base64');
    },
    run: () => buildInvoice({ transaction, company: { title: 'Corner Shop' }, language: 'en', assets }).doc.bytes(),
  };
}

export const TIMINGS: Timing[] = [
  drawing('60 lines drawn', 100, INVOICE_SUBSET_FONT_FILE, 'Nasi Lemak'),
  drawing('60 lines drawn with the full font', 400, INVOICE_FONT_FILE, '椰浆饭'),
];
