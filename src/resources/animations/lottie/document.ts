import { type Animated, Motion, property } from './motion';
import type { Outline, Point } from './outlines';

/** Every drawing is made on a square of this many units, whatever its canvas, so that line weights compare. */
const GRID = 100;
export const CENTRE: Point = [GRID / 2, GRID / 2];
const LINE_WIDTH = 3.5;
const ROUND = 2;

/** An outline, a group of figures, or both. Later figures lie over earlier ones. Shares are in percent. */
export interface Figure {
  /** To change its shape, give every key the same number of contours and vertices. */
  outline?: Animated<Outline>;
  stroke?: string;
  width?: number;
  fill?: string;
  fillOpacity?: number;
  /** The stroke shows between these two shares of its length. */
  drawnFrom?: Animated<number>;
  drawnTo?: Animated<number>;
  figures?: Figure[];
  /** What it turns and grows about; the centre unless named. */
  pivot?: Point;
  move?: Animated<Point>;
  turn?: Animated<number>;
  scale?: Animated<number | Point>;
  opacity?: Animated<number>;
}

export interface Layer extends Figure {
  /** The layer shows only inside this outline, which does not move with it. */
  window?: Outline;
}

export interface Drawing {
  name: string;
  canvas: number;
  frameRate: number;
  /** All other frames of a drawing count from here. */
  inPoint?: number;
  frames: number;
  /** The frame that stands for the whole where nothing may move; the first unless named. */
  stillFrame?: number;
  layers: Layer[];
}

export interface LottieDocument {
  v: string;
  nm: string;
  w: number;
  h: number;
  fr: number;
  ip: number;
  op: number;
  layers: object[];
  markers: [still: { cm: 'still'; tm: number; dr: 0 }];
}

const fixed = <T>(value: T) => property(value, 0);
const colorOf = (hex: string) =>
  fixed([...[1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16) / 255), 1]);

function transformOf({ pivot = CENTRE, move, turn = 0, scale = 100, opacity = 100 }: Figure, inPoint: number) {
  return {
    a: fixed(pivot),
    p: property<Point>(move ?? [0, 0], inPoint, ([x, y]) => [pivot[0] + x, pivot[1] + y]),
    r: property(turn, inPoint),
    s: property(scale, inPoint, (value) => (typeof value === 'number' ? [value, value] : value)),
    o: property(opacity, inPoint),
  };
}

function contoursOf(outline: Animated<Outline>, inPoint: number) {
  const first = outline instanceof Motion ? (outline.keys[0]?.[1] ?? []) : outline;
  return first.map((_, index) => ({ ty: 'sh', ks: property(outline, inPoint, (value) => value[index]) }));
}

function paintOf(figure: Figure, inPoint: number): object[] {
  const { stroke, width = LINE_WIDTH, fill, fillOpacity = 100, drawnFrom = 0, drawnTo = 100 } = figure;
  const paint: object[] = [];
  if (drawnFrom !== 0 || drawnTo !== 100) {
    paint.push({ ty: 'tm', s: property(drawnFrom, inPoint), e: property(drawnTo, inPoint), o: fixed(0), m: 1 });
  }
  if (stroke) paint.push({ ty: 'st', c: colorOf(stroke), o: fixed(100), w: fixed(width), lc: ROUND, lj: ROUND });
  if (fill) paint.push({ ty: 'fl', c: colorOf(fill), o: fixed(fillOpacity), r: 1 });
  return paint;
}

/** Lottie lists what lies on top first, and paints all that stands before a paint in its group. */
function groupOf(figure: Figure, inPoint: number): object {
  const group = (items: object[], placed: Figure) => ({
    ty: 'gr',
    it: [...items, { ty: 'tr', ...transformOf(placed, inPoint) }],
  });
  const own = figure.outline ? [...contoursOf(figure.outline, inPoint), ...paintOf(figure, inPoint)] : [];
  if (!figure.figures) return group(own, figure);
  const inner = figure.figures.map((each) => groupOf(each, inPoint)).reverse();
  return group(figure.outline ? [...inner, group(own, {})] : inner, figure);
}

export function lottieOf(drawing: Drawing): LottieDocument {
  const { name, canvas, frameRate, inPoint = 0, frames, stillFrame = 0 } = drawing;
  const span = { ip: inPoint, op: inPoint + frames };
  const layers = drawing.layers.toReversed().map((layer) => ({
    ty: 4,
    ...span,
    st: 0,
    sr: 1,
    ks: transformOf({ pivot: [0, 0], scale: (100 * canvas) / GRID }, inPoint),
    shapes: [groupOf(layer, inPoint)],
    ...(layer.window && {
      hasMask: true,
      masksProperties: contoursOf(layer.window, inPoint).map(({ ks }) => ({
        mode: 'a',
        pt: ks,
        o: fixed(100),
        x: fixed(0),
      })),
    }),
  }));
  return {
    v: '5.12.0',
    nm: name,
    w: canvas,
    h: canvas,
    fr: frameRate,
    ...span,
    layers,
    markers: [{ cm: 'still', tm: inPoint + stillFrame, dr: 0 }],
  };
}
