/*
 * Sends a terminal's waiting till records to the back end: openings first, then entries, then
 * closings. Each run fixes the account at its start and passes one shared `Upload` through the
 * steps, which add to its result and note the outlets whose sessions changed. A record is marked
 * as uploaded only after its request succeeded, so whatever fails is found again by the next run's
 * queries. Openings and entries share one batched insert, while closings go one by one as
 * conditional updates. At the end, the changed outlets are announced to other terminals.
 */
import { dataOrThrow, SupabaseRequestError } from '@/core/backend';
import { type DatabaseReader, type TillEntryV2, type TillSessionV2, unsentOf } from '@/core/database';
import { batchesOf, groupBy } from '@/core/lists';
import { createSerialRunner } from '@/core/serialRunner';
import { perTerminal, type Terminal } from '@/core/terminal';
import { platformSaleIdOf } from '@/sales/rules/derivedIds';
import {
  fromTillSessionRow,
  type TillOwner,
  toTillEntryRow,
  toTillSessionCloseRow,
  toTillSessionOpenRow,
} from '@/till/rules/tillRows';
import { PENDING_CLOSING, PENDING_OPENING } from '@/till/rules/tillSessions';
import { isRefusal } from '../bills/guardedWrites';
import { sessionUserId } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { StaleRunError } from '../foundations/generation';
import { chunksOf } from '../foundations/idChunks';
import { relayNotice } from '../realtime/realtimeNotices';

type Uploader = Pick<Terminal, 'db' | 'backend' | 'now'>;

interface TillUploadResult {
  /**
   * Counts rows that the back end took without error, including those it already had from an
   * earlier try.
   */
  opened: number;
  entries: number;
  closed: number;
  /** Ids of sessions that another terminal had closed first. */
  rejected: string[];
  /** Already logged. What they concern goes on waiting. */
  failures: unknown[];
}

/**
 * The state of one run. The steps change `result` and `changedOutlets` in place, so both are still
 * right when a later step fails.
 */
interface Upload extends Uploader {
  userId: string;
  result: TillUploadResult;
  changedOutlets: Set<string>;
}

const BATCH_SIZE = 200;
/** Records wait for the account that made them. */
const OWNED = "companySchema != '' AND (ownedUserId == '' OR ownedUserId == $0)";

const sessionsOf = (db: DatabaseReader, pending: string, userId: string) =>
  db.query('TillSessionV2').where(pending).where(OWNED, userId).sort('openedAt');
const entriesOf = (db: DatabaseReader, userId: string) =>
  unsentOf(db, 'TillEntryV2').where(OWNED, userId).sort('createdAt');

/**
 * Collects a failure instead of throwing it, so that the remaining steps go on. A stale run is
 * dropped silently and does not appear among the failures.
 */
function fail({ result }: Pick<Upload, 'result'>, heading: string, error: unknown): void {
  if (error instanceof StaleRunError) return;
  console.warn(heading, error);
  result.failures.push(error);
}

/**
 * Gets the table anew for each request, because the account may change during any wait; records of
 * one user must not go out in another's session. It returns the table and not a built query, since
 * awaiting a query would send it.
 */
async function tableOf(upload: Upload, schema: string, table: string) {
  if ((await sessionUserId(upload)) !== upload.userId) throw new StaleRunError();
  return upload.backend.supabaseClient.schema(schema).from(table);
}

/** A logout may have removed the session while its request was under way. */
function markSession({ db }: Upload, id: string, marks: Partial<TillSessionV2>): void {
  if (db.get('TillSessionV2', id)) db.write((tx) => tx.update('TillSessionV2', id, marks));
}

interface Insertion<Item> {
  table: string;
  failureHeading: string;
  toRow(record: Item, userId: string): object;
  /** What must succeed, too, before the records count as uploaded. */
  afterInsert?(schema: string, records: Item[]): Promise<void>;
  /**
   * Runs inside a write transaction, after the insert and `afterInsert` have both succeeded.
   */
  onAccepted(records: Item[]): void;
}

