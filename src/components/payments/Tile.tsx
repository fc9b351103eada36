import type { ReactNode } from 'react';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import { useLongPress } from '../gestures';
import styles from './tiles.module.css';

interface TileProps {
  icon: IconName;
  title: string;
  isSelected?: boolean;
  disabled?: boolean;
  /** It is chosen but cannot serve; the remark says why. */
  hasProblem?: boolean;
  onPress(): void;
  onLongPress?(): void;
  /** Under the title. */
  children?: ReactNode;
  /** In small type at the foot. It is read as the reason while the tile is disabled. */
  remark?: string;
}

/** One choice at the checkout: a payment method, a voucher, something that a member can do. */
export function Tile({
  icon,
  title,
  isSelected = false,
  disabled,
  hasProblem,
  children,
  remark,
  ...presses
}: TileProps) {
  return (
    <button
      type="button"
      className={styles.tile}
      aria-pressed={isSelected}
      data-problem={hasProblem}
      disabled={disabled}
      {...useLongPress(presses)}
    >
      <AppIcon icon={icon} size={30} className={styles.icon} />
      <span className={styles.title}>{title}</span>
      {children}
      {remark && <span className={styles.remark}>{remark}</span>}
      {isSelected && <AppIcon icon="CircleCheck" size={20} className={styles.check} />}
    </button>
  );
}

/** Tiles, four abreast. */
export function TileGrid({ className, children }: { className?: string; children: ReactNode }) {
  return <div className={classNames(styles.grid, className)}>{children}</div>;
}
