/*
 * Brings a terminal's till up to date from the back end: first the settings, then the sessions of
 * its POS, then the entries of the open ones. Network reads come first and the sessions and
 * entries are stored in one write at the end, so a reader never sees entries without their
 * session. Settings are written on their own, before the rest. The scope's generation is checked
 * after waiting and before writing, so that a run which has become stale stores nothing.
 */
import type { Database } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { sessionEntriesOf } from '@/till/operations/entryRows';
import { readTillContext, tillSessionsOf } from '@/till/operations/openSession';
import { keepEqualJson } from '@/till/rules/storedValues';
import type { TillContext } from '@/till/rules/tillContext';
import { fromTillEntryRow, fromTillSessionRow } from '@/till/rules/tillRows';
import { isTillSessionPendingUpload, KEPT_CLOSINGS, mergeDownloadedSession } from '@/till/rules/tillSessions';
import { parseTillSettings } from '@/till/rules/tillSettings';
import type { Row } from '../../rules/columns';
import { type CompanyScope, openCompanyScope } from '../foundations/companyScope';
import { fetchPaged, rowsOf } from '../foundations/fetchPaged';
import { StaleRunError } from '../foundations/generation';
import { moveLateEntries } from './lateEntries';

type Downloader = Pick<Terminal, 'db' | 'store' | 'backend' | 'now'>;

/** A failure is logged and gives nothing. */
async function tryRead<Result>(what: string, read: () => Promise<Result>): Promise<Result | undefined> {
  try {
    // The await matters: a promise returned as it is would reject outside this try and pass the
    // catch by.
    return await read();
  } catch (error) {
    // A stale run must end the whole download, so this error goes on to the caller instead of
    // counting as one failed read.
    if (error instanceof StaleRunError) throw error;
    console.warn(`[till] ${what} download failed:`, error);
    return undefined;
  }
}

async function downloadSettings({ db, now }: Downloader, scope: CompanyScope, till: TillContext): Promise<boolean> {
  const { outletId, companySchema } = till;
  // An undefined result means the read failed, while an empty list is a valid answer: the parser
  // then gets undefined for the row, and what it returns is stored.
  const rows = await tryRead('settings', async () =>
    rowsOf('till_settings', await scope.from('till_settings').select('*').eq('outlet_id', outletId).limit(1)),
  );
  // The stored settings stay: with the till off, sales would leave no entry.
  if (!rows) return false;
  scope.generation.assertCurrent();
  const settings = keepEqualJson(
    db.get('TillSettingsV2', outletId)?.settings,
    JSON.stringify(parseTillSettings(rows[0])),
  );
  db.write((tx) => tx.upsert('TillSettingsV2', { outletId, companySchema, settings, fetchedAt: now() }));
  return true;
}

async function readSessions(scope: CompanyScope, { outletId, posId }: TillContext) {
  const withStatus = (status: string) =>
    scope.from('till_sessions').select('*').eq('outlet_id', outletId).eq('pos_id', posId).eq('status', status);
  // Open sessions come oldest first, and moveLateEntries relies on that when it takes the last as
  // the current one. Closed ones come newest first, so the limit cuts off the oldest.
  const [open, closed] = await Promise.all([
    withStatus('open').order('opened_at'),
    withStatus('closed').order('closed_at', { ascending: false }).limit(KEPT_CLOSINGS),
  ]);
  return { open: rowsOf('till_sessions', open), closed: rowsOf('till_sessions', closed) };
}

/** Sessions that are open here and were closed elsewhere, longer ago than the latest closings. */
async function readUnlisted(db: Database, scope: CompanyScope, till: TillContext, listed: Row[]): Promise<Row[]> {
  // A session that still waits for upload is left out, as its state here is newer than what the
  // back end could answer.
  const ids = tillSessionsOf(db, till, 'open')
    .all()
    .filter((session) => !isTillSessionPendingUpload(session) && !listed.some(({ id }) => String(id) === session.id))
    .map(({ id }) => id);
  if (ids.length === 0) return [];
  return rowsOf('till_sessions', await scope.from('till_sessions').select('*').in('id', ids));
}

