/*
 * Ranks items by name or PLU number, then picks from the ranking the ids that an outlet, a
 * category and a search leave. The ranking is a merge sort written as a generator, so a caller can
 * spread its steps over time or have rankItems run them in one go. The filter reads only the slim
 * ranked entries and keeps their order, so a new search needs no new sort.
 */
import type { ItemV2 } from '@/core/database';
import { compareNatural, type NaturalKey, naturalKey } from './naturalOrder';

export const LISTED_PROPERTIES = ['titleName', 'pluNo', 'categoryNo', 'assignedOutletId'] as const;
export type ListedItem = Pick<ItemV2, 'id' | (typeof LISTED_PROPERTIES)[number]>;

/** All that is needed to say whether the menu lists an item. */
export type MenuEntry = Pick<ItemV2, 'id' | 'categoryNo' | 'assignedOutletId'> & { lowerName: string };

export type Arrangement = 'byName' | 'byPlu';

export interface MenuFilter {
  /** "" for every outlet. */
  outletId: string;
  /** 0 for every category. */
  categoryNo: number;
  search: string;
}

interface Keyed {
  key: NaturalKey;
  entry: MenuEntry;
}

type Compare = (a: Keyed, b: Keyed) => number;

/** So many items are sorted or merged between two pauses. */
const STEP = 500;

const byName: Compare = (a, b) => compareNatural(a.key, b.key);
/**
 * The natural order takes 1a and 1A as equal. Comparing the plain text then puts 1A first,
 * whichever came in first.
 */
const byPlu: Compare = (a, b) => byName(a, b) || Number(a.key.text > b.key.text) - Number(a.key.text < b.key.text);

function* merge(left: Keyed[], right: Keyed[], compare: Compare): Generator<void, Keyed[]> {
  const merged: Keyed[] = [];
  let taken = 0;
  for (const mine of left) {
    // The right half goes first only when strictly smaller. On a tie the left item, which came
    // earlier, wins, and that keeps the whole sort stable.
    for (let other = right[taken]; other && compare(other, mine) < 0; other = right[++taken]) {
      // push returns the new length, so the merge pauses after the 500th item, the 1000th and so
      // on.
      if (merged.push(other) % STEP === 0) yield;
    }
    if (merged.push(mine) % STEP === 0) yield;
  }
  return merged.concat(right.slice(taken));
}

function* sortInSteps(items: readonly ListedItem[], isByName: boolean): Generator<void, Keyed[]> {
  const compare = isByName ? byName : byPlu;
  // 1200 items become two halves of 600 and then four lists of 300, each sorted whole.
  if (items.length > STEP) {
    const half = Math.ceil(items.length / 2);
    const left = yield* sortInSteps(items.slice(0, half), isByName);
    yield;
    return yield* merge(left, yield* sortInSteps(items.slice(half), isByName), compare);
  }
  return items
    .map(({ id, titleName, pluNo, categoryNo, assignedOutletId }) => ({
      key: naturalKey(isByName ? titleName : pluNo),
      entry: { id, categoryNo, assignedOutletId, lowerName: titleName.toLowerCase() },
    }))
    .sort(compare);
}

/** The items in the menu's order, ties as they came. It pauses often, so that a large menu can be ranked unnoticed. */
export function* rankInSteps(items: readonly ListedItem[], arrangement: Arrangement): Generator<void, MenuEntry[]> {
  return (yield* sortInSteps(items, arrangement === 'byName')).map(({ entry }) => entry);
}

export function rankItems(items: readonly ListedItem[], arrangement: Arrangement): MenuEntry[] {
  const steps = rankInSteps(items, arrangement);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

export function listedIds(ranked: readonly MenuEntry[], { outletId, categoryNo, search }: MenuFilter): string[] {
  const words = search.toLowerCase();
  // An item with no outlets assigned is listed at every outlet.
  const isListed = (entry: MenuEntry) =>
    (categoryNo === 0 || entry.categoryNo === categoryNo) &&
    entry.lowerName.includes(words) &&
    (!outletId || entry.assignedOutletId.length === 0 || entry.assignedOutletId.includes(outletId));
  return ranked.filter(isListed).map(({ id }) => id);
}
