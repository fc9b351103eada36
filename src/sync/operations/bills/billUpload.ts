import { unsentOf } from '@/core/database';
import type { Terminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { findEmptyAutoTableDraft } from '@/sales/operations/quickDrafts';
import { currentGeneration } from '../foundations/generation';
import { chunksOf } from '../foundations/idChunks';
import { logFailure } from '../foundations/syncFailures';
import { inBillTurn } from './billTraffic';
import { billIdsOf, billsAwaitingLineSearch } from './lineSearches';
import { sendSales } from './sendSales';
import { moveLinesLeftBehind } from './strandedLines';
import { openUpload, type Upload } from './upload';

interface UploadResult {
  /** Those of the given ids that the back end took. */
  data: string[];
  /** The first failure, or null. What failed stays unsent for the next push. */
  error: unknown;
}

interface UploadOptions {
  /** Sends also what counts as uploaded already. */
  force?: boolean;
}

const LINE_RETRY_MS = 2000;
/** A successor, too, can be closed while its lines are on the way. What is left after these goes with the next push. */
const MAX_SEARCHES = 3;

async function sendInTurns(upload: Upload, billIds: readonly string[]): Promise<void> {
  for (const chunk of chunksOf(billIds)) await inBillTurn(upload.terminal, () => sendSales(upload, chunk));
}

function owesLineSearch({ db, store }: Pick<Terminal, 'db' | 'store'>): boolean {
  return billsAwaitingLineSearch(db, store.getState().generalSetting.selectedOutlet_id).exists();
}

async function rescue(upload: Upload): Promise<void> {
  for (let search = 1; search <= MAX_SEARCHES; search++) {
    const successorIds = await inBillTurn(upload.terminal, () => moveLinesLeftBehind(upload));
    if (successorIds.length === 0) return;
    await sendInTurns(upload, successorIds);
  }
}

/** Sends the bills with their unsent lines, and tells which of `ids` went. */
async function attempt(
  terminal: Terminal,
  billIds: readonly string[],
  ids: readonly string[],
  { force }: UploadOptions,
) {
  let upload: Upload;
  try {
    upload = await openUpload(terminal, force ? ids : []);
  } catch (error) {
    return { data: [], error };
  }
  const { accepted, failures } = upload;
  try {
    await sendInTurns(upload, billIds);
    if (owesLineSearch(terminal))
      await rescue(upload).catch((error) => logFailure('Lines left behind were not moved:', error));
  } catch (error) {
    failures.push(error);
  }
  return { data: ids.filter((id) => accepted.has(id)), error: failures[0] ?? null };
}

/** Uploads bills, with their unsent lines, as they are when their turn comes; test bills never. Never throws. */
export function uploadTransactions(
  terminal: Terminal,
  ids: readonly string[],
  options: UploadOptions = {},
): Promise<UploadResult> {
  return attempt(terminal, ids, ids, options);
}

/** As `uploadTransactions` for the bills of these lines, with one more attempt after a failure. */
export async function uploadTransItems(
  terminal: Terminal,
  ids: readonly string[],
  options: UploadOptions = {},
): Promise<UploadResult> {
  const generation = currentGeneration(terminal);
  const billIds = () => billIdsOf(ids.flatMap((id) => terminal.db.get('TransItemV2', id) ?? []));
  const first = await attempt(terminal, billIds(), ids, options);
  if (!first.error) return first;
  await sleep(LINE_RETRY_MS);
  if (!generation.isCurrent()) return first;
  const { data, error } = await attempt(terminal, billIds(), ids, options);
  return { data: [...new Set([...first.data, ...data])], error };
}

/** Moves the outlet's unpaid lines off closed bills without waiting for an upload. Throws. */
export async function rescueStrandedLines(terminal: Terminal): Promise<void> {
  await rescue(await openUpload(terminal));
}

function unsentBillIds({ db, store }: Pick<Terminal, 'db' | 'store'>): string[] {
  const ids = unsentOf(db, 'TransactionV2').keys();
  // With table service, an auto-numbered bill without lines is a seated table and not a draft.
  if (!store.getState().generalSetting.isEnabled_quickServiceMode) return ids;
  return ids.filter((id) => !findEmptyAutoTableDraft(db, id));
}

/** Whether a push of bills or lines would have anything to send, or to finish. */
export function hasUnsentSales(terminal: Pick<Terminal, 'db' | 'store'>): boolean {
  return (
    unsentOf(terminal.db, 'TransItemV2').exists() || unsentBillIds(terminal).length > 0 || owesLineSearch(terminal)
  );
}

/** Sends every unsent bill but empty drafts, with its lines, then throws if any stayed behind. */
export async function pushUnsyncedTransactions(terminal: Terminal): Promise<void> {
  const { error } = await uploadTransactions(terminal, unsentBillIds(terminal));
  if (error) throw error;
}

/** Sends every unsent line, then throws if any stayed behind. */
export async function pushUnsyncedTransItems(terminal: Terminal): Promise<void> {
  const { error } = await uploadTransItems(terminal, unsentOf(terminal.db, 'TransItemV2').keys());
  if (error) throw error;
}

/**
 * Sends every unsent bill and line, and says whether the back end has answered for each: by taking it, or by refusing
 * that very row or its bill. Throws when the back end cannot be read or reached.
 */
export async function offerUnsentSales(terminal: Terminal): Promise<boolean> {
  const upload = await openUpload(terminal);
  const isOpen = (id: string) => !upload.refused.has(id);
  const unanswered = () => {
    const lines = unsentOf(terminal.db, 'TransItemV2').all();
    return [...unsentBillIds(terminal), ...billIdsOf(lines.filter(({ id }) => isOpen(id)))].filter(isOpen);
  };
  await sendInTurns(upload, unanswered());
  upload.scope.generation.assertCurrent();
  return unanswered().length === 0;
}
