import { flushSync } from 'react-dom';

/** Keystrokes that followed one another without a pause. */
interface KeyBurst {
  /** As `KeyboardEvent.key` names them, without the one that closed the burst. */
  keys: string[];
  /** A scanner ends its code with one of these. */
  closedBy?: 'Enter' | 'Tab';
  /** Between two of the keystrokes. */
  longestPauseMs: number;
}

/** No hand is faster over several keys. */
export const FASTEST_HAND_MS = 50;
/** A scanner may take this long from one character to the next. */
export const SLOWEST_SCANNER_MS = 150;
/** A hand may roll over two keys in `FASTEST_HAND_MS`, but not over three. */
const SHORTEST_SCAN = 3;

interface BurstWatcher {
  /** A longer silence ends a burst. */
  pauseMs: number;
  /** Whether the key begins or continues a burst. */
  takes(event: KeyboardEvent): boolean;
  /** Whether an Enter or Tab ends a burst there; anywhere, unless given. */
  endsAt?(event: KeyboardEvent): boolean;
  onBurst(burst: KeyBurst): void;
}

export function isInTextField({ target }: KeyboardEvent): boolean {
  return target instanceof Element && target.matches('textarea, input:not([type=checkbox], [type=radio])');
}

function swallow(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Collects keystrokes at the window, ahead of the element that has the focus. An Enter, Tab or space within a burst
 * never reaches that element, which it would press. Returns the stop.
 */
export function watchKeyBursts({ pauseMs, takes, endsAt = () => true, onBurst }: BurstWatcher): () => void {
  let keys: string[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastAt = -Infinity;
  let longestPauseMs = 0;
  /** A switch is pressed when the space comes up, whatever became of its going down. */
  const swallowedKeys = new Set<string>();

  function swallowStroke(event: KeyboardEvent) {
    swallow(event);
    swallowedKeys.add(event.key);
  }

  function onKeyUp(event: KeyboardEvent) {
    if (swallowedKeys.delete(event.key)) swallow(event);
  }

  function finish(closedBy?: KeyBurst['closedBy']) {
    clearTimeout(timer);
    const burst = { keys, closedBy, longestPauseMs };
    keys = [];
    longestPauseMs = 0;
    if (burst.keys.length > 0) onBurst(burst);
  }

  function onKeyDown(event: KeyboardEvent) {
    const { key, timeStamp } = event;
    if (event.ctrlKey || event.metaKey || event.altKey || event.isComposing) return;
    // A page that was busy gets the keys that waited all at once; their own times tell them apart.
    const isUnderWay = timeStamp - lastAt <= pauseMs;
    if (!isUnderWay) finish();
    else longestPauseMs = Math.max(longestPauseMs, timeStamp - lastAt);
    // Some scanners end with two of these.
    if (isUnderWay && (key === 'Enter' || key === 'Tab') && endsAt(event)) {
      swallowStroke(event);
      finish(key);
    } else if (takes(event)) {
      if (isUnderWay && key === ' ') swallowStroke(event);
      keys.push(key);
      lastAt = timeStamp;
      clearTimeout(timer);
      timer = setTimeout(finish, pauseMs);
    }
  }

  window.addEventListener('keydown', onKeyDown, { capture: true });
  window.addEventListener('keyup', onKeyUp, { capture: true });
  return () => {
    clearTimeout(timer);
    window.removeEventListener('keydown', onKeyDown, { capture: true });
    window.removeEventListener('keyup', onKeyUp, { capture: true });
  };
}

/**
 * For keys that do something by themselves: hands on each that a hand has pressed, and none of a scanner's. Only the next
 * key tells them apart, so each one waits for `FASTEST_HAND_MS`. Returns the stop.
 */
export function watchHandTyping(takes: BurstWatcher['takes'], onKey: (key: string) => void): () => void {
  return watchKeyBursts({
    pauseMs: FASTEST_HAND_MS,
    takes,
    onBurst({ keys, closedBy }) {
      const pressed = closedBy ? [...keys, closedBy] : keys;
      if (pressed.length >= SHORTEST_SCAN) return;
      // One by one, so that an Enter confirms the digit before it too.
      for (const key of pressed) flushSync(() => onKey(key));
    },
  });
}

/**
 * A scanner types at whatever has the focus, and its Enter would press the button touched last. So a burst presses
 * nothing on any screen, while text fields and keypads get their Enter. Returns the stop.
 */
export function keepScansOffButtons(): () => void {
  const isOnButton = (event: KeyboardEvent) =>
    event.target instanceof HTMLElement && event.target.tabIndex >= 0 && !isInTextField(event);
  return watchKeyBursts({
    pauseMs: SLOWEST_SCANNER_MS,
    takes: (event) => isOnButton(event) && event.key.length === 1 && !event.repeat,
    // A PIN pad takes the focus with its first digit, and waits for the Enter.
    endsAt: isOnButton,
    onBurst() {},
  });
}
