/** A `subscribe` for `useSyncExternalStore`: one timer for all listeners, running only while there is one. */
export function createTicker(intervalMs: number): (listener: () => void) => () => void {
  const listeners = new Set<() => void>();
  let timer: ReturnType<typeof setInterval> | undefined;

  return (listener) => {
    if (listeners.size === 0) {
      timer = setInterval(() => {
        for (const each of listeners) each();
      }, intervalMs);
    }
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
      if (listeners.size === 0) clearInterval(timer);
    };
  };
}
