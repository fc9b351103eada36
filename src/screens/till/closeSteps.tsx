/*
 * Draws the steps of closing a till: preparing, counting the cash, declaring the other totals,
 * looking at the result and choosing what stays in the till. No step keeps state of its own. Each
 * reads `flow` and, where it shows figures, `closing`, and answers through `send`: `edited`
 * carries changed input, `continued` asks to go on and `recounted` asks for a new count. Which
 * step comes next is not decided here.
 */
import type { ReactNode } from 'react';
import { AmountRow } from '@/components/amounts';
import { Notice } from '@/components/surfaces';
import type { useCloseFlow } from '@/shift/hooks/useCloseFlow';
import { splitCountedCash } from '@/shift/rules/closeFlow';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { describeMoney, describeVariance } from '@/till/rules/tillFormat';
import { classifyVariance } from '@/till/rules/tillSummary';
import { CashCountInput } from './CashCountInput';
import { TillActionButton, TillCard, TillScreenFrame, TillValueRow, VARIANCE_TONES } from './parts';
import { ReasonField } from './ReasonField';
import { TillAmountField } from './TillAmountField';
import styles from './till.module.css';

/**
 * The whole result of `useCloseFlow` plus two ready-made buttons, so one set of props serves all
 * steps and each takes what it needs.
 */
type StepProps = ReturnType<typeof useCloseFlow> & { cancel: ReactNode; back: ReactNode };

interface StepActionsProps extends Pick<StepProps, 'send'> {
  wayOut: ReactNode;
  label: string;
  variant?: 'danger';
}

/**
 * Sends the same `continued` from every step, the last one included, so the flow has to know by
 * itself where it stands. What is left in `button` is the variant, which passes on to the button.
 */
function StepActions({ wayOut, label, send, ...button }: StepActionsProps) {
  return (
    <>
      {wayOut}
      <TillActionButton {...button} onClick={() => send({ type: 'continued' })}>
        {label}
      </TillActionButton>
    </>
  );
}

/**
 * The warnings only inform: neither an unchecked close nor unpaid bills disable the button that
 * starts the count.
 */
export function PrepareStep({ flow, send, settings, till, cancel }: StepProps) {
  const { t } = useTillFormat();
  return (
    <TillScreenFrame
      title={t('till.closeTill')}
      subtitle={flow.person?.name}
      actions={<StepActions wayOut={cancel} label={t('till.startCounting')} send={send} />}
    >
      {!flow.wasChecked && <Notice tone="warn">{t('till.offlineClose', { till })}</Notice>}
      {flow.unpaidBills > 0 && <Notice tone="warn">{t('till.unpaidBills', { count: flow.unpaidBills })}</Notice>}
      <Notice>{t(settings.blind_close ? 'till.blindCountHelp' : 'till.countHelp')}</Notice>
    </TillScreenFrame>
  );
}

/**
 * With `blind_close` the expected cash is kept off the screen, so that the count is made without
 * knowing the target, and the help text takes its place as the subtitle.
 */
export function CountStep({ flow, send, settings, closing, cancel }: StepProps) {
  const { t } = useTillFormat();
  return (
    <TillScreenFrame
      title={t('till.countCash')}
      subtitle={settings.blind_close ? t('till.blindCountHelp') : undefined}
      actions={<StepActions wayOut={cancel} label={t('till.continue')} send={send} />}
    >
      {!settings.blind_close && (
        <TillCard>
          <TillValueRow label={t('till.expectedCash')} amount={closing.expectedCash} emphasis="strong" tone="info" />
        </TillCard>
      )}
      <CashCountInput value={flow.cash} onChange={(cash) => send({ type: 'edited', changes: { cash } })} />
    </TillScreenFrame>
  );
}

