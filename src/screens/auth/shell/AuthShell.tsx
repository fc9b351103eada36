import type { ReactNode } from 'react';
import { AuthBrandPanel } from './AuthBrandPanel';
import styles from './AuthShell.module.css';
import { useKeyboardVisible } from './useKeyboardVisible';

interface AuthShellProps {
  children: ReactNode;
  /** Stands at the foot of the brand panel. */
  topRight?: ReactNode;
  /** Floats in the top right corner of the form panel. */
  formTopRight?: ReactNode;
}

/** The frame of the sign-in screens: the brand on the left, a form on the right. */
export function AuthShell({ children, topRight, formTopRight }: AuthShellProps) {
  return (
    <div className={styles.shell}>
      <main className={styles.panel} data-keyboard={useKeyboardVisible()}>
        <div className={styles.column}>{children}</div>
      </main>
      {formTopRight && <div className={styles.corner}>{formTopRight}</div>}
      {/* Drawn first, but last in the order of the Tab key. */}
      <AuthBrandPanel bottomAction={topRight} />
    </div>
  );
}

export function AuthHeading({ title, aside, children }: { title: string; aside?: ReactNode; children: ReactNode }) {
  return (
    <header className={styles.heading}>
      <h1>{title}</h1>
      {aside}
      <p>{children}</p>
    </header>
  );
}
