import { DEMO_STAFF, type Standins } from '@standins/index';
import { type Program, startProgram } from '@tests/support/program';
import { createTestTerminal, settingsFor, startTestStandins } from '@tests/support/terminal';
import type { Locator, Page } from 'playwright-core';
import { beforeEach, expect, onTestFinished, test } from 'vitest';

let world: Standins;
let program: Program;
let page: Page;

beforeEach(async () => {
  world = await startTestStandins();
  program = await startProgram({ env: { ...settingsFor(world), SUPPORT_EMAIL: 'help@kelvora.example' } });
  onTestFinished(program.dispose);
  page = program.page;
  await page.setViewportSize({ width: 1024, height: 680 });
});

const eventually = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 30_000 });
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByLabel(name, { exact: true });
const sees = (text: string) => page.getByText(text, { exact: true }).first().waitFor();
const pickers = () => page.getByRole('combobox').allTextContents();
const filledDots = () => page.locator('[data-filled=true]').count();
const noDialog = () => page.getByRole('dialog').waitFor({ state: 'detached' });

async function signIn(password = world.demo.password) {
  await field('Email').fill(` ${world.demo.email} `);
  await field('Password').fill(password);
  await page.keyboard.press('Enter');
}

async function tap(...keys: string[]) {
  for (const key of keys) await button(key).click();
}

async function createFinger() {
  const screen = await page.context().newCDPSession(page);
  return {
    async down(place: Locator) {
      const { x, y } = (await place.boundingBox())!;
      await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 20, y: y + 20 }] });
    },
    up: () => screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
  };
}

test('a new user signs in, gets past the PIN and the first sync, clocks in, and logs out again', async () => {
  await signIn('not the password');
  await sees('Invalid login credentials');
  await signIn();
  await eventually(pickers).toEqual(['Bangsar', 'POS1 Front Counter']);
  await noDialog();
  expect(await page.locator('main').evaluate((main) => main.scrollHeight - main.clientHeight)).toBe(0);

  await tap(...'1119', 'Login');
  await sees('Invalid Pin Code');
  expect(await filledDots()).toBe(4);
  for (const key of ['Backspace', '1', 'Enter']) await page.keyboard.press(key);

  await sees('Your POS is ready');
  await tap('Enter POS', 'User');
  for (const text of ['Bangsar', 'Manager', 'by Lantern & Lime', 'Logged in as: Aisha']) await sees(text);
  await page.getByRole('button', { name: /^About/ }).click();
  await sees('help@kelvora.example');
  await tap('Logout', 'Confirm');

  await page.getByRole('tab', { name: 'Clock in / out' }).click();
  const finger = await createFinger();
  for (const digit of DEMO_STAFF.cook.pin) await finger.down(button(digit)).then(finger.up);
  await eventually(filledDots).toBe(4);
  await tap('Clock in');
  await sees('Ravi clocked in');
  expect(await filledDots()).toBe(0);
  await eventually(() => world.rows(world.demo, 'staff_time_punches')).toMatchObject([
    { operator_name: 'Ravi', punch_type: 'in', outlet_id: world.demo.outletId, pos_id: 'POS1' },
  ]);

  await tap('Logout', 'Confirm');
  await sees('Welcome!');
  await eventually(() => world.sessionCount(world.demo.userId)).toBe(0);

  await tap('Language');
  await page.getByRole('menuitemradio', { name: '简体中文' }).click();
  await button('登录').waitFor();
  await program.closeWindow();
  const { store, db } = await createTestTerminal({ folder: program.folder });
  expect([store.getState().generalSetting.language, db.query('ItemV2').count()]).toEqual(['cn', 0]);
  expect(program.readLog()).not.toContain(world.demo.password);
});

async function checkEyeByMouseTouchAndKeyboard() {
  const isShown = async () => (await field('Password').getAttribute('type')) === 'text';
  const eye = button('Hold to show the password');
  await field('Password').fill('secret');
  const finger = await createFinger();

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

  await tap('Forgot Password?', 'Send Reset Link');
  await sees('Please enter your email');
  await field('Email').fill(world.demo.email);
  await tap('Send Reset Link');
  await sees('Password reset email sent. Please check your inbox.');
  expect(world.requests('/auth/v1/recover')).toHaveLength(1);
  expect([await field('Email').inputValue(), await field('Password').inputValue()]).toEqual([world.demo.email, '']);

  world.addFault({ path: '/rest/v1/outlets', kind: 'status', status: 400 });
  await signIn();
  await button('Retry').waitFor();
  expect([await pickers(), await button('Login').isEnabled()]).toEqual([['Please select', 'Please select'], false]);

  world.clearFaults();
  await tap('Retry');
  await eventually(pickers).toEqual(['Bangsar', 'POS1 Front Counter']);
  await page.getByRole('combobox').first().click();
  await page.getByRole('option', { name: 'Sentral Kiosk' }).click();
  await sees('Operator login is turned off for this outlet.');
  await tap('Login', 'Enter POS', 'User');
  await sees('Sentral Kiosk');
  expect(await page.getByText('Logged in as').count()).toBe(0);
});
