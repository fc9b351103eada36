import type { Terminal } from '@/core/terminal';

/** Something timed in the running application, on the three-year terminal, with all workers at work. */
export interface Timing {
  /** "tag: what", such as "ordering: tap to painted line". */
  name: string;
  limitMs: number;
  /** Default: 21. */
  rounds?: number;
  /** Once, outside the time: stores what the timing needs, and goes to its screen from wherever the last one ended. */
  setUp?(terminal: Terminal): unknown;
  /** Before each round, outside its time. */
  prepare?(terminal: Terminal, round: number): unknown;
  /** For a screen: the input, then `await painted(…)`. */
  run(terminal: Terminal, round: number): unknown;
  /** Asked after each round, where the figure is not the time that the round took. */
  figureMs?(): number;
}

const GIVE_UP_MS = 60_000;

/** Resolves once a frame has been painted in which `isShown` holds, with what that gave. */
export async function painted<Found>(isShown: () => Found, giveUpMs = GIVE_UP_MS): Promise<NonNullable<Found>> {
  for (const limit = performance.now() + giveUpMs; performance.now() < limit; ) {
    await new Promise(requestAnimationFrame);
    const found = isShown();
    if (!found) continue;
    // A message posted in a frame's callback arrives after that frame's layout and paint.
    const { port1, port2 } = new MessageChannel();
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(null);
    });
    return found;
  }
  throw new Error(`Never shown: ${isShown}`);
}

/** The first visible element of the selector whose label or text holds these words. */
export function find(selector: string, words = ''): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(selector)].find(
    (element) =>
      (element.ariaLabel ?? element.textContent).includes(words) &&
      element.checkVisibility({ visibilityProperty: true }),
  );
}

export function tap(element: HTMLElement | undefined): void {
  if (!element) throw new Error('There is nothing to tap');
  const { x, y, width, height } = element.getBoundingClientRect();
  const at = { bubbles: true, isPrimary: true, clientX: x + width / 2, clientY: y + height / 2, detail: 1 };
  for (const type of ['pointerdown', 'pointerup', 'click']) element.dispatchEvent(new PointerEvent(type, at));
}

export async function openTab(name: string): Promise<void> {
  tap(await painted(() => find('nav[data-animated] button', name)));
  await painted(() => find('nav[data-animated] [aria-current=page]', name));
}
