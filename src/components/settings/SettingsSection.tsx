import type { ComponentProps } from 'react';
import { Card } from '../surfaces';
import styles from './settings.module.css';

/** A card of rows, with a hairline between each two. */
export function SettingsSection({ children, ...card }: Omit<ComponentProps<typeof Card>, 'className'>) {
  return (
    <Card {...card} className={styles.section}>
      <div className={styles.rows}>{children}</div>
    </Card>
  );
}
