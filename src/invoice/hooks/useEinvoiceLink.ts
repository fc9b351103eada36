import { useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { getEinvoiceReceiptLink } from '../rules/einvoiceReceipt';

/** Whether the outlet takes part in e-invoicing, the bill's request link if it gets one, and the limit as a text. */
export function useEinvoiceLink(transactionId: string | null | undefined) {
  const config = useAppSelector((state) => state.einvoice);
  const bill = useRecord('TransactionV2', transactionId);
  return {
    isEnabled: config.enabled,
    link: getEinvoiceReceiptLink(bill, config),
    // As all amounts on these screens; paper has the short sign.
    threshold: formatMoney(config.requestRequiredOver ?? 0, config.currency || 'MYR'),
  };
}
