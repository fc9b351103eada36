import { useTranslation } from 'react-i18next';
import { OfflineGuardError } from '@/core/backend';
import { AppIcon } from '@/resources/icons';
import styles from './outletAuth.module.css';

const OFFLINE = new OfflineGuardError().message;

/** A company whose schema is still being set up is nothing that the user could put right. */
const isSetUpPending = (message: string) =>
  message === 'SCHEMA_SETUP_PENDING' || (message.includes('company_schema') && message.includes('null'));

/** Why the last request failed. It keeps the room of one line, so that the button below does not jump. */
export function ErrorLine({ message = '' }: { message?: string }) {
  const { t } = useTranslation();
  return (
    <div role="alert" className={styles.error}>
      {message && !isSetUpPending(message) && (
        <>
          <AppIcon icon={message === OFFLINE ? 'GlobeOff' : 'CircleAlert'} size={18} strokeWidth={2} />
          <p>{message}</p>
          {message === OFFLINE && <p className={styles.advice}>{t('outletAuth.noInternetDescription')}</p>}
        </>
      )}
    </div>
  );
}
