/*
 * Draws the header above a board: station name, link state, clock and the actions on offer. The
 * list of actions is built anew on each render and shown as buttons in the bar or, below 600px, as
 * entries of the menu sheet. Pressing one calls the station engine, the parent's toggle or the
 * navigation, or opens a sheet. A single `sheet` value tells which sheet is open, so two can't be
 * open together. Without `kitchen`, the station picker, the all-day toggle and the sold-out parts
 * drop out.
 */
import { useNavigation } from '@react-navigation/core';
import dayjs from 'dayjs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BottomSheet } from '@/components/dialogs';
import { StatusDot } from '@/components/indicators';
import { useEverySecond } from '@/components/useEverySecond';
import { useCount } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useKdsDiagnostics, useKdsStation } from '@/kds/hooks/useKdsServices';
import { soldOutItems } from '@/kds/operations/station/boardQueries';
import type { KdsBoardCard } from '@/kds/rules/card';
import { AppIcon, type IconName } from '@/resources/icons';
import {
  KDS_BOARD_AMBER,
  KDS_BOARD_BLUE,
  KDS_BOARD_GREEN,
  KDS_BOARD_RED,
  KDS_BOARD_TEXT_MUTED,
  useMediaQuery,
} from '@/resources/theme';
import { RecallSheet, SoldOutSheet, type StationChoice, StationSheet } from './BoardSheets';
import styles from './board.module.css';

/**
 * `icon` doubles as the React key in the bar and in the menu, so two actions in one list must not
 * share an icon.
 */
interface BarAction {
  icon: IconName;
  label: string;
  /** In the menu, which shows no badge. */
  longLabel?: string;
  /** More than none makes it a warning. */
  badge?: number;
  /**
   * Set for a toggle only. Left undefined, React omits `aria-pressed`, and the button isn't
   * announced as a toggle.
   */
  isOn?: boolean;
  onPress(): void;
}

interface BoardTopBarProps {
  cards: readonly KdsBoardCard[];
  /** What only a board for cooks has. */
  kitchen?: StationChoice & { isAllDayOpen: boolean; toggleAllDay(): void };
}

/**
 * Green needs at least one identified device. With none, amber means the station is listening and
 * red that it isn't.
 */
function LanPill({ isShort }: { isShort: boolean }) {
  const { t } = useTranslation();
  const { listening, connections } = useKdsDiagnostics();
  // Counts devices, not connections: the set merges two connections with the same id, and
  // connections without an id are dropped first. Ids a, a and undefined give 1.
  const count = new Set(connections.map(({ posDeviceId }) => posDeviceId).filter(Boolean)).size;
  return (
    <span className={styles.link}>
      <StatusDot color={count > 0 ? KDS_BOARD_GREEN : listening ? KDS_BOARD_AMBER : KDS_BOARD_RED} />
      {t(isShort ? 'kds.board.lanPeersShort' : 'kds.board.lanPeersDot', { count })}
    </span>
  );
}

function CloudPill() {
  const { t } = useTranslation();
  // Any state other than 'joined' reads as off, a connection still being made included.
  const isJoined = useKdsDiagnostics().cloud === 'joined';
  return (
    <span className={styles.link}>
      <StatusDot color={isJoined ? KDS_BOARD_BLUE : KDS_BOARD_TEXT_MUTED} />
      {t(isJoined ? 'kds.board.cloudOn' : 'kds.board.cloudOff')}
    </span>
  );
}

function Clock() {
  // The callback gives the finished text instead of the time, so its result changes once a minute
  // although it is computed every second.
  return <time className={styles.clock}>{useEverySecond((now) => dayjs(now).format('HH:mm'))}</time>;
}

/**
 * With `isIconOnly` the label is still there as `aria-label`. A badge of 0, also the default,
 * shows neither the number nor the warning.
 */
function BarButton({ icon, label, badge = 0, isOn, onPress, isIconOnly }: BarAction & { isIconOnly?: boolean }) {
  return (
    <button
      type="button"
      aria-label={label}
      aria-pressed={isOn}
      className={styles.barButton}
      data-warning={badge > 0}
      onClick={onPress}
    >
      <AppIcon icon={icon} size={18} />
      {!isIconOnly && <span>{label}</span>}
      {badge > 0 && <b>{badge}</b>}
    </button>
  );
}

