const EVENTS = ['mousedown', 'click'] as const;

/** `detail` counts the taps that the browser takes to belong together. A first one means that the finger has moved on. */
function swallowRepeated(event: MouseEvent) {
  if (event.detail > 1) {
    event.preventDefault();
    event.stopPropagation();
  } else if (event.type === 'mousedown') {
    for (const name of EVENTS) window.removeEventListener(name, swallowRepeated, true);
  }
}

/** A tap has put something else under the finger. If it was the first of a double tap, the second presses nothing there. */
export function swallowSecondTap(): void {
  for (const name of EVENTS) window.addEventListener(name, swallowRepeated, true);
}
