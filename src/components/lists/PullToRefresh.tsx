/*
 * Runs a list's refresh, started by a pull on the scrolling element or by a press of the button.
 * The pull watcher reports its progress into state, which reaches the style sheet as `--pulled`;
 * both ways in end in the same `refresh`, whose busy flag swaps the icon for a spinner.
 */
import { type CSSProperties, type RefObject, useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { watchPull } from '../gestures/watchPull';
import { Spinner } from '../indicators';
import styles from './lists.module.css';

interface PullToRefreshProps {
  scroller: RefObject<HTMLElement | null>;
  onRefresh: () => Promise<unknown>;
}

/** The disc that a pull draws down over the list, which itself neither moves nor renders. Tab brings it down too. */
export function PullToRefresh({ scroller, onRefresh }: PullToRefreshProps) {
  const { t } = useTranslation();
  const [share, setShare] = useState(0);
  const [isRefreshing, setRefreshing] = useState(false);

  async function refresh() {
    if (isRefreshing) return;
    setRefreshing(true);
    try {
      await onRefresh();
    } finally {
      // Also runs when `onRefresh` rejects, so the spinner cannot stay on; the rejection itself is
      // not caught here.
      setRefreshing(false);
    }
  }

  // The watcher is set up once per `scroller`, so a plain closure would keep the first render's
  // `isRefreshing`, false, and its old `onRefresh`.
  const onPulled = useEffectEvent(refresh);
  useEffect(() => {
    if (scroller.current) return watchPull(scroller.current, { onProgress: setShare, onPulled: () => onPulled() });
  }, [scroller]);

  return (
    <button
      type="button"
      aria-label={t('actions.refresh')}
      aria-busy={isRefreshing}
      data-pulled={share > 0}
      data-ready={share === 1}
      className={styles.disc}
      style={{ '--pulled': share } as CSSProperties}
      onClick={refresh}
    >
      {isRefreshing ? <Spinner size={22} /> : <AppIcon icon="RefreshCw" size={20} />}
    </button>
  );
}
