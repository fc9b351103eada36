import type { Terminal } from '@/core/terminal';
import { waitAtMost } from '@/core/timers';
import { type CompanyScope, openCompanyScope } from './companyScope';
import { logFailure } from './syncFailures';

/** A guest stands at the till meanwhile. */
export const ANSWER_LIMIT_MS = 5000;

/** Null when there is no answer in time. The request's own limit does not cover a renewal of the session before it. */
export async function askInTime<Answer>(terminal: Terminal, question: (scope: CompanyScope) => Promise<Answer | null>) {
  if (!terminal.backend.isAppOnline()) return null;
  try {
    return (await waitAtMost(ANSWER_LIMIT_MS, openCompanyScope(terminal).then(question))) ?? null;
  } catch (error) {
    logFailure('The back end gave no answer at the till:', error, 'log');
    return null;
  }
}
