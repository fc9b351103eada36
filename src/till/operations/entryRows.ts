import type { DatabaseReader } from '@/core/database';
import { runWhenIdle, type ScheduledWork } from '@/core/idle';
import { perTerminal, type Terminal } from '@/core/terminal';
import { type TillEntryRow, tillEntryAsRow } from '../rules/tillRows';
import { byTime } from '../rules/tillSummary';
import { findOpenTillSession, readTillContext } from './openSession';

type Reader = Pick<Terminal, 'db'>;

const ENTRIES_A_SLOT = 100;

export function sessionEntriesOf(db: DatabaseReader, sessionId: string) {
  return db.query('TillEntryV2').where('sessionId == $0', sessionId).sort('createdAt');
}

/** By session and entry id. An entry never changes, so it is read and parsed once. */
const sessionRowsOf = perTerminal((_: Reader) => new Map<string, Map<string, TillEntryRow>>());

function keptRowsOf(terminal: Reader, sessionId: string): Map<string, TillEntryRow> {
  const sessions = sessionRowsOf(terminal);
  const kept = sessions.get(sessionId) ?? new Map<string, TillEntryRow>();
  sessions.set(sessionId, kept);
  return kept;
}

function keep({ db }: Reader, ids: readonly string[], kept: Map<string, TillEntryRow>): void {
  for (const id of ids) {
    const entry = kept.has(id) ? undefined : db.get('TillEntryV2', id);
    if (entry) kept.set(id, tillEntryAsRow(entry));
  }
}

/** A session's entries, oldest first, for the screens. The close that is stored reads them afresh. */
export function readEntryRows(terminal: Reader, sessionId: string): TillEntryRow[] {
  const kept = keptRowsOf(terminal, sessionId);
  const entries = sessionEntriesOf(terminal.db, sessionId);
  const count = entries.count();
  // What is missing is nearly always the latest; listing every id costs more than the figures themselves.
  if (kept.size < count) keep(terminal, entries.slice(kept.size).keys(), kept);
  // A logout may have removed some.
  if (kept.size > count) kept.clear();
  if (kept.size < count) keep(terminal, entries.keys(), kept);
  return [...kept.values()].sort(byTime);
}

/** Reads the open session's entries in idle slots as they come: a long shift's, read all at once, hold up the screen. */
export function startEntryReadAhead(terminal: Reader & Pick<Terminal, 'store'>): () => void {
  const { db } = terminal;
  const waiting: string[] = [];
  let sessionId: string | undefined;
  let next: ScheduledWork | undefined;

  function readSome() {
    next = undefined;
    if (!db.isOpen) return;
    const openId = findOpenTillSession(db, readTillContext(terminal))?.id;
    if (openId && openId !== sessionId) {
      sessionId = openId;
      sessionRowsOf(terminal).clear();
      readLater(sessionEntriesOf(db, openId).keys());
    }
    const ids = waiting.splice(0, ENTRIES_A_SLOT).filter((id) => db.get('TillEntryV2', id)?.sessionId === sessionId);
    if (sessionId) keep(terminal, ids, keptRowsOf(terminal, sessionId));
    if (waiting.length > 0) readLater([]);
  }

  /** Without ids, any entry may be new. */
  function readLater(ids?: readonly string[]) {
    if (!ids) sessionId = undefined;
    for (const id of ids ?? []) waiting.push(id);
    next ??= runWhenIdle(readSome);
  }

  /** At once: a withdrawn entry and a new one together leave the count as it was. */
  function forgetWithdrawn(ids?: readonly string[]) {
    for (const kept of sessionRowsOf(terminal).values()) {
      for (const id of ids ?? []) if (kept.has(id) && !db.get('TillEntryV2', id)) kept.delete(id);
    }
  }

  readLater();
  const stopListening = db.onChange('TillEntryV2', (ids) => {
    forgetWithdrawn(ids);
    readLater(ids);
  });
  return () => {
    stopListening();
    next?.cancel();
  };
}
