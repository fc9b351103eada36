import type { TableSectionV2, TableV2, TransactionV2 } from '@/core/database';
import { groupBy } from '@/core/lists';
import { sortAutoBills, sortTables } from './tableOrder';

const CELL_WIDTH = 180;

/** What a bill takes over from the table that it is opened on. */
export type TableChoice = Pick<TableV2, 'tableId' | 'titleName' | 'quarnTableId'>;

/** A table may have no number in the back office; a bill needs one. */
export function billPlaceOf({ tableId, titleName, quarnTableId }: TableChoice) {
  return { tableId, tableName: titleName, quarnTableId: quarnTableId ?? 0 };
}

/** Open bills that share a card, the one that a tap on their table opens first. */
export type SharedCard = readonly TransactionV2[];

export type GridCell =
  | { kind: 'table'; table: TableChoice; bills: SharedCard }
  | { kind: 'order' | 'stray'; bills: SharedCard }
  | { kind: 'newBill' };

/** What a tap on the cell means. */
export function cellIdOf(cell: GridCell): string | undefined {
  if (cell.kind === 'newBill') return cell.kind;
  return cell.kind === 'table' ? cell.table.tableId : cell.bills[0]?.id;
}

export function tableColumns(windowWidth: number): number {
  return Math.max(2, Math.floor(windowWidth / CELL_WIDTH) - 1);
}

/** The bills must come in the order of `openBillsOnTable`. */
export function billsByTable(openBills: readonly TransactionV2[]): ReadonlyMap<string, SharedCard> {
  return groupBy(openBills, ({ tableId }) => tableId);
}

interface Grid {
  tables: readonly TableChoice[];
  openBills: readonly TransactionV2[];
  isAutoTable: boolean;
  sortMethod: number;
}

function ownCells({ tables, openBills, isAutoTable, sortMethod }: Grid): GridCell[] {
  if (isAutoTable) {
    const orders = sortAutoBills(
      openBills.filter((bill) => bill.isAutoTable),
      sortMethod,
    );
    // Two terminals that are offline give out the same number.
    const byNumber = [...groupBy(orders, ({ tableName }) => tableName).values()];
    return [...byNumber.map((bills) => ({ kind: 'order' as const, bills })), { kind: 'newBill' }];
  }
  const held = billsByTable(openBills);
  return sortTables(tables, held, sortMethod).map((table) => ({
    kind: 'table',
    table,
    bills: held.get(table.tableId) ?? [],
  }));
}

/**
 * The layout's own cells, and after them the outlet's other open bills: orders among tables, tables among orders, and
 * those of a table that is gone. Whoever stands at this terminal can be asked for any bill.
 */
export function gridCells(grid: Grid): GridCell[] {
  const cells = ownCells(grid);
  const shown = new Set(cells.flatMap((cell) => (cell.kind === 'newBill' ? [] : cell.bills)));
  const strays = groupBy(
    grid.openBills.filter((bill) => !shown.has(bill)),
    ({ isAutoTable, tableName, tableId }) => (isAutoTable ? `No. ${tableName}` : tableId),
  );
  return [...cells, ...[...strays.values()].map((bills) => ({ kind: 'stray' as const, bills }))];
}

/** A table that the floor plan shows in this section. */
export const isPlacedIn = (sectionId: string, table: TableV2) =>
  table.sectionId === sectionId && table.posX !== null && table.posY !== null;

/** The open bills that no section of the floor plan leads to. */
export function billsOffPlan(
  openBills: readonly TransactionV2[],
  tables: readonly TableV2[],
  sections: readonly TableSectionV2[],
): SharedCard {
  const placed = tables.filter((table) => sections.some(({ sectionId }) => isPlacedIn(sectionId, table)));
  const placedIds = new Set(placed.map(({ tableId }) => tableId));
  return openBills.filter(({ tableId }) => !placedIds.has(tableId));
}
