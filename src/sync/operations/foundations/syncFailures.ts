import { SupabaseRequestError } from '@/core/backend';
import { logSyncError } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import { causeAmong } from '@/core/wordFailure';
import { i18n } from '@/resources/texts';
import { StaleRunError } from './generation';

/** The log's line for a failed pull, and whether it is worth the log file or only the developer console. */
export type FailureLine = readonly [heading: string, level: 'error' | 'log'];

/** Logs a failure, unless the work merely outlived its account or outlet. */
export function logFailure(heading: string, error: unknown, level: FailureLine[1] = 'error'): void {
  if (!(error instanceof StaleRunError)) console[level](heading, error);
}

export async function withFailureLine<Result>(
  [heading, level]: FailureLine,
  pull: () => Promise<Result>,
): Promise<Result> {
  try {
    return await pull();
  } catch (error) {
    logFailure(heading, error, level);
    throw error;
  }
}

/** Hands a failed task to the crash log, with what groups it with its like. */
export function reportSyncFailure(phase: string, task: string, reason: unknown): void {
  if (reason instanceof StaleRunError) return;
  const error = reason instanceof Error ? reason : new Error(String(reason));
  const tags = { sync_phase: phase, sync_task: task };
  if (!(error instanceof SupabaseRequestError)) {
    logSyncError(error, { tags, fingerprint: ['sync-failure', task, '{{ default }}'] });
    return;
  }
  const { table, status, code, details, hint } = error;
  logSyncError(error, {
    tags: { ...tags, supabase_table: table, http_status: String(status ?? 'none'), postgrest_code: code ?? 'none' },
    contexts: { supabase: { table, status, code, details, hint } },
    fingerprint: ['sync-failure', task, error.reason],
  });
}

export function showSyncFailedNotice(failures: string): void {
  showNotice({ title: causeAmong(failures, i18n.t('notifier.syncFailed')), alertType: 'error' });
}
