import type { ReactNode } from 'react';
import { ScreenHeader } from '../header';
import { ScrollArea } from '../lists';
import styles from './settings.module.css';

interface SettingsPageProps {
  title: string;
  description?: string;
  /** For a page that another page opens: its title leads back. */
  hasBackButton?: boolean;
  /** Stays in sight below the sections: the button of a form. */
  footer?: ReactNode;
  children: ReactNode;
}

/** A page of the settings: its title over a scrolling column of `SettingsSection`s. */
export function SettingsPage({ title, description, hasBackButton, footer, children }: SettingsPageProps) {
  return (
    <>
      {hasBackButton && <ScreenHeader screenTitle={title} />}
      <ScrollArea className={styles.page}>
        {!hasBackButton && (
          <header className={styles.heading}>
            <h1>{title}</h1>
            {description && <p>{description}</p>}
          </header>
        )}
        {children}
      </ScrollArea>
      {footer && <footer className={styles.footer}>{footer}</footer>}
    </>
  );
}
