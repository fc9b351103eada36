import type { TableV2, TransactionV2 } from '@/core/database';
import { sortAutoBills, sortTables } from './tableOrder';

const CELL_WIDTH = 180;

/** What a bill takes over from the table that it is opened on. */
export type TableChoice = Pick<TableV2, 'tableId' | 'titleName' | 'quarnTableId'>;

/** A table may have no number in the back office; a bill needs one. */
export function billPlaceOf({ tableId, titleName, quarnTableId }: TableChoice) {
  return { tableId, tableName: titleName, quarnTableId: quarnTableId ?? 0 };
}

export type GridCell =
  | { kind: 'table'; table: TableChoice; bill: TransactionV2 | undefined }
  | { kind: 'bill'; bill: TransactionV2 }
  | { kind: 'newBill' };

export function tableColumns(windowWidth: number): number {
  return Math.max(2, Math.floor(windowWidth / CELL_WIDTH) - 1);
}

/** Of several open bills on one table the first counts, so they must come in the order of `openBillsOnTable`. */
export function heldBillsByTable(openBills: readonly TransactionV2[]): ReadonlyMap<string, TransactionV2> {
  return new Map(openBills.toReversed().map((bill) => [bill.tableId, bill]));
}

interface Grid {
  tables: readonly TableChoice[];
  openBills: readonly TransactionV2[];
  isAutoTable: boolean;
  sortMethod: number;
  posId: string;
}

function ownCells({ tables, openBills, isAutoTable, sortMethod }: Grid): GridCell[] {
  if (isAutoTable) {
    const numbered = openBills.filter((bill) => bill.isAutoTable);
    return [
      ...sortAutoBills(numbered, sortMethod).map((bill) => ({ kind: 'bill' as const, bill })),
      { kind: 'newBill' },
    ];
  }
  const held = heldBillsByTable(openBills);
  return sortTables(tables, held, sortMethod).map((table) => ({ kind: 'table', table, bill: held.get(table.tableId) }));
}

/**
 * The layout's own cells, and after them this POS's open bills that have none: those of another layout, of a table
 * that is gone, or the second on one table. Else nobody would take their money.
 */
export function gridCells(grid: Grid): GridCell[] {
  const cells = ownCells(grid);
  const shown = new Set(cells.map((cell) => cell.kind !== 'newBill' && cell.bill));
  const strays = grid.openBills.filter((bill) => bill.posId === grid.posId && !shown.has(bill));
  return [...cells, ...strays.map((bill) => ({ kind: 'bill' as const, bill }))];
}