export function DeclareStep({ flow, send, settings, closing, declareMethods, back }: StepProps) {
  const { t, money } = useTillFormat();
  // A method that `closing` does not list counts as expecting 0. The function is called only when
  // the close is not blind, as a blind one shows the bare name.
  const expectedOf = (name: string) => closing.methods.find((method) => method.name === name)?.expected ?? 0;
  // `?? null` keeps "not entered" apart from an entered 0, and only the first shows the
  // placeholder. Each edit sends the whole map, so the earlier totals are spread in first: with
  // Card at 50, entering 20 for QR sends Card 50 and QR 20. Without the spread Card would be
  // missing from what is sent.
  return (
    <TillScreenFrame
      title={t('till.enterOtherTotals')}
      subtitle={t('till.enterOtherTotalsHelp')}
      actions={<StepActions wayOut={back} label={t('till.seeResult')} send={send} />}
    >
      <div className={styles.pairs}>
        {declareMethods.map((name) => (
          <TillAmountField
            key={name}
            label={settings.blind_close ? name : `${name} · ${t('till.expected')} ${money(expectedOf(name))}`}
            amount={flow.declaredTotals[name] ?? null}
            placeholder={t('till.tapToEnter')}
            onChange={(total) =>
              send({ type: 'edited', changes: { declaredTotals: { ...flow.declaredTotals, [name]: total } } })
            }
          />
        ))}
      </div>
      <Notice>{t('till.emptyTotalIsZero')}</Notice>
    </TillScreenFrame>
  );
}

/**
 * Text and colour are both worked out from the same variance and tolerance, so they cannot drift
 * apart by being given different limits.
 */
function VarianceRow({ label, variance, tolerance }: { label: string; variance: number; tolerance: number }) {
  const text = describeVariance(variance, tolerance, useTillFormat());
  return (
    <AmountRow
      label={label}
      amount={text}
      emphasis="strong"
      tone={VARIANCE_TONES[classifyVariance(variance, tolerance)]}
    />
  );
}

export function ResultStep({ flow, send, settings: { tolerance }, closing, late }: StepProps) {
  const format = useTillFormat();
  const { t } = format;
  // Takes the place of the way out: this step offers neither cancel nor back, only a new count or
  // going on.
  const recount = (
    <TillActionButton variant="tinted" icon="RotateCcw" onClick={() => send({ type: 'recounted' })}>
      {t('till.recount')}
    </TillActionButton>
  );
  // Methods checked by `count` get no card of their own below, while the counted cash has the
  // first card. Those checked by `declare` show what was entered and the variance, and the rest
  // show the expected amount with a note that nobody checked it. A missing `declared` or
  // `variance` is shown as 0, each on its own, since the variance is not recalculated here. The
  // reason is asked for only when `closing.anyVariance` is set.
  return (
    <TillScreenFrame
      title={t('till.result')}
      actions={<StepActions wayOut={recount} label={t('till.continue')} send={send} />}
    >
      <TillCard>
        <TillValueRow label={t('till.expectedCash')} amount={closing.expectedCash} />
        <TillValueRow label={t('till.countedCash')} amount={closing.countedCash} />
        <VarianceRow label={t('till.cash')} variance={closing.variance} tolerance={tolerance} />
        {late.length > 0 && <AmountRow label={t('till.fromLastShift')} amount={describeMoney(late, format)} />}
      </TillCard>
      {closing.anyVariance && (
        <ReasonField
          label={t('till.varianceReason')}
          flow={flow}
          onChange={(reason) => send({ type: 'edited', changes: { reason } })}
        />
      )}
      <div className={styles.pairs}>
        {closing.methods
          .filter(({ check }) => check !== 'count')
          .map(({ name, check, expected, declared = 0, variance = 0 }) => (
            <TillCard key={name}>
              <TillValueRow label={name} amount={expected} />
              {check === 'declare' ? (
                <>
                  <TillValueRow label={t('till.entered')} amount={declared} />
                  <VarianceRow label={t('till.variance')} variance={variance} tolerance={tolerance} />
                </>
              ) : (
                <p className={styles.muted}>{t('till.notChecked')}</p>
              )}
            </TillCard>
          ))}
      </div>
    </TillScreenFrame>
  );
}

export function LeaveStep({ flow, send, closing, back }: StepProps) {
  const { t } = useTillFormat();
  // Both amounts come from one split of the flow's state, so an edit of `toLeave` renews them
  // together. The field shows `left` from that split and not the raw `toLeave`.
  const { left, toBank } = splitCountedCash(flow);
  return (
    <TillScreenFrame
      title={t('till.leaveInTill')}
      subtitle={t('till.leaveInTillHelp')}
      actions={<StepActions wayOut={back} label={t('till.closeTill')} variant="danger" send={send} />}
    >
      <TillAmountField
        label={t('till.leaveInTill')}
        amount={left}
        onChange={(toLeave) => send({ type: 'edited', changes: { toLeave } })}
      />
      <TillCard>
        <TillValueRow label={t('till.countedCash')} amount={closing.countedCash} />
        <TillValueRow label={t('till.toBank')} amount={toBank} emphasis="strong" tone="info" />
      </TillCard>
    </TillScreenFrame>
  );
}
