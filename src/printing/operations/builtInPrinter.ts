/*
 * Reads the state of the built-in printer and prints on it, with an init before either. A job is
 * laid out for narrow paper, joined into one run of bytes and sent as base64 text.
 */
import { bytesToText } from '@/core/desktop';
import { NARROW_PAPERS } from '../rules/documents/narrowPapers';
import type { PrintJob } from '../rules/documents/printJob';
import { concatBytes } from '../rules/escPos';
import type { BuiltInPrinter } from './absentDevices';

const READY = 1;
const NO_PRINTER = 505;

export interface BuiltInState {
  isPresent: boolean;
  isReady: boolean;
  description: string;
}

/** It never fails. */
export async function readBuiltInState(device: BuiltInPrinter): Promise<BuiltInState> {
  try {
    await device.sunmiPrinterInit();
    const { value, description } = await device.sunmiPrinterState();
    // Only 505 means absent. Any other value, such as 4, is a printer that is present but not
    // ready.
    return { isPresent: value !== NO_PRINTER, isReady: value === READY, description };
  } catch {
    return { isPresent: true, isReady: false, description: 'Printer not found' };
  }
}

export async function printReceipt_sunmi(device: BuiltInPrinter, bytes: Uint8Array): Promise<void> {
  await device.sunmiPrinterInit();
  await device.sunmiPrintBase64(bytesToText(bytes, 'base64'));
}

/** All documents of a job go as one print. False when this printer has no such paper. */
export async function printOnBuiltIn(device: BuiltInPrinter, job: PrintJob): Promise<boolean> {
  const bytes = concatBytes(job(NARROW_PAPERS));
  // With no bytes the device is not even initialised. A device failure is not turned into false
  // but rejects.
  if (bytes.length > 0) await printReceipt_sunmi(device, bytes);
  return bytes.length > 0;
}
