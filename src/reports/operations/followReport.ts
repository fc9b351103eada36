import { runWhenIdle, type ScheduledWork } from '@/core/idle';
import { stopAll } from '@/core/stopAll';
import type { Steps } from '../rules/steps';
import type { ReportScope } from './pieces';
import type { Report, Reporter } from './reports';

/** No further step is begun after this long, so that a tap is answered between two slices. */
const SLICE_MS = 5;
/** Somebody waits for the figures, and on a slow machine the dialog's animation leaves no idle time. */
const SLOT_LIMIT_MS = 0;

export type ReportNews<Figures> =
  { state: 'working' } | { state: 'ready'; figures: Figures } | { state: 'failed'; error: unknown };

export interface FollowedReport {
  /** Out of sight, as it is at first, nothing is worked out. */
  setInSight(isInSight: boolean): void;
  stop(): void;
}

/** Works a report out in slices, and again after its records have changed: once for all changes during a run. */
export function followReport<Figures, Choice>(
  terminal: Reporter,
  report: Report<Figures, Choice>,
  scope: ReportScope & Choice,
  tell: (news: ReportNews<Figures>) => void,
): FollowedReport {
  let run: Steps<Figures> | undefined;
  let slot: ScheduledWork | undefined;
  let isOutdated = true;
  let isInSight = false;

  function advance(): ReportNews<Figures> | undefined {
    const until = performance.now() + SLICE_MS;
    try {
      if (!run) isOutdated = false;
      run ??= report.read(terminal, scope);
      let step = run.next();
      while (!step.done && performance.now() < until) step = run.next();
      return step.done ? { state: 'ready', figures: step.value } : undefined;
    } catch (error) {
      console.error('A report could not be worked out:', error);
      return { state: 'failed', error };
    }
  }

  function work(): void {
    slot = undefined;
    if (!terminal.db.isOpen) return;
    const news = advance();
    if (news) {
      run = undefined;
      tell(news);
    }
    schedule();
  }

  function schedule(): void {
    if (isInSight && (run || isOutdated)) slot ??= runWhenIdle(work, { timeout: SLOT_LIMIT_MS });
  }

  function setInSight(next: boolean): void {
    isInSight = next;
    slot?.cancel();
    slot = undefined;
    if (isInSight && isOutdated) {
      // It may have been hidden for hours: the old figures must not pass for current, nor be printed.
      run = undefined;
      tell({ state: 'working' });
    }
    schedule();
  }

  const listening = report.follows.map((type) =>
    terminal.db.onChange(type, () => {
      isOutdated = true;
      schedule();
    }),
  );
  return { setInSight, stop: stopAll(...listening, () => setInSight(false)) };
}
