import { useSyncExternalStore } from 'react';
import { useTerminal } from '@/core/terminal';
import { resolveScheduledPrice, type ScheduledItem } from '../rules/scheduledPrice';

const MINUTE_MS = 60_000;

const listeners = new Set<() => void>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** Aimed at the clock each time, so that it neither drifts nor stays off after the clock was set. */
function awaitNextMinute(): void {
  const tick = () => {
    awaitNextMinute();
    for (const listener of [...listeners]) listener();
  };
  timer = setTimeout(tick, MINUTE_MS - (Date.now() % MINUTE_MS));
}

/** One timer for a whole menu. */
function onWholeMinutes(listener: () => void): () => void {
  if (listeners.size === 0) awaitNextMinute();
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size === 0) clearTimeout(timer);
  };
}

const never = () => () => {};

/** The item's price as the menu shows it, which changes on the minute. A cart line keeps the price it was added at. */
export function useScheduledPrice(item: ScheduledItem): number {
  const { now } = useTerminal();
  const subscribe = item.isActiveScheduledPrice ? onWholeMinutes : never;
  return useSyncExternalStore(subscribe, () => resolveScheduledPrice(item, now()));
}
