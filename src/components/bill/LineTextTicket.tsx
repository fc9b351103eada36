import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { Amount } from '../amounts';
import { classNames } from '../classNames';
import { Dialog } from '../dialogs';
import styles from './LineTextTicket.module.css';

/** A longer ticket opens in a dialog: unfolded in place it would leave the lines above it no room. */
const MOST_LINES_IN_PLACE = 5;

export interface LineText {
  type: 'Normal' | 'Bold' | 'Divider';
  label?: string;
  /** Already formatted. */
  value?: string;
  /** Of the value, and on a bold line of the label too. */
  color?: string;
}

interface LineTextTicketProps {
  lineTexts?: readonly LineText[];
  /** It starts folded to its bold lines and opens on a tap. */
  isExpandable?: boolean;
  /** The compact form of the customer display. */
  customerView?: boolean;
  /** Set `--ticket-notch` here when the ticket lies on another ground than the secondary background. */
  className?: string;
}

function Line({ type, label = '', value = '', color }: LineText) {
  if (type === 'Divider') return <span className={styles.divider} />;
  return (
    <span className={classNames(styles.line, type === 'Bold' && styles.bold)} style={{ color }}>
      <span className={styles.label}>{label}</span>
      <Amount className={styles.value}>{value}</Amount>
    </span>
  );
}

function Lines({ lines, isFolded }: { lines: readonly LineText[]; isFolded?: boolean }) {
  return lines.map((line, place) => (
    <span
      key={`${line.type}:${line.label}:${place}`}
      className={styles.fold}
      data-folded={isFolded && line.type !== 'Bold'}
    >
      <Line {...line} />
    </span>
  ));
}

/** The totals of a bill on a card shaped like a paper ticket. */
export function LineTextTicket({ lineTexts = [], isExpandable, customerView, className }: LineTextTicketProps) {
  const { t } = useTranslation();
  // A discount or another tax may lengthen an unfolded ticket, and must not open its dialog.
  const [opened, setOpened] = useState<'inPlace' | 'inDialog'>();
  const card = classNames(styles.ticket, customerView && styles.small, className);
  const wholeTicket = (
    <div className={isExpandable ? styles.ticket : card}>
      <Lines lines={lineTexts} />
    </div>
  );
  if (!isExpandable) return wholeTicket;

  const isLong = lineTexts.filter(({ type }) => type !== 'Divider').length > MOST_LINES_IN_PLACE;
  const way = isLong ? 'inDialog' : 'inPlace';
  const isOpen = opened === way;
  const isUnfolded = isOpen && !isLong;
  return (
    <>
      <button type="button" aria-expanded={isOpen} className={card} onClick={() => setOpened(isOpen ? undefined : way)}>
        <AppIcon icon={isUnfolded ? 'ChevronDown' : 'Ellipsis'} size={16} className={styles.grip} />
        <Lines lines={lineTexts} isFolded={!isUnfolded} />
      </button>
      {isLong && (
        <Dialog isOpen={isOpen} onClose={() => setOpened(undefined)} title={t('payment.total')}>
          {wholeTicket}
        </Dialog>
      )}
    </>
  );
}
