import { isJwtExpiredError, retryOnLostBlob } from '@/core/backend';
import type { Terminal } from '@/core/terminal';
import { wordFailure } from '@/core/wordFailure';
import { currentGeneration } from '../foundations/generation';
import { reportSyncFailure } from '../foundations/syncFailures';
import type { PullOptions, PullPhase } from './pullPhases';
import { askIfSessionLost } from './sessionExpiry';

interface PhasesOptions {
  optionsFor?(task: string): PullOptions;
  /** `running` are the names of the phase's tasks that have not ended yet. */
  onProgress?(progress: { percent: number; running: string[] }): void;
}

/** Below 100 for as long as the run goes on, and for good when something failed. */
export const percentOf = (done: number, all: number) => Math.min(99, Math.round((done / all) * 100));

/** The rule for the tasks of one run: those that meet an expired session share one refresh and get one more try. */
export function createTaskRule(terminal: Terminal) {
  let refresh: Promise<boolean> | undefined;

  async function refreshOrAsk(): Promise<boolean> {
    if (await terminal.backend.refreshBackendSession()) return true;
    await askIfSessionLost(terminal);
    return false;
  }

  return async (task: () => Promise<unknown>): Promise<void> => {
    try {
      await retryOnLostBlob(task);
    } catch (error) {
      if (!isJwtExpiredError(error)) throw error;
      refresh ??= refreshOrAsk();
      if (!(await refresh)) throw error;
      await task();
    }
  };
}

/**
 * Runs all phases, whatever fails, and gives a line for each task that did. Throws `StaleRunError` when the account or
 * the outlet changes meanwhile.
 */
export async function runPhases(
  terminal: Terminal,
  phases: readonly PullPhase[],
  { optionsFor, onProgress }: PhasesOptions = {},
): Promise<string[]> {
  const generation = currentGeneration(terminal);
  const runTask = createTaskRule(terminal);
  const taskCount = phases.flatMap(({ tasks }) => Object.keys(tasks)).length;
  const failures: string[] = [];
  let done = 0;

  for (const phase of phases) {
    const running = new Set(Object.keys(phase.tasks));
    const report = () => onProgress?.({ percent: percentOf(done, taskCount), running: [...running] });
    report();
    await Promise.all(
      Object.entries(phase.tasks).map(async ([name, pull]) => {
        try {
          await runTask(() => {
            generation.assertCurrent();
            return pull(terminal, optionsFor?.(name) ?? {});
          });
        } catch (error) {
          reportSyncFailure(phase.name, name, error);
          failures.push(`${name}: ${wordFailure(error)}`);
        }
        done++;
        running.delete(name);
        report();
      }),
    );
    generation.assertCurrent();
  }
  return failures;
}
