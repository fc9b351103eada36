/** The browser counts no clicks together that lie further apart. */
const DOUBLE_TAP_MS = 600;

/** A tap has brought up another screen or a dialog. If it was the first of a double tap, the second presses nothing there. */
export function swallowSecondTap(): void {
  const options = { capture: true, signal: AbortSignal.timeout(DOUBLE_TAP_MS) };
  function swallow(event: MouseEvent) {
    if (event.detail < 2) return;
    event.preventDefault();
    event.stopPropagation();
  }
  for (const name of ['mousedown', 'click'] as const) window.addEventListener(name, swallow, options);
}
