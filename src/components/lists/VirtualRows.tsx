import { defaultRangeExtractor, type Range, useVirtualizer } from '@tanstack/react-virtual';
import { type ReactNode, type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import styles from './lists.module.css';
import { ScrollArea } from './ScrollArea';

/** So much is drawn beyond either edge: a few rows, and fewer of a grid's high ones. */
const OVERSCAN = { rows: 4, pixels: 240 };

export interface ListHandle {
  scrollToEnd(): void;
}

export interface ListProps {
  /** What a screen reader calls the list. */
  label: string;
  /** About how high a row is. Each is measured once it is drawn. */
  rowHeight: number;
  /** These two scroll with the rows, and also stand around `empty`. */
  header?: ReactNode;
  footer?: ReactNode;
  /** The header stays at the top edge instead. Give it a background. */
  isHeaderStuck?: boolean;
  /** In place of the rows when there is none: an `EmptyState`. */
  empty?: ReactNode;
  /** Turns pull to refresh on; see `ScrollArea`. */
  onRefresh?: () => Promise<unknown>;
  /** The last row has come into reach. Called again only once it has left, or the list has grown. */
  onEndReached?: () => void;
  /** For the element that scrolls. */
  className?: string;
  ref?: Ref<ListHandle>;
}

interface VirtualRowsProps extends ListProps {
  count: number;
  renderRow: (index: number) => ReactNode;
  /** The row that sticks to the top edge while the given one is the first in sight. */
  stickyRowOf?: (index: number) => number;
}

function watchHeight(element: HTMLElement, onHeight: (height: number) => void) {
  const observer = new ResizeObserver(() => onHeight(element.offsetHeight));
  observer.observe(element);
  return () => observer.disconnect();
}

/** What `VirtualList` and `SectionList` are made of: only the rows in sight exist. */
export function VirtualRows(props: VirtualRowsProps) {
  const { label, count, rowHeight, renderRow, stickyRowOf, header, footer, empty, onRefresh, className, ref } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const head = useRef<HTMLDivElement>(null);
  const [headHeight, setHeadHeight] = useState(0);
  useEffect(() => (head.current ? watchHeight(head.current, setHeadHeight) : undefined), []);

  function rangeExtractor(range: Range) {
    const drawn = defaultRangeExtractor(range);
    const sticky = stickyRowOf?.(range.startIndex);
    return sticky === undefined || drawn.includes(sticky) ? drawn : [sticky, ...drawn];
  }

  const virtualizer = useVirtualizer({
    count,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    // The rows of a hidden screen measure nothing; taken at their word, all of them would fit and be drawn.
    measureElement: (element) => (element as HTMLElement).offsetHeight || rowHeight,
    scrollMargin: headHeight,
    overscan: Math.min(OVERSCAN.rows, Math.ceil(OVERSCAN.pixels / rowHeight)),
    rangeExtractor,
  });
  useImperativeHandle(ref, () => ({
    scrollToEnd: () => virtualizer.scrollToIndex(count - 1, { align: 'end' }),
  }));

  const rows = virtualizer.getVirtualItems();
  const stuck = virtualizer.range && stickyRowOf?.(virtualizer.range.startIndex);
  const lastDrawn = rows.at(-1)?.index;
  const onEndReached = useEffectEvent(() => props.onEndReached?.());
  useEffect(() => {
    if (lastDrawn === count - 1) onEndReached();
  }, [lastDrawn, count]);

  return (
    <ScrollArea scrollerRef={scroller} onRefresh={onRefresh} className={className}>
      <div ref={head} className={props.isHeaderStuck ? styles.stuck : undefined}>
        {header}
      </div>
      <ul aria-label={label} className={styles.rows} style={{ height: virtualizer.getTotalSize() }}>
        {rows.map(({ index, start }) => (
          <li
            key={index}
            ref={virtualizer.measureElement}
            data-index={index}
            className={index === stuck ? styles.stuck : styles.row}
            style={index === stuck ? undefined : { top: start - headHeight }}
          >
            {renderRow(index)}
          </li>
        ))}
      </ul>
      {count === 0 && empty}
      {footer}
    </ScrollArea>
  );
}
