/*
 * Draws a section's stored decoration as one SVG the size of the canvas, hidden from screen
 * readers. `DecorLayer` settles the order of painting, and `Decor` turns one element into a shape
 * by its kind, filling in defaults for what was not stored.
 */
import { type CSSProperties, memo } from 'react';
import type { DecorElementV2 } from '@/core/database';
import { CANVAS_HEIGHT, CANVAS_WIDTH } from '@/tables/rules/canvasView';
import styles from './floorPlan.module.css';

/**
 * Stroke widths for elements stored without one. A stored 0 is kept, as `??` replaces only null
 * and undefined.
 */
const THICKNESS = { wall: 6, divider: 3 };

/** An odd last number belongs to no point. */
const toPointsString = (numbers: readonly number[]) =>
  numbers.slice(0, numbers.length - (numbers.length % 2)).join(' ');

function Decor({ element }: { element: DecorElementV2 }) {
  const { kind, points, thickness, color, label, text } = element;
  // A missing position means the canvas's top left corner, a missing rotation none.
  const place = `translate(${element.x ?? 0} ${element.y ?? 0})`;
  const turn = `rotate(${element.rotation ?? 0})`;
  // What the dashboard stored may be no colour at all.
  const style = color && CSS.supports('color', color) ? ({ '--own-color': color } as CSSProperties) : undefined;

  switch (kind) {
    case 'wall':
    case 'divider':
      // Lines are drawn from their stored points alone; `place`, `turn` and `style` are not
      // applied to them.
      return (
        <polyline points={toPointsString(points)} strokeWidth={thickness ?? THICKNESS[kind]} className={styles[kind]} />
      );
    case 'zone': {
      // The position is the zone's centre: 200 by 100 gives a rectangle from -100, -50. Only the
      // rectangle is turned, about that centre, so the caption stays level.
      const [width, height] = [element.width ?? 0, element.height ?? 0];
      return (
        <g transform={place} style={style}>
          <rect
            x={-width / 2}
            y={-height / 2}
            width={width}
            height={height}
            rx={4}
            transform={turn}
            className={styles.zone}
          />
          <text y={-8} className={styles.caption}>
            {label}
          </text>
        </g>
      );
    }
    case 'text': {
      // SVG sets text by its baseline. Moving that down by one font size, 18 by default, puts the
      // text below its stored position instead of above it.
      const fontSize = element.fontSize ?? 18;
      return (
        <text y={fontSize} fontSize={fontSize} transform={`${place} ${turn}`} style={style} className={styles.text}>
          {text}
        </text>
      );
    }
    default:
      // An element of another kind is left out, and the rest of the plan is still drawn.
      return null;
  }
}

/** What lies under the tables: the centre mark, then the zones, then walls, dividers and texts as they are stored. */
export const DecorLayer = memo(function DecorLayer({ decor }: { decor: readonly DecorElementV2[] }) {
  // SVG paints later elements on top, so zones go first. The sort is stable: wall, zone, text,
  // zone becomes zone, zone, wall, text. The spread makes a new array, so `decor` keeps its order,
  // and the stored position travels along as the React key.
  const zonesFirst = [...decor.entries()].sort(([, a], [, b]) => Number(b.kind === 'zone') - Number(a.kind === 'zone'));
  return (
    <svg aria-hidden="true" width={CANVAS_WIDTH} height={CANVAS_HEIGHT} className={styles.decor}>
      <g transform={`translate(${CANVAS_WIDTH / 2} ${CANVAS_HEIGHT / 2})`} className={styles.centreMark}>
        <path d="M-16 0H16M0-16V16" />
        <circle r={5} />
      </g>
      {zonesFirst.map(([position, element]) => (
        <Decor key={position} element={element} />
      ))}
    </svg>
  );
});
