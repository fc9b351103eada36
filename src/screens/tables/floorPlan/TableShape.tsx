/*
 * Draws one table of the floor plan: its seats, its body, its name and, when shared, the number of
 * its bills. `tableBody` supplies the geometry that all of these use. The button around them
 * answers the keyboard and carries the spoken label, while taps by finger or mouse are resolved by
 * the canvas.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import type { TableV2 } from '@/core/database';
import { useTableWording } from '@/tables/hooks/useTableWording';
import type { Point } from '@/tables/rules/canvasView';
import { seatPositions } from '@/tables/rules/seats';
import { reachOf, type TableBody, tableBody } from '@/tables/rules/tableShapes';
import styles from './floorPlan.module.css';

/** It still fits on a bar stool. */
const LONGEST_LARGE_NAME = 3;

/**
 * All shapes are drawn around the origin: an 80 by 60 ellipse has the radii 40 and 30, a rectangle
 * of that size starts at -40, -30. Any shape other than round or polygon becomes a rectangle.
 */
function Body({ body: { shape, width, height, corners } }: { body: TableBody }) {
  if (shape === 'round') return <ellipse rx={width / 2} ry={height / 2} className={styles.body} />;
  if (shape === 'polygon')
    return <polygon points={corners.map(({ x, y }) => `${x},${y}`).join(' ')} className={styles.body} />;
  return <rect x={-width / 2} y={-height / 2} width={width} height={height} rx={12} className={styles.body} />;
}

interface TableShapeProps {
  table: TableV2;
  /** None on a free table. */
  billCount: number;
  isPressed: boolean;
  /** The button serves the keyboard alone: which table a finger means, the canvas works out. */
  onKeyPress: (table: TableV2) => void;
  onKeyFocus: (centre: Point) => void;
}

/**
 * `memo` compares the props one by one, so it helps only as long as the parent passes callbacks
 * and tables that keep their identity.
 */
export const TableShape = memo(function TableShape(props: TableShapeProps) {
  const { table, billCount, isPressed, onKeyPress, onKeyFocus } = props;
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  const body = tableBody(table);
  const isHeld = billCount > 0;
  const isShared = billCount > 1;
  const state = t(isHeld ? 'tableList.tableHold' : 'tableList.tableAvailable');
  // The last entry is false unless the table is shared, and is filtered out before the parts are
  // joined with commas.
  const label = [tableLabel(true, table.titleName), state, isShared && t('tableList.openBills', { count: billCount })];
  const { x, y, width, height, rotation } = body;
  // A click with a `detail` of 0 comes from the keyboard. Pointer clicks count from 1 and are
  // handled by the canvas, so one press never acts twice. Focus moves the view only when it is
  // visible, as with the Tab key. Name and bill count are turned back by the table's rotation: at
  // 30 degrees they get -30 and read level.
  return (
    <button
      type="button"
      aria-label={label.filter(Boolean).join(', ')}
      data-held={isHeld}
      data-pressed={isPressed}
      className={styles.table}
      style={{ left: x, top: y, width, height, rotate: `${rotation}deg` }}
      onClick={({ detail }) => detail === 0 && onKeyPress(table)}
      onFocus={({ target }) => target.matches(':focus-visible') && onKeyFocus(body)}
    >
      <svg aria-hidden="true" width={1} height={1}>
        {seatPositions(body).map((seat) => {
          // Doubles as the React key. The square of 14 starts at -7, so it is centred on the seat
          // and turns about its own middle.
          const place = `translate(${seat.x} ${seat.y}) rotate(${seat.rotation})`;
          return (
            <rect key={place} x={-7} y={-7} width={14} height={14} rx={3} transform={place} className={styles.seat} />
          );
        })}
        <Body body={body} />
      </svg>
      <span
        data-short={table.titleName.length <= LONGEST_LARGE_NAME}
        style={{ maxWidth: 2 * reachOf(body), rotate: `${-rotation}deg` }}
      >
        {table.titleName}
      </span>
      {isShared && (
        <b className={styles.billCount} style={{ rotate: `${-rotation}deg` }}>
          {billCount}
        </b>
      )}
    </button>
  );
});
