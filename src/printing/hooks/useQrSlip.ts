/*
 * Wraps the printing of a QR slip for a screen: one function to call and one flag to show. A
 * failed print is logged and worded for staff instead of being thrown at the caller.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import { wordPrintFailure } from '../rules/printError';
import { useEthernetPrinter } from './useEthernetPrinter';

/** Prints an ordering link as a QR slip, and says in a banner how that went. */
export function useQrSlip() {
  const { t } = useTranslation();
  const { printQrCodeReceipt_ethernetEsc } = useEthernetPrinter();
  // A count and not a flag, because prints may overlap. With two under way, the first to end takes
  // it from 2 to 1, and `isPrinting` stays true.
  const [underWay, setUnderWay] = useState(0);

  async function printQrSlip(url: string, billId: string) {
    setUnderWay((count) => count + 1);
    try {
      await printQrCodeReceipt_ethernetEsc('', url, billId);
      showNotice({ title: t('printingText.printingCompleted'), alertType: 'success' });
    } catch (error) {
      console.error('Printer error:', error);
      const description = wordPrintFailure(error, t);
      showNotice({ title: t('printingText.printingFailed'), description, alertType: 'error' });
    } finally {
      setUnderWay((count) => count - 1);
    }
  }

  return { printQrSlip, isPrinting: underWay > 0 };
}
