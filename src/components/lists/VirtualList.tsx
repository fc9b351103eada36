import { Fragment, type ReactNode } from 'react';
import styles from './lists.module.css';
import { type ListProps, VirtualRows } from './VirtualRows';

interface VirtualListProps extends ListProps {
  count: number;
  /** Asked only for the entries in sight, so it may read a query. Give an entry that holds state a `key`. */
  renderItem: (index: number) => ReactNode;
  /** More than one makes it a grid of equal cells, `--cell-gap` apart. */
  columns?: number;
}

/** A list or grid of any length. It fills the rest of a flex parent. */
export function VirtualList({ count, renderItem, columns = 1, ...list }: VirtualListProps) {
  function renderCells(row: number) {
    const first = row * columns;
    const entries = Array.from({ length: Math.min(columns, count - first) }, (_, cell) => first + cell);
    return (
      <div className={styles.cells} style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
        {entries.map((index) => (
          <Fragment key={index}>{renderItem(index)}</Fragment>
        ))}
      </div>
    );
  }
  return (
    <VirtualRows {...list} count={Math.ceil(count / columns)} renderRow={columns > 1 ? renderCells : renderItem} />
  );
}
