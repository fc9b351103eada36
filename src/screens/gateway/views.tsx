/*
 * Holds the messages and pictures that a gateway payment is shown with: busy, failed, unsure, and
 * a code to scan. They keep no state of their own. The unsure view passes staff's answer on to
 * complete the attempt, and the code view shows whatever the picture hook has for its address.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Spinner } from '@/components/indicators';
import { EmptyState } from '@/components/surfaces';
import { useTerminal } from '@/core/terminal';
import { useCodePicture } from '@/gateways/hooks/useCodePicture';
import { completeGatewayPayment } from '@/gateways/operations/gatewayPayment';
import type { GatewayAttempt } from '@/gateways/rules/attempt';
import { AppIcon } from '@/resources/icons';
import styles from './gateway.module.css';

export function BusyView({ text }: { text: string }) {
  return <EmptyState icon={<Spinner size={56} />} title={text} />;
}

interface FailureViewProps {
  /** Of the payment method. */
  title: string;
  /**
   * Shown as it stands, so it has to be text that is ready for staff to read.
   */
  reason: string;
  /**
   * Without it the message has no button at all.
   */
  onBack?: () => void;
}

export function FailureView({ title, reason, onBack }: FailureViewProps) {
  const { t } = useTranslation();
  return (
    <div role="alert" className={styles.message}>
      <AppIcon icon="CircleX" size={72} strokeWidth={1.25} color="var(--text-danger)" />
      <h2>{t('gateway.failed')}</h2>
      <p className={styles.muted}>{title}</p>
      <p className={styles.reason}>{reason}</p>
      {onBack && (
        <div className={styles.answers}>
          <Button large onClick={onBack}>
            {t('actions.back')}
          </Button>
        </div>
      )}
    </div>
  );
}

/** Neither answer is the suggested one: a wrong "paid" gives the meal away, a wrong "not paid" charges twice. */
export function UnsureView({ attempt }: { attempt: GatewayAttempt }) {
  // Both buttons end in the same operation, and the last argument carries the answer: false for
  // not paid, true for paid. Swapping them would record the opposite of what staff saw. The
  // heading tells two cases apart: with no failure on the attempt there is no answer yet,
  // otherwise the answer was lost. The transaction id is printed as stored.
  const { t } = useTranslation();
  const terminal = useTerminal();
  return (
    <div role="alert" className={styles.message}>
      <AppIcon icon="TriangleAlert" size={72} strokeWidth={1.25} color="var(--text-warning)" />
      <h2>{t(attempt.failure === undefined ? 'gateway.noAnswerYet' : 'gateway.answerLost')}</h2>
      <p className={styles.reason}>{t('gateway.askTerminal')}</p>
      <p className={styles.muted}>{attempt.references.transId}</p>
      <div className={styles.answers}>
        <Button large variant="dangerTinted" icon="X" onClick={() => completeGatewayPayment(terminal, attempt, false)}>
          {t('gateway.shownNotPaid')}
        </Button>
        <Button large variant="tinted" icon="Check" onClick={() => completeGatewayPayment(terminal, attempt, true)}>
          {t('gateway.shownPaid')}
        </Button>
      </div>
    </div>
  );
}

export function CodeView({ address, loading }: { address: string; loading: ReactNode }) {
  const { t } = useTranslation();
  const { source, hasFailed } = useCodePicture(address);
  // A picture wins over a failure, so a code that is already there stays on view. The loading view
  // appears only while there is neither.
  if (source) return <img src={source} alt={t('payment.qrCodePayment')} draggable={false} className={styles.code} />;
  return hasFailed ? <EmptyState icon="ImageOff" title={t('gateway.codeNotLoaded')} /> : loading;
}
