/*
 * Defines what the two kinds of printing device can do, and gives each an implementation for a
 * terminal that lacks it. The absent built-in printer still answers questions about its state and
 * rejects only a print. The absent SDK rejects each call, so its callers must handle that.
 */
import { desktopUnavailable } from '@/core/desktop';
import type { SavedPrinter } from '@/core/store';

// Handheld terminals have a built-in printer and a printer maker's SDK. A desktop has neither.

export interface BuiltInPrinter {
  sunmiPrinterInit(): Promise<boolean>;
  /** 1 is ready, 505 no such printer. */
  sunmiPrinterState(): Promise<{ value: number; description: string }>;
  sunmiPrintBase64(base64: string): Promise<void>;
}

export const ABSENT_BUILT_IN_PRINTER: BuiltInPrinter = {
  sunmiPrinterInit: async () => false,
  // An answer, not a rejection: `readBuiltInState` takes 505 as "not present", but a rejection as
  // present and not ready.
  sunmiPrinterState: async () => ({ value: 505, description: 'Built-in printer not available on desktop' }),
  sunmiPrintBase64: () => Promise.reject(desktopUnavailable('Sunmi built-in printer')),
};

export interface PrinterSdk {
  bixolonSearchPrinters(): Promise<SavedPrinter[]>;
  /** The JSON text of a list of `SavedPrinter`. */
  bixolonGetAddedPrinters(): Promise<string>;
  bixolonAddPrinter(address: string, port: string, logicalName: string, modelName: string): Promise<void>;
  bixolonRemovePrinter(address: string, port: string, logicalName: string): Promise<void>;
  bixolonRemoveAllPrinters(): Promise<void>;
  /**
   * The print calls below name no printer, so the connection made here decides where their text
   * goes. Jobs for two printers must therefore not overlap.
   */
  bixolonConnect(address: string, port: string, logicalName: string): Promise<void>;
  bixolonDisconnect(): Promise<void>;
  bixolonPrintText(text: string): Promise<boolean>;
  bixolonPrintQrCode(text: string): Promise<void>;
  bixolonFinishJob(): Promise<void>;
}

/**
 * Returns a rejected promise and does not throw, so `.catch` on the call receives the error.
 */
const noSdk = () => Promise.reject(desktopUnavailable('Bixolon printer SDK'));

export const ABSENT_PRINTER_SDK: PrinterSdk = {
  bixolonSearchPrinters: noSdk,
  bixolonGetAddedPrinters: noSdk,
  bixolonAddPrinter: noSdk,
  bixolonRemovePrinter: noSdk,
  bixolonRemoveAllPrinters: noSdk,
  bixolonConnect: noSdk,
  bixolonDisconnect: noSdk,
  bixolonPrintText: noSdk,
  bixolonPrintQrCode: noSdk,
  bixolonFinishJob: noSdk,
};
