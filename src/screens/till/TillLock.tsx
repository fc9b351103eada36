/*
 * Covers its children with a card offering to open the till for as long as the till is locked. The
 * children stay mounted beneath, so what they hold in state is still there once it opens.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { IsCoveredContext } from '@/components/dialogs';
import { Notice } from '@/components/surfaces';
import { useNetworkStatus } from '@/core/backend';
import { useTillLock } from '@/till/hooks/useTillLock';
import { TillActionButton, TillIcon } from './parts';
import styles from './till.module.css';
import { useShowTillScreen } from './useTillNavigation';

/**
 * Rendered beside the inert container, not inside it, or its own button couldn't be pressed.
 */
function TillClosedOverlay({ till }: { till: string }) {
  const { t } = useTranslation();
  const { isOnline } = useNetworkStatus();
  const showTillScreen = useShowTillScreen();
  return (
    <div className={styles.overlay}>
      <div className={styles.closedCard}>
        <TillIcon size={56} strokeWidth={1.5} />
        <h2 className={styles.title}>{t('till.closedTitle', { till })}</h2>
        <p className={styles.muted}>{t('till.lockedHelp')}</p>
        {!isOnline && <Notice tone="warn">{t('till.offlineLocked', { till })}</Notice>}
        <TillActionButton variant="success" icon="LockOpen" onClick={() => showTillScreen('OpenTillScreen')}>
          {t('till.openTill')}
        </TillActionButton>
      </div>
    </div>
  );
}

/** While the till is closed, neither touch, keys nor the scanner reach the children, and their dialogs step aside. */
export function TillLock({ children }: { children: ReactNode }) {
  // One flag drives the inert attribute, the context and the overlay, so they change in the same
  // render.
  const { locked, context } = useTillLock();
  return (
    <>
      <div className={styles.lockable} inert={locked}>
        <IsCoveredContext value={locked}>{children}</IsCoveredContext>
      </div>
      {locked && <TillClosedOverlay till={context.posTitle} />}
    </>
  );
}
