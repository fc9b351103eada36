import { useSyncExternalStore } from 'react';

/** Less than any keyboard takes, and more than a scroll bar. */
const LEAST_KEYBOARD_HEIGHT = 120;

function subscribe(listener: () => void): () => void {
  window.visualViewport?.addEventListener('resize', listener);
  return () => window.visualViewport?.removeEventListener('resize', listener);
}

function isCovered(): boolean {
  const visible = window.visualViewport;
  return Boolean(visible && window.innerHeight - visible.height * visible.scale > LEAST_KEYBOARD_HEIGHT);
}

/** Whether the system's on-screen keyboard covers a part of the window. */
export function useKeyboardVisible(): boolean {
  return useSyncExternalStore(subscribe, isCovered);
}
