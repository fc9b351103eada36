import { useSyncExternalStore } from 'react';

function onResize(listener: () => void) {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}

/** A number that follows from the window's size, such as a count of columns. It renders only when that changes. */
export function useWindowMeasure(measure: (width: number, height: number) => number): number {
  return useSyncExternalStore(onResize, () => measure(window.innerWidth, window.innerHeight));
}
