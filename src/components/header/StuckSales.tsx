import { useTranslation } from 'react-i18next';
import { useNetworkStatus } from '@/core/backend';
import { AppIcon } from '@/resources/icons';
import { useSyncPrompts } from '@/sync/hooks/useSyncPrompts';
import { useUnsentSales } from '@/sync/hooks/useUnsentSales';
import styles from './AppHeader.module.css';

/** How many sales are not going out although there is a network. */
export function StuckSales() {
  const { t } = useTranslation();
  const { isOnline } = useNetworkStatus();
  const { isPushStuck } = useSyncPrompts();
  const unsent = useUnsentSales();
  if (!isOnline || !isPushStuck || unsent === 0) return null;
  return (
    <span role="img" aria-label={`${t('sync.salesStuck')}: ${unsent}`} className={styles.stuck}>
      <AppIcon icon="CloudUpload" size={22} />
      {unsent}
    </span>
  );
}
