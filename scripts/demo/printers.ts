import type { Standins } from '@standins/index';
import { changeStoredSlice, storeValues } from '../storedValues';

/** A demo terminal without printers gets the stand-ins', and with them prints the dockets of QR and GrabFood orders too. */
export async function fillEmptyPrinterList(folder: string, standins: Standins): Promise<void> {
  let wasEmpty = false;
  await changeStoredSlice(folder, 'savedPrinterSlice', ({ printers }) => {
    wasEmpty = printers.length === 0;
    return wasEmpty ? { printers: standins.savedPrinters() } : undefined;
  });
  if (wasEmpty)
    await storeValues(folder, {
      generalSetting: { isEnabled_printKp_QrOrdering: true, isEnabled_printKp_platformIntegration: true },
    });
}

export function describePrinters(standins: Standins): string {
  const taken = standins.printers().filter(({ mode }) => mode === 'off');
  const warning =
    taken.length > 0 ? ` (addresses in use, so switched off: ${taken.map(({ name }) => name).join(', ')})` : '';
  return `See what the printers print at ${standins.papersPage}${warning}`;
}
