/*
 * Draws one row of the transaction list: icon, receipt number, status, a mark for money owed and
 * the times. It holds no state; a click hands the row back to the parent, which decides what to
 * open. The status drives the icon, the text and the flag for undone bills.
 */
import dayjs from 'dayjs';
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { useOwesMoney } from '@/afterSale/hooks/usePastBill';
import type { HistoryRow } from '@/afterSale/operations/history';
import { AppIcon } from '@/resources/icons';
import { paymentNotesIn } from '@/sync/rules/paymentNotes';
import { statusText, statusTone, transactionStatusIcon } from '../statusLooks';
import styles from './list.module.css';

interface TransactionListItemProps {
  row: HistoryRow;
  timeDisplay: string;
  isShown: boolean;
  onPress(row: HistoryRow): void;
}

/**
 * With both times set, "start" gives the first, "both" gives the two and any other setting gives
 * the end. A row without an end time falls back to its start, whatever the setting.
 */
function timesOf({ startDatetime, endDatetime }: HistoryRow, timeDisplay: string): Date[] {
  if (!endDatetime || timeDisplay === 'start') return [startDatetime];
  return timeDisplay === 'both' ? [startDatetime, endDatetime] : [endDatetime];
}

/**
 * A component of its own, so that useOwesMoney runs only for rows whose remark holds payment notes
 * and not for the whole list.
 */
function OwedMark({ billId }: { billId: string }) {
  const { t } = useTranslation();
  return useOwesMoney(billId) && <span className={styles.owed}>{t('transaction.moneyOwed')}</span>;
}

/** A sale, or an entry of the members' journal. */
export const TransactionListItem = memo(({ row, timeDisplay, isShown, onPress }: TransactionListItemProps) => {
  // memo compares props by identity, so the parent has to pass a stable onPress for unchanged rows
  // to skip rendering.
  const { t } = useTranslation();
  const times = timesOf(row, timeDisplay);
  return (
    <button
      type="button"
      aria-current={isShown}
      className={styles.row}
      data-undone={statusTone(row.status) === 'error'}
      onClick={() => onPress(row)}
    >
      <AppIcon icon={transactionStatusIcon(row.status)} size={22} />
      <span className={styles.texts}>
        <span className={styles.receiptNo}>{row.receiptNo}</span>
        {row.status !== 'Paid' && <span className={styles.status}>{statusText(row.status, t)}</span>}
        {row.transactionRemark && paymentNotesIn(row.transactionRemark).length > 0 && <OwedMark billId={row.id} />}
      </span>
      <span className={styles.time} data-range={times.length > 1}>
        {times.map((time) => dayjs(time).format('LT')).join(' - ')}
      </span>
    </button>
  );
});
