/*
 * Checks the texts that go into an invoice, and the file names, without drawing anything. Amounts
 * go in as whole cents and come out formatted, so 2550 reads RM25.50. Most tests build their data
 * through dataOf and compare finished strings; those on dates and file names fix the time zone,
 * because the day printed depends on it.
 */
import { expect, test } from 'vitest';
import { invoiceTextsFor } from '../invoiceTexts';
import { buildInvoiceFileName, contentDispositionFileName } from './fileNames';
import { buildInvoiceData } from './invoiceData';
import { formatInvoiceDateTime } from './invoiceDates';
import type { InvoiceRecord } from './invoiceRecord';

/**
 * The empty split number is there to be dropped from the note.
 */
const dataOf = (record: Partial<InvoiceRecord>, language = 'en') =>
  buildInvoiceData(
    { status: 'Paid', currency: 'MYR', transaction_items: [], ...record },
    { t: invoiceTextsFor(language), language, tableWording: {}, splitInvoiceNos: ['#A1-2', '', '#A1-3'] },
  );

test('the total follows from the lines above it, vouchers included', () => {
  // 2550 - 300 + 225 + 135 - 500 = 2110. The inclusive GST is listed but not added, the broken and
  // the null tax are skipped, and the discount parameter prints nothing without a discount type.
  const { totals } = dataOf({
    subtotal_amount: 2550,
    billDiscParam: 10,
    voucher_disc_before_tax: 300,
    tax_amount_details: [
      '{"titleName":"Service","amount":225}',
      '{broken',
      null,
      { titleName: 'SST', amount: 135 },
      { titleName: 'GST', isInclusive: true, amount: 9 },
    ],
    voucher_disc_after_tax: 500,
    grand_total_amount: 2110,
  });
  expect(totals.map(({ kind, label, amount }) => `${label ?? kind} ${amount}`)).toEqual([
    'subtotal RM25.50',
    'Voucher -RM3.00',
    'Service RM2.25',
    'SST RM1.35',
    'GST (incl.) RM0.09',
    'Voucher -RM5.00',
    'grandTotal RM21.10',
  ]);
  // The label shows the discount as it was entered, the amount what was really taken off. Rounding
  // gets a row here because it is not 0.
  expect(
    dataOf({ billDiscType: 'Amount', billDiscParam: 100, billDiscAmount: 99, round_off_amount: -2 }).totals.slice(1, 3),
  ).toEqual([
    { kind: 'billDiscount', label: '-RM1.00', amount: '-RM0.99' },
    { kind: 'rounding', amount: '-RM0.02' },
  ]);
});

test('a rate that was rounded for storing is not printed', () => {
  // 13% of 1000 is 130, so the rate is printed. 125 would be 12.5%, which shows that the stored 13
  // was rounded, and the label stays away.
  const labelAt = (billDiscAmount: number) => {
    const transaction_items = [{ subtotal_amount: 1000, billDiscAmount }];
    return dataOf({ billDiscType: 'Percentage', billDiscParam: 13, billDiscAmount, transaction_items }).totals[1]
      ?.label;
  };
  expect([labelAt(130), labelAt(125)]).toEqual(['13%', undefined]);
});

