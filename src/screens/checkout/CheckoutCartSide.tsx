/*
 * Stacks the heading of the bill, its ordered items and its summary in one section, handing none
 * of them a bill.
 */
import { OrderedItemsList, OrderHeading } from '@/components/bill';
import styles from './checkout.module.css';
import { BillSummary } from './tickets';

/** The bill, beside the payment panel. */
export function CheckoutCartSide() {
  return (
    <section className={styles.billSide}>
      <OrderHeading />
      <OrderedItemsList isOrderedItemsOnly />
      <BillSummary />
    </section>
  );
}
