/*
 * Checks which bills get an e-invoice link and what the receipt block says. The fixtures bill and
 * config together qualify for the link, and each case overlays only the fields it is about, so a
 * changed result comes from those fields alone.
 */
import { expect, test } from 'vitest';
import type { EinvoiceConfig } from '@/core/store';
import { i18n } from '@/resources/texts';
import { buildEinvoiceReceiptBlock, type EinvoiceBill, getEinvoiceReceiptLink } from './einvoiceReceipt';

/**
 * The limit is in hundredths: 1_000_000 is the RM10,000.00 of the text expected further down.
 */
const config: EinvoiceConfig = {
  outletId: 'o1',
  enabled: true,
  printQr: true,
  companyKey: 'kedai',
  pageBaseUrl: 'https://invoice.example.test/r',
  excludedPayments: ['CASH', 'credit card'],
  excludePlatformOrders: true,
  requestRequiredOver: 1_000_000,
  currency: '',
  mode: 'on_request',
};
const url = 'https://invoice.example.test/r/kedai/b1';
/**
 * Takes the amounts by method name, so one call cannot hold two payments with the same name.
 */
const paid = (amounts: Record<string, number>) => ({
  payments: Object.entries(amounts).map(([payMethodName, payAmt]) => ({ payMethodName, payAmt })),
});
/**
 * The total equals the limit exactly, which must not yet count as over it.
 */
const bill: EinvoiceBill = {
  id: 'b1',
  outletId: 'o1',
  status: 'Paid',
  isTest: null,
  grabOutletId: null,
  grandTotal: 1_000_000,
  ...paid({ Wallet: 1 }),
};

// Each row holds a name, the changes to the bill and to the config, and whether a link is due. "
// Cash " has to match "CASH" despite case and spaces, and a Visa payment of 0 must not count as a
// second method. A credit card keeps its link although the list names it.
test.each<[string, Partial<EinvoiceBill>, Partial<EinvoiceConfig>, boolean]>([
  ['a paid bill', {}, {}, true],
  ['e-invoicing off', {}, { enabled: false }, false],
  ['no request page', {}, { pageBaseUrl: '' }, false],
  ['no company key', {}, { companyKey: '' }, false],
  ['another outlet', { outletId: 'o2' }, {}, false],
  ['a refunded bill', { status: 'Refunded' }, {}, false],
  ['a test bill', { isTest: true }, {}, false],
  ['a platform order', { grabOutletId: 'g1' }, {}, false],
  ['a platform order where those count', { grabOutletId: 'g1' }, { excludePlatformOrders: false }, true],
  ['an excluded method alone', paid({ ' Cash ': 500, Visa: 0 }), {}, false],
  ['an excluded method beside another', paid({ Cash: 500, Wallet: 1 }), {}, true],
  ['a card on the excluded list', paid({ 'Credit Card': 500 }), {}, true],
  ['no payment at all', paid({}), {}, true],
  ['no limit', {}, { requestRequiredOver: null }, true],
])('%s', (_name, ofBill, ofConfig, getsLink) => {
  const link = getEinvoiceReceiptLink({ ...bill, ...ofBill }, { ...config, ...ofConfig });
  expect(link).toEqual(getsLink ? { url, overLimit: false } : null);
});

const t = i18n.getFixedT('en');
const invitation = ['Need an e-Invoice?', 'Scan to request it before the end of this month.'];

// Equal to the limit gives the invitation alone; 1_000_001 adds the third line. A reprint gets the
// block as well.
test('a receipt invites the request, and insists from one unit over the limit', () => {
  expect(buildEinvoiceReceiptBlock(bill, 'Close', t, config)).toEqual({ url, lines: invitation });
  expect(buildEinvoiceReceiptBlock({ ...bill, grandTotal: 1_000_001 }, 'Reprint', t, config)?.lines).toEqual([
    ...invitation,
    'Over RM10,000.00: an individual e-Invoice is required. Please request it this month.',
  ]);
});

// The bill is still marked Paid in the first check, so the kind of receipt alone rules the block
// out.
test('no block before payment or with the QR code switched off', () => {
  expect(buildEinvoiceReceiptBlock(bill, 'Presettlement', t, config)).toBeNull();
  expect(buildEinvoiceReceiptBlock(bill, 'Close', t, { ...config, printQr: false })).toBeNull();
});
