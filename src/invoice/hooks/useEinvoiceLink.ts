import { useRecord } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { formatEinvoiceThreshold, getEinvoiceReceiptLink } from '../rules/einvoiceReceipt';

/** Whether the outlet takes part in e-invoicing, the bill's request link if it gets one, and the limit as a text. */
export function useEinvoiceLink(transactionId: string | null | undefined) {
  const config = useAppSelector((state) => state.einvoice);
  const bill = useRecord('TransactionV2', transactionId);
  return {
    isEnabled: config.enabled,
    link: getEinvoiceReceiptLink(bill, config),
    threshold: formatEinvoiceThreshold(config),
  };
}
