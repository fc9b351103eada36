import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { AnimationView } from '@/components/animation';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { KitchenChip, TABLE_CELL_HEIGHT, TableButton } from '@/components/tables';
import { TABLE_LAYOUT_AUTO_TABLE } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useRecentBillsRefresh } from '@/ordering/hooks/useRecentBillsRefresh';
import { NO_TABLES_LOTTIE } from '@/resources/animations';
import { useWindowMeasure } from '@/resources/theme';
import { useHeldBills, useOutletTables, useTableLayout } from '@/tables/hooks/useOutletTables';
import { type GridCell, gridCells, tableColumns } from '@/tables/rules/tableGrid';
import { HeadcountSelectionModal } from './HeadcountSelectionModal';
import { FREE_COLOR, HELD_COLOR, TableListHeader } from './TableListHeader';
import styles from './tables.module.css';
import { useTableTap } from './useTableTap';

function TableGridCell({ cell, taps }: { cell: GridCell; taps: ReturnType<typeof useTableTap> }) {
  const { t } = useTranslation();
  if (cell.kind === 'newBill') {
    return <TableButton color={FREE_COLOR} titleName={t('tableList.newBill')} onPressAction={taps.tapNewBill} />;
  }
  return (
    <TableButton
      color={cell.bill ? HELD_COLOR : FREE_COLOR}
      titleName={cell.kind === 'table' ? cell.table.titleName : cell.bill.tableName}
      heldTable={cell.bill}
      KitchenChip={KitchenChip}
      onPressAction={() => (cell.kind === 'table' ? taps.tapTable(cell.table) : taps.tapBill(cell.bill))}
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
  const { openBills, held } = useHeldBills();
  const isAutoTable = useTableLayout().layoutType === TABLE_LAYOUT_AUTO_TABLE;
  const sortMethod = useAppSelector((state) => state.displaySettings.tableSortMethodID);
  const posId = useAppSelector((state) => state.generalSetting.isSelected_POSID);
  const cells = useMemo(
    () => gridCells({ tables, openBills, isAutoTable, sortMethod, posId }),
    [tables, openBills, isAutoTable, sortMethod, posId],
  );
  const taps = useTableTap(held);
  const { refresh } = useRecentBillsRefresh();

  return (
    <>
      <TableListHeader />
      <VirtualList
        label={t('tableFloorPlan.viewGrid')}
        count={cells.length}
        columns={columns}
        rowHeight={TABLE_CELL_HEIGHT}
        renderItem={(index) => cells[index] && <TableGridCell cell={cells[index]} taps={taps} />}
        empty={<TableListEmpty />}
        onRefresh={refresh}
        className={styles.grid}
      />
      {taps.asked && <HeadcountSelectionModal {...taps.asked} />}
    </>
  );
}
