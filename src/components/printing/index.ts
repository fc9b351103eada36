export { MissedDockets } from './MissedDockets';
export { PrintRequestModal } from './PrintRequestModal';
export { usePreSettlementBill } from './usePreSettlementBill';
