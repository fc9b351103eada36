import { useDrag } from '@use-gesture/react';
import { type CSSProperties, type ReactNode, useState } from 'react';
import { clamp } from '@/core/numbers';
import { IconButton } from '../buttons';
import { swallowRelease } from '../gestures/swallowRelease';
import styles from './SwipeRow.module.css';

/** Up to here a movement may still be a tap. */
const SLACK = 10;
const FULL_SWIPE = 140;
/** A swipe this long counts when the finger lifts. */
const DECISIVE = 30;

interface SwipeRowProps {
  /** Names the button that brings the actions without a swipe. */
  actionsLabel: string;
  /** Buttons. */
  actions: ReactNode;
  isRevealed: boolean;
  onReveal: (isRevealed: boolean) => void;
  onPress?: () => void;
  isMarked?: boolean;
  children: ReactNode;
}

/** A card whose actions a swipe to the left draws over its figures. Its name stays in sight. */
export function SwipeRow({ actionsLabel, actions, isRevealed, onReveal, onPress, isMarked, children }: SwipeRowProps) {
  const [dragged, setDragged] = useState<number>();
  const resting = isRevealed ? 1 : 0;

  const bind = useDrag(
    ({ first, last, movement: [across] }) => {
      if (first) swallowRelease();
      setDragged(last ? undefined : clamp(resting - across / FULL_SWIPE, 0, 1));
      if (last && Math.abs(across) >= DECISIVE) onReveal(across < 0);
    },
    { axis: 'x', threshold: SLACK, pointer: { keys: false, capture: false } },
  );
  const shown = dragged ?? resting;

  return (
    <div {...bind()} className={styles.row} data-marked={isMarked} data-dragged={dragged !== undefined}>
      {onPress ? (
        <button type="button" className={styles.face} onClick={() => (isRevealed ? onReveal(false) : onPress())}>
          {children}
        </button>
      ) : (
        <div className={styles.face}>{children}</div>
      )}
      <IconButton
        icon={isRevealed ? 'ChevronRight' : 'EllipsisVertical'}
        size={18}
        label={actionsLabel}
        aria-expanded={isRevealed}
        className={styles.handle}
        onClick={() => onReveal(!isRevealed)}
      />
      {shown > 0 && (
        <div className={styles.drawer}>
          <div className={styles.actions} style={{ '--shown': shown } as CSSProperties}>
            {actions}
          </div>
        </div>
      )}
    </div>
  );
}
