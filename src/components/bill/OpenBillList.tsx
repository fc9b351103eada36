import dayjs from 'dayjs';
import { useTranslation } from 'react-i18next';
import { type TransactionV2, useQuery } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { summarizeLines } from '@/ordering/rules/cartRows';
import { dateText } from '@/resources/texts';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { VirtualList } from '../lists';
import { EmptyState } from '../surfaces';
import styles from './OpenBillList.module.css';

const ROW_HEIGHT = 76;

function OpenBill({ bill, onPress }: { bill: TransactionV2; onPress: () => void }) {
  const { t } = useTranslation();
  const { now } = useTerminal();
  const { tableLabel } = useTableWording();
  const lines = useQuery((db) => unpaidLinesOf(db, bill.id).select(['titleName']));
  const started = dayjs(bill.startDatetime);
  return (
    <button type="button" className={styles.order} onClick={onPress}>
      <span className={styles.label}>{tableLabel(!bill.isAutoTable, bill.tableName)}</span>
      <span className={styles.aside}>
        {dateText(started, started.isSame(now(), 'day') ? 'h:mm A' : 'D MMM, h:mm A')}
      </span>
      <span>{summarizeLines(lines) ?? t('quickService.noItems')}</span>
      <span className={styles.aside}>{bill.receiptNo}</span>
    </button>
  );
}

interface OpenBillListProps {
  label: string;
  bills: readonly TransactionV2[];
  onOpen: (bill: TransactionV2) => void;
}

/** Open bills to choose from, for the body of a dialog. */
export function OpenBillList({ label, bills, onOpen }: OpenBillListProps) {
  const { t } = useTranslation();
  return (
    <VirtualList
      label={label}
      count={bills.length}
      rowHeight={ROW_HEIGHT}
      renderItem={(index) => {
        const bill = bills[index];
        return bill && <OpenBill key={bill.id} bill={bill} onPress={() => onOpen(bill)} />;
      }}
      empty={<EmptyState icon="Receipt" title={t('quickService.openOrdersEmpty')} />}
    />
  );
}
