import type { ReactNode } from 'react';
import { classNames } from '../classNames';
import { type Tone, toneClass } from '../tones';
import { Amount } from './Amount';
import styles from './amounts.module.css';

interface AmountRowProps {
  label: ReactNode;
  /** Already formatted. */
  amount: string | number;
  /** "strong" for a subtotal, "total" for the figure that the rows lead to. */
  emphasis?: 'normal' | 'strong' | 'total';
  /** Colours the amount. */
  tone?: Tone;
  className?: string;
}

/** A long label wraps; the amount never does. */
export function AmountRow({ label, amount, emphasis = 'normal', tone = 'neutral', className }: AmountRowProps) {
  return (
    <div className={classNames(styles.row, styles[emphasis], toneClass(tone), className)}>
      <span className={styles.label}>{label}</span>
      <Amount className={styles.figure}>{amount}</Amount>
    </div>
  );
}