test('lines say what was sold; voided ones show on a voided bill alone', () => {
  const discount = { itemDiscType: 'Percentage', itemDiscParam: 10, itemDiscAmount: 100 };
  const transaction_items = [
    {
      item_name: 'Old',
      items: { title_name: 'Tea' },
      quantity: 3,
      subtotal_amount: 1000,
      modifiers: ['Hot', 'Large'],
      ...discount,
    },
    { item_name: 'Gone', quantity: 0, subtotal_amount: 500, remarks: 'No ice', salesCategoryName: 'Dine In' },
    { item_name: 'Fish', quantity: 0.333, unit_price: 1400, subtotal_amount: 466 },
    { item_name: 'Crab', quantity: 0.5, subtotal_amount: 2500, status: 'Voided' },
  ];
  // Tea costs 1000 / 3 a piece, and its amount is 1000 - 100. A quantity of 0 divides by 1. Fish
  // keeps its stored price, where 466 / 0.333 would give RM13.99.
  expect(dataOf({ transaction_items }).items).toEqual([
    { qty: '3', name: 'Tea', details: ['Hot, Large', 'Discount 10%'], unitPrice: 'RM3.33', amount: 'RM9.00' },
    { qty: '0', name: 'Gone', details: ['Dine In', 'No ice'], unitPrice: 'RM5.00', amount: 'RM5.00' },
    { qty: '0.333', name: 'Fish', details: [], unitPrice: 'RM14.00', amount: 'RM4.66' },
  ]);
  // The voided crab is listed now that the whole bill is void, at 2500 / 0.5 a piece.
  expect(dataOf({ transaction_items, status: 'Voided' }).items[3]).toMatchObject({ qty: '0.5', unitPrice: 'RM50.00' });
});

test('payments, change, note and table are in the language of the invoice', () => {
  const paid = (payMethodName: string, payAmt = 100) => ({ payMethodName, payAmt });
  // A payment of 0 and one without a name are dropped. "Visa 2.0" has no translation and prints as
  // it is.
  const payment_details = [paid('Credit Card'), paid('Visa 2.0'), paid('Cash', 0), paid('')];
  const data = dataOf({ payment_details, changeAmt: 50, table_number: '12' }, 'ms');
  expect(data.payments.map(({ label }) => label)).toEqual(['Kad Kredit', 'Visa 2.0']);
  // Without a table_id the number reads "No. 12", and without any time the date is empty.
  expect(data).toMatchObject({
    change: 'RM0.50',
    note: 'Invois Pecahan Bil: #A1-2, #A1-3',
    tokens: { table: 'No. 12', status: 'Sudah Bayar', date: '' },
  });
});

test.each([
  ['en', /^05 Sep 2026 12:30 AM$/],
  ['ms', /^05 Sep 2026 12:30\sPG$/],
  ['cn', /^2026年9月05日 上午12:30$/],
  ['zh-TW', /^2026年9月05日 (上午|凌晨)12:30$/],
])('a date in "%s"', (language, expected) => {
  // 16:30 UTC is half past midnight of the next day in Kuala Lumpur, which tests both the change
  // of date and the hour written as 12.
  const { date, time } = formatInvoiceDateTime('2026-09-04T16:30:00Z', language, 'Asia/Kuala_Lumpur');
  expect(`${date} ${time}`).toMatch(expected);
});

test.each([
  [{ invoice_number: '#AB1-0000012', status: 'Paid' }, 'Invoice-AB1-0000012-2026-03-05.pdf'],
  [{ invoice_number: '../单 -- 7_', status: 'Voided' }, 'Invoice-单-7_-2026-03-05-Voided.pdf'],
  [{ invoice_number: '#?!' }, 'Invoice-2026-03-05.pdf'],
])('the file of %j', (record, name) => {
  // 17:00 UTC on the 4th is already the 5th there. "Paid" is not added to the name, other statuses
  // are.
  expect(buildInvoiceFileName({ created_at: '2026-03-04T17:00:00Z', ...record }, 'Asia/Kuala_Lumpur')).toBe(name);
});

test.each([
  [`attachment; filename="a.pdf"; filename*=UTF-8''Invoice%20A.pdf`, 'Invoice A.pdf'],
  [`attachment; filename*=UTF-8''%E0; filename="plain"`, 'plain.pdf'],
  ['attachment; filename=".."', null],
  ['attachment; filename="NUL.pdf"', null],
  [`attachment; filename*=UTF-8''a%00b.pdf`, null],
  [`attachment; filename="${'a'.repeat(300)}"`, null],
  ['', null],
])('the name suggested by header %#', (header, name) => {
  // The encoded name goes before the plain one, unless its escapes are malformed. Refused are dots
  // alone, a device name of Windows, a control character and a name that is too long.
  expect(contentDispositionFileName(header)).toBe(name);
});
