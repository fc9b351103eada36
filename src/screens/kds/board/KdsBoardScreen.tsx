import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { EmptyState } from '@/components/surfaces';
import { SET_KDS_DEVICE_MODE, useAppDispatch, useAppSelector } from '@/core/store';
import { useKdsAvailability } from '@/kds/hooks/useKdsAvailability';
import styles from './board.module.css';
import { PickupDisplay } from './PickupDisplay';
import { TicketBoard } from './TicketBoard';
import { useWakeLock } from './useWakeLock';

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

function Board() {
  const station = useAppSelector(({ kds }) => kds.station);
  useWakeLock();
  return station.role === 'pickup' ? <PickupDisplay /> : <TicketBoard station={station} />;
}

export function KdsBoardScreen() {
  return <main className={styles.screen}>{useKdsAvailability().available ? <Board /> : <Locked />}</main>;
}
