import type { SavedPrinter } from '@/core/store';
import type { Fate } from '../rules/printError';
import { printerAddress } from '../rules/printerRoles';
import { fateOf, printReceipt_ethernet } from './sender';

/** Sends a document to a saved printer. The last two are for the kitchen, as in `printReceipt_ethernet`. It never fails. */
export const deliver = (
  printer: SavedPrinter,
  bytes: Uint8Array,
  again?: () => Uint8Array,
  isAgain?: boolean,
): Promise<Fate> =>
  fateOf(printerAddress(printer), printReceipt_ethernet(printer.address, bytes, printer.port, again, isAgain));
