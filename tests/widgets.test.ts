/*
 * Drives a gallery of widgets in a real browser and checks what a person would notice: what lies
 * on top, where the focus is, what a key, click or touch does. One program and one page serve the
 * whole run, so a scheme, a switch or an open dialog left by one test is still there for the next.
 * Tests therefore close their dialogs at the end, since the click before each test has to reach
 * the gallery's navigation. Small helpers read the state of the page, and polling wraps those
 * reads wherever the page needs time to settle.
 */
import { measureContrast } from '@tests/support/contrast';
import { type Program, startProgram } from '@tests/support/program';
import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';

let program: Program;
let page: Page;

/**
 * Repeats the read until the matcher holds or 15 seconds have passed, which overrides the 10
 * seconds of the Vitest config. The matcher returns a promise, so a call without `await` would
 * check nothing in time.
 */
const eventually = <T>(read: () => Promise<T>) => expect.poll(read, { timeout: 15_000 });
/**
 * Without `exact` a name also matches as part of a longer one: 'Dialog' would find 'Dialogs' too,
 * and a click on two matches fails.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Reads at once, without waiting, and gives an empty array when nothing is open. A dialog that has
 * lost `data-open` no longer counts, even while its element is still in the document.
 */
const openDialogs = () => page.locator('[role=dialog][data-open] h2').allTextContents();
/**
 * An element contains itself, so this holds for a focused button as well as for a dialog with the
 * focus somewhere inside.
 */
const holdsFocus = (place: Locator) => place.evaluate((element) => element.contains(document.activeElement));
const styleOf = (place: Locator, name: string) =>
  place.evaluate((element, property) => getComputedStyle(element).getPropertyValue(property), name);

/** Whether a finger on the middle of the element would hit it. */
const isOnTop = (place: Locator) =>
  place.evaluate((element) => {
    // Both calls use viewport coordinates. A middle outside the viewport yields null, and
    // `contains(null)` is false, so something scrolled out of sight counts as not on top.
    const { x, y, width, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });

async function pressKeys(...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key);
}

async function openForm() {
  await button('Dialogs').click();
  await button('Form').click();
  const form = page.locator('[role=dialog]', { hasText: 'Device Details' });
  // Keys go to whatever has the focus, so callers may press them only once the form has taken it.
  await eventually(() => holdsFocus(form.locator('label'))).toBe(true);
  return form;
}

beforeAll(async () => {
  program = await startProgram({ entry: 'tests/pages/gallery.tsx', development: true });
  page = program.page;
  // The click at (20, 660) on the backdrop relies on this size: it lands 20 pixels from the left
  // and bottom edges.
  await page.setViewportSize({ width: 1024, height: 680 });
});
// `program` is still undefined if the start failed; the `?.` keeps that first error from being
// joined by a second one.
afterAll(() => program?.dispose());
beforeEach(() => button('Buttons').click());

test('Escape and the backdrop close only what is on top, and the focus goes back step by step', async () => {
  await openForm();
  // Both ways run against the same open form. Each round must close the question alone and put the
  // focus back on 'Delete', which leaves things ready for the next round.
  for (const dismiss of [() => pressKeys('Escape'), () => page.mouse.click(20, 660)]) {
    await button('Delete').click();
    const question = page.getByRole('dialog', { name: 'Are You Sure?' });
    await eventually(() => isOnTop(question)).toBe(true);
    await dismiss();
    await eventually(openDialogs).toEqual(['Device Details']);
    await eventually(() => holdsFocus(button('Delete'))).toBe(true);
  }

  await page.getByRole('dialog').getByRole('combobox').click();
  await eventually(() => isOnTop(page.getByRole('option').nth(2))).toBe(true);
  await pressKeys('Escape');
  await page.getByRole('listbox').waitFor({ state: 'hidden' });
  // Read once, after the list has gone: the Escape that closed the list must not have reached the
  // form as well.
  expect(await openDialogs()).toEqual(['Device Details']);

  await pressKeys('Escape');
  await eventually(openDialogs).toEqual([]);
  await eventually(() => holdsFocus(button('Form'))).toBe(true);
});

test('two dialogs that close together leave the screen usable', async () => {
  await openForm();
  await button('Delete').click();
  await button('Confirm').click();
  await eventually(openDialogs).toEqual([]);
  // 'Delete' disappears along with the form, so the focus has to go back to the button that opened
  // the first dialog.
  await eventually(() => holdsFocus(button('Form'))).toBe(true);
});

