export { useOutletTableWording, useTableWording } from './hooks/useTableWording';
export { startTableWording } from './operations/startTableWording';
export { isDefaultTableWording, parseTableWording } from './rules/parseTableWording';
export { formatPrintedTableLine, resolveTableWording, tableWordFor, tableWordingText } from './rules/tableLabels';
