/*
 * Sends a test to one kitchen screen over a chosen path and shows how each way turned out. The
 * result state moves from an empty object to 'running' and then to the finished outcomes, which
 * are rendered one by one for lan, cloud and status.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { CheckRow, ChipGroup } from '@/components/choices';
import { Dialog } from '@/components/dialogs';
import { Notice } from '@/components/surfaces';
import type { KdsDestination } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { kdsDispatcher } from '@/kds/operations/dispatcher/dispatcher';
import type { KdsTestOutcome, KdsTestPath, KdsTestResult } from '@/kds/operations/dispatcher/testSend';
import { kdsErrorText } from '@/kds/rules/errorText';
import forms from '../forms.module.css';

/**
 * A way without an outcome renders nothing, so the dialog can list all three ways and leave it to
 * the result which ones appear. The status way has wording of its own and no path name, because it
 * reports the answer coming back and not a delivery.
 */
function Outcome({ way, outcome }: { way: keyof KdsTestResult; outcome: KdsTestOutcome | undefined }) {
  const { t } = useTranslation();
  if (!outcome) return null;
  const path = way === 'status' ? '' : t(`kds.path.${way}`);
  if (outcome.ok) {
    const text = t(way === 'status' ? 'kds.test.statusBack' : 'kds.test.delivered', { path, ms: outcome.ms });
    return <Notice tone="success">{text}</Notice>;
  }
  const reason = kdsErrorText(outcome.error, t);
  return (
    <Notice tone="error">
      {t(way === 'status' ? 'kds.test.statusNotBack' : 'kds.test.notDelivered', { path, reason })}
    </Notice>
  );
}

interface KdsTestModalProps {
  isOpen: boolean;
  onClose(): void;
  destination: KdsDestination;
}

export function KdsTestModal({ isOpen, onClose, destination }: KdsTestModalProps) {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const [path, setPath] = useState<KdsTestPath>('auto');
  const [withStatus, setWithStatus] = useState(false);
  const [result, setResult] = useState<KdsTestResult | 'running'>({});
  // Reads 'running' as no outcomes, which clears the earlier notices while a new test is under
  // way.
  const outcomes = result === 'running' ? {} : result;

  // The state is checked through the updater because the value captured at the press would be
  // stale after the await.
  async function send() {
    setResult('running');
    const finished = await kdsDispatcher(terminal).sendTest(destination.kdsId, path, withStatus);
    // Not for a dialog that was closed meanwhile.
    setResult((shown) => (shown === 'running' ? finished : shown));
  }

  // Putting the result back to an empty object is what tells a pending send that its outcome is no
  // longer wanted. It also gives the next opening a clean dialog, since the card keeps this
  // component mounted. The chosen path and the status option are not reset.
  function close() {
    setResult({});
    onClose();
  }

  // The hint to look at the screen needs a delivery by lan or cloud; a status outcome alone
  // doesn't bring it up.
  return (
    <Dialog
      isOpen={isOpen}
      onClose={close}
      title={t('kds.test.title', { name: destination.name })}
      description={t('kds.test.description')}
      actions={
        <>
          <Button variant="tinted" onClick={close}>
            {t('kds.common.close')}
          </Button>
          <Button icon="Send" busy={result === 'running'} onClick={send}>
            {t('kds.test.send')}
          </Button>
        </>
      }
    >
      <ChipGroup
        label={t('kds.test.send')}
        options={[
          { value: 'auto', label: t('kds.test.pathAuto') },
          { value: 'lan', label: t('kds.test.pathLan') },
          { value: 'cloud', label: t('kds.test.pathCloud') },
        ]}
        value={path}
        onPress={setPath}
      />
      <CheckRow label={t('kds.test.withStatus')} checked={withStatus} onChange={setWithStatus} />
      {(['lan', 'cloud', 'status'] as const).map((way) => (
        <Outcome key={way} way={way} outcome={outcomes[way]} />
      ))}
      {(outcomes.lan?.ok || outcomes.cloud?.ok) && <p className={forms.hint}>{t('kds.test.lookAtScreen')}</p>}
    </Dialog>
  );
}