test('the focus cannot leave a dialog, and a stray Enter confirms nothing', async () => {
  await button('Dialogs').click();
  await button('ConfirmationModal').click();
  const question = page.getByRole('dialog');
  await eventually(() => holdsFocus(question)).toBe(true);
  await pressKeys('Enter');
  expect(await openDialogs()).toHaveLength(1);

  // The third Tab wraps from the last button to the first, and Shift+Tab wraps back again. The
  // round ends on 'Cancel', so the Enter after it must close the dialog without accepting.
  for (const [key, name] of [
    ['Tab', 'Confirm'],
    ['Tab', 'Cancel'],
    ['Tab', 'Confirm'],
    ['Shift+Tab', 'Cancel'],
  ] as const) {
    await pressKeys(key);
    await eventually(() => holdsFocus(button(name))).toBe(true);
  }
  await pressKeys('Enter');
  await eventually(openDialogs).toEqual([]);
  expect(await page.getByText('Accepted').count()).toBe(0);

  await button('SmallConfirmationModal').click();
  // Here 'Cancel' comes first. Three steps wrap round to it again, so the last Enter presses
  // 'Cancel'.
  for (const name of ['Cancel', 'Confirm', 'Cancel']) {
    await pressKeys('Tab');
    await eventually(() => holdsFocus(button(name))).toBe(true);
  }
  await pressKeys('Enter');
});

test('banners lie above a dialog, under those of the kitchen, and tapping them leaves the dialog as it was', async () => {
  const form = await openForm();
  await button('Raise banners').click();
  const banner = page.getByRole('alert').getByRole('button');
  await banner.waitFor();
  const ofKitchen = button('Of the kitchen');
  expect(await isOnTop(ofKitchen)).toBe(true);
  // Compares top edges: with the kitchen's banner at 10, the other must begin below 40.
  expect((await banner.boundingBox())!.y).toBeGreaterThan((await ofKitchen.boundingBox())!.y + 30);
  await ofKitchen.click();
  await banner.click();
  await banner.waitFor({ state: 'detached' });
  expect(await openDialogs()).toEqual(['Device Details']);
  expect(await holdsFocus(form)).toBe(true);
  await pressKeys('Escape');
});

test('a banner keeps to the height of a header until it is tapped, and lets taps through that are not meant for it', async () => {
  await button('Banners').click();
  const longTexts = page.getByRole('switch', { name: 'Long texts' });
  await longTexts.click();
  await button('error').click();
  const banner = page.getByRole('alert').getByRole('button');
  const end = () => banner.evaluate((element) => element.getBoundingClientRect().bottom);
  await eventually(() => isOnTop(banner)).toBe(true);
  expect(await end()).toBeLessThanOrEqual(60);
  await banner.click();
  // The first tap unfolds the long text past the 60 pixels, and the second one dismisses the
  // banner.
  await eventually(end).toBeGreaterThan(60);
  await banner.click();
  await banner.waitFor({ state: 'detached' });
  // Turns the long texts off again, because the page is shared with the tests that follow.
  await longTexts.click();

  // A slow driver would come too late for what has just come up.
  const taking = await page.evaluate(async () => {
    const raise = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'All at once');
    raise!.click();
    const waitFor = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));
    const takingTaps = () => {
      const banners = [...document.querySelectorAll('#layer-banners [role=status] button')];
      return banners.map((element) => getComputedStyle(element).pointerEvents === 'auto');
    };
    // The waits run inside the page, so the first look comes about 50 milliseconds after the click
    // and the second about a second later, whatever the driver's delay.
    await waitFor(50);
    const atFirst = takingTaps();
    await waitFor(1000);
    return [atFirst, takingTaps()];
  });
  // One entry per banner, in document order: at first none takes taps, later just the second does.
  expect(taking).toEqual([
    [false, false, false],
    [false, true, false],
  ]);
});