/** A refused row holds back no other. Any other failure ends its company's turn, so that the order is kept. */
async function insertAll<Item extends TillOwner>(upload: Upload, records: Item[], insertion: Insertion<Item>) {
  const { table, failureHeading, toRow, afterInsert, onAccepted } = insertion;

  async function send(schema: string, batch: Item[]): Promise<void> {
    try {
      const rows = batch.map((record) => toRow(record, upload.userId));
      const target = await tableOf(upload, schema, table);
      // Rows whose id is already there are skipped, not overwritten. A repeat after a lost answer
      // therefore does no harm, and an opening sent twice cannot reopen a session closed in
      // between.
      dataOrThrow(table, await target.upsert(rows, { onConflict: 'id', ignoreDuplicates: true }));
      await afterInsert?.(schema, batch);
      // The database may have been closed during the request. The rows then stay unmarked here and
      // would be skipped as duplicates if sent again.
      if (upload.db.isOpen) upload.db.write(() => onAccepted(batch));
    } catch (error) {
      if (!isRefusal(error)) throw error;
      if (batch.length === 1) return fail(upload, failureHeading, error);
      // A refusal does not tell which row caused it, so each goes again alone. Of three rows with
      // one bad, two are accepted and one ends in `failures`.
      for (const record of batch) await send(schema, [record]);
    }
  }

  for (const [schema, own] of groupBy(records, ({ companySchema }) => companySchema)) {
    try {
      for (const batch of batchesOf(own, BATCH_SIZE)) await send(schema, batch);
    } catch (error) {
      fail(upload, failureHeading, error);
    }
  }
}

function sendOpenings(upload: Upload): Promise<void> {
  return insertAll(upload, sessionsOf(upload.db, PENDING_OPENING, upload.userId).all(), {
    table: 'till_sessions',
    failureHeading: '[till] opening upload failed:',
    toRow: toTillSessionOpenRow,
    onAccepted(sessions) {
      for (const { id, outletId } of sessions) {
        // This mark releases the session's entries and closing, which `sendAll` holds back while
        // the opening is pending.
        markSession(upload, id, { openUploaded: true });
        upload.changedOutlets.add(outletId);
      }
      upload.result.opened += sessions.length;
    },
  });
}

/** A platform's order that two terminals took is paid once: it counts in the till that the back end heard from first. */
async function withdrawDoubledSales(upload: Upload, schema: string, entries: TillEntryV2[]): Promise<void> {
  const { db } = upload;
  // Only an id derived from the transaction can be the same on two terminals, so other entries
  // need no check.
  const shared = entries.filter(({ id, transactionId }) => transactionId && id === platformSaleIdOf(transactionId));
  for (const ids of chunksOf(shared.map(({ id }) => id))) {
    const table = await tableOf(upload, schema, 'till_entries');
    for (const row of rowsOf('till_entries', await table.select('id, session_id').in('id', ids))) {
      const own = db.isOpen ? db.get('TillEntryV2', String(row.id)) : undefined;
      // If both terminals insert the same id, the second insert is skipped, and the row read back
      // names the first one's session. The second terminal then deletes its own copy, which is why
      // `onAccepted` looks each entry up before marking it.
      if (own && own.sessionId !== row.session_id) db.write((tx) => tx.delete('TillEntryV2', own.id));
    }
  }
}

function sendEntries(upload: Upload, heldSessions: Set<string>): Promise<void> {
  const { db, userId } = upload;
  const entries = entriesOf(db, userId)
    .all()
    .filter(({ sessionId }) => !heldSessions.has(sessionId));
  return insertAll(upload, entries, {
    table: 'till_entries',
    failureHeading: '[till] entry upload failed:',
    toRow: toTillEntryRow,
    afterInsert: (schema, sent) => withdrawDoubledSales(upload, schema, sent),
    onAccepted(accepted) {
      for (const { id } of accepted) {
        if (db.get('TillEntryV2', id)) db.write((tx) => tx.update('TillEntryV2', id, { uploaded: true }));
      }
      upload.result.entries += accepted.length;
    },
  });
}

