/*
 * Shows the screens for a failure that the application cannot get past. Failure gives a message,
 * the path of the log and a button that reloads the page; whatever is passed as children lands
 * beside that button. DatabaseFailure builds on this and adds a second way out, which starts anew
 * after a confirmation.
 */
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { ConfirmationModal } from '@/components/dialogs';
import { joinPath, PATHS, reloadPage } from '@/core/desktop';
import { AppIcon } from '@/resources/icons';
import styles from './root.module.css';

/** Takes the whole window when the application cannot go on. */
export function Failure({ message, children }: { message?: string; children?: ReactNode }) {
  // Without a message the general text for an unexpected failure is shown. An empty string counts
  // as a message and would leave the heading blank.
  const { t } = useTranslation();
  return (
    <main role="alert" className={styles.failure}>
      <AppIcon icon="TriangleAlert" size={56} strokeWidth={1.75} className={styles.failureIcon} />
      <h1>{message ?? t('failure.unexpected')}</h1>
      <p>
        {t('failure.seeLog')}
        <code>{joinPath(PATHS.logs, 'desktop.log')}</code>
      </p>
      <div className={styles.failureActions}>
        <Button large onClick={reloadPage}>
          {t('network.retry')}
        </Button>
        {children}
      </div>
    </main>
  );
}

/**
 * Reloading stays the first choice. The other button only opens the question; onStartAnew runs
 * from the dialog's confirmation and never from the first tap.
 */
export function DatabaseFailure({ onStartAnew }: { onStartAnew(): void }) {
  const { t } = useTranslation();
  const [isAsking, setAsking] = useState(false);
  return (
    <Failure message={t('failure.database')}>
      <Button large variant="outline" onClick={() => setAsking(true)}>
        {t('failure.startAnew')}
      </Button>
      <ConfirmationModal
        isOpen={isAsking}
        onClose={() => setAsking(false)}
        title={t('failure.startAnew')}
        description={t('failure.startAnewDesc')}
        onConfirm={onStartAnew}
      />
    </Failure>
  );
}