test('a dropdown in a scrolling page lies over the later fields and works by keyboard', async () => {
  await button('Fields').click();
  const dropdown = page.getByRole('combobox', { name: 'Chosen', exact: true });
  await dropdown.focus();
  await pressKeys('5', 'Enter');
  // `exact` matters here, because '12 Cashier OP' contains '2 Cashier OP'.
  await eventually(() => holdsFocus(page.getByRole('option', { name: '2 Cashier OP', exact: true }))).toBe(true);
  await eventually(() => isOnTop(page.getByRole('option').nth(4))).toBe(true);
  await pressKeys('End');
  await eventually(() => holdsFocus(page.getByRole('option').last())).toBe(true);
  await pressKeys('Enter');
  await eventually(() => dropdown.textContent()).toBe('12 Cashier OP');
  await eventually(() => holdsFocus(dropdown)).toBe(true);
});

test('the focus ring shows for the keyboard and not for the mouse', async () => {
  await button('Confirm').first().click();
  expect(await styleOf(page.locator(':focus'), 'outline-style')).toBe('none');
  // Moves the focus by keyboard, so the same style read must now find a ring.
  await pressKeys('Tab');
  expect(await styleOf(page.locator(':focus'), 'outline-style')).toBe('solid');
});

test("stylesheets and hooks follow the system's scheme at once, also under an open dialog", async () => {
  await button('Dialogs').click();
  await button('SmallConfirmationModal').click();
  for (const [colorScheme, background] of [
    ['dark', 'rgb(21, 21, 21)'],
    ['light', 'rgb(240, 240, 240)'],
  ] as const) {
    await page.emulateMedia({ colorScheme });
    await eventually(() => styleOf(page.getByRole('dialog'), 'background-color')).toBe(background);
    // Found by its attributes, since `getByRole` passes over elements hidden from assistive
    // technology, as those behind an open dialog may be.
    const isDark = () => page.locator('[role=switch][aria-label=Dark]').getAttribute('aria-checked');
    await eventually(isDark).toBe(String(colorScheme === 'dark'));
  }
  await pressKeys('Escape');
});

test.each(['light', 'dark'] as const)('every text has a contrast of 4.5 in the %s scheme', async (colorScheme) => {
  await page.emulateMedia({ colorScheme });
  for (const name of ['Buttons', 'Choices', 'Amounts', 'Surfaces', 'Rows', 'Headers']) {
    await button(name).click();
    const measured = () => measureContrast(page.locator('section'));
    // An empty measurement would pass the next check without proving anything, so a minimum number
    // of texts is required first.
    expect((await measured()).length).toBeGreaterThan(5);
    await eventually(async () => (await measured()).filter(({ ratio }) => ratio < 4.5)).toEqual([]);
  }
});

test('amounts with as many digits are equally wide', async () => {
  await button('Amounts').click();
  const amounts = page.getByRole('region', { name: 'Twenty amounts' }).getByRole('math');
  const widths = await amounts.evaluateAll((all) => all.map((one) => Math.round(one.getBoundingClientRect().width)));
  // Twenty amounts and one distinct width. Widths are rounded before, so 84.2 and 84.4 count as
  // equal.
  expect([widths.length, new Set(widths).size]).toEqual([20, 1]);
});

test('a long dialog keeps its actions in sight, and cannot be left while it is busy', async () => {
  await button('Dialogs').click();
  await button('Dialog').click();
  await eventually(() => isOnTop(button('Save'))).toBe(true);
  expect(await isOnTop(page.getByRole('radio').last())).toBe(false);
  await page.clock.install();
  await page.getByRole('textbox').focus();
  // Jumps a minute ahead and stops the page's timers there, so that the saving started by Enter
  // stays unfinished while Escape is tried.
  await page.clock.pauseAt(Date.now() + 60_000);
  await pressKeys('Enter', 'Escape');
  expect([await button('Save').getAttribute('aria-busy'), await openDialogs()]).toEqual(['true', ['Device Details']]);
  // Lets the saving finish, which closes the dialog. The installed clock stays in the shared page,
  // and later tests need it running.
  await page.clock.resume();
  await eventually(openDialogs).toEqual([]);
});

