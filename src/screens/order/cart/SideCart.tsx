/*
 * Stacks the whole cart in one section: heading and bill actions, member, order type, lines,
 * totals, and at the foot hold and checkout. It holds no cart data itself; the parts fetch their
 * own. `layoutMode` changes no part and is only passed on as `data-layout`.
 */
import { useTranslation } from 'react-i18next';
import { OrderHeading } from '@/components/bill';
import { usePreSettlementBill } from '@/components/printing';
import { MemberStrip } from '../../membership/MemberStrip';
import { CheckoutButton, ClearCartButton, HoldButton, LegendButton, OptionsButton, PrintBillButton } from './buttons';
import styles from './carts.module.css';
import { CartLines, CartTotals, SalesCategorySelect } from './parts';

/** The whole cart in a column. Each part watches what it shows, so a tap on an item redraws little. */
export function SideCart({ layoutMode = 'side-panel' }: { layoutMode?: 'side-panel' | 'full-screen' }) {
  const { t } = useTranslation();
  // One call serves both the options menu and the print button. The modal it returns has to be
  // drawn in this tree as well, or the hook's dialog has nowhere to appear.
  const { printPreSettlementBill, preSettlementModal } = usePreSettlementBill();
  return (
    <section aria-label={t('transaction.order')} className={styles.side} data-layout={layoutMode}>
      <div className={styles.row}>
        <OrderHeading />
        <OptionsButton onPrintBill={printPreSettlementBill} />
        <PrintBillButton onPrintBill={printPreSettlementBill} />
        <ClearCartButton />
      </div>
      <MemberStrip />
      <div className={styles.row}>
        <SalesCategorySelect />
        <LegendButton />
      </div>
      <CartLines />
      <CartTotals />
      <div className={styles.pair}>
        <HoldButton />
        <CheckoutButton />
      </div>
      {preSettlementModal}
    </section>
  );
}
