/*
 * Shows the particulars of one order in an info dialog, and separately a legend of icons for line
 * states. The dialog accepts a missing bill: the labels stay, and a dash stands in for each value
 * that is absent. The current operator comes from the store, whereas the one who opened the order
 * comes from the bill.
 */
import { useTranslation } from 'react-i18next';
import type { TransactionV2 } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { AppIcon, type IconName } from '@/resources/icons';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { InfoModal } from '../dialogs';
import styles from './OrderDetailsModal.module.css';

const MISSING = '-';

interface OrderDetailsModalProps {
  isOpen: boolean;
  onClose: () => void;
  bill: TransactionV2 | undefined;
}

function Details({ bill }: Pick<OrderDetailsModalProps, 'bill'>) {
  const { t } = useTranslation();
  const { tableLabelRow } = useTableWording();
  const userName = useAppSelector((state) => state.userAuth.userName);
  // Without a table name only the label is chosen here, and the empty value ends up as a dash.
  const table = bill?.tableName
    ? tableLabelRow(!bill.isAutoTable, bill.tableName)
    : { label: t(bill?.isAutoTable ? 'transaction.tableNo' : 'transaction.table'), value: '' };
  // Each row is icon, label and value. The icon also serves as the React key, so no two rows may
  // share one.
  const rows: [IconName, string, string | null | undefined][] = [
    ['Armchair', table.label, table.value],
    ['Users', t('transaction.pax'), bill?.headCount.toString()],
    ['User', t('transaction.openOperatorDesc'), bill?.tableUserName],
    ['UserCheck', t('transaction.currentOperator'), userName],
    ['MessageSquare', t('transaction.remark'), bill?.transactionRemark],
  ];
  // Null, undefined and '' all become the dash. A head count of 0 is shown, because it is already
  // the string '0'.
  return (
    <dl className={styles.rows}>
      {rows.map(([icon, label, value]) => (
        <div key={icon} className={styles.row}>
          <dt className={styles.term}>
            <AppIcon icon={icon} size={20} />
            {label}:
          </dt>
          <dd className={styles.value}>{value || MISSING}</dd>
        </div>
      ))}
    </dl>
  );
}

/** Which order this is, and who works on it. */
export function OrderDetailsModal({ bill, ...modal }: OrderDetailsModalProps) {
  const { t } = useTranslation();
  return (
    <InfoModal
      {...modal}
      title={`${t('transaction.order')} ${bill?.receiptNo || MISSING}`}
      description={<Details bill={bill} />}
    />
  );
}

/**
 * Icons are the React keys here too and must stay distinct. `as const` keeps the literal types
 * that the icon and translation calls check against.
 */
const LEGEND = [
  ['ShoppingCart', 'menuScreenInfo.pendingItemDesc'],
  ['CircleCheck', 'menuScreenInfo.confirmedItemDesc'],
  ['Ban', 'menuScreenInfo.confirmedVoidDesc'],
  ['Undo2', 'menuScreenInfo.holdBackDesc'],
] as const;

/** The states that a line can be in. */
export function OrderInfoLegend() {
  const { t } = useTranslation();
  return (
    <ul className={styles.rows}>
      {LEGEND.map(([icon, text]) => (
        <li key={icon} className={styles.row}>
          <AppIcon icon={icon} size={20} />
          {t(text)}
        </li>
      ))}
    </ul>
  );
}
