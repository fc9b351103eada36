/*
 * Warns that a bill was paid twice, names the amounts to give back and lets staff confirm the
 * return.
 */
import { useTranslation } from 'react-i18next';
import { useCounter, usePaidBillActions, usePaymentsToReturn } from '@/afterSale/hooks/usePastBill';
import { obstacleToReturn } from '@/afterSale/rules/billActions';
import { Button } from '@/components/buttons';
import { Notice } from '@/components/surfaces';
import type { TransactionV2 } from '@/core/database';

/** Money that was taken here although another terminal had been paid, until staff have given it back. */
export function SecondPayment({ bill }: { bill: TransactionV2 }) {
  const { t } = useTranslation();
  const counter = useCounter();
  const { confirmReturn } = usePaidBillActions();
  const payments = usePaymentsToReturn(bill);
  // The list may empty between two renders, so this return has to stay below the hooks.
  if (payments.length === 0) return null;
  // An obstacle disables the button but leaves the notice, so staff still see what is owed.
  const button = (
    <Button disabled={obstacleToReturn(bill, counter) !== undefined} onClick={() => confirmReturn(bill.id)}>
      {t('transaction.givenBack')}
    </Button>
  );
  return (
    <Notice tone="warn" action={button}>
      <p>{t('transaction.paidTwice')}</p>
      <p>{t('transaction.giveBack', { amounts: payments.join(', ') })}</p>
    </Notice>
  );
}
