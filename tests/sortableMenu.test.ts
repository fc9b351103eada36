/*
 * Drags dishes about in a category of 2000 and checks that the new order holds on the screen,
 * after a restart and in the stored values. One terminal is closed and restarted with another
 * layout between the stages, while its folder carries the order along. The first drag uses the
 * mouse in the sortable list and the second a finger in the sortable grid. The plain grid then has
 * to ignore both.
 */
import { demoId, type Standins } from '@standins/index';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { ITEM_LAYOUT } from '@/ordering/rules/menuLayout';
import { changeStoredSlice, storeValues } from '../scripts/storedValues';
import { runTerminal } from './support/runningTerminal';
import { button, centreOf, eventually, field, tap } from './support/steps/anyScreen';
import { badgeOf, listedItems, openCategory, QUICK_SERVICE, searchFor, tapItem, tile } from './support/steps/menu';
import { startTestStandins } from './support/terminal';

const dish = (number: number) => `Dish ${number}`;
/**
 * The id follows from the name alone, so stored ids can be compared without looking the dishes up.
 */
const idOf = (number: number) => demoId('item', dish(number));
const firstThree = async (page: Page) => (await listedItems(page)).slice(0, 3);
const lifted = (page: Page) => page.locator('[data-lifted=true]');

async function withBanquet(count: number): Promise<Standins> {
  const world = await startTestStandins();
  // The new rows are copies of existing ones, so each column has a plausible value. The number 77
  // ties the dishes to their category.
  const [category] = world.rows(world.demo, 'categories');
  const [item] = world.rows(world.demo, 'items');
  world.seed(world.demo, 'categories', [
    { ...category, id: demoId('category', 'Banquet'), category_no: 77, name: 'Banquet' },
  ]);
  const dishes = Array.from({ length: count }, (_, index) => {
    const name = dish(index + 1);
    return { ...item, id: demoId('item', name), title_name: name, plu_no: `B${index}`, category_id_int: 77 };
  });
  world.seed(world.demo, 'items', dishes);
  return world;
}

/** Holds the item with a real finger until it lifts. */
async function lift(page: Page, name: string) {
  const screen = await page.context().newCDPSession(page);
  await screen.send('Input.dispatchTouchEvent', {
    type: 'touchStart',
    touchPoints: [await centreOf(tile(page, name))],
  });
  // The finger rests until the tile lifts. A move before that would not yet drag it.
  await lifted(page).waitFor({ state: 'attached' });
  return {
    async moveTo({ x, y }: { x: number; y: number }) {
      // Three moves end exactly on the target, coming from 2 pixels and then 1 pixel below it, so
      // the drag gets more than a single event.
      for (const step of [2, 1, 0]) {
        await screen.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x, y: y + step }] });
      }
    },
    drop: () => screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
  };
}

test('an order made by dragging outlasts a restart, in both sortable layouts and not in the plain grid', async () => {
  const state = { generalSetting: QUICK_SERVICE, displaySettings: { itemLayoutType_id: ITEM_LAYOUT.sortableList } };
  let terminal = await runTerminal({ world: await withBanquet(2000), state });
  let { page } = terminal;
  async function restartIn(itemLayoutType_id: number) {
    // The layout is written between the two runs, so the new run finds it when it starts.
    await terminal.closeWindow();
    await storeValues(terminal.folder, { displaySettings: { itemLayoutType_id } });
    terminal = await terminal.restart();
    // The old page went with its window, so every later step needs the new one.
    ({ page } = terminal);
    await openCategory(page, 'Banquet');
  }

  // What a search finds is in no order of an earlier one, and the switch ends it.
  await searchFor(page, 'Dish 1999');
  await eventually(() => listedItems(page)).toEqual([dish(1999)]);
  await searchFor(page, 'Dish 199');
  // The search matches 199 and 1990 to 1999, and the first three show that the results keep the
  // menu's order.
  await eventually(() => firstThree(page)).toEqual([199, 1990, 1991].map(dish));
  await tap(page, 'Draggable');
  await field(page, 'Search').and(page.locator('input')).waitFor({ state: 'detached' });
  await openCategory(page, 'Banquet');

  await tapItem(page, dish(2));
  await eventually(() => badgeOf(page, dish(2))).toBe('1');
  // Noted before the drag, since dish 1 moves away from this place.
  const top = await centreOf(tile(page, dish(1)));
  await tile(page, dish(3)).hover();
  await page.mouse.down();
  await lifted(page).waitFor({ state: 'attached' });
  await page.mouse.move(top.x, top.y, { steps: 5 });
  // Letting go before dish 1 has given way could leave the order as it was.
  await eventually(async () => (await centreOf(tile(page, dish(1)))).y).toBeGreaterThan(top.y + 40);
  await page.mouse.up();
  await eventually(() => firstThree(page)).toEqual([3, 1, 2].map(dish));
  // Dish 2 was tapped and has its badge, but the drag must not count as a tap that orders dish 3.
  expect(await badgeOf(page, dish(3))).toBe('');

  await restartIn(ITEM_LAYOUT.sortableGrid);
  await eventually(() => firstThree(page)).toEqual([3, 1, 2].map(dish));
  await tap(page, 'Draggable');
  // The click is forced, so Playwright does not wait for the tile to be steady and uncovered. It
  // must leave the dragging mode on.
  await tile(page, dish(2)).click({ force: true });
  expect(await button(page, 'Draggable').getAttribute('aria-pressed')).toBe('true');

  // At the lower edge the list scrolls until the tile's own row is long gone.
  const pane = (await page.getByRole('list', { name: 'Menu', exact: true }).locator('..').boundingBox())!;
  const finger = await lift(page, dish(1));
  await finger.moveTo({ x: pane.x + 100, y: pane.y + pane.height - 8 });
  await lifted(page).waitFor({ state: 'detached' });
  // Fewer than 150 of the 2000 dishes are in the page at a time, which is why the lifted tile
  // could vanish from it while the list scrolled.
  expect((await listedItems(page)).length).toBeLessThan(150);
  await finger.moveTo({ x: pane.x + 100, y: pane.y + pane.height / 2 });
  // The tile that the finger first touched is gone, and the drop still has to land where the
  // finger is.
  await finger.drop();
  await eventually(() => listedItems(page)).toContain(dish(1));
  expect(await badgeOf(page, dish(1))).toBe('');

  await restartIn(ITEM_LAYOUT.grid);
  await eventually(() => firstThree(page)).toEqual([1, 2, 3].map(dish));
  await terminal.closeWindow();
  await changeStoredSlice(terminal.folder, 'resortItem', ({ items }) => {
    // The first drag made 3, 1, 2 and the second took dish 1 far down, which leaves 3, 2, 4 in
    // front. The full length shows that the dishes outside the visible part are stored as well.
    const ids = items[77]?.map(({ id }) => id) ?? [];
    expect(ids.slice(0, 3)).toEqual([3, 2, 4].map(idOf));
    expect(ids.indexOf(idOf(1))).toBeGreaterThan(30);
    expect(ids).toHaveLength(2000);
    expect(items[0]).toBeUndefined();
    return undefined;
  });
}, 240_000);
