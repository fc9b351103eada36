import { clamp, sumBy } from '@/core/numbers';

export const CANVAS_WIDTH = 1000;
export const CANVAS_HEIGHT = 800;
export const MIN_ZOOM = 0.5;
export const MAX_ZOOM = 3;

export interface Point {
  x: number;
  y: number;
}

/** How the canvas lies in its viewport, in screen pixels. At zoom 1 all of it just fits. */
export interface CanvasView {
  width: number;
  height: number;
  zoom: number;
  /** Where the canvas has its top left corner. */
  panX: number;
  panY: number;
}

/** Screen pixels per canvas unit. */
export function scaleOf({ width, height, zoom }: CanvasView): number {
  return Math.min(width / CANVAS_WIDTH, height / CANVAS_HEIGHT) * zoom;
}

/** On an axis where the canvas fits it is centred; on the other, no gap opens at an edge. */
function clampPan(view: CanvasView): CanvasView {
  const scale = scaleOf(view);
  const keepInSight = (pan: number, spare: number) => (spare >= 0 ? spare / 2 : clamp(pan, spare, 0));
  return {
    ...view,
    panX: keepInSight(view.panX, view.width - CANVAS_WIDTH * scale),
    panY: keepInSight(view.panY, view.height - CANVAS_HEIGHT * scale),
  };
}

export function fitCanvas({ width, height }: Pick<CanvasView, 'width' | 'height'>): CanvasView {
  return clampPan({ width, height, zoom: 1, panX: 0, panY: 0 });
}

export const viewportCentre = ({ width, height }: CanvasView): Point => ({ x: width / 2, y: height / 2 });

export function toCanvas(view: CanvasView, { x, y }: Point): Point {
  return { x: (x - view.panX) / scaleOf(view), y: (y - view.panY) / scaleOf(view) };
}

/**
 * One step of a drag, a pinch or both: what lay under `from` comes to lie under `to`, at the new zoom. It goes on from
 * the view as it is, so the two gestures never disagree.
 */
export function moveCanvas(view: CanvasView, from: Point, to: Point, zoom = view.zoom): CanvasView {
  const held = toCanvas(view, from);
  const zoomed = { ...view, zoom: clamp(zoom, MIN_ZOOM, MAX_ZOOM) };
  const scale = scaleOf(zoomed);
  return clampPan({ ...zoomed, panX: to.x - held.x * scale, panY: to.y - held.y * scale });
}

/** Brings a point of the canvas to the middle, unless it is in sight. */
export function revealPoint(view: CanvasView, point: Point): CanvasView {
  const shown = { x: view.panX + point.x * scaleOf(view), y: view.panY + point.y * scaleOf(view) };
  const isInSight = shown.x >= 0 && shown.x <= view.width && shown.y >= 0 && shown.y <= view.height;
  return isInSight ? view : moveCanvas(view, shown, viewportCentre(view));
}

/** Where several fingers are on average, and how far they are spread around that. */
export function gripOf(fingers: readonly Point[]): { centre: Point; spread: number } {
  const mean = (of: (finger: Point) => number) => sumBy(fingers, of) / fingers.length;
  const centre = { x: mean(({ x }) => x), y: mean(({ y }) => y) };
  return { centre, spread: mean(({ x, y }) => Math.hypot(x - centre.x, y - centre.y)) };
}
