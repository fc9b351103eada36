export { Chip, ChipGroup } from './Chip';
export type { Choice } from './choice';
export { CheckRow, RadioRows } from './choiceRows';
export { Segmented } from './Segmented';
