/*
 * Lays out one payment attempt: a summary with method, amount and order on one side, and on the
 * other a stage that changes with the attempt's phase and the kind of gateway. The attempt comes
 * in as a prop and is not changed here; staff actions go to the gateway operations, and their
 * outcome shows once a new attempt is passed down. For gateways that show a code, the summary also
 * offers a delayed way to complete by hand.
 */
import { type CSSProperties, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { Button } from '@/components/buttons';
import { useSmallConfirmationModal } from '@/components/dialogs';
import { Spinner } from '@/components/indicators';
import { EmptyState, Notice } from '@/components/surfaces';
import { useNetworkStatus } from '@/core/backend';
import { useRecord } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useTerminal } from '@/core/terminal';
import { askOnceMore, completeGatewayPayment } from '@/gateways/operations/gatewayPayment';
import type { GatewayAttempt } from '@/gateways/rules/attempt';
import { GATEWAYS } from '@/gateways/rules/gateways';
import styles from './gateway.module.css';
import { HostedPage } from './HostedPage';
import { BusyView, CodeView, UnsureView } from './views';

const MANUAL_CONFIRMATION_MS = 30_000;

/** What the guest pays with, or what stands in its place. */
function Stage({ attempt, title }: { attempt: GatewayAttempt; title: string }) {
  const { t } = useTranslation();
  const { phase, references } = attempt;
  const { kind } = GATEWAYS[attempt.gateway];
  // The phases that look the same for each kind of gateway are settled first. What remains below
  // is 'creating' and 'waiting', where the kind decides.
  if (phase === 'offline')
    return <EmptyState icon="WifiOff" title={t('network.noInternet')} description={t('gateway.startsWhenOnline')} />;
  if (phase === 'unsure') return <UnsureView attempt={attempt} />;
  if (phase === 'paid' || phase === 'completed') return <BusyView text={t('completeOrder.completingOrder')} />;
  // A failed attempt, for one, leaves the stage empty, as its message is not this component's to
  // show.
  if (phase !== 'creating' && phase !== 'waiting') return null;
  if (kind === 'terminal') return <EmptyState icon="CreditCard" title={t('transaction.yeahpayPaymentDesc')} />;
  const loading = <BusyView text={t('gateway.loading', { title })} />;
  // Returned for both 'creating' and 'waiting', so the page stays mounted when the phase moves on
  // and its browser is not started again.
  if (kind === 'page') return <HostedPage attempt={attempt} loading={loading} />;
  // The address is read once the phase is 'waiting'; until then the code's place is held by the
  // loading view.
  return phase === 'waiting' ? <CodeView address={references.address} loading={loading} /> : loading;
}

/** Staff's word for a code. It comes late, so that the gateway's own is the usual way, and only where that has none. */
function ManualConfirmation({ attempt }: { attempt: GatewayAttempt }) {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const [isOffered, setOffered] = useState(false);
  const [isAsking, setAsking] = useState(false);
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();
  // Counts 30 seconds from mounting, whatever the phase, so time spent in 'creating' is included.
  // The empty dependency list keeps later changes to the attempt from starting the wait again.
  useEffect(() => {
    const timer = setTimeout(() => setOffered(true), MANUAL_CONFIRMATION_MS);
    return () => clearTimeout(timer);
  }, []);

  // Asks the gateway again before staff are asked to vouch for the payment. If that moves the
  // attempt out of 'waiting', the check below removes the button and the dialog with it, so there
  // is nothing left to confirm.
  async function ask() {
    setAsking(true);
    await askOnceMore(terminal, attempt);
    setAsking(false);
    showSmallConfirmationModal();
  }

  if (!isOffered || attempt.phase !== 'waiting') return null;
  return (
    <div className={styles.manual}>
      <p>{t('gateway.autoCompletes')}</p>
      <Button large variant="tinted" busy={isAsking} onClick={ask}>
        {t('checkout.completeOrder')}
      </Button>
      <SmallConfirmationModal
        title={t('gateway.unconfirmed')}
        description={t('gateway.unconfirmedDesc')}
        onConfirm={() => completeGatewayPayment(terminal, attempt)}
        onClose={hideSmallConfirmationModal}
      />
    </div>
  );
}

export function AttemptView({ attempt, isCancelling }: { attempt: GatewayAttempt; isCancelling: boolean }) {
  const { t } = useTranslation();
  const { isOnline } = useNetworkStatus();
  const { phase, amount, currency } = attempt;
  const gateway = GATEWAYS[attempt.gateway];
  // The attempt's own method: a card terminal that is still busy is shown whichever was chosen since.
  const title = useRecord('PaymentMethodV2', attempt.sale?.methodId)?.titleName ?? gateway.title;
  // Undefined while the bill has no record or no number; the summary then shows the word for an
  // order alone.
  const receiptNo = useRecord('TransactionV2', attempt.billId)?.receiptNo;
  // A card terminal can already take the card while the attempt is 'creating', whereas a page or a
  // code needs 'waiting' first.
  const isPayable = phase === 'waiting' || (phase === 'creating' && gateway.kind === 'terminal');
  // Kept as a string because its length is handed to the stylesheet as `--length`: "1,234.50"
  // would give 8.
  const figure = formatMoney(amount, currency);

  return (
    <div className={styles.payment}>
      <section aria-label={title} className={styles.summary}>
        <h2>{title}</h2>
        <output className={styles.amount} style={{ '--length': figure.length } as CSSProperties}>
          <Amount>{figure}</Amount>
        </output>
        <p className={styles.muted}>{`${t('transaction.order')} ${receiptNo ?? ''}`}</p>
        {isPayable && (
          <p role="status" className={styles.status}>
            <Spinner size={20} />
            {t(isCancelling ? 'gateway.cancelling' : 'gateway.waiting')}
          </p>
        )}
        {phase === 'waiting' && !isOnline && <Notice tone="warn">{t('gateway.waitsWhileOffline')}</Notice>}
        {gateway.kind === 'code' && <ManualConfirmation attempt={attempt} />}
      </section>
      <div className={styles.stage}>
        <Stage attempt={attempt} title={title} />
      </div>
    </div>
  );
}
