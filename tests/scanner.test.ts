/*
 * Walks through a terminal and scans a code with the focus on one button after another, to prove
 * that the keys of a scan press nothing. `createScanner` puts helpers into the page that log
 * clicks, inputs and submits and list the buttons in reach, and its own methods call them through
 * a handle. `scanAt` tries one place and adds what was logged to `found`, and `scanWithDialogs`
 * goes on into the dialogs that open from there. At the end `found` must be empty and `scanned`
 * long enough.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { runTerminal } from './support/runningTerminal';
import { eventually, noDialog, openTab, tap } from './support/steps/anyScreen';
import { cart, checkOut, orderedLines } from './support/steps/cart';
import { completeOrder, paymentPanel, tapTile } from './support/steps/checkout';
import { longPressItem, QUICK_SERVICE, scan, tapItem } from './support/steps/menu';

const BOTTLE = '9556001234567';
/** A space presses buttons and switches, as Enter does. */
const CODE = 'KV 95 01';

/** Ends the walk, since the kitchen's board takes the place of the tabs. */
const KITCHEN_SWITCH = 'Use as kitchen screen';
const DIALOG_MS = 400;

/** Scans at whatever can have the focus, and opens whatever dialogs there are. */
async function createScanner(page: Page) {
  const screen = await page.evaluateHandle(() => {
    const pressed: string[] = [];
    const note = ({ type, target }: Event) =>
      target instanceof Element && pressed.push(`${type}: ${target.outerHTML.slice(0, 200)}`);
    // Listening on the window in the capture phase notes an event even if a handler further down
    // stops it.
    for (const name of ['click', 'input', 'submit']) window.addEventListener(name, note, { capture: true });

    const openDialogs = () => [...document.querySelectorAll('[role=dialog]:not([inert])')];
    // With a dialog open, only the buttons of the last one in the document count. Hidden, inert
    // and disabled ones are left out, as they cannot be pressed.
    const buttons = () =>
      [
        ...(openDialogs().at(-1) ?? document).querySelectorAll<HTMLElement>(
          'button, a, [role=switch], [role=combobox], [type=radio], [type=checkbox]',
        ),
      ].filter((button) => button.checkVisibility() && !button.closest('[inert]') && !button.matches(':disabled'));
    const nameOf = (button: HTMLElement) => button.ariaDescription || button.ariaLabel || button.textContent;
    // The attribute alone marks a card, whatever its value, so those that are not chosen count
    // too. The tabs in the navigation are no cards.
    const isCard = (button: HTMLElement) => button.hasAttribute('aria-current') && !button.closest('nav');

    return {
      pressed,
      openDialogs,
      /** One of each look: what they do with a key is the same. */
      looks: () => [...new Map(buttons().map((button) => [button.role + button.className, button])).values()],
      cards: () => buttons().filter(isCard).map(nameOf),
      openers: () => {
        // Leaves plain buttons: switches, toggles and tabs change something where they stand and
        // are not tried as a way into a dialog.
        const plain = buttons().filter((button) => button.matches('button:not([role], [aria-pressed], nav *)'));
        return plain.filter((button) => !isCard(button)).map(nameOf);
      },
      press: (name: string) =>
        buttons()
          .find((button) => nameOf(button) === name)
          ?.click(),
    };
  });

  const scanned: string[] = [];
  // Entered as met from the start, so the walk does not press it.
  const openers = new Set([KITCHEN_SWITCH]);
  const found: string[] = [];
  const countDialogs = () => screen.evaluate(({ openDialogs }) => openDialogs().length);
  const press = (name: string) => screen.evaluate((it, wanted) => it.press(wanted), name);

  async function scanAt(place: string) {
    // Elements cannot be passed out of the page by value, so the list stays there and each button
    // is reached through a handle of its own.
    const looks = await screen.evaluateHandle((it) => it.looks());
    for (const look of (await looks.getProperties()).values()) {
      // Empties the array in place, since the listener keeps writing to this same one. It also
      // drops the clicks that the walk itself made to get here.
      await screen.evaluate(({ pressed }) => pressed.splice(0));
      // A list may have replaced it meanwhile.
      await screen.evaluate((_, button) => (button as HTMLElement).focus({ preventScroll: true }), look);
      await scan(page, CODE);
      const pressed = await screen.evaluate((it) => it.pressed);
      found.push(...pressed.map((what) => `${place}: ${what}`));
    }
    scanned.push(place);
  }

  async function closeDialogs() {
    await eventually(async () => {
      // One Escape per try and then a new count, because dialogs may lie on top of each other and
      // take time to close.
      if ((await countDialogs()) > 0) await page.keyboard.press('Escape');
      return countDialogs();
    }).toBe(0);
  }

  return {
    found,
    scanned,
    scanAt,
    cards: () => screen.evaluate((it) => it.cards()),
    press,
    /** Scans there and in each dialog that a button opens which was not met before. `open` leads back. */
    async scanWithDialogs(place: string, open: () => Promise<unknown>) {
      await open();
      await scanAt(place);
      // The place may be a dialog itself, as Options is. Only more dialogs than this mean that a
      // button has opened one.
      const under = await countDialogs();
      // Names are kept and not elements, because the place is opened afresh after each button and
      // may be drawn anew.
      for (const name of await screen.evaluate((it) => it.openers())) {
        if (openers.has(name)) continue;
        openers.add(name);
        await press(name);
        // Many buttons open nothing. The wait then runs out after 400 ms, and the caught error
        // leaves `hasOpened` undefined.
        const hasOpened = await page
          .waitForFunction(
            ({ it, count }) => it.openDialogs().length > count,
            { it: screen, count: under },
            { timeout: DIALOG_MS },
          )
          .catch(() => undefined);
        if (hasOpened) await scanAt(`${place} > ${name}`);
        await closeDialogs();
        // Closing took the place away too if it was a dialog, and the button may have changed the
        // screen even without one.
        await open();
      }
      await closeDialogs();
    },
  };
}

