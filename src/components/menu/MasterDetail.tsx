import type { ReactNode } from 'react';
import { type RouteDefinition, Stack } from '@/core/navigation';
import { useIsLandscape } from '@/resources/theme';
import { AppHeader } from '../header';
import styles from './menu.module.css';

interface MasterDetailProps {
  menu: ReactNode;
  /** The pages of the detail column; the first shows until one is chosen. */
  routes: readonly RouteDefinition[];
}

/** A tab made of a scrolling menu under the application's header, and a stack of pages beside it. */
export function MasterDetail({ menu, routes }: MasterDetailProps) {
  return (
    <div className={styles.frame}>
      <div className={styles.master}>
        <AppHeader />
        <div className={styles.menu}>{menu}</div>
      </div>
      <div className={styles.detail} style={{ flexGrow: useIsLandscape() ? 2 : 1.5 }}>
        <Stack routes={routes} />
      </div>
    </div>
  );
}

export function MenuHeading({ children }: { children: string }) {
  return <h1 className={styles.heading}>{children}</h1>;
}
