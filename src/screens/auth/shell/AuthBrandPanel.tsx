/*
 * Draws the brand side of the sign-in frame: the logo, a headline, a tagline and, at the foot,
 * whatever the caller hands in. The logo can also be used alone, on a light or a dark ground.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { LogoMark, LogoMarkDark } from '@/resources/mark';
import styles from './AuthBrandPanel.module.css';

/**
 * The width serves as the height too, so the mark gets a square box.
 */
export function BrandLogo({ onDark = false, width = 120 }: { onDark?: boolean; width?: number }) {
  const Mark = onDark ? LogoMarkDark : LogoMark;
  return <Mark width={width} height={width} />;
}

export function AuthBrandPanel({ bottomAction }: { bottomAction?: ReactNode }) {
  const { t } = useTranslation();
  return (
    <aside className={styles.brand}>
      <BrandLogo onDark width={90} />
      <div className={styles.words}>
        <p className={styles.headline}>{t('outletAuth.brandHeadline')}</p>
        <p className={styles.tagline}>{t('outletAuth.brandTagline')}</p>
      </div>
      <div className={styles.action}>{bottomAction}</div>
    </aside>
  );
}
