import { BILLS_PATH, LINES_PATH } from '@tests/support/twoTerminals';
import {
  type Action,
  HISTORIES,
  isVariant,
  ON_OPEN_BILL,
  ON_PAID_BILL,
  ON_SPLIT_BILL,
  payWhole,
  unlessRefused,
  upload,
} from '@tests/twoTills/actions';
import { miscounts } from '@tests/twoTills/count';
import { openRestaurant, type Restaurant, type Scene } from '@tests/twoTills/restaurant';
import { beforeEach, describe, expect, it, vi } from 'vitest';

// Two tills each do something to one bill that both know, and neither hears of the other before it sends. Every pair is
// played in both orders. MATRIX=all adds the rarer ways to pay and to lose the line; MATRIX="merge out" plays only what
// comes second to the actions that `-t` selects. Unless the line holds, something has become of each open bill before:
// another thing for each pair, or what HISTORY names ("a discount").

const { MATRIX, HISTORY } = process.env;
const SPLIT_PASTS = Object.entries<Action>({
  nothing: HISTORIES.none,
  'a part': HISTORIES['a part'],
  'a cake less': ON_SPLIT_BILL['take one cake off'],
  'a discount': HISTORIES['a discount'],
});
const PASTS = Object.entries(HISTORIES).filter(([name]) => !HISTORY || name === HISTORY);

const losesAnswer =
  (path: string) =>
  ({ world }: Restaurant) => {
    for (const method of ['POST', 'PATCH'] as const) world.addFault({ path, method, kind: 'loseAnswer', times: 1 });
  };

/** What befalls the first upload before the second one begins. */
const LINES: [string, (restaurant: Restaurant, scene: Scene) => void][] = [
  ['holds', () => {}],
  ['breaks after the bill', losesAnswer(BILLS_PATH)],
  ['breaks after the dishes', losesAnswer(LINES_PATH)],
  ['lets the second till overtake', ({ interruptNextWrite, b }, scene) => interruptNextWrite(() => upload(b, scene))],
];

const STARTS: [string, [string, Action][], [string, Action][]][] = [
  ['an open', Object.entries(ON_OPEN_BILL).filter(([name]) => MATRIX || !isVariant(name)), PASTS],
  ['a split', Object.entries(ON_SPLIT_BILL), SPLIT_PASTS],
  ['a paid', Object.entries(ON_PAID_BILL), [['a payment', payWhole]]],
];

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

describe.each(MATRIX ? LINES : LINES.slice(0, 2))('while the line %s,', (line, disturb) => {
  describe.each(STARTS)('on %s bill,', (_start, actions, allPasts) => {
    const seconds = actions.filter(([name]) => !MATRIX || MATRIX === 'all' || MATRIX === name);

    it.skipIf(seconds.length === 0).each(actions)(
      '"%s" goes with all else',
      async (firstName, first) => {
        const restaurant = await openRestaurant();
        const { a, b, staff, world } = restaurant;
        const pasts = line === 'holds' && !HISTORY ? allPasts.slice(0, 1) : allPasts;
        const firstPast = actions.findIndex(([name]) => name === firstName);
        const pastOf = (index: number) => pasts[(firstPast + index) % pasts.length]!;
        const scenes = await restaurant.openScenes(seconds.length, (scene, index) =>
          pastOf(index)[1](a, scene, restaurant),
        );
        const played = seconds.map(([name, second], index) => ({
          name: `${name}" after "${pastOf(index)[0]}`,
          second,
          scene: scenes[index]!,
        }));
        for (const { second, scene } of played) {
          await staff.act(() => unlessRefused(() => first(a, scene, restaurant)));
          await staff.act(() => unlessRefused(() => second(b, scene, restaurant)));
          disturb(restaurant, scene);
          await upload(a, scene);
          world.clearFaults();
          restaurant.interruptNextWrite(undefined);
          await upload(b, scene);
        }
        await restaurant.settle();
        const found = played.map(({ name, scene }) => ({ name, faults: miscounts(restaurant, scene) }));
        const report = found
          .filter(({ faults }) => faults.length > 0)
          .map(({ name, faults }) => [`"${firstName}", then "${name}":`, ...faults].join('\n    '));
        if (report.length > 0) expect.fail(`${report.length} of ${found.length} end wrong.\n${report.join('\n')}`);
      },
      120_000,
    );
  });
});
