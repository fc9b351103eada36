/*
 * Times the order screen: searching the menu, ranking it, changing category and adding a dish to
 * the bill. The timings build on one another. The first opens a bill of up to 100 lines, the
 * searches follow, and the category timing clears the search before it starts. The tap timing and
 * the opening of the long bill are exported for other timings that need the same screen.
 */
import { menuRankingOf } from '@/catalogue/operations/menuRanking';
import { ENABLE_QUICK_SERVICE_MODE, RESET_SEARCH_ITEM_FILTER, SET_SEARCH_ITEM_FILTER } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { addToCart, deleteAllCartItems, submitCart } from '@/sales/operations/cart';
import { find, openTab, painted, type Timing, tap } from '../timing';

const LINES_ON_BILL = 100;

const TILES = '[aria-label=Menu] button';
const PILLS = '[aria-label=Categories] [aria-pressed]';
const nth = (selector: string, index: number) => [...document.querySelectorAll<HTMLElement>(selector)].at(index);
/**
 * Undefined while no tile is drawn, which the category timing below relies on.
 */
const firstTileName = () => nth(TILES, 0)?.ariaLabel;

const lineOf = (name: string) => find('[aria-label=Items] > li', name);

const searchFor = ({ store }: Terminal, text: string) =>
  store.dispatch(SET_SEARCH_ITEM_FILTER({ searchItemFilterInput: text }));

/** The benchmark skips the splash, under which the menu is ranked. */
export const menuIsRanked = (terminal: Terminal) => painted(menuRankingOf(terminal).read);

/**
 * Leaves the order tab open on a submitted bill with one line for each of the first 100 dishes of
 * category 77, or fewer if the category has fewer.
 */
export async function openLongBill(terminal: Terminal): Promise<void> {
  const { db, store } = terminal;
  store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
  await openTab('Order');
  // The bill comes from the state after the tab has opened, and the lines can be added once its id
  // is there.
  const billId = await painted(() => store.getState().openTrans.transactionId);
  const itemIds = db.query('ItemV2').where('categoryNo == 77').slice(0, LINES_ON_BILL).keys();
  for (const itemId of itemIds) addToCart(terminal, { itemId, qty: 1 });
  submitCart(terminal, billId);
}

/**
 * Has no set-up of its own: whoever uses it must first have the menu on the screen with a bill
 * open. The cart is emptied before each round, as a line left from an earlier tap on the same dish
 * would end the wait at once.
 */
export const TAP_TO_PAINTED_LINE: Timing = {
  name: 'ordering: tap to painted line',
  limitMs: 50,
  prepare: deleteAllCartItems,
  async run(_terminal, round) {
    // Goes round the first ten tiles: round 10 taps the first one again.
    const tile = nth(TILES, round % 10);
    tap(tile);
    await painted(() => lineOf(tile?.ariaLabel ?? ''));
  },
};

export const TIMINGS: Timing[] = [
  {
    name: 'ordering: first search, straight after the start',
    limitMs: 500,
    rounds: 1,
    setUp: openLongBill,
    async run(terminal) {
      searchFor(terminal, 'number 4321');
      await painted(() => firstTileName() === 'Dish number 4321');
    },
  },
  {
    name: 'ordering: rest of the ranking, without a splash',
    limitMs: 4000,
    rounds: 1,
    run: menuIsRanked,
  },
  {
    name: 'ordering: search result after the typing pause',
    limitMs: 50,
    async run(terminal, round) {
      searchFor(terminal, `number ${round + 1}`);
      // The whole name is compared, so for "number 1" a first tile called "Dish number 10" does
      // not count.
      await painted(() => firstTileName() === `Dish number ${round + 1}`);
    },
  },
  {
    name: 'ordering: change of category',
    limitMs: 50,
    setUp: ({ store }) => store.dispatch(RESET_SEARCH_ITEM_FILTER()),
    async run(_terminal, round) {
      const before = firstTileName();
      // Round 0 presses the sixth pill, round 1 the seventh, so each round moves to another
      // category.
      tap(nth(PILLS, round + 5));
      // The first check passes over a moment without tiles, when the name also differs from the
      // one before.
      await painted(() => firstTileName() && firstTileName() !== before);
    },
  },
  TAP_TO_PAINTED_LINE,
];
