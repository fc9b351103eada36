/*
 * Shows the outlet's tables as a grid on which the open bill can be moved or merged, depending on
 * `mode`. The held bills, looked up by table id, decide which tables can be pressed. A press runs
 * `change` or `merge` inside `attempt`; both update the transaction first, then close the dialog
 * and show a notice.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { Dialog } from '@/components/dialogs';
import { VirtualList } from '@/components/lists';
import { TABLE_CELL_HEIGHT, TableButton } from '@/components/tables';
import type { TransactionV2 } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useOpenBill } from '@/ordering/hooks/useOpenBill';
import { useWindowMeasure } from '@/resources/theme';
import { attempt } from '@/sales/hooks/attempt';
import { useOpenTrans } from '@/sales/hooks/useOpenTrans';
import { useTransaction } from '@/sales/hooks/useTransaction';
import { useHeldBills, useOutletTables } from '@/tables/hooks/useOutletTables';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { billPlaceOf, type TableChoice, tableColumns } from '@/tables/rules/tableGrid';
import { sortTableChoices } from '@/tables/rules/tableOrder';
import styles from './tables.module.css';

interface ChangeTableModalProps {
  mode: 'change' | 'merge';
  /** Also after a move or a merge. A refusal leaves it open. */
  onClose: () => void;
}

/** Moves the open bill to a free table, or folds it into another bill: of a held one, or of its own table. Mount it while it is open. */
export function ChangeTableModal({ mode, onClose }: ChangeTableModalProps) {
  const { t } = useTranslation();
  const columns = useWindowMeasure(tableColumns);
  const bill = useOpenBill();
  const outletTables = useOutletTables();
  // Sorted in a memo, because `renderTable` finds its table by index and must see the same order
  // that gave `count`.
  const tables = useMemo(() => sortTableChoices(outletTables), [outletTables]);
  const { held } = useHeldBills();
  const { updateTransactionTable, mergeTransactionTable } = useTransaction();
  const { clearOpenTrans } = useOpenTrans();
  const { tableLabel } = useTableWording();
  const isMerge = mode === 'merge';
  const title = t(isMerge ? 'menuFuncOptions.mergeTableTitle' : 'menuFuncOptions.changeTableTitle');

  /** An order's number could be taken for a table of that name. */
  const placeOf = ({ isAutoTable, tableName }: TransactionV2) =>
    isAutoTable ? tableLabel(false, tableName) : tableName;

  // The update comes first: if it throws, the lines after it do not run, so the dialog stays open
  // and no success is announced.
  function change({ id }: TransactionV2, table: TableChoice) {
    updateTransactionTable(id, billPlaceOf(table));
    onClose();
    showNotice({ title: t('notifier.changedTable') + table.titleName, alertType: 'success' });
  }

  // The open bill is the one folded in, and the pressed table names the target. Since the bill is
  // merged away, it is also cleared as the open transaction, which a mere change of table does not
  // need.
  function merge(from: TransactionV2, { tableId, titleName: toTable }: TableChoice) {
    mergeTransactionTable([from.id], tableId);
    onClose();
    clearOpenTrans();
    // Merging within one table would otherwise read as "from 5 to 5", so equal table ids get a
    // wording without table names.
    const title =
      from.tableId === tableId
        ? t('notifier.mergedOpenBills')
        : t('notifier.mergedTableNotifier', { fromTable: placeOf(from), toTable });
    showNotice({ title, alertType: 'success' });
  }

  function renderTable(index: number) {
    const table = tables[index];
    if (!table) return null;
    const bills = held.get(table.tableId);
    // A merge needs another bill on the table. With bill A open, a table holding A and B
    // qualifies, one holding A alone does not. A change needs a table with no entry in `held`.
    const isTarget = isMerge ? bills?.some(({ id }) => id !== bill?.id) : !bills;
    // The colour tells whether the table is held, not whether it can be pressed: the open bill's
    // own unshared table looks held in a merge but gets no action.
    return (
      <TableButton
        color={bills ? 'var(--primary-blue)' : 'var(--success)'}
        titleName={table.titleName}
        onPressAction={bill && isTarget ? () => attempt(() => (isMerge ? merge : change)(bill, table)) : undefined}
      />
    );
  }

  return (
    <Dialog
      isOpen
      onClose={onClose}
      title={title}
      description={`${t('menuFuncOptions.current')}: ${bill ? placeOf(bill) : ''}`}
      className={styles.changeTable}
    >
      <VirtualList
        label={title}
        count={tables.length}
        columns={columns}
        rowHeight={TABLE_CELL_HEIGHT}
        renderItem={renderTable}
        className={styles.choices}
      />
    </Dialog>
  );
}
