/*
 * Warns staff of money still to be settled on a bill, in up to two notices: one for payments to
 * give back, one for surplus items. Both lists come from useMoneyOwed, and a notice shows only
 * while its own list has entries. The buttons pass the bill's id to the paid-bill actions.
 */
import { useTranslation } from 'react-i18next';
import { useCounter, useMoneyOwed, usePaidBillActions } from '@/afterSale/hooks/usePastBill';
import { obstacleToReturn } from '@/afterSale/rules/billActions';
import { Button } from '@/components/buttons';
import buttons from '@/components/buttons/buttons.module.css';
import { classNames } from '@/components/classNames';
import { Notice } from '@/components/surfaces';
import type { TransactionV2 } from '@/core/database';
import styles from './detail.module.css';

/** Money that was taken here although another terminal had been paid or had taken dishes off, until staff settle it. */
export function MoneyOwed({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  // An undefined obstacle means that staff may act. Anything else disables the three buttons
  // below, while the notices stay readable.
  const isBarred = obstacleToReturn(bill, useCounter()) !== undefined;
  const { confirmReturn, settleSurplus } = usePaidBillActions();
  const { payments, surplus } = useMoneyOwed(bill);
  // The caller supplies both the wording and the action, as the two notices settle through
  // different calls: confirmReturn for payments, settleSurplus for items.
  const givenBack = (text: 'givenBack' | 'givenBackInCash', confirm: () => unknown) => (
    <Button disabled={isBarred} onClick={confirm}>
      {t(`transaction.${text}`)}
    </Button>
  );
  // A surplus has two outcomes: the served button passes true to settleSurplus, the cash button
  // passes false.
  return (
    <>
      {payments.length > 0 && (
        <Notice tone="warn" action={givenBack('givenBack', () => confirmReturn(bill.id))}>
          <p>{t('transaction.paidTwice')}</p>
          <p>{t('transaction.giveBack', { amounts: payments.join(', ') })}</p>
        </Notice>
      )}
      {surplus.length > 0 && (
        <Notice tone="warn">
          <p>{t('notifier.changedTwice', { receiptNo: bill.receiptNo })}</p>
          <p>{t('notifier.voidedAndPaid', { items: surplus.join(', ') })}</p>
          <div className={classNames(buttons.answers, styles.outcomes)}>
            <Button variant="tinted" disabled={isBarred} onClick={() => settleSurplus(bill.id, true)}>
              {t('kds.board.served')}
            </Button>
            {givenBack('givenBackInCash', () => settleSurplus(bill.id, false))}
          </div>
        </Notice>
      )}
    </>
  );
}
