/*
 * Lists the lines of the bill that can still be paid, and lets staff move units into or out of the
 * current part. The split passed in says what is left, while the store holds what is chosen; the
 * two are joined by line id for each row. A press works out the new choice and sends it to the
 * split actions.
 */
import { useTranslation } from 'react-i18next';
import { type useSplit, useSplitActions } from '@/afterSale/hooks/useSplit';
import { oneLess, oneMore } from '@/afterSale/rules/splitSelection';
import { EmptyCartView } from '@/components/bill';
import { Button } from '@/components/buttons';
import { Spinner } from '@/components/indicators';
import { ScrollArea } from '@/components/lists';
import { EmptyState, Notice } from '@/components/surfaces';
import { useAppSelector } from '@/core/store';
import { useTillLock } from '@/till/hooks/useTillLock';
import { SplitItemRow } from './SplitItemRow';
import styles from './split.module.css';

/** What is left to pay, and which of it is in the current part. */
export function SplitSelection({ split }: { split: ReturnType<typeof useSplit> }) {
  const { t } = useTranslation();
  const { chooseUnits, dropMissingParts } = useSplitActions();
  // Leads to a notice here; the rows stay usable.
  const isTillLocked = useTillLock().locked;
  const selection = useAppSelector((state) => state.paymentPaidAmount.splitTransItem);
  // Shown when no line is offered. If parts are missing, a spinner says so, and once they are
  // overdue a button lets staff go on without them. With no missing part the cart simply counts as
  // empty.
  const nothingOffered =
    split.missingPartIds.length > 0 ? (
      <EmptyState
        icon={<Spinner />}
        title={t('refusal.partMissing')}
        description={split.isPartOverdue && t('checkout.partOverdue')}
        action={
          split.isPartOverdue && (
            <Button variant="tinted" onClick={() => dropMissingParts(split.billId)}>
              {t('checkout.goOnWithoutPart')}
            </Button>
          )
        }
      />
    ) : (
      <EmptyCartView />
    );
  // Comes after the hooks and before any use of the offered lines, so a closed split shows neither
  // heading nor rows.
  if (!split.isOpen) return <EmptyCartView />;

  // The heading counts the part being paid now: with 2 parts paid it reads 3.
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
            // A line that is not in the selection has 0 chosen. With 3 left and a selected
            // quantity of 2, the row gets left 3 and chosen 2, and the same units are the basis
            // for the next step up or down.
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
