import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { OrderDetailsModal, OrderedItemsList } from '@/components/bill';
import { useOpenBill } from '@/ordering/hooks/useOpenBill';
import { AppIcon } from '@/resources/icons';
import styles from './checkout.module.css';
import { BillSummary } from './tickets';

/** The bill, beside the payment panel. */
export function CheckoutCartSide() {
  const { t } = useTranslation();
  const bill = useOpenBill();
  const [showsDetails, setShowsDetails] = useState(false);
  return (
    <section className={styles.billSide}>
      <button
        type="button"
        aria-label={`${t('transaction.order')} ${bill?.receiptNo ?? ''}`}
        className={styles.receiptNo}
        onClick={() => setShowsDetails(true)}
      >
        <AppIcon icon="ReceiptText" size={22} />
        <span>{bill?.receiptNo}</span>
        <AppIcon icon="Info" size={20} />
      </button>
      <OrderedItemsList isOrderedItemsOnly />
      <BillSummary />
      <OrderDetailsModal bill={bill} isOpen={showsDetails} setIsOpen={setShowsDetails} />
    </section>
  );
}
