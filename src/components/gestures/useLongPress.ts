import { type DOMAttributes, type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { swallowRelease } from './swallowRelease';

/** A finger that wanders further is scrolling or swiping. */
const SLACK = 10;

interface Presses {
  onPress?: () => void;
  onLongPress?: () => void;
  delayMs?: number;
}

interface Hold {
  timer: ReturnType<typeof setTimeout>;
  /** Absent while a key is held. */
  from?: { x: number; y: number };
}

const isPressKey = (event: KeyboardEvent) =>
  event.target === event.currentTarget && (event.key === 'Enter' || event.key === ' ');

/**
 * Handlers to spread on a `<button>`. A long press is a held finger, mouse button, Enter or Space, or else a right
 * click or the menu key. It never ends in a tap as well.
 */
export function useLongPress({ onPress, onLongPress, delayMs = 500 }: Presses): DOMAttributes<HTMLElement> {
  const hold = useRef<Hold>(undefined);
  const latest = useRef(onLongPress);
  useLayoutEffect(() => {
    latest.current = onLongPress;
  });
  useEffect(() => () => clearTimeout(hold.current?.timer), []);

  function letGo() {
    clearTimeout(hold.current?.timer);
    hold.current = undefined;
  }

  function fire() {
    if (hold.current) swallowRelease();
    letGo();
    latest.current?.();
  }

  function begin(target: HTMLElement, from?: Hold['from']) {
    letGo();
    if (!target.matches(':disabled')) hold.current = { timer: setTimeout(fire, delayMs), from };
  }

  const onClick = () => onPress?.();
  if (!onLongPress) return { onClick };

  return {
    onClick,
    onPointerDown(event) {
      if (event.button === 0) begin(event.currentTarget, { x: event.clientX, y: event.clientY });
    },
    onPointerMove({ clientX, clientY }) {
      const from = hold.current?.from;
      if (from && Math.hypot(clientX - from.x, clientY - from.y) > SLACK) letGo();
    },
    onPointerUp: letGo,
    onPointerLeave: letGo,
    onPointerCancel: letGo,
    onContextMenu(event) {
      event.preventDefault();
      if (!event.currentTarget.matches(':disabled')) fire();
    },
    onKeyDown(event) {
      if (!isPressKey(event) || event.defaultPrevented) return;
      // The browser would click as Enter goes down, before anyone knows how long it stays there.
      event.preventDefault();
      if (!event.repeat) begin(event.currentTarget);
    },
    onKeyUp(event) {
      if (!isPressKey(event)) return;
      event.preventDefault();
      if (!hold.current) return;
      letGo();
      onClick();
    },
    onBlur() {
      if (!hold.current?.from) letGo();
    },
  };
}
