/*
 * Draws tables and open bills as one virtual grid of buttons. `gridCells` builds the cells from
 * the tables, the open bills, the layout and the chosen sort order, and `TableGridCell` words and
 * colours one of them. Presses go to a single `useTableTap` shared by the whole grid, whose
 * `choice` and `asked` results mount the bill dialog or the guest count dialog.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { AnimationView } from '@/components/animation';
import { useSteadyPress } from '@/components/gestures';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { KitchenChip, TABLE_CELL_HEIGHT, TableButton } from '@/components/tables';
import { TABLE_LAYOUT_AUTO_TABLE, type TransactionV2 } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useRecentBillsRefresh } from '@/ordering/hooks/useRecentBillsRefresh';
import { NO_TABLES_LOTTIE } from '@/resources/animations';
import { useWindowMeasure } from '@/resources/theme';
import { useHeldBills, useOutletTables, useTableLayout } from '@/tables/hooks/useOutletTables';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { cellIdOf, type GridCell, gridCells, tableColumns } from '@/tables/rules/tableGrid';
import { BillChoiceModal } from './BillChoiceModal';
import { HeadcountSelectionModal } from './HeadcountSelectionModal';
import { FREE_COLOR, HELD_COLOR, TableListHeader } from './TableListHeader';
import styles from './tables.module.css';
import { useTableTap } from './useTableTap';

interface TableGridCellProps {
  cell: GridCell;
  /** What is taken by the tables' own names. */
  tableNames: ReadonlySet<string>;
  taps: ReturnType<typeof useTableTap>;
}

function TableGridCell({ cell, tableNames, taps }: TableGridCellProps) {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  // An order that another till starts takes the place of "New Bill", which moves on.
  const press = useSteadyPress(cellIdOf(cell), () => {
    // A table cell passes its table even when it holds bills, so what a press means is settled in
    // `useTableTap`. The kinds left over, such as orders and strays, have no table and pass their
    // bills.
    if (cell.kind === 'newBill') taps.tapNewBill();
    else if (cell.kind === 'table') taps.tapTable(cell.table);
    else taps.tapBills(cell.bills);
  });
  // The hooks stand above this early return because React needs the same hooks in each render,
  // even when a cell turns from "New Bill" into an order.
  if (cell.kind === 'newBill') {
    return <TableButton color={FREE_COLOR} titleName={t('tableList.newBill')} onPressAction={press} />;
  }

  const { kind, bills } = cell;
  // The first bill stands for the cell. With an empty list it is undefined, which gives the free
  // colour and no held table.
  const [bill] = bills;
  function nameOf({ isAutoTable, tableName }: TransactionV2) {
    // An order shows its bare number, other bills the wording of `tableLabel`. If a stray's label
    // is "7" and a table is also called "7", the stray gets the table number wording in front; an
    // order "7" stays as it is.
    const label = kind === 'order' ? tableName : tableLabel(!isAutoTable, tableName);
    // Some outlets call their orders by the number alone.
    return tableNames.has(label) && kind === 'stray' ? `${t('transaction.tableNo')} ${tableName}` : label;
  }
  // The list of bills is passed on from two bills upwards; a single one is already given as
  // `heldTable`.
  return (
    <TableButton
      color={bill ? HELD_COLOR : FREE_COLOR}
      titleName={kind === 'table' ? cell.table.titleName : bill ? nameOf(bill) : ''}
      heldTable={bill}
      openBills={bills.length > 1 ? bills : undefined}
      KitchenChip={KitchenChip}
      onPressAction={press}
    />
  );
}

function TableListEmpty() {
  const { t } = useTranslation();
  return (
    <EmptyState
      icon={<AnimationView source={NO_TABLES_LOTTIE} style={{ width: 100, height: 100 }} speed={0.5} autoPlay loop />}
      title={t('tableList.noTableFound')}
      description={t('tableList.trySyncAgain')}
    />
  );
}

export function TableList() {
  const { t } = useTranslation();
  const columns = useWindowMeasure(tableColumns);
  const tables = useOutletTables();
  const bills = useHeldBills();
  const { openBills } = bills;
  const isAutoTable = useTableLayout().layoutType === TABLE_LAYOUT_AUTO_TABLE;
  const sortMethod = useAppSelector((state) => state.displaySettings.tableSortMethodID);
  // `openBills` is taken out of `bills` above so that this memo depends on the list itself and not
  // on the object around it.
  const cells = useMemo(
    () => gridCells({ tables, openBills, isAutoTable, sortMethod }),
    [tables, openBills, isAutoTable, sortMethod],
  );
  const taps = useTableTap(bills);
  // Built once for the whole grid, so that a cell can check its label without searching all
  // tables.
  const tableNames = useMemo(() => new Set(tables.map(({ titleName }) => titleName)), [tables]);
  const { refresh } = useRecentBillsRefresh();

  // The dialogs are mounted only while the tap hook has something for them, so the guest count
  // begins anew each time.
  return (
    <>
      <TableListHeader />
      <VirtualList
        label={t('tableFloorPlan.viewGrid')}
        count={cells.length}
        columns={columns}
        rowHeight={TABLE_CELL_HEIGHT}
        renderItem={(index) =>
          cells[index] && <TableGridCell cell={cells[index]} tableNames={tableNames} taps={taps} />
        }
        empty={<TableListEmpty />}
        onRefresh={refresh}
        className={styles.grid}
      />
      {taps.choice && <BillChoiceModal {...taps.choice} />}
      {taps.asked && <HeadcountSelectionModal {...taps.asked} />}
    </>
  );
}
