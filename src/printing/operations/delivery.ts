import type { SavedPrinter } from '@/core/store';
import { printerAddress } from '../rules/printerRoles';
import { printReceipt_ethernet } from './sender';

/** Sends a document to a saved printer and tells whether it arrived. Why not is in the log. */
export async function deliver(printer: SavedPrinter, bytes: Uint8Array): Promise<boolean> {
  try {
    await printReceipt_ethernet(printer.address, bytes, printer.port);
    return true;
  } catch (error) {
    console.error('Printer error:', printerAddress(printer), error);
    return false;
  }
}
