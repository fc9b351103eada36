/*
 * Shows what was ordered on a bill, how it adds up and whether it has been synced. The lines are
 * read by bill id and narrowed by ownLines, and that one list then feeds the item list, the totals
 * and the sync text, so the three agree on which lines count. The totals pass through withTotals
 * and storedBillRows before totalTexts words them in the bill's currency.
 */
import { useTranslation } from 'react-i18next';
import { useBillLines } from '@/afterSale/hooks/usePastBill';
import { AnimationView } from '@/components/animation';
import { CartListHeader, CartListItem, LineTextTicket, totalTexts } from '@/components/bill';
import { Card, EmptyState } from '@/components/surfaces';
import type { TransactionV2, TransItemV2 } from '@/core/database';
import { toCartListRow } from '@/ordering/rules/cartRows';
import { EMPTY_BASKET_LOTTIE } from '@/resources/animations';
import { ownLines, withTotals } from '@/sales/rules/billTotals';
import { storedBillRows } from '@/sales/rules/totalRows';
import styles from './detail.module.css';

const EMPTY_BASKET = (
  <AnimationView source={EMPTY_BASKET_LOTTIE} style={{ width: 100, height: 100 }} speed={0.4} autoPlay loop />
);

function TransactionItemList({ transItems }: { transItems: readonly TransItemV2[] }) {
  const { t } = useTranslation();
  // With no lines the column header is left out too, and the list is replaced as a whole.
  if (transItems.length === 0) return <EmptyState icon={EMPTY_BASKET} title={t('itemDetails.cartEmpty')} />;
  return (
    <div>
      <CartListHeader className={styles.linesHeader} />
      <ul aria-label={t('itemDetails.items')} className={styles.lines}>
        {transItems.map((line) => (
          <li key={line.id}>
            <CartListItem cartItemData={toCartListRow(line)} />
          </li>
        ))}
      </ul>
    </div>
  );
}

export function DetailsPanel({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  const lines = ownLines(bill, useBillLines(bill.id));
  const totals = storedBillRows(withTotals(bill, lines), lines);
  // Trimmed before the test below, so a remark of nothing but spaces leaves its paragraph out.
  const remark = bill.transactionRemark.trim();
  const yesOrNo = (isSo: boolean) => t(isSo ? 'actions.yes' : 'actions.no');
  // The length is checked first because every() is true for an empty list, which would report a
  // bill without lines as synced. One unsynced line among five gives "no".
  const linesSynced = lines.length > 0 ? yesOrNo(lines.every(({ synced }) => synced)) : t('transaction.noItems');
  return (
    <Card title={t('transaction.details')}>
      {remark && <p className={styles.remark}>{`${t('transaction.remark')}: ${remark}`}</p>}
      <TransactionItemList transItems={lines} />
      <LineTextTicket lineTexts={totalTexts(totals, t, { currency: bill.currency })} />
      <p className={styles.syncState}>
        <span>{`${t('transaction.synced')}: ${yesOrNo(bill.synced)}`}</span>
        <span>{`${t('transaction.itemsSynced')}: ${linesSynced}`}</span>
      </p>
    </Card>
  );
}
