/*
 * Prints a slip with a bill's e-invoice request code, taking language and e-invoice settings from
 * the store at each call, so a change of either counts from the next slip on.
 */
import type { Terminal } from '@/core/terminal';
import { printQrCodeReceipt_ethernetEsc } from '@/printing/operations/receiptPrinting';
import { i18n } from '@/resources/texts';
import { einvoiceRequestLines } from '../rules/einvoiceReceipt';

/** Prints a bill's request code on the receipt printer, and says whether that worked. Never rejects. */
export async function printEinvoiceSlip(
  terminal: Terminal,
  billId: string,
  url: string,
  overLimit: boolean,
): Promise<boolean> {
  const { generalSetting, einvoice } = terminal.store.getState();
  // Paper follows the printing language, which can differ from the language on the screen.
  const t = i18n.getFixedT(generalSetting.printingLanguage);
  try {
    await printQrCodeReceipt_ethernetEsc(
      terminal,
      t('einvoice.slipTitle'),
      url,
      billId,
      einvoiceRequestLines(overLimit, t, einvoice),
    );
    // Reached only once the awaited printing has resolved; a rejection goes to the catch and
    // becomes false.
    return true;
  } catch (error) {
    console.warn('The e-invoice slip was not printed:', error);
    return false;
  }
}
