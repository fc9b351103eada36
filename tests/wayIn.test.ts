import { DEMO_STAFF, type Standins } from '@standins/index';
import { type Program, SMALLEST_WINDOW, startProgram } from '@tests/support/program';
import {
  button,
  centreOf,
  choose,
  createFinger,
  eventually,
  field,
  noDialog,
  openTab,
  sees,
  tap,
} from '@tests/support/steps/anyScreen';
import { logInOperator, logOutOperator, signInOutlet } from '@tests/support/steps/wayIn';
import { createTestTerminal, settingsFor, startTestStandins } from '@tests/support/terminal';
import type { Page } from 'playwright-core';
import { beforeEach, expect, onTestFinished, test } from 'vitest';

let world: Standins;
let program: Program;
let page: Page;

// The world comes first, because the program's environment is built from it.
beforeEach(async () => {
  world = await startTestStandins();
  program = await startProgram({
    window: SMALLEST_WINDOW,
    env: { ...settingsFor(world), KELVORA_SPLASH: '0', SUPPORT_EMAIL: 'help@kelvora.example' },
  });
  // Registered right after the start, so that the program is also disposed of when a later step
  // fails.
  onTestFinished(program.dispose);
  page = program.page;
});

const pickers = () => page.getByRole('combobox').allTextContents();
const filledDots = () => page.locator('[data-filled=true]').count();
/**
 * The blanks around the address are deliberate: signing in has to work with them. The default
 * password is read at call time, when `world` is set.
 */
const signIn = (password = world.demo.password) => signInOutlet(page, { email: ` ${world.demo.email} `, password });

