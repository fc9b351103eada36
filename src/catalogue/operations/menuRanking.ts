import type { Database, DatabaseReader } from '@/core/database';
import { runWhenIdle, type ScheduledWork } from '@/core/idle';
import { createListeners } from '@/core/listeners';
import { type RootState, watchStore } from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import {
  type Arrangement,
  LISTED_PROPERTIES,
  type ListedItem,
  type MenuEntry,
  type MenuFilter,
  rankInSteps,
  rankItems,
} from '../rules/menuOrder';

const ROWS_A_READ = 1000;
/** The longest that a tap has to wait for the ranking, about. */
const SLICE_MS = 8;
/** So many are read and sorted within a blink. */
const MOST_ON_THE_SPOT = 1000;

const listedItems = (db: DatabaseReader) => db.query('ItemV2').select(LISTED_PROPERTIES);

/** Serves until the catalogue has been ranked: a category, or a search across all of them unless it finds too many. */
export function rankOnTheSpot(
  db: DatabaseReader,
  arrangement: Arrangement,
  { categoryNo, search }: MenuFilter,
): MenuEntry[] | undefined {
  if (categoryNo !== 0) return rankItems(listedItems(db).where('categoryNo == $0', categoryNo).all(), arrangement);
  const found = listedItems(db)
    .where('titleName CONTAINS[c] $0', search)
    .slice(0, MOST_ON_THE_SPOT + 1);
  return found.count() > MOST_ON_THE_SPOT ? undefined : rankItems(found.all(), arrangement);
}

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
function watchMenuRanking(
  db: Database,
  arrangement: Arrangement,
  onRanked: (ranked: readonly MenuEntry[]) => void,
): () => void {
  let steps: Generator<void, MenuEntry[]> | undefined;
  let next: ScheduledWork | undefined;
  let isOutdated = true;
  let startedAt = 0;

  // A run is finished even when it is outdated: during a long pull no other would ever end.
  function work() {
    next = undefined;
    if (!db.isOpen) return;
    if (!steps) {
      isOutdated = false;
      startedAt = performance.now();
      steps = readAndRank(db, arrangement);
    }
    const until = performance.now() + SLICE_MS;
    let step = steps.next();
    while (!step.done && performance.now() < until) step = steps.next();
    if (step.done) {
      steps = undefined;
      onRanked(step.value);
    }
    if (steps) next = runWhenIdle(work);
    else if (isOutdated) next = rest(performance.now() - startedAt);
  }

  /** As long as the run took: a long pull wants the same idle slots. */
  function rest(ms: number): ScheduledWork {
    const timer = setTimeout(work, ms);
    return { cancel: () => clearTimeout(timer) };
  }

  const stopWatching = db.onChange('ItemV2', () => {
    isOutdated = true;
    next ??= runWhenIdle(work);
  });
  next = runWhenIdle(work);
  return () => {
    stopWatching();
    next?.cancel();
  };
}

/** The latest ranking, for `useSyncExternalStore`. There is none until the first has ended. */
export const menuRankingOf = perTerminal(() => {
  const listeners = createListeners();
  let ranked: readonly MenuEntry[] | undefined;
  return {
    read: () => ranked,
    subscribe: listeners.add,
    set(next: typeof ranked) {
      ranked = next;
      listeners.tell();
    },
  };
});

/** Keeps the ranking current from the start on, so that the first one is made while the splash shows. */
export function startMenuRanking(terminal: Pick<Terminal, 'db' | 'store'>): () => void {
  const { db, store } = terminal;
  const { set } = menuRankingOf(terminal);
  const arrangementOf = (state: RootState) => state.generalSetting.itemsArrangementType;
  let stopRanking = watchMenuRanking(db, arrangementOf(store.getState()), set);
  const stopWatching = watchStore(store, arrangementOf, (arrangement) => {
    stopRanking();
    set(undefined);
    stopRanking = watchMenuRanking(db, arrangement, set);
  });
  return () => {
    stopWatching();
    stopRanking();
  };
}
