import { useSyncExternalStore } from 'react';

function onScreenChange(listener: () => void) {
  // Moving to another display fires "change" on the screen in Chromium, even when the window keeps its size.
  const display = screen instanceof EventTarget ? screen : undefined;
  display?.addEventListener('change', listener);
  window.addEventListener('resize', listener);
  return () => {
    display?.removeEventListener('change', listener);
    window.removeEventListener('resize', listener);
  };
}

/** Whether the display is wider than high. The size of the window plays no part. */
export function useIsLandscape(): boolean {
  return useSyncExternalStore(onScreenChange, () => screen.width > screen.height);
}
