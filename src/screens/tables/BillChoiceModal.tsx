/*
 * Lists the open bills it is given in a dialog and passes the chosen one to `onOpen`. It neither
 * fetches bills nor closes itself after a choice, so the caller has to stop rendering it once a
 * bill is opened.
 */
import { useTranslation } from 'react-i18next';
import { OpenBillList } from '@/components/bill';
import { Dialog } from '@/components/dialogs';
import type { TransactionV2 } from '@/core/database';
import styles from './tables.module.css';

interface BillChoiceModalProps {
  bills: readonly TransactionV2[];
  onOpen: (bill: TransactionV2) => void;
  onClose: () => void;
}

/** Where one tap can mean several open bills. Mount it while it is open. */
export function BillChoiceModal({ bills, onOpen, onClose }: BillChoiceModalProps) {
  const { t } = useTranslation();
  const title = t('tableList.chooseBill');
  return (
    <Dialog isOpen onClose={onClose} title={title} className={styles.billChoice}>
      <OpenBillList label={title} bills={bills} onOpen={onOpen} />
    </Dialog>
  );
}
