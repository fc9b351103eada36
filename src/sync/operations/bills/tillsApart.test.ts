/*
 * Plays random stories on two tills of one restaurant and expects the counts to agree at the end.
 * Each seed draws, for every table, a past and one list of acts per till. Till `a` plays the past
 * as the table's scene opens, then both tills act on it and upload, and the counting comes after
 * all tables.
 */
import { seededRandom } from '@tests/support/seededRandom';
import { type Action, HISTORIES, ON_SPLIT_BILL, unlessRefused, upload } from '@tests/twoTills/actions';
import { miscounts } from '@tests/twoTills/count';
import { openRestaurant } from '@tests/twoTills/restaurant';
import { beforeEach, expect, it, vi } from 'vitest';

// Two tills out of touch serve one table, which often pays in parts. APART_SEEDS=100 plays more tables, and APART_ACTS=2
// lets each till do up to two things to each; hardly one in a hundred of those ends one off in stock.

const SEEDS = Array.from({ length: Number(process.env.APART_SEEDS ?? 4) }, (_, index) => index + 1);
const MOST_ACTS = Number(process.env.APART_ACTS ?? 1);
const TABLES = 30;

const ACTS = Object.entries<Action>(ON_SPLIT_BILL);
const PASTS = Object.entries<Action>(HISTORIES).filter(([name]) => name !== 'a merge');

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  // Vitest runs a function returned from `beforeEach` as the cleanup after each test.
  return () => vi.restoreAllMocks();
});

it.each(SEEDS)(
  'tills that were apart agree on what is paid and to pay (%i)',
  async (seed) => {
    // Stories and upload orders come from this one generator, so an added or moved draw changes
    // what a seed plays.
    const random = seededRandom(seed);
    const acts = () => Array.from({ length: random.between(1, MOST_ACTS) }, () => random.pick(ACTS));
    const stories = Array.from({ length: TABLES }, () => ({ past: random.pick(PASTS), acts: [acts(), acts()] }));
    const restaurant = await openRestaurant();
    const { a, b, staff } = restaurant;
    const scenes = await restaurant.openScenes(TABLES, (scene, index) => stories[index]!.past[1](a, scene, restaurant));
    for (const [index, scene] of scenes.entries()) {
      // Both tills finish their acts before either uploads this table; `number` 0 takes the first
      // list for `a`, 1 the second for `b`.
      for (const [number, till] of [a, b].entries())
        for (const [, act] of stories[index]!.acts[number]!)
          await staff.act(() => unlessRefused(() => act(till, scene, restaurant)));
      for (const till of random.pick([
        [a, b],
        [b, a],
      ]))
        await upload(till, scene);
    }
    await restaurant.settle();
    const report = scenes.flatMap((scene, index) => {
      const { past, acts } = stories[index]!;
      const story = [past[0], ...acts.map((all) => all.map(([name]) => name).join(', '))].join(' | ');
      const faults = miscounts(restaurant, scene);
      return faults.length > 0 ? [[story, ...faults].join('\n    ')] : [];
    });
    // Failing only here lets one run name every wrong table with its story.
    if (report.length > 0) expect.fail(`${report.length} of ${TABLES} end wrong.\n${report.join('\n')}`);
  },
  60_000,
);
