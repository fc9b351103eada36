/*
 * Runs the board for cooks and the expo. The cards pass through three steps: `useBoardCards` picks
 * those still on the board, `filterBoard` applies tab and station, and `inColumns` lays them out.
 * Touch and bump bar share one set of actions, which call the station engine. The filter, the
 * all-day panel and the sold-out question are state of this component and are lost when it
 * unmounts.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/buttons';
import { EmptyState } from '@/components/surfaces';
import { useDatabase } from '@/core/database';
import type { KdsStationSettings } from '@/core/store';
import { useKdsDiagnostics, useKdsStation } from '@/kds/hooks/useKdsServices';
import { recallableTickets } from '@/kds/operations/station/boardQueries';
import { allDayTotals, type BoardFilter, COLUMN_WIDTH, filterBoard, inColumns, isOnBoard } from '@/kds/rules/board';
import type { KdsBoardCard } from '@/kds/rules/card';
import { formatAddress } from '@/kds/rules/screenSetup';
import { useWindowMeasure } from '@/resources/theme';
import { KdsConfirm } from '../KdsConfirm';
import { BoardTopBar } from './BoardTopBar';
import styles from './board.module.css';
import { FilterRow } from './FilterRow';
import { type CardActions, KdsTicketCard } from './KdsTicketCard';
import { useBoardCards } from './useBoardCards';
import { useBumpBar } from './useBumpBar';

function NoOrders() {
  const { t } = useTranslation();
  const own = useKdsDiagnostics();
  // Without an IP there is no address to give to the tills, so the hint speaks of the missing
  // network instead.
  const hint = own.ip ? t('kds.board.emptyHint', { address: formatAddress(own) }) : t('kds.board.emptyNoNetwork');
  return <EmptyState icon="ChefHat" title={t('kds.board.empty')} description={hint} />;
}

/**
 * Gets the cards from before the filter, so the totals don't shrink when a tab or station is
 * chosen.
 */
function AllDayPanel({ cards, onClose }: { cards: readonly KdsBoardCard[]; onClose(): void }) {
  const { t } = useTranslation();
  const totals = allDayTotals(cards);
  return (
    <aside aria-label={t('kds.board.allDay')} className={styles.allDay}>
      <header>
        <h2>{t('kds.board.allDay')}</h2>
        <IconButton icon="X" label={t('kds.common.close')} onClick={onClose} />
      </header>
      {totals.length === 0 && <p className={styles.quiet}>{t('kds.board.allDayEmpty')}</p>}
      <ul>
        {totals.map(({ name, qty }) => (
          <li key={name}>
            <b>{qty}</b>
            <span>{name}</span>
          </li>
        ))}
      </ul>
    </aside>
  );
}

/** The board of a kitchen station or of the expo. */
export function TicketBoard({ station }: { station: KdsStationSettings }) {
  const { t } = useTranslation();
  const db = useDatabase();
  const engine = useKdsStation();
  // No `station` at first, which the top bar shows as all stations.
  const [filter, setFilter] = useState<BoardFilter>({ tab: 'all' });
  const [isAllDayOpen, setAllDayOpen] = useState(false);
  // The dish stays named while the question fades.
  const [soldOut, setSoldOut] = useState({ isAsking: false, itemId: '', name: '' });

  // `autoClearMinutes` goes in with the current time, so a card can leave the board by the clock
  // alone.
  const cards = useBoardCards((card, now) => isOnBoard(card, now, station.autoClearMinutes));
  // Keep `cards` and `board.shown` apart: the empty notice, the totals and the top bar use all
  // cards, the columns and the bump bar only the filtered ones.
  const board = filterBoard(cards, filter);
  // The all-day panel is as wide as a column.
  const fitting = useWindowMeasure((width) => Math.floor(width / COLUMN_WIDTH)) - Number(isAllDayOpen);
  // A column count set on the station wins; 0 falls through to what fits. Room for 3.6 columns
  // gives 3, or 2 beside the all-day panel. A window one column wide with the panel open would
  // give 0, which is raised to 1.
  const columns = inColumns(board.shown, station.columns || Math.max(1, fitting));

  // Taken out singly so that a change to another setting doesn't rebuild `actions`.
  const { role, bumpMode } = station;
  // Memoized for the sake of the memoized cards: a new object on each render would redraw every
  // one of them.
  const actions = useMemo(
    (): CardActions => ({
      onToggleLine: (ticketId, lineId) => engine.toggleLine(ticketId, lineId),
      // Only asks. Nothing is marked until the dialog below is confirmed.
      onLongPressLine: (itemId, name) => setSoldOut({ isAsking: true, itemId, name }),
      // The expo hands the order over, so its bump serves the ticket at once. Other roles bump it
      // by the station's `bumpMode`.
      onBump: (ticketId) => (role === 'expo' ? engine.serve(ticketId) : engine.bump(ticketId, bumpMode)),
      onUndo: (ticketId) => engine.restore(ticketId),
    }),
    [engine, role, bumpMode],
  );
  // Works on the filtered cards, so the keys can't select or bump a ticket that the filter hides.
  const selectedId = useBumpBar(board.shown, {
    bump: actions.onBump,
    // Reads the database at the moment of the key press and restores the first recallable ticket.
    // With none, the key does nothing.
    recallLast() {
      const last = recallableTickets(db).first();
      if (last) engine.restore(last.ticketId);
    },
  });

  return (
    <>
      <BoardTopBar
        cards={cards}
        kitchen={{
          stations: board.stations,
          station: board.station,
          // Spreads the old filter to keep the tab, just as choosing a tab keeps the station.
          onChoose: (id) => setFilter({ ...filter, station: id }),
          isAllDayOpen,
          toggleAllDay: () => setAllDayOpen(!isAllDayOpen),
        }}
      />
      <FilterRow board={board} station={station} onChoose={(tab) => setFilter({ ...filter, tab })} />
      <div className={styles.body}>
        {cards.length === 0 ? (
          <NoOrders />
        ) : (
          <div className={styles.columns}>
            {[...columns.entries()].map(([position, column]) => (
              <div key={position}>
                {column.map((card) => (
                  <KdsTicketCard
                    key={card.ticketId}
                    card={card}
                    station={station}
                    selected={card.ticketId === selectedId}
                    actions={actions}
                  />
                ))}
              </div>
            ))}
          </div>
        )}
        {isAllDayOpen && <AllDayPanel cards={cards} onClose={() => setAllDayOpen(false)} />}
      </div>
      <KdsConfirm
        isOpen={soldOut.isAsking}
        onClose={() => setSoldOut({ ...soldOut, isAsking: false })}
        title={t('kds.soldOut.confirmTitle', { name: soldOut.name })}
        description={t('kds.soldOut.confirmBody')}
        action={t('kds.soldOut.mark')}
        isDestructive
        onConfirm={() => engine.setSoldOut(soldOut.itemId, soldOut.name, true)}
        className={styles.dark}
      />
    </>
  );
}