/** A touch that slips and two thumbs that overlap: the browser makes a click of none of the three. */
async function checkHastyFingers() {
  // Raw touch events, because a Playwright click would itself deliver the click that has to be
  // missing here.
  const screen = await page.context().newCDPSession(page);
  const left = { ...(await centreOf(button(page, '4'))), id: 0 };
  const right = { ...(await centreOf(button(page, '6'))), id: 1 };
  // Whatever follows the type becomes `touchPoints`, so a bare 'touchEnd' sends an empty list and
  // lifts every finger. The second thumb's row names `left` again because that finger is still
  // down.
  for (const [type, ...touchPoints] of [
    ['touchStart', left],
    ['touchMove', { ...left, x: left.x + 25 }],
    ['touchEnd'],
    ['touchStart', left],
    ['touchStart', left, right],
    ['touchEnd'],
  ] as const) {
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  // One 4 from the slip, then a 4 and a 6 from the overlap. They are cleared so that the PIN typed
  // next starts from an empty pad.
  await eventually(filledDots).toBe(3);
  await tap(page, 'Clear');
}

test('a new user signs in, gets past the PIN and the first sync, clocks in, and logs out again', async () => {
  await signIn('not the password');
  await sees(page, 'Invalid login credentials');
  await signIn();
  await eventually(pickers).toEqual(['Bangsar', 'POS1 Front Counter']);
  await noDialog(page);
  // No difference between the two heights means that the page fits the smallest window without
  // scrolling.
  expect(await page.locator('main').evaluate((main) => main.scrollHeight - main.clientHeight)).toBe(0);

  await logInOperator(page, '1119');
  await sees(page, 'Invalid Pin Code');
  // A refused PIN stays on the pad. Backspace then takes off just its last digit, and the 1
  // completes the right PIN; on an emptied pad a single digit would not do.
  expect(await filledDots()).toBe(4);
  for (const key of ['Backspace', '1', 'Enter']) await page.keyboard.press(key);

  await sees(page, 'Your POS is ready');
  await page.keyboard.press('Enter');
  await openTab(page, 'User');
  await sees(page, 'Bangsar', 'Manager', 'by Lantern & Lime', 'Logged in as: Aisha');
  await page.getByRole('button', { name: /^About/ }).click();
  await sees(page, 'help@kelvora.example');
  await logOutOperator(page);

  await page.getByRole('tab', { name: 'Clock in / out' }).click();
  await checkHastyFingers();
  const finger = await createFinger(page);
  for (const digit of DEMO_STAFF.cook.pin) await finger.down(button(page, digit)).then(finger.up);
  await eventually(filledDots).toBe(4);
  await tap(page, 'Clock in');
  await sees(page, 'Ravi clocked in');
  // The pad is empty again for the next person.
  expect(await filledDots()).toBe(0);
  // Polled, since the message on screen does not prove that the punch has reached the back end.
  // The array must have exactly one row.
  await eventually(() => world.rows(world.demo, 'staff_time_punches')).toMatchObject([
    { operator_name: 'Ravi', punch_type: 'in', outlet_id: world.demo.outletId, pos_id: 'POS1' },
  ]);

  await tap(page, 'Logout', 'Confirm');
  await sees(page, 'Welcome!');
  await eventually(() => world.sessionCount(world.demo.userId)).toBe(0);

  await tap(page, 'Language');
  await page.getByRole('menuitemradio', { name: '简体中文' }).click();
  await button(page, '登录').waitFor();
  // The window is closed before a test terminal opens the same folder. The language chosen after
  // logout must have been kept, while no items may be left.
  await program.closeWindow();
  const { store, db } = await createTestTerminal({ folder: program.folder });
  expect([store.getState().generalSetting.language, db.query('ItemV2').count()]).toEqual(['cn', 0]);
  expect(program.readLog()).not.toContain(world.demo.password);
});

/**
 * The password may be readable just as long as the eye is held, whichever way it is held.
 */
async function checkEyeByMouseTouchAndKeyboard() {
  const isShown = async () => (await field(page, 'Password').getAttribute('type')) === 'text';
  const eye = button(page, 'Hold to show the password');
  await field(page, 'Password').fill('secret');
  const finger = await createFinger(page);

  // Pairs of hold and release for mouse, touch and space bar. The mouse leaves the eye before its
  // button comes up, so hiding must not depend on a release over the eye.
  for (const [hold, release] of [
    [() => eye.hover().then(() => page.mouse.down()), () => page.mouse.move(0, 0).then(() => page.mouse.up())],
    [() => finger.down(eye), finger.up],
    [() => eye.focus().then(() => page.keyboard.down(' ')), () => page.keyboard.up(' ')],
  ] as const) {
    await hold();
    await eventually(isShown).toBe(true);
    await release();
    await eventually(isShown).toBe(false);
  }
}

test('the bumpy way: a forgotten password, a failed first pull, and an outlet without PINs', async () => {
  await checkEyeByMouseTouchAndKeyboard();

  await tap(page, 'Forgot Password?', 'Send Reset Link');
  await sees(page, 'Please enter your email');
  await field(page, 'Email').fill(world.demo.email);
  await tap(page, 'Send Reset Link');
  await sees(page, 'Password reset email sent. Please check your inbox.');
  // One request for two taps: the attempt without an address sent nothing. The password field,
  // filled with 'secret' by the eye check, must be empty by now.
  expect(world.requests('/auth/v1/recover')).toHaveLength(1);
  expect([await field(page, 'Email').inputValue(), await field(page, 'Password').inputValue()]).toEqual([
    world.demo.email,
    '',
  ]);

  // Only the pull of outlets fails, not the sign-in. That leaves nothing to pick, so Login must
  // stay disabled.
  world.addFault({ path: '/rest/v1/outlets', kind: 'status', status: 400 });
  await signIn();
  await button(page, 'Retry').waitFor();
  expect([await pickers(), await button(page, 'Login').isEnabled()]).toEqual([
    ['Please select', 'Please select'],
    false,
  ]);

  // Lifted before Retry, so that the same session can go on without signing in again.
  world.clearFaults();
  await tap(page, 'Retry');
  await eventually(pickers).toEqual(['Bangsar', 'POS1 Front Counter']);
  await choose(page.getByRole('combobox').first(), 'Sentral Kiosk');
  await sees(page, 'Operator login is turned off for this outlet.');
  await tap(page, 'Login', 'Enter POS', 'User');
  await sees(page, 'Sentral Kiosk');
  // Without a PIN there is no operator to name. Counting once is enough, as the outlet's name is
  // already on screen.
  expect(await page.getByText('Logged in as').count()).toBe(0);
});
