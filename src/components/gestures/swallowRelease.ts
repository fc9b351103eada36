/** After a finger has lifted, the browser may take this long to send the mouse events that it makes of a tap. */
const AFTERMATH_MS = 300;

/**
 * A gesture has done its work while the finger, button or key is still down. Letting go must press nothing: neither
 * where it began, nor in a dialog that has opened under it since.
 */
export function swallowRelease(): void {
  const listening = new AbortController();
  const end = () => listening.abort();
  const on = <Name extends keyof WindowEventMap>(name: Name, listener: (event: WindowEventMap[Name]) => void) =>
    window.addEventListener(name, listener, { capture: true, signal: listening.signal });

  function swallow(event: Event) {
    event.preventDefault();
    event.stopPropagation();
  }

  for (const name of ['mousedown', 'contextmenu', 'click'] as const) on(name, swallow);
  for (const name of ['pointerup', 'touchend', 'keyup'] as const) on(name, () => setTimeout(end, AFTERMATH_MS));
  on('keydown', (event) => (event.repeat ? swallow(event) : end()));
  on('pointerdown', end);
}
