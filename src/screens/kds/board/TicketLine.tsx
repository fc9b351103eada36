/*
 * Draws one line of a ticket as a large checkbox: a short press toggles it, a long press goes to
 * the optional handler. The state comes from the props and the clock, and the line keeps none of
 * its own. On a prep station an open line also tells how long to wait before starting it.
 */
import { useTranslation } from 'react-i18next';
import { useLongPress } from '@/components/gestures';
import { useEverySecond } from '@/components/useEverySecond';
import { type CardLine, formatElapsed, type KdsBoardCard, mentionsAllergy, startInSeconds } from '@/kds/rules/card';
import { AppIcon } from '@/resources/icons';
import styles from './KdsTicketCard.module.css';

/**
 * Milliseconds of holding before a press counts as long instead of as a toggle.
 */
const SOLD_OUT_PRESS_MS = 600;

interface TicketLineProps extends CardLine {
  card: KdsBoardCard;
  /**
   * True for the whole ticket, while `isDone` is about this line. It disables the button, so a
   * finished ticket's lines can't be toggled.
   */
  isFinished: boolean;
  hasStartHint: boolean;
  onToggle(): void;
  onLongPress?(): void;
}

export function TicketLine(props: TicketLineProps) {
  const { item, isDone, isVoid, card, isFinished, hasStartHint, onToggle, onLongPress } = props;
  const { t } = useTranslation();
  // A line that is done, void or on a finished ticket has nothing left to start.
  const isWaitable = hasStartHint && !isFinished && !isVoid && !isDone;
  // The constant 0 hides the hint and gives a line that isn't waiting no new value each second.
  // The result is in seconds, so the hint multiplies it: 90 is formatted as the span from 0 to
  // 90000 ms.
  const waitSeconds = useEverySecond((now) => (isWaitable ? startInSeconds(item, card, now) : 0));
  const presses = useLongPress({ onPress: onToggle, onLongPress, delayMs: SOLD_OUT_PRESS_MS });
  // A void line isn't marked as changed too, since the void tag says all the cook needs.
  const isChanged = !isVoid && item.changed.length > 0;
  // The order decides: void beats done, and done beats waiting. An ordinary open line has no
  // state.
  const state = isVoid ? 'void' : isDone ? 'done' : waitSeconds > 0 ? 'waiting' : undefined;

  return (
    // biome-ignore lint/a11y/useSemanticElements: an input can neither hold the dish nor take a long press
    <button
      type="button"
      role="checkbox"
      aria-checked={isDone}
      disabled={isFinished || isVoid}
      className={styles.line}
      data-state={state}
      data-changed={isChanged}
      {...presses}
    >
      <span className={styles.box}>{isDone && !isVoid && <AppIcon icon="Check" size={16} strokeWidth={3.5} />}</span>
      <span className={styles.qty}>{item.qty}×</span>
      <span className={styles.dish}>
        <span className={styles.name}>{item.name}</span>
        {item.secondaryName && <span className={styles.secondName}>{item.secondaryName}</span>}
        {waitSeconds > 0 && (
          <span className={styles.startIn}>
            {t('kds.board.startIn', { time: formatElapsed(0, waitSeconds * 1000) })}
          </span>
        )}
        <span className={styles.chips}>
          {isVoid && !card.ticket.ext.orderVoided && <b className={styles.voidTag}>{t('kds.board.void')}</b>}
          {isChanged && <b className={styles.changedTag}>{t('kds.board.changed')}</b>}
          {[...item.modifiers.entries()].map(([position, { name }]) => (
            <span key={position} className={styles.modifier}>
              + {name}
            </span>
          ))}
          {item.note && <span className={mentionsAllergy(item) ? styles.allergy : styles.note}>{item.note}</span>}
        </span>
      </span>
    </button>
  );
}
