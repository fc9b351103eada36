/*
 * Runs the animation views in a real browser page and checks when their players are made, drawn,
 * stopped and destroyed. One program and one page serve all the tests: each test puts a scene on
 * the page through its global `show`, then reads the global `players` list or the DOM until the
 * expected state appears. Because that page is shared, the hook after each test empties the scene,
 * the list and the media settings, and the order of the tests matters where something is loaded
 * once for good.
 */
import { type Program, startProgram } from '@tests/support/program';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { Scene } from './pages/animations';

let program: Program;
let page: Page;

/**
 * Calls `read` again and again until the matcher holds or 15 seconds are up, so `read` has to
 * fetch a fresh value on each call.
 */
const eventually = <T>(read: () => Promise<T>) => expect.poll(read, { timeout: 15_000 });
/**
 * The scene travels as an argument because the function runs inside the page, where variables of
 * the test don't exist.
 */
const showScene = (scene: Scene) => page.evaluate((wanted) => show(wanted), scene);
/**
 * Counts destroyed players too, since they stay in the list until it is emptied after the test.
 */
const playersMade = () => page.evaluate(() => players.length);
/** A destroyed player has no renderer. */
const playersAlive = () => page.evaluate(() => players.filter(({ renderer }) => renderer).length);
/**
 * `naturalWidth` is 0 until an image has loaded, so stills that are still on their way don't
 * count.
 */
const stillsDrawn = () => page.evaluate(() => [...document.images].filter(({ naturalWidth }) => naturalWidth).length);
/**
 * Gives the positions of the views that hold an `svg`; the empty array makes `flatMap` drop the
 * others.
 */
const playingCards = () =>
  page.locator('[data-animation]').evaluateAll((all) => all.flatMap((one, i) => (one.querySelector('svg') ? i : [])));
/**
 * Turns a style such as `90deg` into 90. A missing rotation gives NaN, which fails a check for 0.
 */
const cogAngle = () => page.locator('g > path').evaluate(({ style }) => Number.parseFloat(style.rotate));
const someFrames = () =>
  page.evaluate(async () => {
    // Waits for five frames one after another, so that an animation that is running has had the
    // chance to move.
    for (let frame = 0; frame < 5; frame++) await new Promise(requestAnimationFrame);
  });

