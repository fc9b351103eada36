/*
 * Fetches the invoice PDF that the dashboard draws for a bill and puts it in the invoice folder.
 * Without a known bill, a network, a possible address or a token it ends in null before the
 * invoice is requested. The reply must then have status 200, a PDF content type and a PDF mark
 * near its start. Refusals, failures and cancelling end in null as well.
 */
import { companyOf, type TransactionV2, transItemsOf } from '@/core/database';
import { bytesToText } from '@/core/desktop';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { buildInvoiceFileName, contentDispositionFileName } from '../rules/data/fileNames';
import { toInvoiceLanguage } from '../rules/invoiceTexts';
import { storeInvoice } from './invoiceFolder';
import { invoiceRowOf, lacksTotals } from './invoiceInput';

const TIME_LIMIT_MS = 15_000;

const systemTimeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone ?? '';
/**
 * The mark may stand anywhere in the first 1024 bytes, since some PDF files have other bytes ahead
 * of it. Latin-1 gives every byte one character, so binary data cannot break the search.
 */
const isPdf = (bytes: Uint8Array) => bytesToText(bytes.subarray(0, 1024), 'latin1').includes('%PDF-');

/** Null when the dashboard cannot know the bill as it is here. Of one that nobody paid it may lack the totals. */
function invoiceAddress({ db, store, config }: Terminal, bill: TransactionV2): string | null {
  const companyId = store.getState().outletAuth.companyId || companyOf(db).first()?.id;
  // An uploaded bill with a single unsynced item still counts as not uploaded, as the dashboard
  // would draw it without that item.
  const isUploaded = bill.synced && !transItemsOf(db, bill.id).where('synced == false').exists();
  if (!config.DASHBOARD_WEB_URL || !companyId || !isUploaded || lacksTotals(db, bill)) return null;
  const path = ['api', 'companies', companyId, 'transactions', bill.id, 'invoice'].map(encodeURIComponent).join('/');
  const query = new URLSearchParams({ lang: toInvoiceLanguage(i18n.language), tz: systemTimeZone() });
  return `${config.DASHBOARD_WEB_URL.replace(/\/+$/, '')}/${path}?${query}`;
}

/** The path of the dashboard's own drawing of the invoice, or null. Never rejects. */
export async function downloadDashboardInvoice(
  terminal: Terminal,
  billId: string,
  signal: AbortSignal,
): Promise<string | null> {
  const { db, backend, fetch } = terminal;
  // The clock starts before the token is fetched, so a slow token leaves less of the 15 seconds
  // for the request and its body. Storing the file is bound by the caller's signal alone.
  const limit = AbortSignal.timeout(TIME_LIMIT_MS);
  try {
    const bill = db.get('TransactionV2', billId);
    const address = bill && backend.isAppOnline() && invoiceAddress(terminal, bill);
    const token = address && (await backend.accessToken());
    if (!bill || !address || !token) return null;

    const response = await fetch(address, {
      headers: { Authorization: `Bearer ${token}` },
      signal: AbortSignal.any([signal, limit]),
    });
    const { status, headers } = response;
    const bytes = new Uint8Array(await response.arrayBuffer());
    if (status !== 200 || !headers.get('content-type')?.includes('application/pdf') || !isPdf(bytes)) {
      console.log('Dashboard invoice unavailable:', status);
      return null;
    }
    const name =
      contentDispositionFileName(headers.get('content-disposition') ?? '') ?? buildInvoiceFileName(invoiceRowOf(bill));
    // The await keeps a rejection of the storing inside this try; a bare return would pass it on
    // to the caller.
    return await storeInvoice(terminal, { name, bytes }, signal);
  } catch (error) {
    if (!signal.aborted) console.log('Dashboard invoice failed:', error);
    return null;
  }
}
