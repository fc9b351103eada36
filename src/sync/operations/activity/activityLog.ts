/*
 * Records in the back end who works where, as session rows and as events that refer to them.
 * Changes in the store or the connection lead to a start, which first gets a session for the
 * present context and then logs "app_started" for it. The session's id stays in a memory kept for
 * each terminal, from which later events take it. The same memory holds the requests under way, so
 * that overlapping starts for one context join instead of adding rows.
 */
import type { RequestFailure } from '@/core/backend';
import { APP_INFO, deviceInfo, PATHS } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import { type RootState, watchStore } from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import {
  type ActivityContext,
  type ActivityEvent,
  activityContextKey,
  toActivityLogRow,
  toAppSessionRow,
  trimToNull,
} from '../../rules/activityRows';
import { textOf } from '../../rules/columns';

// The log never stands in the way of work: the client reports its failures as results, and so does all here.

type Logger = Pick<Terminal, 'db' | 'backend'>;
/**
 * Leaves out the three fields that the warning and error loggers fill in themselves.
 */
type SystemEvent = Omit<ActivityEvent, 'eventCategory' | 'eventAction' | 'severity'>;
type Creation = { data: { id: string } | null; error: RequestFailure };
type Start = { sessionId: string | null; error: RequestFailure };

/**
 * The id and `activitySessionKey` describe the latest session. `startedSessionKey` follows once
 * its start event is stored, so a difference between the keys means that the event is still owed.
 * Both maps go by context key and hold only what is under way.
 */
interface Memory {
  activitySessionId: string | null;
  activitySessionKey: string | null;
  startedSessionKey: string | null;
  pendingSessionCreates: Map<string, Promise<Creation>>;
  pendingSessionStarts: Map<string, Promise<Start>>;
}

const emptyMemory = (): Memory => ({
  activitySessionId: null,
  activitySessionKey: null,
  startedSessionKey: null,
  pendingSessionCreates: new Map(),
  pendingSessionStarts: new Map(),
});

/** A sign-out replaces the memory, so that answers still on their way end up in the old one. */
const logOf = perTerminal(() => ({ memory: emptyMemory() }));

/**
 * The maps of pending work go too, so a start after sign-out makes its own row and does not join
 * an earlier request.
 */
export function resetActivitySession(terminal: Pick<Terminal, 'db'>): void {
  logOf(terminal).memory = emptyMemory();
}

function shared<Result>(pending: Map<string, Promise<Result>>, key: string, work: () => Promise<Result>) {
  // The entry leaves on success and on failure, so a failed call can be tried again. `finally`
  // runs its callback later than the `set` below, even if the work ends at once, so no finished
  // promise stays behind.
  const result = pending.get(key) ?? work().finally(() => pending.delete(key));
  pending.set(key, result);
  return result;
}

/**
 * Looks in memory first, then for a request under way, and inserts only when both lack the
 * context. Memory knows just the latest context: going from one to another and back makes a third
 * row.
 */
export async function createAppSession(terminal: Logger, context: ActivityContext): Promise<Creation> {
  if (!trimToNull(context.authUserId)) return { data: null, error: new Error('AUTH_USER_ID_REQUIRED') };
  // Taken once, before any waiting. Reading the memory again after the insert could put a
  // signed-out user's session into the new one.
  const [{ memory }, key] = [logOf(terminal), activityContextKey(context)];
  if (memory.activitySessionId && memory.activitySessionKey === key) {
    return { data: { id: memory.activitySessionId }, error: null };
  }
  return shared(memory.pendingSessionCreates, key, async () => {
    const ownDevice = { platform: PATHS.platform, osVersion: deviceInfo.getSystemVersion() };
    const row = toAppSessionRow(context, ownDevice, APP_INFO.version);
    const { data, error } = await terminal.backend.supabaseClient
      .from('app_sessions')
      .insert(row)
      .select('id')
      .single();
    const id = textOf(data?.id);
    // Id and key change together, so that an id is not matched with another context's key.
    if (id) Object.assign(memory, { activitySessionId: id, activitySessionKey: key });
    return { data: id ? { id } : null, error };
  });
}

