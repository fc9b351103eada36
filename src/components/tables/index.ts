export { HeldDuration } from './HeldDuration';
export { KdsChip, type TicketCounts } from './KdsChip';
export { type HeldTable, TableButton } from './TableButton';
