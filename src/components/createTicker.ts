import { createListeners } from '@/core/listeners';

/** A `subscribe` for `useSyncExternalStore`: one timer for all listeners, running only while there is one. */
export function createTicker(intervalMs: number): (listener: () => void) => () => void {
  const listeners = createListeners();
  let timer: ReturnType<typeof setInterval> | undefined;

  return (listener) => {
    if (listeners.isEmpty()) timer = setInterval(listeners.tell, intervalMs);
    const leave = listeners.add(listener);
    return () => {
      leave();
      if (listeners.isEmpty()) clearInterval(timer);
    };
  };
}
