import { useIsFocused } from '@react-navigation/core';
import { useMemo, useSyncExternalStore } from 'react';
import { useCount, useQuery } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { readEntryRows, sessionEntriesOf } from '../operations/entryRows';
import { tillSessionsOf } from '../operations/openSession';
import type { TillEntryRow } from '../rules/tillRows';
import { KEPT_CLOSINGS, PENDING_CLOSING, PENDING_OPENING } from '../rules/tillSessions';
import { useTillContext } from './useTillContext';

/** The sessions of this terminal's till, live. A sale changes none of them. */
export function useTill() {
  const context = useTillContext();
  const [openSession] = useQuery((db) => tillSessionsOf(db, context, 'open').slice(0, 1));
  const closedSessions = useQuery((db) => tillSessionsOf(db, context, 'closed').slice(0, KEPT_CLOSINGS));
  return { context, openSession, closedSessions };
}

/** The company's latest close that came second, whichever till it was. */
export function useRejectedClose(companySchema: string) {
  return useQuery((db) =>
    db
      .query('TillSessionV2')
      .where('closeRejected == true AND companySchema == $0', companySchema)
      .sort('openedAt', 'desc'),
  )[0];
}

export function useWaitingTillRecords(): number {
  const openings = useCount((db) => db.query('TillSessionV2').where(PENDING_OPENING));
  const closings = useCount((db) => db.query('TillSessionV2').where(PENDING_CLOSING));
  return openings + closings + useCount((db) => db.query('TillEntryV2').where('uploaded == false'));
}

const ignoreChanges = () => () => {};

/** A session's entries, oldest first. They are followed only while the screen shows, so a sale pays nothing for it. */
export function useTillEntries(sessionId: string): readonly TillEntryRow[] {
  const terminal = useTerminal();
  const live = useMemo(() => sessionEntriesOf(terminal.db, sessionId).liveCount(), [terminal, sessionId]);
  // Entries are only ever added.
  const count = useSyncExternalStore(useIsFocused() ? live.subscribe : ignoreChanges, live.current);
  return useMemo(() => (count > 0 ? readEntryRows(terminal, sessionId) : []), [terminal, sessionId, count]);
}
