/*
 * Gathers the operations for receipts, labels, kitchen papers and cash drawers on network printers
 * into one object for components.
 */
import { useMemo } from 'react';
import { useOperations } from '@/core/useOperations';
import {
  receipt_escCommand,
  receipt_membershipTrans_escCommand,
  sampleReceipt_escCommand,
  sampleSmallLabel_zplCommand,
} from '../operations/documents';
import { printKpDocket_ethernetEsc, printKpInform_ethernetEsc } from '../operations/kitchenPapers';
import {
  openCashDrawers,
  printQrCodeReceipt_ethernetEsc,
  printReport_ethernetEsc,
} from '../operations/receiptPrinting';
import { openCashDrawer_ethernet, printReceipt_ethernet } from '../operations/sender';

/**
 * Kept outside the hook so that `useOperations` gets the same object on every render.
 */
const OPERATIONS = {
  receipt_escCommand,
  receipt_membershipTrans_escCommand,
  sampleReceipt_escCommand,
  sampleSmallLabel_zplCommand,
  printReport_ethernetEsc,
  printQrCodeReceipt_ethernetEsc,
  printKpDocket_ethernetEsc,
  printKpInform_ethernetEsc,
  openCashDrawers,
};

export function useEthernetPrinter() {
  const operations = useOperations(OPERATIONS);
  // The two functions from the sender are added as they are, without `useOperations`. The memo
  // keeps the result the same object while `operations` is unchanged.
  return useMemo(() => ({ ...operations, printReceipt_ethernet, openCashDrawer_ethernet }), [operations]);
}
