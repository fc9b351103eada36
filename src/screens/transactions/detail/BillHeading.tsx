/*
 * Renders the top of a bill's page: receipt number, table, status badge and the facts on guests,
 * opener and times. Everything shown comes from the one bill record passed in, and nothing is
 * changed here. Wording goes through the translation and table hooks, while status text and tone
 * come from helpers that the transaction list uses too.
 */
import { useTranslation } from 'react-i18next';
import { Badge } from '@/components/indicators';
import type { TransactionV2 } from '@/core/database';
import { AppIcon, type IconName } from '@/resources/icons';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { statusText, statusTone, timeText } from '../statusLooks';
import styles from './detail.module.css';

export function Fact({ icon, label, children }: { icon: IconName; label?: string; children: string }) {
  return (
    <p className={styles.fact}>
      <AppIcon icon={icon} size={18} />
      <span>
        {label && <span className={styles.factLabel}>{label}</span>}
        {children}
      </span>
    </p>
  );
}

export function BillHeading({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  // A bill without a table name still gets a line here: the word for a table followed by the text
  // for nothing recorded.
  const table = bill.tableName
    ? tableLabel(!bill.isAutoTable, bill.tableName)
    : `${t(bill.isAutoTable ? 'transaction.tableNo' : 'transaction.table')} ${t('transaction.noRecorded')}`;
  // Case is ignored, so "QR Ordering" and "qr ordering" both show the translated text; other names
  // appear as stored.
  const opener = bill.tableUserName.toLowerCase() === 'qr ordering' ? t('transaction.qrOrdering') : bill.tableUserName;
  // An unpaid bill shows a dash as its completion time, whatever its endDatetime holds.
  return (
    <header className={styles.heading}>
      <div className={styles.titles}>
        <div>
          <h1>{`${t('transaction.order')} ${bill.receiptNo}`}</h1>
          <p>{table}</p>
        </div>
        {bill.grabOutletId && <Badge tone="success" icon="Bike">{`GrabFood Merchant - ${bill.grabOutletId}`}</Badge>}
        <Badge tone={statusTone(bill.status)} className={styles.status}>
          {statusText(bill.status, t)}
        </Badge>
      </div>
      <Fact icon="Users">{`${bill.headCount} ${t('transaction.pax')}`}</Fact>
      <Fact icon="User">{`${t('transaction.openOperatorDesc')} ${opener}`}</Fact>
      <Fact icon="Clock" label={t('transaction.timeOpened')}>
        {timeText(bill.startDatetime)}
      </Fact>
      <Fact icon="CircleCheck" label={t('transaction.timeCompleted')}>
        {bill.status === 'Unpaid' ? '-' : timeText(bill.endDatetime)}
      </Fact>
    </header>
  );
}
