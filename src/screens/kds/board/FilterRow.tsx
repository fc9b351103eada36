/*
 * Draws the row between the top bar and the tickets: the tabs with their counts, and a legend that
 * counts the open cards by lateness. The filtered board comes in as a prop and a tapped tab goes
 * out through `onChoose`, so the choice itself is kept by the parent. The lateness counts follow
 * the clock on their own, without a change to the cards.
 */
import { useTranslation } from 'react-i18next';
import { StatusDot } from '@/components/indicators';
import { useEverySecond } from '@/components/useEverySecond';
import type { KdsStationSettings } from '@/core/store';
import { type BoardTab, type filterBoard, isOpen } from '@/kds/rules/board';
import { type KdsBoardCard, timerTone } from '@/kds/rules/card';
import { KDS_BOARD_AMBER, KDS_BOARD_GREEN, KDS_BOARD_RED } from '@/resources/theme';
import styles from './board.module.css';
import { ORDER_TYPE_LABEL_KEYS } from './KdsTicketCard';

/**
 * Each `tone` is compared with what `timerTone` returns, so a renamed tone must be changed here
 * too, or its count stays at 0.
 */
const LEGEND = [
  { tone: 'late', color: KDS_BOARD_RED, text: 'kds.board.late' },
  { tone: 'warn', color: KDS_BOARD_AMBER, text: 'kds.board.dueSoon' },
  { tone: 'ok', color: KDS_BOARD_GREEN, text: 'kds.board.onTime' },
] as const;

type ToneCountProps = (typeof LEGEND)[number] & { open: readonly KdsBoardCard[]; station: KdsStationSettings };

function ToneCount({ tone, color, text, open, station }: ToneCountProps) {
  const { t } = useTranslation();
  // Counting inside the callback lets a card move from one tone to the next as time passes, even
  // if no ticket changes.
  const count = useEverySecond(
    (now) => open.filter((card) => timerTone(card.receivedAt, now, station) === tone).length,
  );
  return (
    <span className={styles.link}>
      <StatusDot color={color} />
      <b>{count}</b> {t(text)}
    </span>
  );
}

interface FilterRowProps {
  board: ReturnType<typeof filterBoard>;
  station: KdsStationSettings;
  onChoose(tab: BoardTab): void;
}

export function FilterRow({ board, station, onChoose }: FilterRowProps) {
  const { t } = useTranslation();
  // Starts from the shown cards, so the legend follows the chosen tab and station.
  const open = board.shown.filter(isOpen);
  return (
    <div className={styles.filterRow}>
      <div className={styles.tabs}>
        {board.tabs.map(({ tab, count }) => (
          <button
            key={tab}
            type="button"
            aria-pressed={tab === board.tab}
            className={styles.tab}
            onClick={() => onChoose(tab)}
          >
            {t(tab === 'all' ? 'kds.board.all' : ORDER_TYPE_LABEL_KEYS[tab])} <b>{count}</b>
          </button>
        ))}
      </div>
      <div className={styles.legend}>
        <div>
          {LEGEND.map((entry) => (
            <ToneCount key={entry.tone} {...entry} open={open} station={station} />
          ))}
        </div>
        <span className={styles.target}>{t('kds.board.oldestFirst', { minutes: station.lateMinutes })}</span>
      </div>
    </div>
  );
}
