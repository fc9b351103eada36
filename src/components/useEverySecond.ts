import { useSyncExternalStore } from 'react';
import { createTicker } from './createTicker';

const everySecond = createTicker(1000);

/** Reads something of the time each second, and renders only when that has changed. */
export function useEverySecond<Value extends string | number | boolean>(read: (now: number) => Value): Value {
  return useSyncExternalStore(everySecond, () => read(Date.now()));
}
