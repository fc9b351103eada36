/*
 * Shows a section's tables and decoration on a canvas that can be panned and zoomed. `steerCanvas`
 * owns the view and moves the canvas by its transform, outside React; it reports presses, taps and
 * zoom back through its listener. Points from there are matched to a table by `tableAt`, while the
 * keyboard reaches the tables through their own buttons. Both ways end in `press`.
 */
import { useCallback, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/buttons';
import type { DecorElementV2, TableV2 } from '@/core/database';
import {
  CANVAS_HEIGHT,
  CANVAS_WIDTH,
  fitCanvas,
  MAX_ZOOM,
  MIN_ZOOM,
  moveCanvas,
  type Point,
  revealPoint,
  viewportCentre,
} from '@/tables/rules/canvasView';
import type { SharedCard } from '@/tables/rules/tableGrid';
import { tableAt } from '@/tables/rules/tableShapes';
import { DecorLayer } from './DecorLayer';
import styles from './floorPlan.module.css';
import { type CanvasSteering, steerCanvas } from './steerCanvas';
import { TableShape } from './TableShape';

/**
 * Added to the zoom, not multiplied: from 100% one press asks for 125%, the next for 150%.
 */
const ZOOM_STEP = 0.25;

function ZoomControls({ zoom, change }: { zoom: number; change: CanvasSteering['change'] }) {
  const { t } = useTranslation();
  // The same point is given as start and end, so nothing is panned and the middle of the viewport
  // stays where it is.
  const zoomBy = (step: number) =>
    change((view) => moveCanvas(view, viewportCentre(view), viewportCentre(view), view.zoom + step));
  return (
    <div className={styles.zoom}>
      <IconButton
        icon="Minus"
        label={t('tableFloorPlan.zoomOut')}
        disabled={zoom <= MIN_ZOOM}
        onClick={() => zoomBy(-ZOOM_STEP)}
      />
      <output>{`${Math.round(zoom * 100)}%`}</output>
      <IconButton
        icon="Plus"
        label={t('tableFloorPlan.zoomIn')}
        disabled={zoom >= MAX_ZOOM}
        onClick={() => zoomBy(ZOOM_STEP)}
      />
      <hr />
      <IconButton icon="Maximize" label={t('actions.reset')} onClick={() => change(fitCanvas)} />
    </div>
  );
}

interface FloorPlanCanvasProps {
  tables: readonly TableV2[];
  decor: readonly DecorElementV2[];
  /** By table id. */
  held: ReadonlyMap<string, SharedCard>;
  onPressTable: (table: TableV2) => void;
}

export function FloorPlanCanvas({ tables, decor, held, onPressTable }: FloorPlanCanvasProps) {
  const viewport = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLDivElement>(null);
  // Undefined until the effect below has run, hence the `?.` at its uses: a change asked for
  // earlier does nothing.
  const steering = useRef<CanvasSteering>(undefined);
  // A copy for the zoom controls. The view that counts lives in `steerCanvas`, so setting this
  // alone would move nothing.
  const [zoom, setZoom] = useState(1);
  const [pressed, setPressed] = useState<TableV2>();

  // Holds the newest handler, so that `press` can keep its identity. Otherwise a new
  // `onPressTable` would render all the memoized tables again and restart the steering.
  const latestPress = useRef(onPressTable);
  useLayoutEffect(() => {
    latestPress.current = onPressTable;
  });
  // A tap beside the tables finds none and is dropped here.
  const press = useCallback((table: TableV2 | undefined) => table && latestPress.current(table), []);
  const reveal = useCallback((centre: Point) => steering.current?.change((view) => revealPoint(view, centre)), []);
  // Reads the current `tables` at the time of the call, so a new list needs no new steering.
  const tableUnder = useEffectEvent((point: Point, scale: number) => tableAt(tables, point, scale));

  // Not a layout effect: those end while the screen is hidden, and the zoom would go with them.
  useEffect(() => {
    if (!viewport.current || !canvas.current) return;
    steering.current = steerCanvas(viewport.current, canvas.current, {
      // Without a point, as when a drag begins or the finger is lifted, the highlight is cleared.
      onPress: (point, scale) => setPressed(point && tableUnder(point, scale)),
      onTap: (point, scale) => press(tableUnder(point, scale)),
      onZoom: setZoom,
    });
    // Removes the listeners, the observer and the wheel timer. `press` never changes, so a new
    // list of tables does not bring this about; a restart would fit the canvas anew and lose the
    // user's zoom.
    return steering.current.stop;
  }, [press]);

  return (
    <div className={styles.plan}>
      <div ref={viewport} className={styles.viewport}>
        <div ref={canvas} className={styles.canvas} style={{ width: CANVAS_WIDTH, height: CANVAS_HEIGHT }}>
          <DecorLayer decor={decor} />
          {tables.map((table) => (
            <TableShape
              key={table.tableId}
              table={table}
              billCount={held.get(table.tableId)?.length ?? 0}
              isPressed={table === pressed}
              onKeyPress={press}
              onKeyFocus={reveal}
            />
          ))}
        </div>
      </div>
      <ZoomControls zoom={zoom} change={(next) => steering.current?.change(next)} />
    </div>
  );
}
