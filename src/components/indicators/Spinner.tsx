/*
 * Draws a loading indicator that assistive technology hears by a translated label; without a
 * colour, the stylesheet decides.
 */
import { useTranslation } from 'react-i18next';
import styles from './indicators.module.css';

export function Spinner({ size = 24, color }: { size?: number; color?: string }) {
  const { t } = useTranslation();
  return (
    <span
      role="progressbar"
      aria-label={t('network.loading')}
      className={styles.spinner}
      style={{ width: size, color }}
    />
  );
}
