export { Chip, ChipGroup } from './Chip';
export { CheckRow, RadioRows } from './choiceRows';
export { Segmented } from './Segmented';
