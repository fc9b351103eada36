export { MissedDockets } from './MissedDockets';
export { NoKitchen } from './NoKitchen';
export { PrintRequestModal } from './PrintRequestModal';
export { usePreSettlementBill } from './usePreSettlementBill';
