import type { TableV2 } from '@/core/database';
import { clamp } from '@/core/numbers';
import type { Point } from './canvasView';

const DEFAULT_SIZE = 80;
const DEFAULT_SEATS = 4;
/** Room for the seats around a body. */
const SEAT_ROOM = 26;
/** Half the least that a finger hits, in screen pixels. */
const LEAST_REACH = 24;
const ELLIPSE_SIDES = 48;

const POLYGON_SHAPES: ReadonlyMap<string, number> = new Map([
  ['triangle', 3],
  ['diamond', 4],
  ['hexagon', 6],
]);

export type Placement = Pick<TableV2, 'posX' | 'posY' | 'width' | 'height' | 'shape' | 'rotation' | 'seats'>;

/** A table on the canvas, with nothing left open. `x` and `y` are its centre. */
export interface TableBody extends Point {
  shape: 'rect' | 'round' | 'polygon';
  width: number;
  height: number;
  /** Clockwise around the centre, before the rotation. A round body has many. */
  corners: Point[];
  rotation: number;
  seats: number;
}

export const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Inscribed in the ellipse of that size, the first straight up. */
function polygonVertices(sides: number, width: number, height: number): Point[] {
  return Array.from({ length: sides }, (_, index) => {
    const angle = radians((index / sides) * 360 - 90);
    return { x: (Math.cos(angle) * width) / 2, y: (Math.sin(angle) * height) / 2 };
  });
}

function outlineOf(name: string, width: number, height: number): Pick<TableBody, 'shape' | 'corners'> {
  const sides = POLYGON_SHAPES.get(name);
  if (sides) return { shape: 'polygon', corners: polygonVertices(sides, width, height) };
  if (name === 'round') return { shape: 'round', corners: polygonVertices(ELLIPSE_SIDES, width, height) };
  const [x, y] = [width / 2, height / 2];
  // biome-ignore format: the four corners read better side by side
  return { shape: 'rect', corners: [{ x: -x, y: -y }, { x, y: -y }, { x, y }, { x: -x, y }] };
}

export function tableBody({ posX, posY, shape, rotation, seats, ...size }: Placement): TableBody {
  const [width, height] = [size.width ?? DEFAULT_SIZE, size.height ?? DEFAULT_SIZE];
  const outline = outlineOf(shape ?? '', width, height);
  return {
    x: posX ?? 0,
    y: posY ?? 0,
    width,
    height,
    ...outline,
    rotation: rotation ?? 0,
    seats: seats ?? DEFAULT_SEATS,
  };
}

/** Half the side of the square in which a table is drawn, seats and name included. */
export const reachOf = ({ width, height }: TableBody) => Math.max(width, height) / 2 + SEAT_ROOM;

export function edgesOf({ corners }: TableBody): { start: Point; along: Point; length: number }[] {
  return corners.map((start, index) => {
    const end = corners[(index + 1) % corners.length] ?? start;
    const along = { x: end.x - start.x, y: end.y - start.y };
    return { start, along, length: Math.hypot(along.x, along.y) };
  });
}

/** 0 on the body itself. */
function distanceToBody(body: TableBody, point: Point): number {
  const [dx, dy, turn] = [point.x - body.x, point.y - body.y, radians(-body.rotation)];
  const own = { x: dx * Math.cos(turn) - dy * Math.sin(turn), y: dx * Math.sin(turn) + dy * Math.cos(turn) };
  const edges = edgesOf(body).map(({ start, along, length }) => {
    const [x, y] = [own.x - start.x, own.y - start.y];
    const share = clamp((x * along.x + y * along.y) / (length ** 2 || 1), 0, 1);
    return { isInside: along.x * y - along.y * x > 0, distance: Math.hypot(x - share * along.x, y - share * along.y) };
  });
  return edges.every(({ isInside }) => isInside) ? 0 : Math.min(...edges.map(({ distance }) => distance));
}

/**
 * The table that a tap at this point of the canvas means. Each has a square that takes taps, as wide as the table is
 * long; where squares overlap, the nearest body wins, and of two bodies the one drawn on top.
 */
export function tableAt<Table extends Placement>(tables: readonly Table[], point: Point, scale: number) {
  let nearest: { table: Table; distance: number } | undefined;
  for (const table of tables) {
    const body = tableBody(table);
    const distance = distanceToBody(body, point);
    const offset = Math.max(Math.abs(point.x - body.x), Math.abs(point.y - body.y));
    const isInReach = distance === 0 || offset <= Math.max(reachOf(body), LEAST_REACH / scale);
    if (isInReach && distance <= (nearest?.distance ?? Infinity)) nearest = { table, distance };
  }
  return nearest?.table;
}
