/*
 * Draws invoices straight from made-up records, without a terminal or a database, and reads the
 * texts back from the PDF with their pages and places. The draw helper supplies a paid bill of one
 * line, and a test overrides just what it is about. Expected places are exact, so a change to the
 * built-in layout shows up here as changed numbers.
 */
import { designedInvoice } from '@standins/demo/invoiceTemplate';
import { pdfTexts, pdfWords } from '@tests/support/pdfTexts';
import { expect, test } from 'vitest';
import { readInvoiceFonts } from '../../../scripts/invoiceFonts';
import { buildInvoice, type InvoiceInput } from './buildInvoice';
import type { InvoiceRecord } from './data/invoiceRecord';
import { INVOICE_LANGUAGE_CODES, INVOICE_TRANSLATIONS } from './invoiceTexts';

const fonts = await readInvoiceFonts();

/**
 * Each line costs RM10.00 and has a detail under its name, which makes its row two texts high.
 */
const lines = (count: number, item_name = 'Dish') =>
  Array.from({ length: count }, () => ({
    item_name,
    salesCategoryName: 'Dine In',
    quantity: 1,
    subtotal_amount: 1000,
  }));

/**
 * The later spread wins, in the record as in the input. The time zone is fixed so that dates do
 * not depend on the machine, and the small font is used unless a test passes the full one.
 */
function draw(record: Partial<InvoiceRecord>, input: Partial<InvoiceInput> = {}, assets = fonts.subset) {
  const transaction = {
    invoice_number: '#A1-0000012',
    completed_at: '2026-03-05T06:30:00Z',
    status: 'Paid',
    currency: 'MYR',
    table_number: '5',
    table_id: 'table-5',
    tax_amount_details: [{ titleName: 'SST', amount: 60 }],
    payment_details: [{ payMethodName: 'Cash', payAmt: 1060 }],
    transaction_items: lines(1),
    ...record,
  };
  const company = { title: 'Kopi Kedai', location: '12 Jalan Ampa' };
  return buildInvoice({ transaction, company, language: 'en', timeZone: 'Asia/Kuala_Lumpur', assets, ...input }).doc;
}

// A row's text stands 4 below the row's top.
test.each([
  { count: 18, perPage: [18], totals: [1, 728.4], thanks: [1, 798.8] },
  { count: 19, perPage: [19, 0], totals: [2, 44], thanks: [2, 172] },
  { count: 60, perPage: [21, 25, 14], totals: [3, 485.4], thanks: [3, 613.4] },
])('$count lines push the totals and the thanks over the pages', ({ count, perPage, totals, thanks }) => {
  const texts = pdfTexts(draw({ transaction_items: lines(count) }).bytes());
  const placesOf = (words: string) =>
    texts.filter(({ text }) => text.startsWith(words)).map(({ page, y }) => [page, y]);
  const pagesOf = (words: string) => placesOf(words).map(([page]) => page);

  // Spells out a page for each dish: 21, 25 and 14 become 21 ones, 25 twos and 14 threes. The 0
  // after 19 is a page that holds totals but no dish.
  expect(pagesOf('Dish')).toEqual(perPage.flatMap((rows, index) => Array(rows).fill(index + 1)));
  // The table's header is repeated on a page with dishes, and left out on one with totals alone.
  expect(pagesOf('Qty')).toEqual([...new Set(pagesOf('Dish'))]);
  expect([placesOf('Subtotal'), placesOf('Payment'), placesOf('Thank you')]).toEqual([[totals], [totals], [thanks]]);
  expect(placesOf('INVOICE')).toEqual([[1, 40]]);
  // What stands lower than 805 is the page number, and a single page has none.
  expect(texts.filter(({ y }) => y > 805).map(({ text }) => text)).toEqual(
    perPage.length > 1 ? perPage.map((_, n) => `${n + 1} / ${perPage.length}`) : [],
  );
});

test('totals and payments that do not fit any more turn the page together', () => {
  // With one tax, 18 lines leave room for the totals on the first page; four more rows do not fit
  // there.
  const tax_amount_details = Array.from({ length: 5 }, (_, n) => ({ titleName: `Tax ${n}`, amount: 10 }));
  const texts = pdfTexts(draw({ transaction_items: lines(18), tax_amount_details }).bytes());
  const sums = texts.filter(({ text }) => /^(Subtotal|Tax \d|Grand Total|Payment|Cash)/.test(text));
  // Nine texts: the subtotal, five taxes, the grand total, the payment heading and the cash.
  expect(sums.map(({ page }) => page)).toEqual(Array(9).fill(2));
});

