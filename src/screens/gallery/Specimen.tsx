import type { ReactNode } from 'react';
import { classNames } from '@/components/classNames';
import styles from './gallery.module.css';

interface SpecimenProps {
  title: string;
  /** Side by side, in equal cells, or one below the other. */
  layout?: 'row' | 'grid' | 'list';
  /** For widgets that stand on the screen's background instead of a panel. */
  onScreen?: boolean;
  children: ReactNode;
}

export function Specimen({ title, layout = 'row', onScreen, children }: SpecimenProps) {
  return (
    <section aria-label={title}>
      <h2 className={styles.caption}>{title}</h2>
      <div className={classNames(styles.panel, styles[layout], onScreen && styles.onScreen)}>{children}</div>
    </section>
  );
}
