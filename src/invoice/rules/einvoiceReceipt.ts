import type { TransactionV2 } from '@/core/database';
import { formatMoneyWithSymbol } from '@/core/money';
import type { EinvoiceConfig } from '@/core/store';
import type { Translate } from '@/resources/texts';

/** What decides about a bill's request link. */
export type EinvoiceBill = Pick<
  TransactionV2,
  'id' | 'outletId' | 'status' | 'isTest' | 'grabOutletId' | 'grandTotal' | 'payments'
>;

interface EinvoiceReceiptLink {
  url: string;
  /** The total obliges the guest to ask for an e-invoice. */
  overLimit: boolean;
}

export interface EinvoiceReceiptBlock {
  url: string;
  /** In print order, above the QR code. */
  lines: string[];
}

const CARD_NAME = /card|visa|master|amex|debit|credit/;

/** A card is never excluded, whatever the outlet's list says. */
function isPaidOnlyByExcludedMethods({ payments }: EinvoiceBill, { excludedPayments }: EinvoiceConfig): boolean {
  const excluded = new Set(excludedPayments.map((name) => name.toLowerCase()));
  const names = payments.filter(({ payAmt }) => payAmt).map(({ payMethodName }) => payMethodName.trim().toLowerCase());
  return names.length > 0 && names.every((name) => excluded.has(name) && !CARD_NAME.test(name));
}

/** The page on which the guest asks for an e-invoice of this bill; null when the bill gets none. */
export function getEinvoiceReceiptLink(
  bill: EinvoiceBill | null | undefined,
  config: EinvoiceConfig,
): EinvoiceReceiptLink | null {
  const { enabled, pageBaseUrl, companyKey, requestRequiredOver } = config;
  if (!bill || !enabled || !pageBaseUrl || !companyKey) return null;
  if (bill.outletId !== config.outletId || bill.status !== 'Paid' || bill.isTest) return null;
  if (bill.grabOutletId && config.excludePlatformOrders) return null;
  if (isPaidOnlyByExcludedMethods(bill, config)) return null;
  return {
    url: `${pageBaseUrl}/${companyKey}/${bill.id}`,
    overLimit: requestRequiredOver !== null && bill.grandTotal > requestRequiredOver,
  };
}

export function formatEinvoiceThreshold({ requestRequiredOver, currency }: EinvoiceConfig): string {
  return requestRequiredOver === null ? '' : formatMoneyWithSymbol(requestRequiredOver, currency || 'MYR');
}

/** What receipt and slip say above the code. */
export function einvoiceRequestLines(overLimit: boolean, t: Translate, config: EinvoiceConfig): string[] {
  const obligation = t('einvoice.receiptOverLimit', { amount: formatEinvoiceThreshold(config) });
  return [t('einvoice.receiptScan'), ...(overLimit ? [obligation] : [])];
}

export function buildEinvoiceReceiptBlock(
  bill: EinvoiceBill | null | undefined,
  printType: 'Close' | 'Split' | 'Reprint' | 'Presettlement',
  t: Translate,
  config: EinvoiceConfig,
): EinvoiceReceiptBlock | null {
  if (!config.printQr || printType === 'Presettlement') return null;
  const link = getEinvoiceReceiptLink(bill, config);
  return (
    link && { url: link.url, lines: [t('einvoice.receiptNeed'), ...einvoiceRequestLines(link.overLimit, t, config)] }
  );
}