beforeAll(async () => {
  program = await startProgram({ entry: 'tests/pages/animations.tsx', development: true });
  page = program.page;
  await page.waitForFunction(() => 'show' in globalThis);
});
afterAll(() => program?.dispose());
afterEach(async () => {
  await showScene({ content: 'nothing' });
  // The scene goes first and its players must be gone before the list is emptied; otherwise a
  // player left alive would drop out of the count unnoticed.
  await eventually(playersAlive).toBe(0);
  // Returns the length because players themselves are no plain data to hand back from the page.
  await page.evaluate(() => players.splice(0).length);
  await page.emulateMedia({ colorScheme: 'light', reducedMotion: 'no-preference' });
  expect(program.readLog()).not.toMatch(/\[(error|warn)/i);
});

// Has to run before any other test shows a view, since the script stays among the loaded resources
// of the shared page.
test('the player is fetched by the first view, not with the page', async () => {
  const isFetched = () =>
    page.evaluate(() => performance.getEntriesByType('resource').some(({ name }) => name.includes('/player-')));
  expect(await isFetched()).toBe(false);
  await showScene({ content: 'card' });
  await eventually(isFetched).toBe(true);
});

test("all nineteen play under the page's content policy, and each moves", async () => {
  await showScene({ content: 'catalogue' });
  await eventually(playersAlive).toBe(19);
  const pictures = () => page.locator('[data-animation]').evaluateAll((all) => all.map((one) => one.innerHTML));
  const first = await pictures();
  // Starts with every position and loses one as soon as its picture differs from the first. A
  // picture needs to differ in just one reading, so a loop that comes round to its start doesn't
  // count against it.
  const unmoved = new Set(first.keys());
  await eventually(async () => {
    for (const [index, picture] of (await pictures()).entries()) {
      expect(picture).not.toContain('NaN');
      if (picture !== first[index]) unmoved.delete(index);
    }
    return [...unmoved];
  }).toEqual([]);
});

test('a long grid has three players, for cards in sight, and starts no more on its way out', async () => {
  await showScene({ content: 'grid' });
  await eventually(stillsDrawn).toBe(397);
  // The grid has 400 cards: 397 show a still and 3 play.
  expect(await playersAlive()).toBe(3);

  await page.locator('main').evaluate((main) => main.scrollTo(0, main.scrollHeight));
  await eventually(async () => (await playingCards()).filter((card) => card > 250).length).toBe(3);

  const madeByLeaving = await page.evaluate(async () => {
    const before = players.length;
    show({ content: 'nothing' });
    // Lets the work queued by the removal run first, so that a player started on the way out would
    // still be counted.
    await new Promise((resolve) => setTimeout(resolve));
    return players.length - before;
  });
  expect(madeByLeaving).toBe(0);
});

test('the cards of a grid give up their players after one pass', async () => {
  await showScene({ content: 'grid' });
  await eventually(playersAlive).toBe(3);
  // Speeds the pass up. When the three players are done their cards fall back to stills, which
  // brings 397 up to 400.
  await page.evaluate(() => players.map((player) => player.setSpeed(4)).length);
  await eventually(stillsDrawn).toBe(400);
});

test('a view takes no touches and keeps its player over renders, but not over a change of scheme', async () => {
  await showScene({ content: 'card' });
  await eventually(playersAlive).toBe(1);
  expect(await page.evaluate(() => document.elementFromPoint(50, 50)?.tagName)).toBe('BUTTON');
  await showScene({ content: 'card' });
  await someFrames();
  expect(await playersMade()).toBe(1);

  await page.emulateMedia({ colorScheme: 'dark' });
  await page.locator('path[stroke^="rgb(152,198,255"]').first().waitFor({ state: 'attached' });
  // Two made and one alive means that the change of scheme replaced the player and destroyed the
  // old one, and no still filled the gap.
  expect([await playersMade(), await playersAlive(), await stillsDrawn()]).toEqual([2, 1, 0]);
});

test('a frozen screen has no player until it comes back', async () => {
  for (const [isHidden, alive] of [
    [false, 1],
    [true, 0],
    [false, 1],
  ] as const) {
    await showScene({ content: 'card', isHidden });
    await eventually(playersAlive).toBe(alive);
  }
});

test('without `loop` the last frame stays', async () => {
  await showScene({ content: 'bump' });
  const states = () => page.evaluate(() => players.map((one) => [one.isPaused, one.currentFrame, one.playSpeed]));
  // The player is paused on frame 23 but stays in place, so the picture remains.
  await eventually(states).toEqual([[true, 23, 2]]);
});

test('when the system asks for less motion, stills stand in and icons rest', async () => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await showScene({ content: 'catalogue' });
  await eventually(stillsDrawn).toBe(19);
  expect(await playersMade()).toBe(0);

  await showScene({ content: 'icon' });
  await someFrames();
  expect(await cogAngle()).toBe(0);
});

test('an icon stops while its screen is hidden, and returns to rest when switched off', async () => {
  await showScene({ content: 'icon' });
  await eventually(cogAngle).toBeGreaterThan(0);
  await showScene({ content: 'icon', isHidden: true });
  await page.locator('main').waitFor({ state: 'hidden' });
  // Frames pass before the first reading too, so that a step already under way when the screen was
  // hidden can't change the angle between the two readings.
  await someFrames();
  const angle = await cogAngle();
  await someFrames();
  expect(await cogAngle()).toBe(angle);

  await showScene({ content: 'icon' });
  // Any angle other than 0 and the one it stopped at shows that the icon is turning again.
  await eventually(async () => ![0, angle].includes(await cogAngle())).toBe(true);
  await showScene({ content: 'icon', animate: false });
  await someFrames();
  expect(await cogAngle()).toBe(0);
});
