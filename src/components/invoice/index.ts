export { EinvoiceModal } from './EinvoiceModal';
export { EinvoiceSlipButton } from './EinvoiceSlipButton';
export { BillEinvoiceChip, EinvoiceStatusChip } from './EinvoiceStatusChip';
export { InvoicePreviewModal, type InvoicePreviewModalHandle } from './InvoicePreviewModal';
