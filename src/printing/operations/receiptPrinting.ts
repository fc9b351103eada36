import type { SavedPrinter } from '@/core/store';
import type { PrintType } from '../rules/documents/parts';
import { qrSlipDocument } from '../rules/documents/qrSlip';
import { type PrintReportRow, type ReportType, reportDocument } from '../rules/documents/reportSlip';
import { PrintError } from '../rules/printError';
import { isReceiptPrinter, printerAddress } from '../rules/printerRoles';
import { deliver } from './delivery';
import { receipt_escCommand, receipt_membershipTrans_escCommand } from './documents';
import { type Printing, readPrintContext, savedPrinters, selectedPos } from './printContext';
import { openCashDrawer_ethernet, printReceipt_ethernet } from './sender';

/** Rows with a report's type make a report slip; otherwise `transId` names a bill or a member's top-up. */
export interface PrintRequest {
  transId?: string;
  printType: PrintType;
  type?: ReportType | 'Membership Transaction';
  printData?: readonly PrintReportRow[];
}

/** At least one printer took the document. */
export interface PrintResult {
  failedAddresses: string[];
}

const receiptPrinters = (terminal: Pick<Printing, 'store'>) => savedPrinters(terminal).filter(isReceiptPrinter);

async function deliverToAll(printers: readonly SavedPrinter[], bytes: Uint8Array): Promise<PrintResult> {
  const arrivals = await Promise.all(printers.map((printer) => deliver(printer, bytes)));
  const failedAddresses = printers.filter((_, index) => !arrivals[index]).map(printerAddress);
  if (!arrivals.includes(true)) throw new PrintError('notDelivered', failedAddresses);
  return { failedAddresses };
}

export async function printReport_ethernetEsc(
  terminal: Printing,
  type: ReportType,
  rows: readonly PrintReportRow[],
): Promise<PrintResult> {
  const printers = receiptPrinters(terminal);
  if (printers.length === 0) throw new PrintError('noReceiptPrinter');
  return deliverToAll(printers, reportDocument(readPrintContext(terminal), type, rows));
}

/** Prints on every receipt printer and ends with the last of them. Fails when none took the document. */
export async function runPrintRequest(terminal: Printing, request: PrintRequest): Promise<PrintResult> {
  const { transId, printType, type, printData } = request;
  const printers = receiptPrinters(terminal);
  if (printers.length === 0) throw new PrintError('noPrinter');
  if (type && type !== 'Membership Transaction') {
    if (!printData) throw new PrintError('noRows');
    return printReport_ethernetEsc(terminal, type, printData);
  }
  if (!transId) throw new PrintError('noTransactionId');
  const build = type ? receipt_membershipTrans_escCommand : receipt_escCommand;
  const bytes = build(terminal, transId, printType);
  if (bytes.length === 0) throw new PrintError('recordGone');
  return deliverToAll(printers, bytes);
}

/** On the first receipt printer alone. Without a title and lines the slip invites the guest to order. */
export async function printQrCodeReceipt_ethernetEsc(
  terminal: Printing,
  title: string,
  url: string,
  billId: string,
  lines: readonly string[] = [],
): Promise<void> {
  const [printer] = receiptPrinters(terminal);
  if (!printer) throw new PrintError('noReceiptPrinter');
  const slip = { shop: selectedPos(terminal), title, url, lines, bill: terminal.db.get('TransactionV2', billId) };
  await printReceipt_ethernet(printer.address, qrSlipDocument(readPrintContext(terminal), slip), printer.port);
}

/** The drawer of every receipt printer, all at once. It never fails, and nobody needs to wait for it. */
export async function openCashDrawers(terminal: Pick<Printing, 'store'>): Promise<void> {
  await Promise.all(receiptPrinters(terminal).map(({ address, port }) => openCashDrawer_ethernet(address, port)));
}
