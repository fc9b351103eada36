import { useMemo, useSyncExternalStore } from 'react';
import { useTerminal } from '@/core/terminal';
import { type HistoryFilter, openHistory } from '../operations/history';
import { daySectionsOf } from '../rules/days';

export function useHistory({ kind, outletId, isByStart, day, search }: HistoryFilter) {
  const { db } = useTerminal();
  const history = useMemo(
    () => openHistory(db, { kind, outletId, isByStart, day, search }),
    [db, kind, outletId, isByStart, day, search],
  );
  const rows = useSyncExternalStore(history.subscribe, history.current);
  const sections = useMemo(() => daySectionsOf(rows, history.timeOf), [rows, history]);
  return { rows, sections, readMore: history.readMore };
}
