import { useSyncExternalStore } from 'react';
import { useDatabase, type WaitingDocket } from '@/core/database';
import { sumBy } from '@/core/numbers';
import { useTerminal } from '@/core/terminal';
import { countMissedDishes, linesOfDocket, missedDocketsLive } from '../operations/waitingDockets';

/** The papers that the kitchen may lack, the oldest first. */
export function useMissedDockets() {
  const live = missedDocketsLive(useTerminal());
  return useSyncExternalStore(live.subscribe, live.current);
}

/** What the kitchen may lack by one of them. */
export const useMissedLines = (docket: WaitingDocket) => linesOfDocket(useDatabase(), docket);

/** How many of them a bill has. Renders again only when that changes. */
export function useMissedCount(billId: string): number {
  const live = missedDocketsLive(useTerminal());
  return useSyncExternalStore(
    live.subscribe,
    () => live.current().filter(({ transactionId }) => transactionId === billId).length,
  );
}

/** How many dishes of these bills are on them. */
export function useMissedDishes(billIds: readonly string[]): number {
  const terminal = useTerminal();
  return useSyncExternalStore(missedDocketsLive(terminal).subscribe, () =>
    sumBy(billIds, (billId) => countMissedDishes(terminal, billId)),
  );
}
