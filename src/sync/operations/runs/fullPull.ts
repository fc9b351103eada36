import { formatErrorMessage } from '@/core/errors';
import { runAfterFrames } from '@/core/idle';
import type { Terminal } from '@/core/terminal';
import { wordFailure } from '@/core/wordFailure';
import type { BillPullOptions } from '../bills/billPull';
import { currentGeneration, StaleRunError } from '../foundations/generation';
import { leftOutRows } from '../foundations/leftOutRows';
import { type CursorPlace, isReconcileDue, markReconciled } from '../foundations/syncCursors';
import { logFailure, reportSyncFailure } from '../foundations/syncFailures';
import { BACK_OFFICE_PHASES, BOOTSTRAP_PULLS, PULL_PHASES, RECONCILE_PHASES } from './pullPhases';
import { createTaskRule, percentOf, runPhases } from './runPhases';

// None of the runs here ever rejects.

/** What a screen shows of a run. */
export interface SyncRunState {
  isLoadingSync: boolean;
  /** 100 only when everything was read. */
  percentLoadingSync: number;
  /** Also set when all was read, but some of it made no sense. */
  hasErrorSync: boolean;
  errorMsgSync: string;
  /** The name of a task that is under way, or "". */
  currentTask: string;
}

export const NO_RUN: SyncRunState = {
  isLoadingSync: false,
  percentLoadingSync: 0,
  hasErrorSync: false,
  errorMsgSync: '',
  currentTask: '',
};

export interface RunOptions {
  /** Leaves `isLoadingSync` set at the end, for a dialog that shows the result. */
  keepModalOpenOnResult?: boolean;
  onState?(changes: Partial<SyncRunState>): void;
}

export interface FullPullOptions extends RunOptions {
  /** Of bills and lines only the last days, and no reconcile. */
  recentTransactionsOnly?: boolean;
  forceFullReconcile?: boolean;
  newPicturesOnly?: boolean;
  /** For the first sync: where a task goes on, and who hears of its pages. */
  resume?(task: string): Pick<BillPullOptions, 'after' | 'onProgress'>;
}

const BOOTSTRAP_STEP_PAUSE_MS = 50;

export function placeOf({ store }: Pick<Terminal, 'store'>): CursorPlace {
  const { outletAuth, generalSetting } = store.getState();
  return { schema: outletAuth.companySchema.trim(), outletId: generalSetting.selectedOutlet_id };
}

interface RunResult {
  isComplete: boolean;
  /** What went wrong, or "". */
  problems: string;
}

/** Keeps the run state around `work`. */
async function showRun(terminal: Terminal, options: RunOptions, work: () => Promise<RunResult>): Promise<boolean> {
  const { keepModalOpenOnResult = false, onState } = options;
  if (!placeOf(terminal).schema) return false;
  const isOnline = terminal.backend.isAppOnline();
  onState?.({ ...NO_RUN, isLoadingSync: isOnline });
  if (!isOnline) return false;

  const { isComplete, problems } = await work().catch((error) => ({
    isComplete: false,
    problems: wordFailure(error) || 'Unknown Error',
  }));
  onState?.({
    ...(isComplete && { percentLoadingSync: 100 }),
    ...(problems && { hasErrorSync: true, errorMsgSync: problems }),
    currentTask: '',
    isLoadingSync: keepModalOpenOnResult,
  });
  return isComplete;
}

async function pullEverything(terminal: Terminal, options: FullPullOptions): Promise<RunResult> {
  const { recentTransactionsOnly: recentOnly, forceFullReconcile, newPicturesOnly, resume, onState } = options;
  const [place, generation] = [placeOf(terminal), currentGeneration(terminal)];
  const fullReconcile = !recentOnly && (forceFullReconcile || (await isReconcileDue(terminal, place)));
  generation.assertCurrent();
  const failures = await runPhases(terminal, PULL_PHASES, {
    optionsFor: (task) => ({ recentOnly, fullReconcile, newPicturesOnly, ...resume?.(task) }),
    onProgress: ({ percent, running }) => onState?.({ percentLoadingSync: percent, currentTask: running[0] ?? '' }),
  });
  const leftOut = leftOutRows(terminal);
  if (failures.length > 0) return { isComplete: false, problems: ['Sync failed.', ...failures, ...leftOut].join('\n') };
  if (!recentOnly && place.outletId) {
    generation.assertCurrent();
    terminal.db.write((tx) => tx.upsert('SyncedOutlet', { outletId: place.outletId }));
  }
  if (fullReconcile) await markReconciled(terminal, place);
  return { isComplete: true, problems: leftOut.join('\n') };
}

/**
 * The full pull. True when every task succeeded; a failed one stops no other. Rows that no terminal can use make no
 * task fail, or they would keep a new terminal from its first sale: the run state names them.
 */
export function handleSyncDataSupabase(terminal: Terminal, options: FullPullOptions = {}): Promise<boolean> {
  return showRun(terminal, options, () =>
    pullEverything(terminal, options).catch((error) => {
      reportSyncFailure('sync', 'handleSyncDataSupabase', error);
      throw error;
    }),
  );
}

/** The menu and the settings, after an outage. Failures only reach the log. */
export async function handleSyncItemListSupabase(terminal: Terminal): Promise<void> {
  if (!placeOf(terminal).schema || !terminal.backend.isAppOnline()) return;
  const options = { optionsFor: () => ({ newPicturesOnly: true }) };
  await runPhases(terminal, BACK_OFFICE_PHASES, options).catch((error) => logFailure('Item list sync error:', error));
}

/** Once a day three years of bills and members' entries are compared, for those that changed without a notice. */
export async function reconcileIfDue(terminal: Terminal): Promise<void> {
  const [place, generation] = [placeOf(terminal), currentGeneration(terminal)];
  try {
    if (!(await isReconcileDue(terminal, place))) return;
    generation.assertCurrent();
    const failures = await runPhases(terminal, RECONCILE_PHASES, { optionsFor: () => ({ fullReconcile: true }) });
    if (failures.length === 0) await markReconciled(terminal, place);
  } catch (error) {
    logFailure('Reconcile error:', error);
  }
}

/** The pull that the operator's login needs. The first failure ends it. */
export function handleBootstrapAuthSyncSupabase(terminal: Terminal, options: RunOptions = {}): Promise<boolean> {
  const accountNow = () => terminal.store.getState().outletAuth.outletToken;
  const account = accountNow();
  const runTask = createTaskRule(terminal);

  // The login screen selects an outlet as soon as it has some, and that ends the generation of the pull under way.
  async function pullPastOutletChoice(pull: (terminal: Terminal) => Promise<void>): Promise<void> {
    if (accountNow() !== account || !terminal.db.isOpen) throw new StaleRunError();
    try {
      await pull(terminal);
    } catch (error) {
      if (!(error instanceof StaleRunError)) throw error;
      await pullPastOutletChoice(pull);
    }
  }

  return showRun(terminal, options, async () => {
    for (const [index, pull] of BOOTSTRAP_PULLS.entries()) {
      const failure = await runTask(() => pullPastOutletChoice(pull)).then(() => '', formatErrorMessage);
      options.onState?.({ percentLoadingSync: percentOf(index + 1, BOOTSTRAP_PULLS.length) });
      await new Promise<void>((resolve) => runAfterFrames(resolve, BOOTSTRAP_STEP_PAUSE_MS));
      if (failure) return { isComplete: false, problems: failure };
    }
    return { isComplete: true, problems: '' };
  });
}
