import { useTranslation } from 'react-i18next';
import { swallowSecondTap } from '@/components/gestures';
import { useKdsStation } from '@/kds/hooks/useKdsServices';
import { pickupSideOf } from '@/kds/rules/board';
import { labelOf } from '@/kds/rules/card';
import { BoardTopBar } from './BoardTopBar';
import styles from './PickupDisplay.module.css';
import { useBoardCards } from './useBoardCards';

/** Order numbers, for the guests to read. */
export function PickupDisplay() {
  const { t } = useTranslation();
  const engine = useKdsStation();
  const preparing = useBoardCards((card, now) => pickupSideOf(card, now) === 'preparing');
  const ready = useBoardCards((card, now) => pickupSideOf(card, now) === 'ready');

  function collect(ticketId: string) {
    // The next guest's number moves up under the finger.
    swallowSecondTap();
    engine.serve(ticketId);
  }

  return (
    <>
      <BoardTopBar cards={ready} />
      <div className={styles.halves}>
        <section aria-label={t('kds.pickup.preparing')}>
          <h2>{t('kds.pickup.preparing')}</h2>
          <div className={styles.numbers}>
            {preparing.map(({ ticketId, ticket }) => (
              <span key={ticketId}>{labelOf(ticket)}</span>
            ))}
          </div>
        </section>
        <section aria-label={t('kds.pickup.ready')} className={styles.ready}>
          <h2>{t('kds.pickup.ready')}</h2>
          <div className={styles.numbers}>
            {ready.map(({ ticketId, ticket }) => (
              <button key={ticketId} type="button" onClick={() => collect(ticketId)}>
                {labelOf(ticket)}
              </button>
            ))}
          </div>
          <p>{t('kds.pickup.tapCollected')}</p>
        </section>
      </div>
    </>
  );
}
