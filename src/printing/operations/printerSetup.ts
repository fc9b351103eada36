import { ADD_SAVED_PRINTER, REMOVE_SAVED_PRINTER_BY_IP, type SavedPrinter, UPDATE_SAVED_PRINTER } from '@/core/store';
import { sampleReceipt_escCommand_sunmi } from '../rules/documents/narrowPapers';
import { PrintError } from '../rules/printError';
import { isUsablePort } from '../rules/printerForm';
import { isNetworkPrinter, parseLogicalNames, printsLabels } from '../rules/printerRoles';
import { printReceipt_sunmi } from './builtInPrinter';
import { devicesOf } from './devices';
import { sampleReceipt_escCommand, sampleSmallLabel_zplCommand } from './documents';
import { type Printing, readPrintContext } from './printContext';
import { addPrinter, printSampleReceipt, removeAddedPrinter } from './sdkPrinters';
import { isConfirmed, printLabels, printReceipt_ethernet } from './sender';

type SetupOutcome = 'stored' | 'roleMissing';

const lacksRole = ({ logicalName }: SavedPrinter) => parseLogicalNames(logicalName).length === 0;

/**
 * The list gets all of them or none: what a refused attempt had stored, the next would store again, and every docket
 * would print twice. Fails with the SDK's error.
 */
export async function addPrinters(terminal: Printing, printers: readonly SavedPrinter[]): Promise<SetupOutcome> {
  if (printers.some(lacksRole)) return 'roleMissing';
  for (const printer of printers.filter((each) => !isNetworkPrinter(each))) {
    await addPrinter(devicesOf(terminal).sdk, printer);
  }
  for (const printer of printers.filter(isNetworkPrinter)) terminal.store.dispatch(ADD_SAVED_PRINTER(printer));
  return 'stored';
}

export async function savePrinterEdit(
  terminal: Printing,
  original: SavedPrinter,
  printer: SavedPrinter,
): Promise<SetupOutcome> {
  if (lacksRole(printer)) return 'roleMissing';
  if (isNetworkPrinter(original)) {
    terminal.store.dispatch(UPDATE_SAVED_PRINTER({ originalAddress: original.address, original, printer }));
    return 'stored';
  }
  await removeListedPrinter(terminal, original);
  return addPrinters(terminal, [printer]);
}

/** Of network printers, every entry with that address goes. */
export async function removeListedPrinter(terminal: Printing, printer: SavedPrinter): Promise<void> {
  if (isNetworkPrinter(printer)) terminal.store.dispatch(REMOVE_SAVED_PRINTER_BY_IP(printer.address));
  else await removeAddedPrinter(devicesOf(terminal).sdk, printer);
}

/** A label on a label printer, else a receipt. Fails with the reason, or where staff have to see whether it came out. */
export async function testPrint(terminal: Printing, printer: SavedPrinter): Promise<void> {
  if (!isUsablePort(printer.port)) throw new PrintError('badPort');
  if (!isNetworkPrinter(printer)) {
    return printSampleReceipt(devicesOf(terminal).sdk, printer, readPrintContext(terminal));
  }
  const { address, port } = printer;
  if (printsLabels(printer)) await printLabels(address, port, sampleSmallLabel_zplCommand(terminal));
  else await printReceipt_ethernet(address, sampleReceipt_escCommand(terminal), port);
  if (!isConfirmed(address, port)) throw new PrintError('unanswered');
}

export function testPrintEmbeddedPrinter(terminal: Printing): Promise<void> {
  return printReceipt_sunmi(devicesOf(terminal).builtIn, sampleReceipt_escCommand_sunmi(readPrintContext(terminal)));
}
