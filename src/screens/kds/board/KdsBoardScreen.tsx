/*
 * Chooses what a kitchen display shows: the locked notice when the feature is unavailable, else
 * the guests' display or the ticket board, by the station's role. The window title and the wake
 * lock are tied to `Board`, so the locked notice uses neither.
 */
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { EmptyState } from '@/components/surfaces';
import { APP_INFO } from '@/core/desktop';
import { SET_KDS_DEVICE_MODE, useAppDispatch, useAppSelector } from '@/core/store';
import { useKdsAvailability } from '@/kds/hooks/useKdsAvailability';
import styles from './board.module.css';
import { PickupDisplay } from './PickupDisplay';
import { TicketBoard } from './TicketBoard';
import { useWakeLock } from './useWakeLock';

/**
 * Offers one way on: the button sets the device mode to 'pos'.
 */
function Locked() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  return (
    <EmptyState
      icon="ChefHat"
      title={t('kds.board.lockedTitle')}
      description={t('kds.settings.notEnabled')}
      action={
        <Button icon="LogOut" onClick={() => dispatch(SET_KDS_DEVICE_MODE('pos'))}>
          {t('kds.mode.exit')}
        </Button>
      }
    />
  );
}

/** A till and several boards may have their windows on one machine. `document.title` is the same for all screens. */
function useNameInWindowTitle(name: string) {
  // On a rename React runs the cleanup first, so the title goes back to the bare app name and then
  // takes the new one. Leaving the board restores the app name as well.
  useEffect(() => {
    const title = document.querySelector('title');
    title?.replaceChildren(`${name} - ${APP_INFO.name}`);
    return () => title?.replaceChildren(APP_INFO.name);
  }, [name]);
}

function Board() {
  const station = useAppSelector(({ kds }) => kds.station);
  useNameInWindowTitle(station.name);
  useWakeLock();
  return station.role === 'pickup' ? <PickupDisplay /> : <TicketBoard station={station} />;
}

export function KdsBoardScreen() {
  return <main className={styles.screen}>{useKdsAvailability().available ? <Board /> : <Locked />}</main>;
}
