/*
 * Turns pointer, wheel, touch and keyboard events of the local page into `WebViewInput` messages
 * and hands them to the `send` callback. Pointers are read from the surface, and typing from a
 * text area that takes the focus on `pointerdown`. A key press goes out as a key event unless it
 * leads to composed or pasted text; that text collects in the field and goes out whole. One abort
 * signal takes down the listeners of both halves.
 */
import type { WebViewInput } from './protocol';

const BUTTONS = ['left', 'middle', 'right'];
const MOUSE_TYPES = { mousedown: 'mousePressed', mouseup: 'mouseReleased', mousemove: 'mouseMoved' } as const;
const TOUCH_TYPES = {
  touchstart: 'touchStart',
  touchmove: 'touchMove',
  touchend: 'touchEnd',
  touchcancel: 'touchCancel',
} as const;

/**
 * `Object.entries` widens the names to `string`; the cast keeps them literal, so that
 * `addEventListener` knows the event and `type` fits the protocol's union.
 */
const entriesOf = <Table extends object>(table: Table) => Object.entries(table) as [keyof Table, Table[keyof Table]][];

function modifiersOf({ altKey, ctrlKey, metaKey, shiftKey }: MouseEvent | KeyboardEvent): number {
  // One bit for each key, so that they combine: Ctrl with Shift gives 2 | 8 = 10.
  return (altKey ? 1 : 0) | (ctrlKey ? 2 : 0) | (metaKey ? 4 : 0) | (shiftKey ? 8 : 0);
}

function forwardPointers(surface: HTMLElement, send: (input: WebViewInput) => void, signal: AbortSignal): void {
  const pointOf = ({ clientX, clientY }: MouseEvent | Touch) => {
    // Measured anew for each point, because scrolling or layout may have moved the surface. With
    // its left edge at 100, a `clientX` of 130 becomes 30.
    const { left, top } = surface.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };
  const mouseOf = (event: MouseEvent) => ({
    device: 'mouse' as const,
    ...pointOf(event),
    modifiers: modifiersOf(event),
  });
  // The handlers call `preventDefault`, which has no effect in a passive listener.
  const options = { signal, passive: false };

  // A drag goes on, and must end, outside the view.
  surface.addEventListener('pointerdown', ({ pointerId }) => surface.setPointerCapture(pointerId), options);
  for (const [name, type] of entriesOf(MOUSE_TYPES)) {
    const forward = (event: MouseEvent) => {
      // On `mousedown` this also keeps the browser from taking the focus away from the field that
      // got it on `pointerdown`.
      event.preventDefault();
      // A move reports `button` 0 even when nothing is pressed, so bit 1 of `buttons` decides
      // whether it is a left drag or 'none'. A button beyond the three names, such as 3, also
      // becomes 'none'.
      const button = name === 'mousemove' && !(event.buttons & 1) ? 'none' : (BUTTONS[event.button] ?? 'none');
      send({ ...mouseOf(event), type, button, buttons: event.buttons, clickCount: event.detail });
    };
    surface.addEventListener(name, forward, options);
  }
  for (const [name, type] of entriesOf(TOUCH_TYPES)) {
    const forward = (event: TouchEvent) => {
      // Also stops the mouse events that browsers derive from a tap, which would send it a second
      // time.
      event.preventDefault();
      const touches = name === 'touchcancel' ? [] : name === 'touchend' ? event.changedTouches : event.targetTouches;
      send({
        device: 'touch',
        type,
        touchPoints: [...touches].map((touch) => ({ id: touch.identifier, ...pointOf(touch) })),
      });
    };
    surface.addEventListener(name, forward, options);
  }
  const forwardWheel = (event: WheelEvent) => {
    event.preventDefault();
    // With Ctrl held, which is also how browsers report a trackpad pinch, the event is swallowed:
    // neither page scrolls or zooms.
    if (!event.ctrlKey) send({ ...mouseOf(event), type: 'mouseWheel', deltaX: event.deltaX, deltaY: event.deltaY });
  };
  surface.addEventListener('wheel', forwardWheel, options);
}

function forwardTyping(field: HTMLTextAreaElement, send: (input: WebViewInput) => void, signal: AbortSignal): void {
  const forwardKey = (type: 'keyDown' | 'keyUp') => (event: KeyboardEvent) => {
    const { key, code, keyCode } = event;
    // AltGr can report itself as Ctrl with Alt, so a character typed with it must not count as a
    // shortcut.
    const isShortcut = (event.ctrlKey || event.metaKey) && !event.altKey;
    // Pasted and composed text arrives in the field.
    const leadsToText = event.isComposing || keyCode === 229 || key === 'Dead' || (isShortcut && code === 'KeyV');
    // Returns before `preventDefault`, since the browser has to put this text into the field for
    // `forwardText` to find.
    if (leadsToText) return;
    // Otherwise the character would land in the field too and be sent again as text.
    event.preventDefault();
    event.stopPropagation();
    // 'a' is its own text, 'ArrowLeft' has none, and neither has 'c' while Ctrl is held.
    const typed = key === 'Enter' ? '\r' : key.length === 1 && !isShortcut ? key : undefined;
    const text = type === 'keyDown' ? typed : undefined;
    send({ device: 'key', type, key, code, windowsVirtualKeyCode: keyCode, modifiers: modifiersOf(event), text });
  };
  const forwardText = (event: Event) => {
    // Unfinished composition stays in the field until `compositionend`. Whichever event comes
    // second finds the field empty and sends nothing.
    if ((event instanceof InputEvent && event.isComposing) || !field.value) return;
    send({ device: 'text', text: field.value });
    field.value = '';
  };
  field.addEventListener('keydown', forwardKey('keyDown'), { signal });
  field.addEventListener('keyup', forwardKey('keyUp'), { signal });
  field.addEventListener('input', forwardText, { signal });
  field.addEventListener('compositionend', forwardText, { signal });
}

/** Pointers on the surface and typing in the hidden field, which has the focus for it, go to the foreign page. */
export function forwardInput(
  surface: HTMLElement,
  field: HTMLTextAreaElement,
  send: (input: WebViewInput) => void,
  signal: AbortSignal,
): void {
  surface.addEventListener('pointerdown', () => field.focus({ preventScroll: true }), { signal });
  forwardPointers(surface, send, signal);
  forwardTyping(field, send, signal);
}
