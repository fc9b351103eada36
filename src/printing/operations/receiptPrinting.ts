import type { TransactionV2 } from '@/core/database';
import type { SavedPrinter } from '@/core/store';
import { knownPaymentMethods } from '@/payments/operations/paymentMethods';
import { METHOD_KIND } from '@/payments/rules/paymentMethods';
import { onAnnouncement } from '@/sales/operations/announcements';
import type { PrintType } from '../rules/documents/parts';
import type { PrintJob } from '../rules/documents/printJob';
import { qrSlipDocument } from '../rules/documents/qrSlip';
import type { PrintReportRow, ReportType } from '../rules/documents/reportSlip';
import { WIDE_PAPERS } from '../rules/documents/widePapers';
import { concatBytes } from '../rules/escPos';
import { PrintError } from '../rules/printError';
import { isReceiptPrinter, printerAddress } from '../rules/printerRoles';
import { deliver } from './delivery';
import { type Arrival, deliverToDevice, devicePrinters, devicesOf } from './devices';
import { readReceipt, readTopUp } from './documents';
import { type Printing, readPrintContext, savedPrinters, selectedPos } from './printContext';
import { openCashDrawer } from './sdkPrinters';
import { isOutOfPaper, openCashDrawer_ethernet, printReceipt_ethernet } from './sender';

/** Rows with a report's type make a report slip; otherwise `transId` names a bill or a member's top-up. */
export interface PrintRequest {
  transId?: string;
  printType: PrintType;
  type?: ReportType | 'Membership Transaction';
  printData?: readonly PrintReportRow[];
  /** Addresses of printers. Default: all. */
  onlyAt?: readonly string[];
}

/** At least one printer took the document. */
interface PrintResult {
  failedAddresses: string[];
}

const receiptPrinters = (terminal: Pick<Printing, 'store'>) => savedPrinters(terminal).filter(isReceiptPrinter);

/** The network's sends are in their queues before the first wait. */
function deliverToNetwork(printers: readonly SavedPrinter[], job: PrintJob): Promise<Arrival[]> {
  const bytes = printers.length > 0 ? concatBytes(job(WIDE_PAPERS)) : new Uint8Array();
  return Promise.all(
    printers.map(async (printer) => ({ address: printerAddress(printer), fate: await deliver(printer, bytes) })),
  );
}

const receiptDevices = async (terminal: Printing) => (await devicePrinters(terminal)).filter(isReceiptPrinter);

async function deliverToDevices(terminal: Printing, job: PrintJob, onlyAt?: readonly string[]): Promise<Arrival[]> {
  const printers = (await receiptDevices(terminal)).filter(({ address }) => onlyAt?.includes(address) ?? true);
  return (await Promise.all(printers.map((printer) => deliverToDevice(printer, job)))).flat();
}

function resultOf(arrivals: readonly Arrival[], whenNone: 'noPrinter' | 'noReceiptPrinter'): PrintResult {
  if (arrivals.length === 0) throw new PrintError(whenNone);
  const missed = arrivals.filter(({ fate }) => fate !== 'printed');
  const failedAddresses = missed.map(({ address }) => address);
  if (missed.length < arrivals.length) return { failedAddresses };
  if (missed.some(({ fate }) => fate === 'unknown')) throw new PrintError('unanswered');
  throw new PrintError(failedAddresses.every(isOutOfPaper) ? 'offline' : 'notDelivered', failedAddresses);
}

/** Reads the records at once: a moment later the bill may be voided or moved. */
function jobOf(terminal: Printing, { transId, printType, type, printData }: PrintRequest): PrintJob {
  const context = readPrintContext(terminal);
  if (type && type !== 'Membership Transaction') {
    if (!printData) throw new PrintError('noRows');
    return (papers) => [papers.report(context, type, printData)];
  }
  if (!transId) throw new PrintError('noTransactionId');
  const slip = type && readTopUp(terminal, transId, printType);
  if (slip) return (papers) => [papers.topUp?.(context, slip)];
  const receipt = !type && readReceipt(terminal, transId, printType);
  if (receipt) return (papers) => [papers.receipt(context, receipt)];
  throw new PrintError('recordGone');
}

export async function printReport_ethernetEsc(
  terminal: Printing,
  type: ReportType,
  rows: readonly PrintReportRow[],
): Promise<PrintResult> {
  const job = jobOf(terminal, { printType: 'Reprint', type, printData: rows });
  return resultOf(await deliverToNetwork(receiptPrinters(terminal), job), 'noReceiptPrinter');
}

/** Prints on every receipt printer of every path, and ends with the last of them. Fails when none took the document. */
export async function runPrintRequest(terminal: Printing, request: PrintRequest): Promise<PrintResult> {
  const { onlyAt } = request;
  const printers = receiptPrinters(terminal).filter((printer) => onlyAt?.includes(printerAddress(printer)) ?? true);
  if (printers.length === 0 && (await receiptDevices(terminal)).length === 0) throw new PrintError('noPrinter');
  const job = jobOf(terminal, request);
  const arrivals = await Promise.all([deliverToNetwork(printers, job), deliverToDevices(terminal, job, onlyAt)]);
  return resultOf(arrivals.flat(), 'noPrinter');
}

/**
 * On the network's first receipt printer and on those of the SDK. Without a title and lines the slip invites the guest
 * to order.
 */
export async function printQrCodeReceipt_ethernetEsc(
  terminal: Printing,
  title: string,
  url: string,
  billId: string,
  lines: readonly string[] = [],
): Promise<void> {
  const context = readPrintContext(terminal);
  const slip = { shop: selectedPos(terminal), title, url, lines, bill: terminal.db.get('TransactionV2', billId) };
  const onDevices = deliverToDevices(terminal, (papers) => [papers.qrSlip?.(context, slip)]);
  const [printer] = receiptPrinters(terminal);
  if (printer) await printReceipt_ethernet(printer.address, qrSlipDocument(context, slip), printer.port);
  else resultOf(await onDevices, 'noReceiptPrinter');
}

/** The drawer of every receipt printer, all at once. It never fails, and nobody needs to wait for it. */
export async function openCashDrawers(terminal: Pick<Printing, 'db' | 'store'>): Promise<void> {
  await Promise.all([
    ...receiptPrinters(terminal).map(({ address, port }) => openCashDrawer_ethernet(address, port)),
    openCashDrawer(devicesOf(terminal).sdk).catch((error) => console.warn('Cash drawer error:', error)),
  ]);
}

const isPaidInCash = ({ db }: Pick<Printing, 'db'>, { quarnSubFuncId }: TransactionV2) =>
  knownPaymentMethods(db).some(
    (method) => method.quarnFuncId === METHOD_KIND.cash && quarnSubFuncId.includes(method.quarnSubFuncId),
  );

/** Opens the drawers for each sale that takes cash or gives change, also when late money completes it. Returns the stop. */
export function startCashDrawers(terminal: Pick<Printing, 'db' | 'store'>): () => void {
  return onAnnouncement(terminal, 'billSettled', ({ bill }) => {
    if (bill.changeAmt > 0 || isPaidInCash(terminal, bill)) void openCashDrawers(terminal);
  });
}
