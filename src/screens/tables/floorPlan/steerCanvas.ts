import { clamp } from '@/core/numbers';
import {
  type CanvasView,
  fitCanvas,
  gripOf,
  moveCanvas,
  type Point,
  scaleOf,
  toCanvas,
} from '@/tables/rules/canvasView';

/** Up to here a movement may still be a tap. */
const DRAG_START = 18;
/** A trackpad's pinch sends many small steps, a mouse wheel few large ones. */
const ZOOM_PER_WHEEL_PIXEL = 0.01;
const LARGEST_WHEEL_STEP = 20;
const WHEEL_REST_MS = 150;

interface CanvasListener {
  /** A finger is down at this point of the canvas, or is no longer about to tap. */
  onPress(point: Point | undefined, scale: number): void;
  onTap(point: Point, scale: number): void;
  /** Not during a pinch, but at its end. */
  onZoom(zoom: number): void;
}

export interface CanvasSteering {
  change(next: (view: CanvasView) => CanvasView): void;
  stop(): void;
}

/** Fits `canvas` into `viewport` and lets fingers, mouse and trackpad move it: by its transform alone, without React. */
export function steerCanvas(viewport: HTMLElement, canvas: HTMLElement, listener: CanvasListener): CanvasSteering {
  const listening = new AbortController();
  const options = { passive: true, signal: listening.signal };
  const fingers = new Map<number, Point>();
  let view: CanvasView | undefined;
  let isMoving = false;
  /** The zoom and the spread of the fingers when their number last changed. */
  let pinch = { zoom: 1, spread: 0 };
  let wheelTimer: ReturnType<typeof setTimeout> | undefined;

  function show(next: CanvasView) {
    view = next;
    canvas.style.transform = `translate(${next.panX}px, ${next.panY}px) scale(${scaleOf(next)})`;
  }

  const reportZoom = () => view && listener.onZoom(view.zoom);
  const grip = () => gripOf([...fingers.values()]);

  function pointOf({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = viewport.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  function resize() {
    const [width, height] = [viewport.clientWidth, viewport.clientHeight];
    // A hidden screen measures nothing, and must find its zoom again when it returns.
    if (width === 0 || height === 0 || (width === view?.width && height === view.height)) return;
    show(fitCanvas({ width, height }));
    reportZoom();
  }

  function down(event: PointerEvent) {
    if (!view || event.button !== 0) return;
    if (event.isPrimary) fingers.clear();
    fingers.set(event.pointerId, pointOf(event));
    isMoving = fingers.size > 1;
    pinch = { zoom: view.zoom, spread: grip().spread };
    listener.onPress(isMoving ? undefined : toCanvas(view, pointOf(event)), scaleOf(view));
  }

  function move(event: PointerEvent) {
    const last = fingers.get(event.pointerId);
    if (!view || !last) return;
    const point = pointOf(event);
    if (!isMoving) {
      if (Math.hypot(point.x - last.x, point.y - last.y) < DRAG_START) return;
      isMoving = true;
      listener.onPress(undefined, scaleOf(view));
    }
    const before = grip();
    fingers.set(event.pointerId, point);
    const { centre, spread } = grip();
    show(moveCanvas(view, before.centre, centre, pinch.spread > 0 ? (pinch.zoom * spread) / pinch.spread : view.zoom));
  }

  function up(event: PointerEvent) {
    if (!view || !fingers.delete(event.pointerId)) return;
    pinch = { zoom: view.zoom, spread: fingers.size > 1 ? grip().spread : 0 };
    listener.onPress(undefined, scaleOf(view));
    reportZoom();
  }

  function click(event: MouseEvent) {
    // A click without a count comes from the keyboard, and is the focused table's own.
    if (view && !isMoving && event.detail > 0) listener.onTap(toCanvas(view, pointOf(event)), scaleOf(view));
  }

  function wheel(event: WheelEvent) {
    if (!view) return;
    const at = pointOf(event);
    if (!event.ctrlKey) return show(moveCanvas(view, at, { x: at.x - event.deltaX, y: at.y - event.deltaY }));
    const step = clamp(event.deltaY, -LARGEST_WHEEL_STEP, LARGEST_WHEEL_STEP);
    show(moveCanvas(view, at, at, view.zoom * Math.exp(-step * ZOOM_PER_WHEEL_PIXEL)));
    clearTimeout(wheelTimer);
    wheelTimer = setTimeout(reportZoom, WHEEL_REST_MS);
  }

  viewport.addEventListener('pointerdown', down, options);
  viewport.addEventListener('click', click, options);
  viewport.addEventListener('wheel', wheel, options);
  window.addEventListener('pointermove', move, options);
  window.addEventListener('pointerup', up, options);
  window.addEventListener('pointercancel', up, options);
  const observer = new ResizeObserver(resize);
  observer.observe(viewport);
  resize();

  return {
    change(next) {
      if (view) show(next(view));
      reportZoom();
    },
    stop() {
      listening.abort();
      observer.disconnect();
      clearTimeout(wheelTimer);
    },
  };
}
