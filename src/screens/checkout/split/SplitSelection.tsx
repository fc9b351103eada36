import { useTranslation } from 'react-i18next';
import { useSplitActions } from '@/afterSale/hooks/useSplit';
import type { SplitState } from '@/afterSale/operations/split';
import { oneLess, oneMore } from '@/afterSale/rules/splitSelection';
import { EmptyCartView } from '@/components/bill';
import { Spinner } from '@/components/indicators';
import { ScrollArea } from '@/components/lists';
import { EmptyState, Notice } from '@/components/surfaces';
import { useAppSelector } from '@/core/store';
import { useTillLock } from '@/till/hooks/useTillLock';
import { SplitItemRow } from './SplitItemRow';
import styles from './split.module.css';

/** What is left to pay, and which of it is in the current part. */
export function SplitSelection({ split }: { split: SplitState }) {
  const { t } = useTranslation();
  const { chooseUnits } = useSplitActions();
  const isTillLocked = useTillLock().locked;
  const selection = useAppSelector((state) => state.paymentPaidAmount.splitTransItem);
  const nothingOffered =
    split.missingPartIds.length > 0 ? (
      <EmptyState icon={<Spinner />} title={t('refusal.partMissing')} />
    ) : (
      <EmptyCartView />
    );
  if (!split.isOpen) return <EmptyCartView />;

  return (
    <>
      <div className={styles.titles}>
        <h2>
          {`${t('checkout.splittingForBill')}: `}
          <span>{split.paidParts + 1}</span>
        </h2>
        <p>{t('checkout.selectItemsForPayment')}</p>
      </div>
      {isTillLocked && <Notice tone="warn">{t('till.openTillFirst')}</Notice>}
      <ScrollArea>
        <ul aria-label={t('checkout.selectItemsForPayment')} className={styles.rows}>
          {split.offered.map(({ line, ...offer }) => {
            const units = { ...offer, chosen: selection.find(({ id }) => id === line.id)?.qty ?? 0 };
            return (
              <SplitItemRow
                key={line.id}
                item={line}
                units={units}
                onAdd={() => chooseUnits(line, oneMore(units))}
                onDelete={() => chooseUnits(line, oneLess(units))}
              />
            );
          })}
        </ul>
        {split.offered.length === 0 && nothingOffered}
      </ScrollArea>
    </>
  );
}
