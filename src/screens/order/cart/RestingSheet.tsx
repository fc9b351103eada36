import { useFocusEffect } from '@react-navigation/core';
import { useDrag } from '@use-gesture/react';
import { type CSSProperties, type ReactNode, useCallback, useRef, useState } from 'react';
import { swallowRelease } from '@/components/gestures';
import styles from './RestingSheet.module.css';

/** Up to here a movement may still be a tap. */
const SLACK = 10;
/** A drag this long counts when the finger lifts. */
const DECISIVE = 40;

interface RestingSheetProps {
  label: string;
  /** What shows while it rests. */
  renderBar: (expand: () => void) => ReactNode;
  children: ReactNode;
}

/** Rests at the lower edge and rises to the height of its content. It never closes, and blocks nothing behind it. */
export function RestingSheet({ label, renderBar, children }: RestingSheetProps) {
  const sheet = useRef<HTMLElement>(null);
  // Taken as it rises, so that nothing moves under the finger when lines come and go.
  const [raisedHeight, setRaisedHeight] = useState<number>();
  const [dragged, setDragged] = useState<number>();
  const isExpanded = raisedHeight !== undefined;
  const expand = () => setRaisedHeight(sheet.current?.offsetHeight);
  const collapse = useCallback(() => setRaisedHeight(undefined), []);
  useFocusEffect(collapse);

  const bind = useDrag(
    ({ first, last, movement: [, down] }) => {
      if (first) swallowRelease();
      setDragged(last ? undefined : down);
      if (last && Math.abs(down) >= DECISIVE) (down < 0 ? expand : collapse)();
    },
    { axis: 'y', threshold: SLACK, pointer: { keys: false, capture: false } },
  );

  return (
    <div className={styles.place}>
      <div className={styles.stage}>
        <section
          ref={sheet}
          aria-label={label}
          className={styles.sheet}
          data-expanded={isExpanded}
          data-dragged={dragged !== undefined}
          style={{ height: raisedHeight, '--dragged': `${dragged ?? 0}px` } as CSSProperties}
        >
          <div {...bind()} className={styles.grip}>
            <button
              type="button"
              aria-label={label}
              aria-expanded={isExpanded}
              className={styles.handle}
              onClick={isExpanded ? collapse : expand}
            />
            <div className={styles.bar}>{renderBar(expand)}</div>
          </div>
          <div className={styles.content}>{children}</div>
        </section>
      </div>
    </div>
  );
}