export function BoardTopBar({ cards, kitchen }: BoardTopBarProps) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const engine = useKdsStation();
  const name = useAppSelector(({ kds }) => kds.station.name);
  // Shows only on a board with `kitchen`. Without it the "more" button gets undefined as its
  // badge, which falls back to 0.
  const count = useCount(soldOutItems);
  const isCompact = useMediaQuery('(width < 600px)');
  const [sheet, setSheet] = useState<'stations' | 'recall' | 'soldOut' | 'menu'>();
  // A sheet is open while `sheet` holds its own name, and closing any of them sets it back to
  // undefined.
  const sheetProps = (own: typeof sheet) => ({ isOpen: sheet === own, onClose: () => setSheet(undefined) });
  // Picks by the card's own status from whatever cards the parent passes. The button's count and
  // the ids it clears come from this one list, so they agree.
  const readyIds = cards.filter(({ status }) => status === 'ready').map(({ ticketId }) => ticketId);

  // The order here is the order on screen. An entry whose condition fails is left as false or
  // undefined and removed below.
  const offered: (BarAction | false | undefined)[] = [
    kitchen && {
      icon: 'ListChecks',
      label: t('kds.board.allDay'),
      isOn: kitchen.isAllDayOpen,
      onPress: kitchen.toggleAllDay,
    },
    readyIds.length > 0 && {
      icon: 'CheckCheck',
      label: t('kds.board.clearDone', { count: readyIds.length }),
      // Clears the ids known at this render. A ticket that becomes ready later waits for the next
      // press.
      onPress: () => engine.clearReady(readyIds),
    },
    { icon: 'History', label: t('kds.board.recall'), onPress: () => setSheet('recall') },
    kitchen && {
      icon: 'Ban',
      label: t('kds.board.soldOutShort'),
      longLabel: t('kds.soldOut.button', { count }),
      badge: count,
      onPress: () => setSheet('soldOut'),
    },
  ];
  // An empty array flattens to nothing, so the gaps vanish and the type narrows to BarAction. With
  // no kitchen and no ready card, undefined, false, recall, undefined becomes just recall.
  const actions = offered.flatMap((action) => action || []);
  // Kept out of `actions` because the bar draws it as an icon only, while the menu lists it last
  // with its label.
  const settings: BarAction = {
    icon: 'Settings',
    label: t('kds.board.settings'),
    onPress: () => navigation.navigate('KdsStationSettingsScreen'),
  };

  // The menu must close before the action runs. Recall and sold out set `sheet` themselves, and
  // the last value set wins: the other way round, the sheet just asked for would be closed again.
  function actFromMenu({ onPress }: BarAction) {
    setSheet(undefined);
    onPress();
  }

  return (
    <header className={styles.topBar}>
      <h1>{name}</h1>
      {!isCompact && kitchen && kitchen.stations.length > 1 && (
        <button type="button" className={styles.picker} onClick={() => setSheet('stations')}>
          <span>{kitchen.station ?? t('kds.board.allStations')}</span>
          <AppIcon icon="ChevronDown" size={18} />
        </button>
      )}
      <div className={styles.links}>
        <LanPill isShort={isCompact} />
        {!isCompact && <CloudPill />}
      </div>
      {!isCompact && actions.map((action) => <BarButton key={action.icon} {...action} />)}
      {!isCompact && <BarButton {...settings} isIconOnly />}
      <Clock />
      {isCompact && (
        <BarButton
          icon="Ellipsis"
          label={t('kds.board.more')}
          badge={kitchen && count}
          onPress={() => setSheet('menu')}
        />
      )}

      <RecallSheet {...sheetProps('recall')} />
      {kitchen && <SoldOutSheet {...sheetProps('soldOut')} />}
      {kitchen && <StationSheet {...sheetProps('stations')} {...kitchen} />}
      <BottomSheet {...sheetProps('menu')} title={t('kds.board.more')} className={styles.dark}>
        <div>
          {[...actions, settings].map((action) => (
            <button key={action.icon} type="button" className={styles.entry} onClick={() => actFromMenu(action)}>
              <AppIcon icon={action.icon} size={20} />
              {action.longLabel ?? action.label}
            </button>
          ))}
        </div>
        <CloudPill />
      </BottomSheet>
    </header>
  );
}
