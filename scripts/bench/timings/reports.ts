/*
 * Times the reports at two levels. First it follows a year's category report directly and records
 * how long each stretch of work holds the page. Then it opens each report on the screen and
 * switches between periods, waiting until the section is no longer busy. The last timing opens the
 * order tab while a year is still being worked out, to show whether the till stays quick
 * meanwhile.
 */
import type { Terminal } from '@/core/terminal';
import { followReport } from '@/reports/operations/followReport';
import { SALES_CATEGORY_REPORT } from '@/reports/operations/reports';
import { presetDateRange } from '@/reports/rules/periods';
import { ALL_SALES_CATEGORIES } from '@/reports/rules/salesCategoryReport';
import { find, openTab, painted, type Timing, tap } from '../timing';

const YEAR_LIMIT_MS = 8000;
/** On a loaded machine a year is to give a slow figure, not to end the whole benchmark. */
const GIVE_UP_MS = 300_000;

const chip = (label: string) => find('section[aria-busy] [aria-pressed]', label);

async function workedOut(title: string, label: string): Promise<void> {
  // Both are needed: right after a tap the old figures may still stand there, not busy, while the
  // chip has yet to change.
  await painted(() => chip(label)?.ariaPressed === 'true' && find('section[aria-busy=false]', title), GIVE_UP_MS);
}

async function open(title: string): Promise<void> {
  await openTab('Reports');
  tap(await painted(() => find('button', title)));
  await workedOut(title, 'Today');
  // The screen before it slides away.
  await painted(() => document.getAnimations().length === 0);
}

async function choose(title: string, label: string): Promise<void> {
  tap(chip(label));
  await workedOut(title, label);
}

const slices: number[] = [];

/** A year of the report that reads most. A slice lasts from its first step to the end of that task. */
function timeSlices(terminal: Terminal): Promise<void> {
  let isInSlice = false;
  const timed: typeof SALES_CATEGORY_REPORT = {
    follows: [],
    *read(...args) {
      const steps = SALES_CATEGORY_REPORT.read(...args);
      for (;;) {
        const begun = performance.now();
        if (!isInSlice) {
          // The microtask runs when the synchronous code now running has ended. Three steps taken
          // in a row therefore give one figure, since isInSlice keeps the second and third from
          // queueing another.
          queueMicrotask(() => {
            slices.push(performance.now() - begun);
            isInSlice = false;
          });
        }
        isInSlice = true;
        const step = steps.next();
        if (step.done) return step.value;
        // Gives way wherever the report itself does, so the follower can still decide when to
        // pause.
        yield;
      }
    },
  };
  const outletId = terminal.store.getState().generalSetting.selectedOutlet_id;
  const scope = {
    outletId,
    range: presetDateRange('1Y'),
    countsTestBills: false,
    salesCategoryId: ALL_SALES_CATEGORIES,
  };
  return new Promise((resolve, reject) =>
    followReport(terminal, timed, scope, (news) => {
      if (news.state === 'ready') resolve();
      if (news.state === 'failed') reject(news.error);
    }).setInSight(true),
  );
}

/**
 * The smallest slice that at least this share does not exceed: of 40 slices, 0.95 gives the 38th
 * in order and 1 the longest. With no slices it gives 0.
 */
const sliceAt = (share: number) => slices.toSorted((a, b) => a - b)[Math.ceil(share * slices.length) - 1] ?? 0;

const TITLES = ['Sales Report', 'Sales Category Report', 'Items Report', 'Cost & Profit Report', 'Staff Sales Report'];

/**
 * The order counts. The second timing runs nothing and reads the slices the first has left, and
 * each year timing uses the report that the "today" timing before it opened.
 */
export const TIMINGS: Timing[] = [
  { name: "reports: a year's longest slice", limitMs: 30, rounds: 1, run: timeSlices, figureMs: () => sliceAt(1) },
  { name: 'reports: 19 of 20 slices are within', limitMs: 30, rounds: 1, run() {}, figureMs: () => sliceAt(0.95) },
  ...TITLES.flatMap((title): Timing[] => [
    {
      name: `reports: ${title}, today`,
      limitMs: 100,
      rounds: 5,
      setUp: () => open(title),
      // Moves off 'Today', so that choosing it in the run is a real change of period.
      prepare: () => choose(title, '1D'),
      run: () => choose(title, 'Today'),
    },
    { name: `reports: ${title}, a year`, limitMs: YEAR_LIMIT_MS, rounds: 1, run: () => choose(title, '1Y') },
  ]),
  {
    name: 'reports: the order tab opened while a year is worked out',
    limitMs: 50,
    rounds: 1,
    async prepare() {
      // The last of the titles, still open from the timing before.
      await choose('Staff Sales Report', 'Today');
      tap(chip('1Y'));
      tap(await painted(() => find('[role=dialog] button', 'Close')));
      // The dialog must be gone and the section still busy, or the tab would open with no work
      // going on behind it.
      await painted(() => !find('[role=dialog]') && find('section[aria-busy=true]'));
    },
    run: () => openTab('Order'),
  },
];
