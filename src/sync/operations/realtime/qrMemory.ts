import * as v from 'valibot';
import type { Terminal } from '@/core/terminal';
import { GUEST_SOURCE } from '../../rules/guestLines';
import { recentWindowStart } from '../bills/billTraffic';
import { openCompanyScope } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { type CursorPlace, qrKey } from '../foundations/syncCursors';

/** Line ids by bill id. */
export type QrLines = Map<string, Set<string>>;

/** By then the staff have seen the order on its table, or the guest has asked. Cooking it unasked would do harm. */
const FRESH_MS = 30 * 60_000;
const LINES = 'transaction_items';

const storedQueue = v.pipe(
  v.string(),
  v.parseJson(),
  v.object({ savedAt: v.number(), waiting: v.array(v.tuple([v.string(), v.array(v.string())])) }),
);

const logStorageFailure = (error: unknown) => console.warn('QR orders could not be remembered:', error);

export function addQrLines(lines: QrLines, billId: string, lineIds: Iterable<string>): void {
  lines.set(billId, new Set([...(lines.get(billId) ?? []), ...lineIds]));
}

export function saveWaitingOrders({ storage, now }: Terminal, place: CursorPlace, lines: QrLines): void {
  const waiting = [...lines].map(([billId, lineIds]) => [billId, [...lineIds]]);
  storage
    .setItem(qrKey(place, 'waiting'), JSON.stringify({ savedAt: now().getTime(), waiting }))
    .catch(logStorageFailure);
}

/** The orders that were waiting when the program last ran, unless that was long ago. */
export async function readWaitingOrders({ storage, now }: Terminal, place: CursorPlace): Promise<[string, string[]][]> {
  const { success, output } = v.safeParse(
    storedQueue,
    await storage.getItem(qrKey(place, 'waiting')).catch(() => null),
  );
  return success && Math.abs(now().getTime() - output.savedAt) < FRESH_MS ? output.waiting : [];
}

/** Orders from now on are not this terminal's, until `findUnnoticedOrders` is asked again. */
export function endKitchenDuty({ storage }: Terminal, place: CursorPlace): void {
  for (const name of ['since', 'waiting'] as const) storage.removeItem(qrKey(place, name)).catch(logStorageFailure);
}

/**
 * The fresh QR lines that this terminal should have had a notice of and has not handed to the kitchen. The first call
 * only marks the newest one so far: what came before this terminal's duty was another's to cook.
 */
export async function findUnnoticedOrders(terminal: Terminal, place: CursorPlace): Promise<QrLines> {
  const { db, storage } = terminal;
  const scope = await openCompanyScope(terminal);
  const qrLinesAfter = (time: string) =>
    scope
      .selectOwned(LINES, 'id, transaction_id, created_at, status, transactions!inner(outlet_id)')
      .eq('transactions.outlet_id', place.outletId)
      .eq('source_platform', GUEST_SOURCE)
      .gt('created_at', time);

  const found: QrLines = new Map();
  const since = await storage.getItem(qrKey(place, 'since'));
  if (!since) {
    // The mark is a time of the back end's, so that this terminal's clock has no say in it.
    const recent = recentWindowStart(terminal.now()).toISOString();
    const [newest] = rowsOf(LINES, await qrLinesAfter(recent).order('created_at', { ascending: false }).limit(1));
    scope.generation.assertCurrent();
    await storage.setItem(qrKey(place, 'since'), String(newest?.created_at ?? recent));
    return found;
  }

  const fresh = new Date(terminal.now().getTime() - FRESH_MS).toISOString();
  const rows = rowsOf(LINES, await qrLinesAfter(since).gt('created_at', fresh).in('status', ['Unpaid', 'Paid']));
  scope.generation.assertCurrent();
  for (const row of rows) {
    const id = String(row.id);
    if (!db.get('TransItemV2', id)?.kitchenSentAt) addQrLines(found, String(row.transaction_id), [id]);
  }
  return found;
}
