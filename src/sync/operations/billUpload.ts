import type { Terminal } from '@/core/terminal';
import { findEmptyAutoTableDraft } from '@/sales/operations/quickDrafts';
import { inBillTurn } from './billTraffic';
import { openCompanyScope } from './companyScope';
import { currentGeneration } from './generation';
import { sendBillLines } from './sendBillLines';
import { sendBills, type Upload } from './sendBills';

export interface UploadResult {
  /** Those of the given ids that the back end took. */
  data: string[];
  /** The first failure, or null. What failed stays unsent for the next push. */
  error: unknown;
}

export interface UploadOptions {
  /** Sends also what counts as uploaded already. */
  force?: boolean;
}

const CHUNK_SIZE = 100;
const LINE_RETRY_MS = 2000;

async function uploadInChunks(
  terminal: Terminal,
  ids: readonly string[],
  send: (upload: Upload, chunk: readonly string[]) => Promise<void>,
): Promise<UploadResult> {
  const accepted = new Set<string>();
  const failures: unknown[] = [];
  try {
    const upload = { terminal, scope: await openCompanyScope(terminal), accepted, failures };
    for (let start = 0; start < ids.length; start += CHUNK_SIZE) {
      await inBillTurn(terminal, () => send(upload, ids.slice(start, start + CHUNK_SIZE)));
    }
  } catch (error) {
    failures.push(error);
  }
  return { data: ids.filter((id) => accepted.has(id)), error: failures[0] ?? null };
}

/** Uploads bills as they are when their turn comes; test bills never. Never throws. */
export function uploadTransactions(terminal: Terminal, ids: readonly string[], options: UploadOptions = {}) {
  return uploadInChunks(terminal, ids, (upload, chunk) => sendBills(upload, chunk, options.force));
}

/** As `uploadTransactions`, for lines, with one more attempt after a failure. */
export async function uploadTransItems(
  terminal: Terminal,
  ids: readonly string[],
  options: UploadOptions = {},
): Promise<UploadResult> {
  const generation = currentGeneration(terminal);
  const attempt = () => uploadInChunks(terminal, ids, (upload, chunk) => sendBillLines(upload, chunk, options.force));
  const first = await attempt();
  if (!first.error) return first;
  await new Promise((resolve) => setTimeout(resolve, LINE_RETRY_MS));
  if (!generation.isCurrent()) return first;
  const { data, error } = await attempt();
  return { data: [...new Set([...first.data, ...data])], error };
}

const UNSENT = 'synced == false AND isTest != true';

function unsentBillIds({ db, store }: Pick<Terminal, 'db' | 'store'>): string[] {
  const ids = db.query('TransactionV2').where(UNSENT).keys();
  // With table service, an auto-numbered bill without lines is a seated table and not a draft.
  if (!store.getState().generalSetting.isEnabled_quickServiceMode) return ids;
  return ids.filter((id) => !findEmptyAutoTableDraft(db, id));
}

export function unsentLines({ db }: Pick<Terminal, 'db'>) {
  return db.query('TransItemV2').where(UNSENT);
}

/** Whether a push of bills or lines would have anything to send. */
export function hasUnsentSales(terminal: Pick<Terminal, 'db' | 'store'>): boolean {
  return unsentLines(terminal).exists() || unsentBillIds(terminal).length > 0;
}

/** Sends every unsent bill but empty drafts, then throws if any stayed behind. */
export async function pushUnsyncedTransactions(terminal: Terminal): Promise<void> {
  const { error } = await uploadTransactions(terminal, unsentBillIds(terminal));
  if (error) throw error;
}

/** Sends every unsent line, then throws if any stayed behind. */
export async function pushUnsyncedTransItems(terminal: Terminal): Promise<void> {
  const { error } = await uploadTransItems(terminal, unsentLines(terminal).keys());
  if (error) throw error;
}