test('a scan presses nothing, whichever button was touched last', { timeout: 400_000 }, async () => {
  const { page } = await runTerminal({ state: { generalSetting: QUICK_SERVICE } });
  await tapItem(page, 'Avocado Toast');
  // The dish was the last button touched, so a scan that pressed it would turn the 1 into more.
  // The code itself must add no line either.
  for (let bottle = 0; bottle < 4; bottle++) await scan(page, BOTTLE);
  await eventually(() => orderedLines(page)).toEqual(['1 × Avocado Toast']);

  const scanner = await createScanner(page);
  await longPressItem(page, 'Granola Bowl');
  await scanner.scanAt('Item details');
  await page.keyboard.press('Escape');
  await noDialog(page);
  await scanner.scanAt('Order');
  await scanner.scanWithDialogs('Options', () => tap(cart(page), 'Options'));

  await checkOut(page);
  await tapTile(page, 'Cash');
  await scanner.scanAt('Checkout');
  await tap(paymentPanel(page), 'Promo Code');
  await scanner.scanAt('Promo Code');
  await page.keyboard.press('Escape');
  await noDialog(page);
  await completeOrder(page);

  for (const tab of ['Transactions', 'Reports', 'Settings', 'User']) {
    await openTab(page, tab);
    await scanner.scanAt(tab);
    for (const card of await scanner.cards()) {
      await scanner.scanWithDialogs(card, async () => {
        await openTab(page, tab);
        // `press` does nothing when no button has the name, so it is the wait for the current card
        // below that would fail.
        await scanner.press(card);
        await page
          .locator('button[aria-current]:not([aria-current=false], nav *, [inert] *)', { hasText: card })
          .waitFor();
      });
    }
  }
  expect(scanner.found).toEqual([]);
  // A walk that finds no dialogs proves nothing.
  expect(scanner.scanned.length).toBeGreaterThan(35);
});
