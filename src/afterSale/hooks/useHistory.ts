/*
 * Keeps the list of past sales or journal entries live for a screen: it opens the history for a
 * filter, subscribes to its rows and groups them by day.
 */
import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useMemo, useSyncExternalStore } from 'react';
import { runStepsWhenIdle } from '@/core/idle';
import { useTerminal } from '@/core/terminal';
import { type HistoryFilter, openHistory, readAheadOfSearch } from '../operations/history';
import { daySectionsOf } from '../rules/days';

export function useHistory({ kind, outletId, isByStart, day, search }: HistoryFilter) {
  const { db } = useTerminal();
  // Listed by field, so that a new filter object with equal values keeps the pages read so far.
  // The day is compared as an object, not by its date.
  const history = useMemo(
    () => openHistory(db, { kind, outletId, isByStart, day, search }),
    [db, kind, outletId, isByStart, day, search],
  );
  // Each time the list comes into sight: a year's report may have pushed those pages out again.
  useFocusEffect(
    useCallback(
      () => runStepsWhenIdle(readAheadOfSearch(db, outletId, isByStart), () => db.isOpen).cancel,
      [db, outletId, isByStart],
    ),
  );
  const rows = useSyncExternalStore(history.subscribe, history.current);
  const sections = useMemo(() => daySectionsOf(rows, history.timeOf), [rows, history]);
  return { rows, sections, readMore: history.readMore };
}