describe('a list of tiles', () => {
  const tally = () => page.locator('output').textContent();

  /** A mouse, or a finger, over the first tile: `across` to the right of its middle. */
  async function pointer(kind: 'mouse' | 'finger', across = 0) {
    const box = (await button('Dish 1').boundingBox())!;
    const [x, y] = [box.x + box.width / 2 + across, box.y + 8];
    if (kind === 'mouse') {
      await page.mouse.move(x, y);
      // `down` counts from the starting point, not from the last move: 40 pixels arrive as 10, 20,
      // 30 and 40.
      const move = (down: number) => page.mouse.move(x, y + down, { steps: 4 });
      return { down: () => page.mouse.down(), move, up: () => page.mouse.up() };
    }
    const session = await page.context().newCDPSession(page);
    // A touch that ends must carry no points, hence the empty array for a missing `down`. A `down`
    // of 0 is a real point, so the test is for undefined.
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', down?: number) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints: down === undefined ? [] : [{ x, y: y + down }] });
    return {
      down: () => touch('touchStart', 0),
      move: (down: number) => touch('touchMove', down),
      up: () => touch('touchEnd'),
    };
  }

  // Runs after the outer hook, which has just gone to 'Buttons'. Coming back from there starts the
  // tally at zero, as the tests below expect.
  beforeEach(() => button('Lists').click());

  test.each(['mouse', 'finger', 'Enter', 'Space'] as const)('a long press by %s ends in no tap', async (kind) => {
    const { down, up } =
      kind === 'mouse' || kind === 'finger'
        ? await pointer(kind)
        : { down: () => page.keyboard.down(kind), up: () => page.keyboard.up(kind) };
    await button('Dish 1').focus();
    await down();
    await eventually(openDialogs).toEqual(['Held']);
    await up();
    // Letting go must neither count as a tap nor dismiss the dialog that the press has opened.
    expect([await tally(), await openDialogs()]).toEqual(['0 taps, 0 refreshes', ['Held']]);

    await pressKeys('Escape');
    await page.locator('[role=dialog]').waitFor({ state: 'detached' });
    await eventually(() => holdsFocus(button('Dish 1'))).toBe(true);
    // So soon after the long press, a touch on the same spot would be the second half of a double tap.
    const next = kind === 'finger' ? await pointer(kind, 50) : { down, up };
    // Sent together, so that no wait for an answer stretches this short tap into another long
    // press.
    await Promise.all([next.down(), next.up()]);
    await eventually(tally).toBe('1 taps, 0 refreshes');
  });

  test.each(['mouse', 'finger'] as const)('only a full pull by %s refreshes, and none is a tap', async (kind) => {
    for (const distance of [40, 150]) {
      const { down, move, up } = await pointer(kind);
      // Press and move go out together, because a pointer resting on the tile for too long would
      // become a long press.
      await Promise.all([down(), move(distance)]);
      await up();
      if (distance === 40) expect(await button('Refresh').getAttribute('aria-busy')).toBe('false');
    }
    await eventually(tally).toBe('0 taps, 1 refreshes');
  });
});

test('of 200,000 rows only those in sight exist, under the header of their section', async () => {
  await button('Lists').click();
  const bills = page.getByRole('list', { name: 'Bills' });
  await bills.evaluate((list) => {
    list.scrollIntoView();
    // The product is 2,917,400 pixels. At 29 pixels a row and 201 rows a day, it skips 500 days
    // and lands 100 rows into Day 501.
    list.parentElement!.scrollTop = 29 * (201 * 500 + 100);
  });
  await eventually(() => bills.getByText(/^Day 501, bill/).count()).toBeGreaterThan(5);
  expect(await isOnTop(bills.getByRole('heading', { name: 'Day 501' }))).toBe(true);
  expect(await bills.getByRole('listitem').count()).toBeLessThan(25);
});

test('all ten font families are shipped, each for accented letters too', async () => {
  // `load()` rejects when a font file cannot be fetched, which fails the test. Family names are
  // returned because font objects cannot leave the page.
  const loaded = await page.evaluate(() =>
    Promise.all(
      [...document.fonts].filter(({ family }) => family.startsWith('Lexend')).map((face) => face.load()),
    ).then((faces) => faces.map(({ family }) => family)),
  );
  expect([new Set(loaded).size, loaded.length]).toEqual([10, 30]);
});

test('no page of the gallery overflows the smallest window with long texts, or logs an error', async () => {
  await page.getByRole('switch', { name: 'Long texts' }).click();
  for (const entry of await page.getByRole('navigation').getByRole('button').all()) {
    await entry.click();
    // Collects the labels of sections wider inside than their box, so a failure names the culprit.
    const overflowing = await page
      .locator('section')
      .evaluateAll((all) => all.filter((one) => one.scrollWidth > one.clientWidth).map((one) => one.ariaLabel));
    expect(overflowing).toEqual([]);
  }
  expect(program.readLog()).not.toMatch(/\[error\]/i);
});
