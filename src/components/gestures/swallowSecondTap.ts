const EVENTS = ['mousedown', 'click'] as const;
/** The longest pause that a browser allows within a double tap. */
const DOUBLE_TAP_MS = 400;

let changedAt = -Infinity;

/** `detail` counts the taps that the browser takes to belong together. A first one means that the finger has moved on. */
function swallowRepeated(event: MouseEvent) {
  if (event.detail > 1) {
    event.preventDefault();
    event.stopPropagation();
  } else if (event.type === 'mousedown') {
    changedAt = -Infinity;
    for (const name of EVENTS) window.removeEventListener(name, swallowRepeated, true);
  }
}

/** A tap has put something else under the finger. If it was the first of a double tap, the second presses nothing there. */
export function swallowSecondTap(): void {
  changedAt = performance.now();
  for (const name of EVENTS) window.addEventListener(name, swallowRepeated, true);
}

/** For a finger that has only landed: the browser counts a tap when it lifts. */
export const mayBeSecondTap = ({ timeStamp }: Event) => timeStamp - changedAt < DOUBLE_TAP_MS;
