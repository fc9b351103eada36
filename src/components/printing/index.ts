export { PrintRequestModal } from './PrintRequestModal';
export { usePreSettlementBill } from './usePreSettlementBill';
