import type { Database, DatabaseReader } from '@/core/database';
import { runWhenIdle, type ScheduledWork } from '@/core/idle';
import { type Arrangement, LISTED_PROPERTIES, type ListedItem, type MenuEntry, rankInSteps } from '../rules/menuOrder';

const ROWS_A_READ = 1000;
/** The longest that a tap has to wait for the ranking, about. */
const SLICE_MS = 8;

export const listedItems = (db: DatabaseReader) => db.query('ItemV2').select(LISTED_PROPERTIES);

function* readAndRank(db: DatabaseReader, arrangement: Arrangement): Generator<void, MenuEntry[]> {
  const items: ListedItem[] = [];
  for (let start = 0; items.length === start; start += ROWS_A_READ) {
    const page = listedItems(db).slice(start, start + ROWS_A_READ);
    items.push(...page.all());
    yield;
  }
  return yield* rankInSteps(items, arrangement);
}

/**
 * Ranks the whole catalogue now and after each change of it, in idle slices: sorting 50,000 names at every search would
 * take a quarter of a second and more. Returns the stop.
 */
export function watchMenuRanking(
  db: Database,
  arrangement: Arrangement,
  onRanked: (ranked: readonly MenuEntry[]) => void,
): () => void {
  let steps: Generator<void, MenuEntry[]> | undefined;
  let next: ScheduledWork | undefined;
  let isOutdated = true;

  // A run is finished even when it is outdated: during a long pull no other would ever end.
  function work() {
    next = undefined;
    if (!db.isOpen) return;
    if (!steps) isOutdated = false;
    steps ??= readAndRank(db, arrangement);
    const until = performance.now() + SLICE_MS;
    let step = steps.next();
    while (!step.done && performance.now() < until) step = steps.next();
    if (step.done) {
      steps = undefined;
      onRanked(step.value);
    }
    if (steps || isOutdated) next = runWhenIdle(work);
  }

  const stopWatching = db.onChange('ItemV2', () => {
    isOutdated = true;
    next ??= runWhenIdle(work);
  });
  work();
  return () => {
    stopWatching();
    next?.cancel();
  };
}
