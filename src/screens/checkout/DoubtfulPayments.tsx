/*
 * Warns staff on a bill that may already have been paid through a gateway, with one line for each
 * doubtful payment.
 */
import { useTranslation } from 'react-i18next';
import { Notice } from '@/components/surfaces';
import { useNetworkStatus } from '@/core/backend';
import { useDatabase, useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { doubtfulPaymentsOn } from '@/gateways/operations/doubtfulPayments';
import { GATEWAYS } from '@/gateways/rules/gateways';

/** Nothing on an ordinary bill. */
export function DoubtfulPayments({ billId }: { billId: string }) {
  const { t } = useTranslation();
  const db = useDatabase();
  const bill = useRecord('TransactionV2', billId);
  const { isOnline } = useNetworkStatus();
  // A bill that is not found counts as one without doubtful payments, so the notice stays away.
  // The online state is an input to the lookup, so the list is worked out again when the
  // connection changes.
  const payments = bill ? doubtfulPaymentsOn(db, bill, isOnline) : [];
  if (payments.length === 0) return null;
  return (
    <Notice tone="warn">
      <p>{t('gateway.mayBePaid')}</p>
      {payments.map(({ gateway, amount, reference }) => (
        <p key={reference}>
          {[GATEWAYS[gateway].type, amount && formatMoney(amount), reference].filter(Boolean).join(' · ')}
        </p>
      ))}
    </Notice>
  );
}
