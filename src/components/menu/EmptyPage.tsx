import type { ReactNode } from 'react';
import styles from './menu.module.css';

/** A large icon over one sentence, where there is nothing else to show. */
export function EmptyPage({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <div className={styles.empty}>
      <div className={styles.emptyIcon}>{icon}</div>
      {children}
    </div>
  );
}
