/*
 * Shows a notice for each refund that openRefundsOf finds on a bill, with its state, amount and
 * reference. The phase selects the text and the tone, and it decides whether staff get a button
 * that calls refundOnline. An attempt that counts as untraceable gets a text of its own and no
 * button.
 */
import { useTranslation } from 'react-i18next';
import { useCounter, usePaidBillActions } from '@/afterSale/hooks/usePastBill';
import { obstacleToOnlineRefund } from '@/afterSale/rules/billActions';
import { Button } from '@/components/buttons';
import { Notice } from '@/components/surfaces';
import type { TransactionV2 } from '@/core/database';
import { formatMoney } from '@/core/money';
import { type GatewayAttempt, isUntraceable } from '@/gateways/rules/attempt';
import { openRefundsOf } from '@/gateways/rules/billFields';
import { GATEWAYS } from '@/gateways/rules/gateways';

/**
 * Keyed by phase. The lookup below casts the phase to these keys, so the compiler won't report a
 * phase that is added elsewhere and has no text here.
 */
const TEXTS = {
  refunding: 'gateway.refundUnderWay',
  owed: 'gateway.refundFailed',
  unproven: 'gateway.takenAsUnpaid',
} as const;

function OpenRefund({ bill, refund }: { bill: TransactionV2; refund: GatewayAttempt }) {
  const { t } = useTranslation();
  const counter = useCounter();
  const { refundOnline } = usePaidBillActions();
  const { id, phase, gateway, amount, references, failure } = refund;
  const facts = [GATEWAYS[gateway].type, formatMoney(amount, refund.currency || bill.currency)];
  // The transaction id wins over the order id. If neither is filled, the filter below drops the
  // entry, so no separator is left dangling.
  const reference = references.transId || references.orderId;
  const isLost = isUntraceable(refund);
  // A refund under way offers no button, so it can't be sent again from here. An owed one offers a
  // retry, and other phases offer a first refund.
  const button = !isLost && phase !== 'refunding' && (
    <Button disabled={obstacleToOnlineRefund(bill, counter) !== undefined} onClick={() => refundOnline(bill.id, id)}>
      {t(phase === 'owed' ? 'network.retry' : 'transaction.refund')}
    </Button>
  );
  return (
    <Notice tone={phase === 'refunding' ? 'info' : 'warn'} action={button}>
      <p>{t(isLost ? 'gateway.resultUnknown' : TEXTS[phase as keyof typeof TEXTS])}</p>
      {phase === 'owed' && failure !== undefined && <p>{failure || t('gateway.refundCutOff')}</p>}
      <p>{[...facts, reference].filter(Boolean).join(' · ')}</p>
    </Notice>
  );
}

/** The guest's money that may still lie at a gateway, until it is known to have gone back. */
export function OpenRefunds({ bill }: { bill: TransactionV2 }) {
  return openRefundsOf(bill).map((refund) => <OpenRefund key={refund.id} bill={bill} refund={refund} />);
}
