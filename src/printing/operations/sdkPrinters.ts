import { createTurnsBySubject } from '@/core/serialRunner';
import type { SavedPrinter } from '@/core/store';
import type { PrintContext } from '../rules/documents/parts';
import type { PrintJob } from '../rules/documents/printJob';
import { SDK_DRAWER_PULSE, SDK_PAPERS, sdkSampleReceipt } from '../rules/documents/sdkPapers';
import { isReceiptPrinter } from '../rules/printerRoles';
import type { PrinterSdk } from './absentDevices';

/** A terminal without the SDK has no such printers, which is no failure. */
function noneWithoutSdk(error: unknown): SavedPrinter[] {
  if (error instanceof Error && 'code' in error && error.code === 'E_DESKTOP_UNAVAILABLE') return [];
  throw error;
}

export const searchLocalNetwork = (sdk: PrinterSdk) => sdk.bixolonSearchPrinters().catch(noneWithoutSdk);

export function getAddedPrinter(sdk: PrinterSdk): Promise<SavedPrinter[]> {
  return sdk.bixolonGetAddedPrinters().then((list) => JSON.parse(list), noneWithoutSdk);
}

export function addPrinter(sdk: PrinterSdk, { address, port, logicalName, modelName }: SavedPrinter) {
  return sdk.bixolonAddPrinter(address, port, logicalName, modelName);
}

export function removeAddedPrinter(sdk: PrinterSdk, { address, port, logicalName }: SavedPrinter) {
  return sdk.bixolonRemovePrinter(address, port, logicalName);
}

const inTurn = createTurnsBySubject<PrinterSdk>();

/** The SDK holds one connection at a time: a second would send the rest of this paper to another printer. */
function whileConnected(sdk: PrinterSdk, printer: SavedPrinter, work: () => Promise<void>): Promise<void> {
  return inTurn(sdk, async () => {
    try {
      await sdk.bixolonConnect(printer.address, printer.port, printer.logicalName);
      await work();
    } finally {
      // What came out stays printed, and must not be printed again for this.
      await sdk.bixolonDisconnect().catch((error) => console.warn('Failed to disconnect printer.', error));
    }
  });
}

async function printText(sdk: PrinterSdk, text: string): Promise<void> {
  if (!(await sdk.bixolonPrintText(text))) throw new Error('An unknown error occurred');
}

/** Each document is cut by itself. False when the SDK has no such paper. */
export async function printOnSdk(sdk: PrinterSdk, printer: SavedPrinter, job: PrintJob): Promise<boolean> {
  const documents = job(SDK_PAPERS).filter((document) => document !== undefined);
  if (documents.length === 0) return false;
  await whileConnected(sdk, printer, async () => {
    for (const pieces of documents) {
      for (const piece of pieces) {
        await (typeof piece === 'string' ? printText(sdk, piece) : sdk.bixolonPrintQrCode(piece.qrCode));
      }
      await sdk.bixolonFinishJob();
    }
  });
  return true;
}

/** A printer without a drawer or without QR codes passes the test all the same. */
export function printSampleReceipt(sdk: PrinterSdk, printer: SavedPrinter, context: PrintContext): Promise<void> {
  const { text, qrCode } = sdkSampleReceipt(context);
  return whileConnected(sdk, printer, async () => {
    await printText(sdk, text);
    await sdk.bixolonPrintText(SDK_DRAWER_PULSE).catch((error) => console.warn('Open drawer error', error));
    await sdk.bixolonPrintQrCode(qrCode).catch((error) => console.warn('Error print QR', error));
    await sdk.bixolonPrintText('\r\n\r\n');
    await sdk.bixolonFinishJob();
  });
}

/** Through the first of the SDK's receipt printers. */
export async function openCashDrawer(sdk: PrinterSdk): Promise<void> {
  const printer = (await getAddedPrinter(sdk)).find(isReceiptPrinter);
  if (printer) await whileConnected(sdk, printer, () => printText(sdk, `${SDK_DRAWER_PULSE}\n`));
}
