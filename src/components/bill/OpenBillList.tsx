/*
 * Lists open bills in a virtual list from which one can be chosen. The list fixes which bills have
 * a row and in what order, while each row follows its own record, so its content stays current
 * although its place does not change. A row can be tapped only while its bill is unpaid.
 */
import dayjs from 'dayjs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type TransactionStatus, type TransactionV2, useQuery, useRecord } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { summarizeLines } from '@/ordering/rules/cartRows';
import { dateText } from '@/resources/texts';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { VirtualList } from '../lists';
import { EmptyState } from '../surfaces';
import styles from './OpenBillList.module.css';

const ROW_HEIGHT = 76;

interface OpenBillProps {
  /** As it was when it joined the list. */
  listed: TransactionV2;
  /**
   * Gets the current record of the bill, not the one that was listed.
   */
  onOpen: (bill: TransactionV2) => void;
}

function OpenBill({ listed, onOpen }: OpenBillProps) {
  const { t } = useTranslation();
  // Falls back to the listed bill when the hook returns no record, so the row can still be drawn.
  const bill = useRecord('TransactionV2', listed.id) ?? listed;
  // Lowercase serves both the check for 'unpaid' and the translation key, as in
  // `transaction.status.unpaid`.
  const status = bill.status.toLowerCase() as Lowercase<TransactionStatus>;
  const { now } = useTerminal();
  const { tableLabel } = useTableWording();
  const lines = useQuery((db) => unpaidLinesOf(db, bill.id).select(['titleName']));
  // A bill started on the terminal's current day shows only the time; an older one shows day and
  // month too.
  const started = dayjs(bill.startDatetime);
  return (
    <button type="button" className={styles.order} disabled={status !== 'unpaid'} onClick={() => onOpen(bill)}>
      <span className={styles.label}>{tableLabel(!bill.isAutoTable, bill.tableName)}</span>
      <span className={styles.aside}>
        {dateText(started, started.isSame(now(), 'day') ? 'h:mm A' : 'D MMM, h:mm A')}
      </span>
      <span>
        {status === 'unpaid' ? (summarizeLines(lines) ?? t('quickService.noItems')) : t(`transaction.status.${status}`)}
      </span>
      <span className={styles.aside}>{bill.receiptNo}</span>
    </button>
  );
}

/** While the list is in sight no row moves, or a tap would open another guest's order: new ones join at the end. */
function useLastingRows(bills: readonly TransactionV2[]) {
  // `bills` seeds the state on mount only. Bills that have gone or been reordered change nothing
  // until the list is mounted anew.
  const [rows, setRows] = useState(bills);
  const listedIds = new Set(rows.map(({ id }) => id));
  const added = bills.filter(({ id }) => !listedIds.has(id));
  // Setting state during render makes React render again at once, before the children. The next
  // pass finds nothing to add, which ends the loop. Rows A, B with bills B, C become A, B, C: A
  // stays although it has left `bills`.
  if (added.length > 0) setRows([...rows, ...added]);
  return rows;
}

interface OpenBillListProps {
  label: string;
  bills: readonly TransactionV2[];
  onOpen: (bill: TransactionV2) => void;
}

/** Open bills to choose from, for the body of a dialog. One that is closed meanwhile stays, greyed. */
export function OpenBillList({ label, bills, onOpen }: OpenBillListProps) {
  const { t } = useTranslation();
  const rows = useLastingRows(bills);
  return (
    <VirtualList
      label={label}
      count={rows.length}
      rowHeight={ROW_HEIGHT}
      renderItem={(index) => {
        // An index beyond the rows gives undefined, and then nothing is drawn.
        const bill = rows[index];
        return bill && <OpenBill key={bill.id} listed={bill} onOpen={onOpen} />;
      }}
      empty={<EmptyState icon="Receipt" title={t('quickService.openOrdersEmpty')} />}
    />
  );
}
