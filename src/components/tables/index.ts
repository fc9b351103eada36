export { KdsChip, type TicketCounts } from './KdsChip';
export { KitchenChip } from './KitchenChip';
export { TABLE_CELL_HEIGHT, TableButton } from './TableButton';
