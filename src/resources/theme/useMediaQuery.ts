/*
 * Tells whether a media query matches, and renders again when that changes. The memo keeps one
 * list and one subscribe function for each query; a fresh subscribe function on every render would
 * make React drop and renew its listener each time.
 */
import { useMemo, useSyncExternalStore } from 'react';

export function useMediaQuery(query: string): boolean {
  const { subscribe, matches } = useMemo(() => {
    const list = matchMedia(query);
    return {
      matches: () => list.matches,
      subscribe(onChange: () => void) {
        list.addEventListener('change', onChange);
        return () => list.removeEventListener('change', onChange);
      },
    };
  }, [query]);
  return useSyncExternalStore(subscribe, matches);
}
