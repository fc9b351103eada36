import { useEffect } from 'react';
import { BUILD_CONFIG } from '@/core/desktop';
import { LogoMark } from '@/resources/mark';
import styles from './StartupSplash.module.css';

/** The fade in the stylesheet ends shortly before. */
const SPLASH_MS = Number(BUILD_CONFIG.KELVORA_SPLASH || 4000);

interface StartupSplashProps {
  /** The splash stands from the first moment; its time runs only once the terminal is ready. */
  isReady: boolean;
  onEnd(): void;
}

export function StartupSplash({ isReady, onEnd }: StartupSplashProps) {
  useEffect(() => {
    if (!isReady) return;
    const timer = setTimeout(onEnd, SPLASH_MS);
    return () => clearTimeout(timer);
  }, [isReady, onEnd]);

  return (
    <div className={styles.splash} data-ready={isReady}>
      <LogoMark width={96} height={96} className={styles.mark} />
      <div role="progressbar" aria-label="Kelvora" className={styles.ring} />
    </div>
  );
}