/**
 * The remembered session goes along for events that name none; it is null before the first session
 * and after a sign-out.
 */
export async function logActivity(terminal: Logger, event: ActivityEvent): Promise<{ error: RequestFailure }> {
  const row = toActivityLogRow(event, logOf(terminal).memory.activitySessionId);
  const { error } = await terminal.backend.supabaseClient.from('activity_logs').insert(row);
  return { error };
}

export function logWarningActivity(terminal: Logger, event: SystemEvent) {
  return logActivity(terminal, {
    ...event,
    eventCategory: 'system',
    eventAction: 'warning_logged',
    severity: 'warning',
  });
}

/** @public */
export function logErrorActivity(terminal: Logger, event: SystemEvent) {
  return logActivity(terminal, { ...event, eventCategory: 'system', eventAction: 'error_logged', severity: 'error' });
}

/** One session row and one "app_started" event for each context, however often this is called. */
export async function startActivitySession(terminal: Logger, context: ActivityContext): Promise<Start> {
  const [{ memory }, key] = [logOf(terminal), activityContextKey(context)];
  // All three must hold. With a session whose start event failed, the last one does not, and the
  // work below then takes the session from memory and sends only the event.
  if (memory.activitySessionId && memory.activitySessionKey === key && memory.startedSessionKey === key) {
    return { sessionId: memory.activitySessionId, error: null };
  }
  return shared(memory.pendingSessionStarts, key, async () => {
    const created = await createAppSession(terminal, context);
    // An answer with neither an error nor a usable id still has to count as a failure.
    if (!created.data) return { sessionId: null, error: created.error ?? new Error('SESSION_CREATE_FAILED') };
    const sessionId = created.data.id;
    const started = { eventCategory: 'session', eventAction: 'app_started', message: 'Application session started.' };
    // The id is handed over explicitly, because a sign-out or a newer context may have changed the
    // memory during the insert.
    const { error } = await logActivity(terminal, { ...context, ...started, sessionId });
    // Set only after the event is stored; any earlier, and a lost event would not be repeated.
    if (!error) memory.startedSessionKey = key;
    return { sessionId, error };
  });
}

/**
 * Serves both as what the store is watched for and as the source of the context. Fields that
 * `start` does not pick out by name end up in the session's metadata, so one added here appears
 * there as well.
 */
function workplaceOf({ outletAuth, generalSetting }: RootState) {
  return {
    isSignedIn: outletAuth.outletToken !== '',
    authUserId: outletAuth.userId,
    companyId: outletAuth.companyId,
    outletId: generalSetting.selectedOutlet_id,
    companySchema: outletAuth.companySchema,
    companyName: outletAuth.companyName,
    outletName: generalSetting.selectedOutlet_name,
    posId: generalSetting.isSelected_POSID,
    posTitle: generalSetting.isSelected_POSTitle,
  };
}

/** Starts a session whenever account, company and outlet are known and something about them changes. */
export function startActivityLog(terminal: Pick<Terminal, 'db' | 'store' | 'backend'>): () => void {
  const { store, backend } = terminal;
  async function start() {
    const { isSignedIn, authUserId, companyId, outletId, ...metadata } = workplaceOf(store.getState());
    if (!isSignedIn || !authUserId || !companyId || !outletId) return;
    const networkInfo = { isOnline: backend.isAppOnline() };
    const context = { authUserId, companyId, outletId, surface: 'app', networkInfo, metadata };
    const { error } = await startActivitySession(terminal, context);
    if (error) console.warn('[ActivityLog] app start logging failed:', error);
  }
  // Covers a terminal that is already signed in with an outlet chosen; otherwise this returns
  // without a request.
  void start();
  // Outlet and terminal are chosen by two actions in a row, and the session's row should name both.
  const startSoon = () => queueMicrotask(start);
  // A change of connection also asks for a start, which gives one that failed offline another
  // chance. The returned function ends both watches.
  return stopAll(watchStore(store, workplaceOf, startSoon), backend.onOnlineChange(startSoon));
}
