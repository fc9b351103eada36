import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useOpenBill } from '@/ordering/hooks/useOpenBill';
import { AppIcon } from '@/resources/icons';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { OrderDetailsModal } from './OrderDetailsModal';
import styles from './OrderHeading.module.css';

/** From the last word with a digit on: what tells "Table Patio 12" from its neighbours. */
const NUMBER = /\S*\d\D*$/;

/** Where room is short, the words before the number give way. */
function TableLabel({ text }: { text: string }) {
  const cut = Math.max(text.search(NUMBER), 0);
  return (
    <span className={styles.table}>
      <span>{text.slice(0, cut)}</span>
      <span>{text.slice(cut)}</span>
    </span>
  );
}

/** Which order is open: its table, and under it the receipt number. A tap tells more. */
export function OrderHeading() {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  const bill = useOpenBill();
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-label={`${t('transaction.order')} ${bill?.receiptNo ?? ''}`}
        className={styles.heading}
        onClick={() => setOpen(true)}
      >
        <AppIcon icon="Armchair" size={18} />
        <TableLabel text={bill ? tableLabel(!bill.isAutoTable, bill.tableName) : '-'} />
        <AppIcon icon="Receipt" size={14} />
        <span className={styles.receipt}>{bill?.receiptNo}</span>
      </button>
      <OrderDetailsModal isOpen={isOpen} onClose={() => setOpen(false)} bill={bill} />
    </>
  );
}