/** After a failure, the pages read until then. */
async function readEntries(scope: CompanyScope, sessions: Row[]): Promise<Row[]> {
  // Filled page by page outside tryRead, so the pages that came before a failure are kept.
  // storeRows only adds entries, so a partial list removes nothing.
  const entries: Row[] = [];
  const ids = sessions.map(({ id }) => String(id));
  if (ids.length === 0) return entries;
  await tryRead('entry', () =>
    fetchPaged({
      table: 'till_entries',
      buildPageQuery: () => scope.from('till_entries').select('*').in('session_id', ids),
      watermarkField: 'created_at',
      cursorField: 'id',
      onPage: (rows) => void entries.push(...rows),
    }),
  );
  return entries;
}

function storeRows(db: Database, till: TillContext, sessions: Row[], entries: Row[]): void {
  db.write((tx) => {
    // Sessions go first, since the entries below are stored only if their session is found open.
    // The entries of a session new to this terminal would otherwise be dropped.
    for (const row of sessions) {
      const downloaded = fromTillSessionRow(row, till);
      // Merged with the row as it is inside this write, not as it was before the download. Without
      // a merged result the stored session stays untouched.
      const merged = mergeDownloadedSession(tx.get('TillSessionV2', downloaded.id), downloaded);
      if (merged) tx.upsert('TillSessionV2', merged);
    }

    const sessionIds = [...new Set(entries.map(({ session_id }) => String(session_id)))];
    // Entries already held here are not overwritten, so their local state stays as it is.
    const known = new Set(tx.query('TillEntryV2').where('sessionId IN $0', sessionIds).keys());
    for (const row of entries) {
      // A session that was closed here meanwhile holds just what its closing counted.
      const isOpen = tx.get('TillSessionV2', String(row.session_id))?.status === 'open';
      if (isOpen && !known.has(String(row.id))) tx.upsert('TillEntryV2', fromTillEntryRow(row, till));
    }

    for (const old of tillSessionsOf(tx, till, 'closed').slice(KEPT_CLOSINGS).all()) {
      const own = sessionEntriesOf(tx, old.id);
      // A closing is kept beyond the limit as long as it, or one of its entries, has not been
      // uploaded. Deleting it would lose what the back end does not have.
      if (isTillSessionPendingUpload(old) || own.where('uploaded == false').exists()) continue;
      tx.deleteAll(own);
      tx.delete('TillSessionV2', old.id);
    }
  });
}

/** The outlet's till settings, and the sessions and open entries of this POS. Says whether settings and sessions came. */
export async function downloadTillData(terminal: Downloader): Promise<boolean> {
  const { db, backend } = terminal;
  if (!db.isOpen || !backend.isAppOnline()) return false;
  const till = readTillContext(terminal);
  if (!till.companySchema || !till.outletId) return false;
  const scope = await openCompanyScope(terminal);
  if (!(await downloadSettings(terminal, scope, till))) return false;
  // Without a POS there are no sessions to ask for, so the settings alone make the download
  // complete.
  if (!till.posId) return true;

  const sessions = await tryRead('session', () => readSessions(scope, till));
  if (!sessions) return false;
  scope.generation.assertCurrent();
  const listed = [...sessions.open, ...sessions.closed];
  // A failure here is tolerated: those sessions stay open on this terminal until a later download,
  // and the result is still true.
  const unlisted = (await tryRead('session', () => readUnlisted(db, scope, till, listed))) ?? [];
  // Runs before the entries are read, so that those it moves into the open session arrive in this
  // same download. If it fails, the rest goes on.
  await tryRead('late entry', () => moveLateEntries(db, scope, till, sessions.open));
  const entries = await readEntries(scope, sessions.open);

  scope.generation.assertCurrent();
  // A generation outlasts a change of POS.
  if (readTillContext(terminal).posId !== till.posId) return false;
  storeRows(db, till, [...listed, ...unlisted], entries);
  return true;
}
