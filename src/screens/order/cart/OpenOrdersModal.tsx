import dayjs from 'dayjs';
import { useTranslation } from 'react-i18next';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { type TransactionV2, transItemsOf, useQuery } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { useOrderActions } from '@/ordering/hooks/useOrderActions';
import { summarizeLines } from '@/ordering/rules/cartRows';
import { attempt } from '@/sales/hooks/attempt';
import { useOtherOpenOrders } from '@/sales/hooks/useOtherOpenOrders';
import { useTableWording } from '@/tables/hooks/useTableWording';
import styles from './OpenOrdersModal.module.css';

const ROW_HEIGHT = 76;

function OpenOrder({ bill, onPress }: { bill: TransactionV2; onPress: () => void }) {
  const { t } = useTranslation();
  const { now } = useTerminal();
  const { tableLabel } = useTableWording();
  const lines = useQuery((db) => transItemsOf(db, bill.id).where("status != 'Voided'").select(['titleName']));
  const started = dayjs(bill.startDatetime);
  return (
    <button type="button" className={styles.order} onClick={onPress}>
      <span className={styles.label}>{tableLabel(!bill.isAutoTable, bill.tableName)}</span>
      <span className={styles.aside}>{started.format(started.isSame(now(), 'day') ? 'LT' : 'D MMM, LT')}</span>
      <span>{summarizeLines(lines) ?? t('quickService.noItems')}</span>
      <span className={styles.aside}>{bill.receiptNo}</span>
    </button>
  );
}

/** The held orders of quick service, in the dialog of the header's pill. */
export function OpenOrdersModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  const bills = useOtherOpenOrders();
  const { switchOrder } = useOrderActions();

  function renderOrder(index: number) {
    const bill = bills[index];
    if (!bill) return null;
    const open = () => {
      switchOrder(bill.id);
      onClose();
    };
    return <OpenOrder key={bill.id} bill={bill} onPress={() => attempt(open)} />;
  }

  return (
    <VirtualList
      label={t('quickService.openOrders')}
      count={bills.length}
      rowHeight={ROW_HEIGHT}
      renderItem={renderOrder}
      empty={<EmptyState icon="Receipt" title={t('quickService.openOrdersEmpty')} />}
    />
  );
}
