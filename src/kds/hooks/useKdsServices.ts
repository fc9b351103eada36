import { useEffect, useMemo, useReducer, useSyncExternalStore } from 'react';
import { useTerminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { useMissedDishes } from '@/printing/hooks/useMissedDockets';
import { type KdsDispatcher, kdsDispatcher } from '../operations/dispatcher/dispatcher';
import { type KdsDiagnostics, type KdsStationEngine, kdsStationEngine } from '../operations/station/engine';
import { addUpSummaries, type KdsSummary, withMissedDockets } from '../rules/progress';

/** A ticket becomes overdue without any event. */
const LOOK_AGAIN_MS = 5000;

/** Renders again at every change of the dispatcher, and every few seconds. */
export function useKdsDispatcher(): KdsDispatcher {
  const dispatcher = kdsDispatcher(useTerminal());
  const [, lookAgain] = useReducer((count: number) => count + 1, 0);
  useSyncExternalStore(dispatcher.subscribe, dispatcher.getVersion);
  useEffect(() => every(LOOK_AGAIN_MS, lookAgain), []);
  return dispatcher;
}

/** What the chip of a table with these bills shows, be it of kitchen screens or of paper. */
export function useKitchenSummary(billIds: readonly string[]): KdsSummary | undefined {
  const dispatcher = kdsDispatcher(useTerminal());
  // A text, so that the card is drawn again only when a count of its own changes.
  const onScreens = useSyncExternalStore(dispatcher.subscribe, () => {
    const summaries = billIds.flatMap((billId) => dispatcher.summary(billId) ?? []);
    return summaries.length > 0 ? JSON.stringify(addUpSummaries(summaries)) : '';
  });
  const summary = useMemo(() => (onScreens ? (JSON.parse(onScreens) as KdsSummary) : undefined), [onScreens]);
  return withMissedDockets(summary, useMissedDishes(billIds));
}

/** For the kitchen's actions; it never renders again. */
export const useKdsStation = (): KdsStationEngine => kdsStationEngine(useTerminal());

export function useKdsDiagnostics(): KdsDiagnostics {
  const engine = useKdsStation();
  useSyncExternalStore(engine.subscribe, engine.getVersion);
  return engine.diagnostics();
}
