import { formatErrorMessage } from '@/core/errors';
import type { TextKey, Translate } from '@/resources/texts';

const REASONS = {
  noPrinter: ['No available printer found.', 'printingText.noPrinterFound'],
  noReceiptPrinter: ['No receipt printer added', 'printingText.noReceiptPrinter'],
  noKitchenPrinter: ['No printers available for printing.', 'printingText.noPrinterFound'],
  noTransactionId: ['No transaction ID found.', 'printingText.noTransactionId'],
  noRows: ['No printing data', 'printingText.noPrintingData'],
  recordGone: ['Transaction not found!', 'refusal.billNotFound'],
  noPosDetails: ["This terminal's receipt details are missing.", 'printingText.noPosDetails'],
  timedOut: ['Printer connection timed out', 'printingText.connectionTimedOut'],
  busy: ['The printer has been busy with others for too long.', 'printingText.connectionTimedOut'],
  offline: ['The printer is out of paper, or open.', 'printingText.printerOffline'],
  badPort: ['The port is not a number from 1 to 65535.', 'printingSettings.badPort'],
  unanswered: ['The printer has stopped in the middle of a document.', 'printingText.unconfirmed'],
  hungUp: ['The printer broke off the connection.', 'printingText.unconfirmed'],
  notDelivered: ['No printer took the document.', 'printingText.notPrintedAt'],
} as const satisfies Record<string, [message: string, TextKey]>;

/** Why nothing was printed. The message is for the log; staff read `wordPrintFailure`. */
export class PrintError extends Error {
  constructor(
    readonly reason: keyof typeof REASONS,
    /** Of the printers that did not take the document. */
    readonly addresses: readonly string[] = [],
  ) {
    super(REASONS[reason][0]);
  }
}

/** What became of a document: on paper, surely not, or nobody can tell. */
export type Fate = 'printed' | 'failed' | 'unknown';

/** Once bytes have left, the paper may have come out all the same. */
export function fateAfter(error: unknown): Fate {
  const hasLeft = error instanceof PrintError && (error.reason === 'unanswered' || error.reason === 'hungUp');
  return hasLeft ? 'unknown' : 'failed';
}

export function wordFailedPrinters(addresses: readonly string[], t: Translate): string {
  return addresses.length > 0 ? t('printingText.notPrintedAt', { addresses: addresses.join(', ') }) : '';
}

export function wordUnsurePrinters(addresses: readonly string[], t: Translate): string {
  return addresses.length > 0 ? t('printingText.maybeNotPrintedAt', { addresses: addresses.join(', ') }) : '';
}

/** The paper may lie on the counter all the same. */
export const isUnsure = (error: unknown) => fateAfter(error) === 'unknown';

export function wordPrintFailure(error: unknown, t: Translate, nameOf = (address: string) => address): string {
  if (!(error instanceof PrintError)) return formatErrorMessage(error) || 'Unknown error';
  if (error.reason === 'notDelivered') return wordFailedPrinters(error.addresses.map(nameOf), t);
  return t(REASONS[error.reason][1]);
}