/** The first close wins: the update matches only a row that is still open. */
async function sendClosing(upload: Upload, session: TillSessionV2): Promise<void> {
  const { id, companySchema, outletId, openedHere } = session;
  const table = 'till_sessions';
  const update = (await tableOf(upload, companySchema, table)).update(toTillSessionCloseRow(session, upload.now()));
  // An empty list is no error: the row is closed already, or it is not there. The read below tells
  // these cases apart.
  const changed = rowsOf(table, await update.eq('id', id).eq('status', 'open').select('id'));

  if (changed.length === 0) {
    const [row] = rowsOf(table, await (await tableOf(upload, companySchema, table)).select('*').eq('id', id));
    const standing = row && fromTillSessionRow(row, session);
    // Thrown so that the closing stays pending and is tried again in a later run.
    if (standing?.status !== 'closed') throw new SupabaseRequestError(table, `Session ${id} took no closing`);
    // The same instant is this very closing, whose answer was lost.
    if (standing.closedAt?.getTime() !== session.closedAt?.getTime()) {
      // Another closing stands, so its values replace the local ones; only `openedHere` remains
      // this terminal's own.
      markSession(upload, id, { ...standing, openedHere, closeRejected: true });
      upload.result.rejected.push(id);
      return;
    }
  }
  markSession(upload, id, { closeUploaded: true });
  upload.result.closed += 1;
  upload.changedOutlets.add(outletId);
}

async function sendAll(upload: Upload): Promise<void> {
  const { db, userId } = upload;
  await sendOpenings(upload);
  if (!db.isOpen) return;
  // Read before the entries are sent: a close made meanwhile must not overtake the entries before it.
  const closings = sessionsOf(db, PENDING_CLOSING, userId).all();
  // Read after the openings were sent, so it holds those that failed as well as shifts opened
  // meanwhile. Their entries and closings wait for a later run.
  const heldSessions = new Set(sessionsOf(db, PENDING_OPENING, userId).keys());
  await sendEntries(upload, heldSessions);
  for (const session of closings.filter(({ id }) => !heldSessions.has(id))) {
    // Caught one by one, so that a failed closing does not stop the next.
    await sendClosing(upload, session).catch((error) => fail(upload, '[till] closing upload failed:', error));
  }
}

async function runUpload(terminal: Uploader): Promise<TillUploadResult> {
  const { db, backend, now } = terminal;
  const result: TillUploadResult = { opened: 0, entries: 0, closed: 0, rejected: [], failures: [] };
  const changedOutlets = new Set<string>();
  try {
    // Offline or without a session, the run sends nothing and reports no failure.
    const userId = backend.isAppOnline() && (await sessionUserId(terminal));
    if (userId && db.isOpen) await sendAll({ db, backend, now, userId, result, changedOutlets });
  } catch (error) {
    fail({ result }, '[till] upload failed:', error);
  }
  // Announced even when some step failed, since the sessions noted here did change.
  for (const outletIds of changedOutlets) {
    const data = { dbTable: ['till_sessions'], outlet_ids: outletIds };
    if (outletIds) relayNotice(terminal, { event: 'update_data', outletIds, data });
  }
  return result;
}

/**
 * One runner for each terminal, shared by all callers, so two uploads never send the same waiting
 * records side by side.
 */
const uploadsOf = perTerminal(() => createSerialRunner<TillUploadResult>());

/** Sends openings, entries and closings, in that order. Never fails. Asked for during a run, one more follows. */
export function uploadTillRecords(terminal: Uploader): Promise<TillUploadResult> {
  return uploadsOf(terminal).runFull(() => runUpload(terminal));
}

/** The till's step of the full push, which fails if anything stayed behind. */
export async function pushTillRecords(terminal: Uploader): Promise<void> {
  // Checked here because an upload without a session ends with an empty list of failures and would
  // look like success.
  if (!(await sessionUserId(terminal))) throw new SupabaseRequestError('till_sessions', 'No session to send them with');
  const { failures } = await uploadTillRecords(terminal);
  if (failures.length > 0) throw failures[0];
}
