/*
 * Shows a button with the number of unsent sales, which explains the trouble when pressed.
 */
import { useTranslation } from 'react-i18next';
import { useNetworkStatus } from '@/core/backend';
import { AppIcon } from '@/resources/icons';
import { useSyncPrompts } from '@/sync/hooks/useSyncPrompts';
import { useUnsentSales } from '@/sync/hooks/useUnsentSales';
import styles from './AppHeader.module.css';

/** How many sales are not going out although there is a network. A tap says why. */
export function StuckSales() {
  const { t } = useTranslation();
  const { isOnline } = useNetworkStatus();
  const { isPushStuck, explainStuckSales } = useSyncPrompts();
  const unsent = useUnsentSales();
  // Being offline holds sales back too, but there the header has an icon of its own. The return
  // stays below the hooks, as React needs the same ones in each render.
  if (!isOnline || !isPushStuck || unsent === 0) return null;
  return (
    <button
      type="button"
      aria-label={`${t('sync.salesStuck')}: ${unsent}`}
      className={styles.stuck}
      onClick={explainStuckSales}
    >
      <AppIcon icon="CloudUpload" size={22} />
      {unsent}
    </button>
  );
}
