import type { ReactNode } from 'react';
import styles from './KitchenPill.module.css';

interface KitchenPillProps {
  /** Orders are at stake, not only comfort. */
  isGrave: boolean;
  onClick: () => void;
  children: ReactNode;
}

/** What the kitchen may be missing, small enough to stand over every screen all day. */
export function KitchenPill({ isGrave, onClick, children }: KitchenPillProps) {
  return (
    <button type="button" className={styles.pill} data-grave={isGrave} onClick={onClick}>
      <span>{children}</span>
    </button>
  );
}
