import { PATHS, send } from '@/core/desktop/connection';
import { reloadPage } from '@/core/desktop/lifecycle';

type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>;

const EDITING = /^([acvxyz]|arrow\w+|home|end|backspace|delete|insert)$/;
const SHIFTED_EDITING = /^([vz]|arrow\w+|home|end)$/;
const MAC_WINDOW_MENU = /^[qwmh]$/;
const BROWSER_KEYS = /^(f\d+|browser\w+)$/;
const BROWSER_ALT_KEYS = /^(arrowleft|arrowright|home)$/;

/** "browser" is one of the browser's shortcuts (new window, print, zoom, back): only the page may act on it. */
export function meaningOf(press: KeyPress, platform: string): 'reload' | 'developerTools' | 'browser' | undefined {
  // On a keyboard without Latin letters, shortcuts go by the place of the key.
  const key = (/^[^ -~]$/.test(press.key) ? press.code.replace('Key', '') : press.key).toLowerCase();
  // Windows reports AltGr, which types characters, as Ctrl and Alt.
  const hasModifier = press.metaKey || (press.ctrlKey && !press.altKey);
  const isMac = platform === 'darwin';

  if (key === 'f12' || (hasModifier && press.shiftKey && key === 'i')) return 'developerTools';
  if (key === 'f5' || (hasModifier && !press.shiftKey && key === 'r')) return 'reload';
  if (hasModifier) {
    const isAllowed = press.shiftKey
      ? SHIFTED_EDITING.test(key)
      : EDITING.test(key) || (isMac && MAC_WINDOW_MENU.test(key));
    return isAllowed ? undefined : 'browser';
  }
  if (press.altKey) {
    const isAltShiftLetter = press.shiftKey && !press.ctrlKey && /^[a-z]$/.test(key);
    return !isMac && (isAltShiftLetter || BROWSER_ALT_KEYS.test(key)) ? 'browser' : undefined;
  }
  const isTaskManager = press.shiftKey && key === 'escape';
  return isTaskManager || BROWSER_KEYS.test(key) ? 'browser' : undefined;
}

export function handleKeys(): void {
  const handle = (event: KeyboardEvent) => {
    const meaning = meaningOf(event, PATHS.platform);
    if (meaning) event.preventDefault();
    if (!meaning || meaning === 'browser') return;
    event.stopImmediatePropagation();
    if (event.repeat) return;
    if (meaning === 'reload') void reloadPage();
    else send('window:toggle-developer-tools');
  };
  window.addEventListener('keydown', handle, { capture: true });
}
