import type { ReactNode } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import { filledWith } from '../filledWith';
import { type Tone, toneClass } from '../tones';
import styles from './indicators.module.css';

interface BadgeProps {
  tone?: Tone;
  /** Solid instead of tinted: for counts, and for what must not be missed. */
  filled?: boolean;
  /** A solid fill that is none of the tones. */
  color?: string;
  icon?: IconName;
  className?: string;
  children: ReactNode;
}

/** A state or a count in a small pill. It is never pressed; a `Chip` is. */
export function Badge({ tone = 'neutral', filled, color, icon, className, children }: BadgeProps) {
  return (
    <span
      className={classNames(styles.badge, toneClass(tone), filled && styles.filled, className)}
      style={filledWith(color)}
    >
      {icon && <AppIcon icon={icon} size={13} />}
      <span className={styles.badgeText}>{children}</span>
    </span>
  );
}
