/*
 * Supplies the pieces from which the till's screens are put together. A screen gives its content
 * and its buttons to `TillScreenFrame`, and shows money through rows that format the number
 * themselves. The ready-made buttons are all built on `TillActionButton`, so its guard against a
 * second tap holds for them too.
 */
import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { AmountRow } from '@/components/amounts';
import { Button } from '@/components/buttons';
import buttons from '@/components/buttons/buttons.module.css';
import { classNames } from '@/components/classNames';
import { swallowSecondTap } from '@/components/gestures';
import { Spinner } from '@/components/indicators';
import { EmptyState } from '@/components/surfaces';
import type { Tone } from '@/components/tones';
import { ArrayIcon, TILL_ICON } from '@/resources/icons';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import type { VarianceStatus } from '@/till/rules/tillSummary';
import styles from './till.module.css';
import { useTillNavigation } from './useTillNavigation';

/**
 * The `Record` type makes the compiler demand a tone for each status. Cash that is short weighs
 * heavier than cash that is over.
 */
export const VARIANCE_TONES: Record<VarianceStatus, Tone> = { balanced: 'success', over: 'warn', short: 'error' };

export function TillIcon(props: { size: number; strokeWidth: number }) {
  return <ArrayIcon icon={TILL_ICON} {...props} />;
}

interface TillScreenFrameProps {
  title: string;
  subtitle?: string;
  /** As a dialog's. */
  actions?: ReactNode;
  children?: ReactNode;
}

/**
 * The title also names the section for screen readers. The actions stand outside the scroller, so
 * long content does not carry them away.
 */
export function TillScreenFrame({ title, subtitle, actions, children }: TillScreenFrameProps) {
  return (
    <section aria-label={title} className={styles.frame}>
      <div className={styles.scroller}>
        <div className={styles.body}>
          <div>
            <h2 className={styles.title}>{title}</h2>
            {subtitle && <p className={styles.muted}>{subtitle}</p>}
          </div>
          {children}
        </div>
      </div>
      {actions && <div className={classNames(buttons.answers, styles.actions)}>{actions}</div>}
    </section>
  );
}

/** The next step has a button in the same place, and that may be the "Cancel" that drops a whole count. */
export function TillActionButton(props: ComponentProps<typeof Button>) {
  // The capture handler runs before `onClick`, early enough to stop a tap. The props come last, so
  // a caller that passes its own `onClickCapture` replaces the guard.
  return <Button large onClickCapture={swallowSecondTap} {...props} />;
}

export function CancelButton({ onPress }: { onPress(): void }) {
  const { t } = useTranslation();
  return (
    <TillActionButton variant="tinted" onClick={onPress}>
      {t('actions.cancel')}
    </TillActionButton>
  );
}

/**
 * The caller decides what back means: a flow sends itself an event, a report leaves the stack's
 * top screen.
 */
export function BackButton({ onPress }: { onPress(): void }) {
  const { t } = useTranslation();
  return (
    <TillActionButton variant="tinted" icon="ArrowLeft" onClick={onPress}>
      {t('actions.back')}
    </TillActionButton>
  );
}

export function OpenTillButton() {
  const { t } = useTranslation();
  // With `replace` the screen that held this button is gone, and going back does not return to it.
  const { replace } = useTillNavigation();
  return (
    <TillActionButton variant="success" icon="LockOpen" onClick={() => replace('OpenTillScreen')}>
      {t('till.openTill')}
    </TillActionButton>
  );
}

export function TillCard({ children }: { children: ReactNode }) {
  return <div className={styles.card}>{children}</div>;
}

/**
 * Takes the amount as a number, where `AmountRow` is given finished text.
 */
export function TillValueRow({
  amount,
  ...row
}: Omit<ComponentProps<typeof AmountRow>, 'amount'> & { amount: number }) {
  return <AmountRow {...row} amount={useTillFormat().money(amount)} />;
}

export function TillWaiting({ text }: { text: string }) {
  return <EmptyState icon={<Spinner size={40} />} title={text} />;
}
