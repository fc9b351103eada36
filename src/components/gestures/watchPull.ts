import { clamp } from '@/core/numbers';
import { swallowRelease } from './swallowRelease';

/** Up to here a movement may still be a tap. */
const SLACK = 10;
const FULL_PULL = 110;

type Point = { clientX: number; clientY: number };

interface PullListener {
  /** From 0 to 1, at which letting go counts. */
  onProgress: (share: number) => void;
  onPulled: () => void;
}

/**
 * Follows a finger or the mouse that drags a scrolling element down from its very top. Gives the way to stop.
 * It listens to touch events, as pointer events end once the browser takes a finger for scrolling.
 */
export function watchPull(scroller: HTMLElement, { onProgress, onPulled }: PullListener): () => void {
  const listening = new AbortController();
  const options = { passive: true, signal: listening.signal };
  let from: Point | undefined;
  let share: number | undefined;

  function begin(point: Point | undefined) {
    cancel();
    if (scroller.scrollTop <= 0) from = point;
  }

  function cancel() {
    if (share !== undefined) onProgress(0);
    from = undefined;
    share = undefined;
  }

  function move(point: Point | undefined) {
    if (!from || !point) return;
    const down = point.clientY - from.clientY;
    if (share === undefined) {
      const across = Math.abs(point.clientX - from.clientX);
      if (Math.hypot(down, across) <= SLACK) return;
      if (down <= across) return cancel();
      swallowRelease();
    }
    share = clamp(down / FULL_PULL, 0, 1);
    onProgress(share);
  }

  function end() {
    if (share === 1) onPulled();
    cancel();
  }

  function onMouseDown(event: MouseEvent) {
    const isOnScrollBar = event.target === scroller && event.offsetX >= scroller.clientWidth;
    const isInField = event.target instanceof Element && event.target.closest('textarea, input:read-write');
    if (event.button === 0 && !isOnScrollBar && !isInField) begin(event);
  }

  scroller.addEventListener('touchstart', ({ touches }) => begin(touches[1] ? undefined : touches[0]), options);
  scroller.addEventListener('touchmove', ({ touches }) => move(touches[0]), options);
  scroller.addEventListener('touchend', end, options);
  scroller.addEventListener('touchcancel', cancel, options);
  scroller.addEventListener('scroll', cancel, options);
  scroller.addEventListener('mousedown', onMouseDown, options);
  // A picture would be dragged away instead.
  scroller.addEventListener('dragstart', (event) => event.preventDefault(), { signal: listening.signal });
  window.addEventListener('mousemove', move, options);
  window.addEventListener('mouseup', end, options);
  return () => {
    cancel();
    listening.abort();
  };
}
