import { DAY_MS } from '@/core/durations';
import type { Terminal } from '@/core/terminal';

// Storage failures never fail a pull: what cannot be read counts as absent, and costs only a longer pull.

export type SyncDataset = 'transactions' | 'transItems' | 'memberTransactions';

/** Whose cursors: each company schema and outlet has its own. */
export interface CursorPlace {
  schema: string;
  outletId: string;
}

type CursorTerminal = Pick<Terminal, 'storage' | 'now'>;

const RECONCILE_INTERVAL_MS = DAY_MS;

const placeKey = ({ schema, outletId }: CursorPlace) => `${schema}:${outletId.trim() || '_'}`;
export const syncCursorKey = (place: CursorPlace, dataset: SyncDataset) => `sync:cursor:${placeKey(place)}:${dataset}`;
export const firstSyncKey = (place: CursorPlace) => `sync:first:${placeKey(place)}`;
export const qrKey = (place: CursorPlace, name: 'since' | 'waiting') => `sync:qr:${placeKey(place)}:${name}`;
export const reconcileKey = (place: CursorPlace) => `sync:reconcile:${placeKey(place)}`;

const read = ({ storage }: CursorTerminal, key: string) => storage.getItem(key).catch(() => null);
const write = ({ storage }: CursorTerminal, key: string, text: string) => storage.setItem(key, text).catch(() => {});

/** Null without local rows: the database was emptied, and the cursor speaks of rows that are gone. */
export async function readSyncCursor(
  terminal: CursorTerminal,
  place: CursorPlace,
  dataset: SyncDataset,
  localRowCount: number,
): Promise<string | null> {
  const stored = await read(terminal, syncCursorKey(place, dataset));
  if (!stored || localRowCount > 0) return stored || null;
  console.warn(`[syncCursors] Discarding ${dataset} cursor ${stored}: no local rows. Falling back to the full window.`);
  return null;
}

/** A cursor only moves forward, and never past now: one row from a clock running ahead would hide all later ones. */
export async function saveSyncCursor(
  terminal: CursorTerminal,
  place: CursorPlace,
  dataset: SyncDataset,
  watermark: string | null,
): Promise<void> {
  if (!watermark) return;
  const now = terminal.now();
  const cursor = Date.parse(watermark) > now.getTime() ? now.toISOString() : watermark;
  const key = syncCursorKey(place, dataset);
  const stored = Date.parse((await read(terminal, key)) ?? '');
  if (stored >= Date.parse(cursor) && stored <= now.getTime()) return;
  await write(terminal, key, cursor);
}

export async function isReconcileDue(terminal: CursorTerminal, place: CursorPlace): Promise<boolean> {
  const age = terminal.now().getTime() - Number.parseInt((await read(terminal, reconcileKey(place))) ?? '', 10);
  return !(age >= 0 && age <= RECONCILE_INTERVAL_MS);
}

export function markReconciled(terminal: CursorTerminal, place: CursorPlace): Promise<void> {
  return write(terminal, reconcileKey(place), String(terminal.now().getTime()));
}

/** For a database that starts anew: whatever the sync remembers speaks of rows that are gone. */
export async function forgetSyncCursors({ storage }: Pick<Terminal, 'storage'>): Promise<void> {
  for (const key of await storage.getAllKeys()) if (key.startsWith('sync:')) await storage.removeItem(key);
}