test('a paid page has no number and no watermark; a voided one says so', () => {
  // The last text drawn is the thanks, so neither a page number nor a watermark follows it.
  expect(pdfWords(draw({}).bytes()).at(-1)).toBe('Thank you for your purchase!');
  expect(pdfWords(draw({ status: 'Voided' }).bytes()).at(-1)).toBe('VOIDED');
  expect(pdfWords(draw({ status: 'Voided' }, { language: 'cn' }).bytes()).at(-1)).toBe('已作废');
});

test('a long name wraps within its column and makes its row higher', () => {
  const name = 'Slow-cooked beef rendang '.repeat(7).trim();
  // 80.2 is the left edge of the name column, so this keeps its header, the wrapped name and the
  // detail below it.
  const texts = pdfTexts(draw({ transaction_items: lines(1, name) }).bytes()).filter(({ x }) => x === 80.2);
  expect(texts.map(({ text }) => text).join(' ')).toBe(`Item ${name} Dine In`);
  // The header, then four texts 11.4 apart: the detail moves down with the name's last line.
  expect(texts.map(({ y }) => y)).toEqual([171, 190.4, 201.8, 213.2, 224.6]);
});

test.each(INVOICE_LANGUAGE_CODES)('the small font holds all that an invoice in "%s" says by itself', (language) => {
  // One dish name carries the words of all the languages, together with accents and currency
  // signs.
  const transaction_items = lines(
    1,
    `Crème brûlée, phở € £ ¥ ${Object.values(INVOICE_TRANSLATIONS).flatMap(Object.values).join(' ')}`,
  );
  // In Kuala Lumpur these are 14:30 and 02:30 of the next day, so the words for both halves of the
  // day are drawn.
  for (const completed_at of ['2026-03-05T06:30:00Z', '2026-03-05T18:30:00Z']) {
    expect(draw({ transaction_items, completed_at }, { language }).hasMissingGlyphs()).toBe(false);
  }
});

test.each([
  ['INR', 'INR 10.00'],
  ['PLN', 'PLN 10.00'],
  ['EUR', '€10.00'],
])('amounts in %s read %s', (currency, amount) => {
  // The signs of INR and PLN are not among those that invoiceData.ts lets through, so the code is
  // printed instead; the euro sign is.
  expect(pdfWords(draw({ currency }).bytes())).toContain(amount);
});

test('a character that the font lacks is reported and left blank, and the rest of its line stays', () => {
  const record = { transaction_items: lines(1, '椰浆饭🔥\thot') };
  expect(draw(record).hasMissingGlyphs()).toBe(true);
  // Even the full font has no glyph for the emoji. It drops out, the tab reads as a space, and
  // "hot" still prints.
  expect(pdfWords(draw(record, {}, fonts.full).bytes())).toContain('椰浆饭 hot');
});

test('a designed template prints in its own language, with its picture', () => {
  // The input asks for Chinese, yet Malay words are expected: the language of the template wins.
  const bytes = draw({}, { outlet: { template: designedInvoice('Kedai Limau') }, language: 'cn' }).bytes();
  expect(pdfWords(bytes)).toEqual(expect.arrayContaining(['Kedai Limau', 'Meja 5', 'Tunai', 'Harga Seunit']));
  expect(pdfWords(bytes).join()).not.toContain('Tel');
  expect(Buffer.from(bytes).includes('/Subtype /Image')).toBe(true);
});

test('bad elements cost no invoice', () => {
  // Each element is broken or odd in its own way: an unknown type, a cut-off picture, a web
  // address as source, numbers given as text, missing fields.
  const elements = [
    null,
    { type: 'chart' },
    { type: 'image', src: 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAAB' },
    { type: 'image', src: 'http://127.0.0.1/logo.png' },
    { type: 'box', fill: 'red', stroke: '#abc', radius: 'big' },
    { type: 'line', color: 7 },
    { type: 'items', y: '100', height: '50', labels: null },
    { type: 'text', text: 'Below', x: '10', y: '164', fontSize: 0, align: 'middle' },
    { type: 'text', text: 'Narrow', y: 400, width: -5 },
    { type: 'text' },
  ];
  const texts = pdfTexts(draw({}, { outlet: { template: { elements } } }).bytes());
  // Coordinates given as text count as numbers, and a font size of 0 or an unknown alignment does
  // not cost the text.
  expect(texts).toContainEqual({ page: 1, text: 'Below', x: 10, y: 164 });
  expect(texts.map(({ text }) => text)).toEqual(expect.arrayContaining(['Qty', 'Dish', 'RM10.00']));
});
