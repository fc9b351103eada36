import { perTerminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import type { PrintJob } from '../rules/documents/printJob';
import type { Fate } from '../rules/printError';
import { isNetworkPrinter, printerAddress } from '../rules/printerRoles';
import { ABSENT_BUILT_IN_PRINTER, ABSENT_PRINTER_SDK } from './absentDevices';
import { printOnBuiltIn, readBuiltInState } from './builtInPrinter';
import type { Printing } from './printContext';
import { getAddedPrinter, printOnSdk } from './sdkPrinters';

/** What a terminal prints through besides the network. A shell that has either puts it here at the start. */
export const devicesOf = perTerminal(() => ({ builtIn: ABSENT_BUILT_IN_PRINTER, sdk: ABSENT_PRINTER_SDK }));

/** The built-in printer, or one of the SDK's. */
export interface DevicePrinter {
  /** How staff are told which printer is meant. */
  address: string;
  logicalName: string;
  /** False when it has no such paper. */
  print(job: PrintJob): Promise<boolean>;
}

export interface Arrival {
  address: string;
  fate: Fate;
}

/** Those that can print now. It never fails: a device that does not answer has no printers. */
export async function devicePrinters(terminal: Printing): Promise<DevicePrinter[]> {
  const { sdk, builtIn } = devicesOf(terminal);
  const roles = terminal.store.getState().savedPrinterSlice.embeddedPrinters_logicalName;
  const [listed, { isReady }] = await Promise.all([getAddedPrinter(sdk).catch(() => []), readBuiltInState(builtIn)]);
  const printers = listed
    .filter((printer) => !isNetworkPrinter(printer))
    .map((printer): DevicePrinter => {
      const { logicalName } = printer;
      return { address: printerAddress(printer), logicalName, print: (job) => printOnSdk(sdk, printer, job) };
    });
  if (!isReady || roles.length === 0) return printers;
  const address = i18n.t('printingSettings.embeddedPrinter');
  return [...printers, { address, logicalName: JSON.stringify(roles), print: (job) => printOnBuiltIn(builtIn, job) }];
}

/** Nothing when the printer has no such paper. Why a job did not arrive is in the log. */
export async function deliverToDevice({ address, print }: DevicePrinter, job: PrintJob): Promise<Arrival[]> {
  try {
    return (await print(job)) ? [{ address, fate: 'printed' }] : [];
  } catch (error) {
    console.error('Printer error:', address, error);
    return [{ address, fate: 'failed' }];
  }
}
