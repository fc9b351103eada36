import { type ReactNode, type RefObject, useRef } from 'react';
import { classNames } from '../classNames';
import styles from './lists.module.css';
import { PullToRefresh } from './PullToRefresh';

interface ScrollAreaProps {
  /** Turns pull to refresh on. The spinner shows until the promise settles; a failure is the caller's to word. */
  onRefresh?: () => Promise<unknown>;
  /** Gets the element that scrolls. */
  scrollerRef?: RefObject<HTMLDivElement | null>;
  /** For the element that scrolls: its padding, its gap. */
  className?: string;
  children: ReactNode;
}

/** A column that fills the rest of a flex parent and scrolls. */
export function ScrollArea({ onRefresh, scrollerRef, className, children }: ScrollAreaProps) {
  const ownRef = useRef<HTMLDivElement>(null);
  const scroller = scrollerRef ?? ownRef;
  return (
    <div className={styles.area}>
      {onRefresh && <PullToRefresh scroller={scroller} onRefresh={onRefresh} />}
      <div ref={scroller} className={classNames(styles.scroller, className)}>
        {children}
      </div>
    </div>
  );
}
