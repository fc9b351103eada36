import { SupabaseRequestError } from '@/core/backend';
import { logSyncError } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import { StaleRunError } from './generation';

/** Logs a failure, unless the work merely outlived its account or outlet. */
export function logFailure(heading: string, error: unknown): void {
  if (!(error instanceof StaleRunError)) console.error(heading, error);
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

export function showSyncFailedNotice(): void {
  showNotice({ title: i18n.t('notifier.syncFailed'), alertType: 'error' });
}
