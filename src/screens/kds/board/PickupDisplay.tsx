/*
 * Shows guests two lists of order numbers, those in preparation and those ready. Both come from
 * the same cards, sorted by `pickupSideOf` as time passes. Tapping a ready number serves the
 * ticket; numbers in preparation are plain text. Each list shrinks its own numbers until they fit.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { swallowSecondTap } from '@/components/gestures';
import { useKdsStation } from '@/kds/hooks/useKdsServices';
import { pickupSideOf } from '@/kds/rules/board';
import { labelOf } from '@/kds/rules/card';
import { BoardTopBar } from './BoardTopBar';
import styles from './PickupDisplay.module.css';
import { useBoardCards } from './useBoardCards';

/**
 * Must run from large to small, since the first size that fits is kept.
 */
const SIZES = [1, 0.85, 0.7, 0.6, 0.5, 0.4];

/** No guest scrolls this screen: the more numbers there are, the smaller they get, so that all of them show. */
function Numbers({ children }: { children: ReactNode }) {
  const list = useRef<HTMLDivElement>(null);
  // A layout effect starts measuring before the browser paints. New children set up a new
  // observer, whose first report measures the new numbers even if the box kept its size.
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    // Sets the size before measuring, as the height depends on it. If 1 and 0.85 overflow and 0.7
    // fits, `some` stops there and 0.7 stays. If none fits, the last one, 0.4, stays.
    const fits = (size: number) => {
      element.style.setProperty('--size', String(size));
      return element.scrollHeight <= element.clientHeight;
    };
    // It is told of its first size at once.
    const observer = new ResizeObserver(() => void SIZES.some(fits));
    observer.observe(element);
    return () => observer.disconnect();
  }, [children]);
  return (
    <div ref={list} className={styles.numbers}>
      {children}
    </div>
  );
}

/** Order numbers, for the guests to read. */
export function PickupDisplay() {
  const { t } = useTranslation();
  const engine = useKdsStation();
  // The side can depend on the time, so a card may change sides or leave both lists without a
  // change to its ticket.
  const preparing = useBoardCards((card, now) => pickupSideOf(card, now) === 'preparing');
  const ready = useBoardCards((card, now) => pickupSideOf(card, now) === 'ready');

  function collect(ticketId: string) {
    // The next guest's number moves up under the finger.
    swallowSecondTap();
    // The same engine call as a bump on an expo board.
    engine.serve(ticketId);
  }

  return (
    <>
      <BoardTopBar cards={ready} />
      <div className={styles.halves}>
        <section aria-label={t('kds.pickup.preparing')}>
          <h2>{t('kds.pickup.preparing')}</h2>
          <Numbers>
            {preparing.map(({ ticketId, ticket }) => (
              <span key={ticketId}>{labelOf(ticket)}</span>
            ))}
          </Numbers>
        </section>
        <section aria-label={t('kds.pickup.ready')} className={styles.ready}>
          <h2>{t('kds.pickup.ready')}</h2>
          <Numbers>
            {ready.map(({ ticketId, ticket }) => (
              <button key={ticketId} type="button" onClick={() => collect(ticketId)}>
                {labelOf(ticket)}
              </button>
            ))}
          </Numbers>
          <p>{t('kds.pickup.tapCollected')}</p>
        </section>
      </div>
    </>
  );
}
