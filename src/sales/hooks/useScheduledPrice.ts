import { useSyncExternalStore } from 'react';
import { MINUTE_MS } from '@/core/durations';
import { createListeners } from '@/core/listeners';
import { useTerminal } from '@/core/terminal';
import { resolveScheduledPrice, type ScheduledItem } from '../rules/scheduledPrice';

const listeners = createListeners();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Aimed at the clock each time, so that it neither drifts nor stays off after the clock was set. */
function awaitNextMinute(): void {
  const tick = () => {
    awaitNextMinute();
    listeners.tell();
  };
  timer = setTimeout(tick, MINUTE_MS - (Date.now() % MINUTE_MS));
}

/** One timer for a whole menu. */
function onWholeMinutes(listener: () => void): () => void {
  if (listeners.isEmpty()) awaitNextMinute();
  const leave = listeners.add(listener);
  return () => {
    leave();
    if (listeners.isEmpty()) clearTimeout(timer);
  };
}

const never = () => () => {};

/** The item's price as the menu shows it, which changes on the minute. A cart line keeps the price it was added at. */
export function useScheduledPrice(item: ScheduledItem): number {
  const { now } = useTerminal();
  const subscribe = item.isActiveScheduledPrice ? onWholeMinutes : never;
  return useSyncExternalStore(subscribe, () => resolveScheduledPrice(item, now()));
}
