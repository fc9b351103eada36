/*
 * Opens the till in stages: a wait while it is checked, then who is opening it, then the count of
 * the float. `useOpenFlow` owns the entered cash and reason; each edit is sent to it and comes
 * back in `flow`, from which the total on the button and the difference from the last shift are
 * worked out.
 */
import { AmountRow } from '@/components/amounts';
import { Notice } from '@/components/surfaces';
import { useNetworkStatus } from '@/core/backend';
import { useOpenFlow } from '@/shift/hooks/useOpenFlow';
import { openingDifference } from '@/shift/rules/openFlow';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { cashCountTotal } from '@/till/rules/cashCounts';
import { classifyVariance } from '@/till/rules/tillSummary';
import { CashCountInput } from './CashCountInput';
import {
  CancelButton,
  TillActionButton,
  TillCard,
  TillScreenFrame,
  TillValueRow,
  TillWaiting,
  VARIANCE_TONES,
} from './parts';
import { ReasonField } from './ReasonField';
import { WhoStep } from './TillPinStep';
import { useTillNavigation } from './useTillNavigation';

export function OpenTillScreen() {
  const { t, money } = useTillFormat();
  const { isOnline } = useNetworkStatus();
  const { toSummaryOrMenu } = useTillNavigation();
  // `leftByLastShift` is null when there is no amount to compare with; the card then shows the
  // first-shift text and no difference row.
  const { flow, send, till, leftByLastShift } = useOpenFlow(toSummaryOrMenu);

  if (flow.step === 'checking') return <TillWaiting text={t('till.checkingTill', { till })} />;
  // Also narrows the type: below this return a person is certain, so the name can be read without
  // a check.
  if (!flow.person) {
    return <WhoStep title={t('till.openTill')} subtitle={t('till.whoIsOpening')} send={send} />;
  }

  // Recomputed at each render, so it follows every counted note. Any difference other than zero,
  // large or small, brings up the reason field.
  const difference = openingDifference(flow.cash, leftByLastShift);
  // The offline notice goes away only when the terminal is online and the flow has been checked,
  // so being online alone isn't enough.
  return (
    <TillScreenFrame
      title={t('till.openTill')}
      subtitle={t('till.countFloat', { name: flow.person.name })}
      actions={
        <>
          <CancelButton onPress={toSummaryOrMenu} />
          <TillActionButton variant="success" onClick={() => send({ type: 'continued' })}>
            {t('till.openTillWith', { amount: money(cashCountTotal(flow.cash)) })}
          </TillActionButton>
        </>
      }
    >
      {!(isOnline && flow.wasChecked) && <Notice tone="warn">{t('till.offlineOpen', { till })}</Notice>}
      <TillCard>
        <AmountRow
          label={t('till.leftByLastShift')}
          amount={leftByLastShift === null ? t('till.firstShift') : money(leftByLastShift)}
        />
        {/* Also at zero, or the keys below would move under the finger that counts. */}
        {leftByLastShift !== null && (
          <TillValueRow
            label={t('till.difference')}
            amount={difference}
            tone={VARIANCE_TONES[classifyVariance(difference)]}
          />
        )}
      </TillCard>
      <CashCountInput value={flow.cash} onChange={(cash) => send({ type: 'edited', changes: { cash } })} />
      {difference !== 0 && (
        <ReasonField
          label={t('till.openingDifferenceReason')}
          flow={flow}
          onChange={(reason) => send({ type: 'edited', changes: { reason } })}
        />
      )}
    </TillScreenFrame>
  );
}
