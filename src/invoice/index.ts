export { useEinvoiceLink } from './hooks/useEinvoiceLink';
export { useEinvoiceSlipPrinter } from './hooks/useEinvoiceSlipPrinter';
export { useInvoice } from './hooks/useInvoice';
export { useTransactionEinvoice } from './hooks/useTransactionEinvoice';
export { startEinvoiceChangeNotices } from './operations/einvoiceChangeNotices';
export { startEinvoiceConfig } from './operations/einvoiceConfig';
