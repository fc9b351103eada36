import dayjs from 'dayjs';
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { onAppActiveChange } from '@/core/desktop';
import { useTerminal } from '@/core/terminal';
import { type HistoryFilter, openHistory } from '../operations/history';
import { dayKeyOf, daySectionsOf } from '../rules/days';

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

/** Some moment of the present day. It changes just after midnight, or on waking if the machine slept through that. */
export function useToday(): Date {
  const { now } = useTerminal();
  const [today, setToday] = useState(now);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    function look() {
      const time = now();
      setToday((shown) => (dayKeyOf(shown) === dayKeyOf(time) ? shown : time));
      clearTimeout(timer);
      timer = setTimeout(look, dayjs(time).add(1, 'day').startOf('day').add(1, 'second').diff(time));
    }
    look();
    const stopListening = onAppActiveChange(look);
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [now]);
  return today;
}
