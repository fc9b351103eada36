import type { TransactionV2, TransItemV2 } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { changesBetween, isSame } from '../../rules/billMerge';
import type { Row } from '../../rules/columns';
import { type CompanyScope, openCompanyScope } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import type { RowWriter, WriteTarget } from './guardedWrites';

/** One attempt to upload, and what has come of it so far. The sets hold ids of bills and of lines. */
export interface Upload {
  terminal: Terminal;
  scope: CompanyScope;
  /** To be sent although they count as uploaded. */
  forced: ReadonlySet<string>;
  accepted: Set<string>;
  refused: Set<string>;
  /** Why records stayed behind. */
  failures: unknown[];
}

/** What the back end holds of some records, by key. */
export type RemoteRows = Map<string, Row>;

export async function openUpload(terminal: Terminal, forcedIds: readonly string[] = []): Promise<Upload> {
  const scope = await openCompanyScope(terminal);
  return { terminal, scope, forced: new Set(forcedIds), accepted: new Set(), refused: new Set(), failures: [] };
}

function isDue({ forced, accepted, refused }: Upload, { id, isTest, synced }: TransactionV2 | TransItemV2): boolean {
  return !isTest && !refused.has(id) && (!synced || (forced.has(id) && !accepted.has(id)));
}

// Selling goes on during every wait, so what is due is read anew after each.

export function dueBills(upload: Upload, billIds: readonly string[]): TransactionV2[] {
  return billIds
    .flatMap((id) => upload.terminal.db.get('TransactionV2', id) ?? [])
    .filter((bill) => isDue(upload, bill));
}

export function dueLines(upload: Upload, billIds: readonly string[]): TransItemV2[] {
  const lines = upload.terminal.db.query('TransItemV2').where('transactionId IN $0', billIds).all();
  return lines.filter((line) => isDue(upload, line));
}

/** For a record whose version `sent` the back end has taken. A change made meanwhile waits for the next upload. */
export function afterSending<Type extends TransactionV2 | TransItemV2>(
  sent: Type,
  now: Type,
  rowOf: (record: Type) => Row,
) {
  if (isSame(rowOf(now), rowOf(sent))) return { synced: true, known: null, offered: null };
  const changed = Object.keys(changesBetween(sent, now)) as (keyof Type)[];
  return { known: Object.fromEntries(changed.map((name) => [name, sent[name]])), offered: null };
}

/** The `columns` of those records that the back end has. */
export async function readRemote(
  { scope }: Upload,
  { table, keyColumn }: WriteTarget,
  keys: readonly string[],
  columns: string,
): Promise<RemoteRows> {
  const remote = new Map<string, Row>();
  for (const chunk of chunksOf(keys)) {
    const query = scope.selectOwned(table, columns).in(keyColumn, chunk);
    for (const row of rowsOf(table, await query)) remote.set(String(row[keyColumn]), row);
  }
  scope.generation.assertCurrent();
  return remote;
}

/** After an answer: what it did not name was not written. Only a version without an answer stays `offered`. */
export function withdrawOffers(
  { terminal, accepted }: Upload,
  type: 'TransactionV2' | 'TransItemV2',
  ids: string[],
): void {
  const refused = ids.filter((id) => !accepted.has(id) && terminal.db.get(type, id)?.offered);
  if (refused.length === 0) return;
  terminal.db.write((tx) => {
    for (const id of refused) tx.update(type, id, { offered: null });
  });
}

/** A writer for rows made of the records `sent`, which hands back those that the back end took. */
export function writerOf<Sent extends { id: string }>(
  upload: Upload,
  target: WriteTarget,
  sent: readonly Sent[],
  onAccepted: (taken: Sent[]) => void,
): RowWriter {
  return {
    scope: upload.scope,
    target,
    onAccepted(keys) {
      for (const key of keys) upload.accepted.add(key);
      if (keys.length > 0) onAccepted(sent.filter(({ id }) => keys.includes(id)));
    },
    onRefused(key, error) {
      upload.refused.add(key);
      upload.failures.push(error);
    },
  };
}
