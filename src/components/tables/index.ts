export { HeldDuration } from './HeldDuration';
export { KdsChip, type TicketCounts } from './KdsChip';
export { KitchenChip } from './KitchenChip';
export { type HeldTable, TableButton } from './TableButton';
