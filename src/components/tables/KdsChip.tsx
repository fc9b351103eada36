/*
 * Sums up ticket counts in one coloured chip. The stages that have tickets are picked once, and
 * the words, the icons and the colour all follow from that list.
 */
import { Fragment } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { KDS_STATUS_INFO_COLOR, KDS_STATUS_OK_COLOR, useMediaQuery } from '@/resources/theme';
import styles from './TableButton.module.css';

const NOT_SENT_COLOR = '#C62828';

/**
 * The order here is the order on the chip, and each `stage` is also the end of its translation
 * key.
 */
const STAGES = [
  { stage: 'notSent', icon: 'TriangleAlert' },
  { stage: 'waiting', icon: 'Clock' },
  { stage: 'cooking', icon: 'Flame' },
  { stage: 'ready', icon: 'Check' },
] as const;

/** How many of a bill's kitchen tickets are at each stage. */
export type TicketCounts = Record<(typeof STAGES)[number]['stage'], number>;

/** The kitchen's progress on a bill: in words, or as icons with counts in a narrow window. */
export function KdsChip({ summary }: { summary: TicketCounts }) {
  const { t } = useTranslation();
  const isCompact = useMediaQuery('(width < 600px)');
  const parts = STAGES.filter(({ stage }) => summary[stage] > 0);
  // Has to come before the check below, as `every` is true for an empty list and would report all
  // as ready.
  if (parts.length === 0) return null;

  const isAllReady = parts.every(({ stage }) => stage === 'ready');
  const text = isAllReady
    ? t('kds.chip.allReady')
    : parts.map(({ stage }) => t(`kds.chip.${stage}`, { count: summary[stage] })).join(' · ');
  const progressColor = isAllReady ? KDS_STATUS_OK_COLOR : KDS_STATUS_INFO_COLOR;
  // A count of 1 is left to the icon: one waiting and two cooking give a clock, then a flame with
  // a 2.
  const icons = parts.map(({ stage, icon }) => (
    <Fragment key={stage}>
      <AppIcon icon={icon} size={13} strokeWidth={2.75} />
      {summary[stage] > 1 && summary[stage]}
    </Fragment>
  ));

  // One ticket not sent turns the chip red, however many are ready. The label holds the full
  // words, as the icons alone say nothing to a screen reader.
  return (
    <span
      role="img"
      aria-label={text}
      className={styles.chip}
      style={{ background: summary.notSent > 0 ? NOT_SENT_COLOR : progressColor }}
    >
      {isCompact ? icons : <span className={styles.chipText}>{text}</span>}
    </span>
  );
}
