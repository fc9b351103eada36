/*
 * Drives the real program's window through its frame: tabs, language, restart and a database that
 * will not open. Before each test a signed-in terminal is prepared in a fresh simulated world;
 * start then closes it and gives its folder to the program. Whatever a test wants on disk must
 * therefore be prepared before it calls start, and afterwards the program's page, log and files
 * are examined.
 */
import fs from 'node:fs';
import path from 'node:path';
import type { Standins } from '@standins/index';
import { CASH, enterPayment, order, setUpCafe } from '@tests/support/cafe';
import { type Program, type ProgramOptions, startProgram } from '@tests/support/program';
import { button, eventually } from '@tests/support/steps/anyScreen';
import {
  createTestTerminal,
  openSignedInTerminal,
  settingsFor,
  startTestStandins,
  type TestTerminal,
} from '@tests/support/terminal';
import type { Page } from 'playwright-core';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { SET_BILL_DISC, SET_LANGUAGE, SET_LOGGED_IN_MEMBER } from '@/core/store';

/**
 * Both are replaced before each test, so no test sees another's bills or settings.
 */
let world: Standins;
let terminal: TestTerminal;

beforeEach(async () => {
  world = await startTestStandins();
  world.update(world.demo, 'outlets', {}, { isEnableOperator: false });
  terminal = await openSignedInTerminal(world);
});

/** Hands the prepared terminal's data folder to the real program. */
async function start(options: ProgramOptions = {}): Promise<Program> {
  // The terminal lets go of its folder before the program opens the same files.
  await terminal.close();
  // A test's own variables come last and win over those of the world.
  const env = { ...settingsFor(world), ...options.env };
  const program = await startProgram({ ...options, folder: terminal.shell.folder, env });
  onTestFinished(program.dispose);
  return program;
}

const tabsOf = (page: Page) => page.locator('nav[data-animated] button').allTextContents();

/**
 * Each click flips a switch, so naming a fact a second time in a later call undoes the first.
 */
async function toggleInGallery(page: Page, ...facts: string[]) {
  await button(page, 'Gallery').click();
  await button(page, 'Frame').click();
  for (const name of facts) await page.getByRole('switch', { name }).click();
  await button(page, 'Leave the gallery').click();
}

test('after the splash come the tabs; a tab keeps its page and its place; the frame follows the store', async () => {
  const { page } = await start({ development: true });
  await page.setViewportSize({ width: 1024, height: 680 });
  await page.getByRole('progressbar', { name: 'Kelvora' }).waitFor();
  await eventually(() => tabsOf(page)).toEqual(['Order', 'Transactions', 'Reports', 'Settings', 'User']);

  await button(page, 'Settings').click();
  const about = page.getByRole('button', { name: /^About/ });
  await about.click();
  await page.getByRole('heading', { name: 'About', level: 1 }).waitFor();
  // The button's position is remembered to prove that the page returns exactly as it was left,
  // scrolling included.
  const place = await about.boundingBox();
  await button(page, 'Reports').click();
  // Without this wait, the comparison below could pass before the tab has changed at all.
  await eventually(() => about.isVisible()).toBe(false);
  await button(page, 'Settings').click();
  await eventually(() => about.boundingBox()).toEqual(place);
  // The selected section must survive the change of tab too, not just the position.
  expect(await about.getAttribute('aria-current')).toBe('page');

  await toggleInGallery(page, 'Kitchen mode');
  await page.getByText('No orders right now').waitFor();
  // Kitchen mode takes the whole window, so the row of tabs is gone.
  expect(await tabsOf(page)).toEqual([]);

  // An account that only the store knows: no dialog of the sync may stand in the way of the next step.
  await toggleInGallery(page, 'Kitchen mode', 'Outlet signed in');
  await page.getByLabel('Email', { exact: true }).waitFor();
  // Signs the outlet in again, having seen the sign-in form with its email field in between.
  await toggleInGallery(page, 'Outlet signed in');
  await button(page, 'Settings').click();
  await about.click();
  // Establishes that no dialog is open yet, so the one awaited below is due to the sync switch.
  expect(await page.getByRole('dialog').count()).toBe(0);
  await toggleInGallery(page, 'First sync due');
  await page.getByRole('dialog').waitFor();
  await toggleInGallery(page, 'First sync due');
  await button(page, 'Settings').waitFor();
});

test('texts and the clock follow the language at once, and tables become rooms and tables again', async () => {
  const { page } = await start({ development: true });
  await button(page, 'Gallery').click();
  await button(page, 'Tables').click();
  const rooms = page.getByRole('switch', { name: 'Tables are rooms' });
  const sees = (...texts: string[]) => Promise.all(texts.map((text) => page.getByText(text).first().waitFor()));
  const choose = async (name: string) => {
    await page.getByRole('combobox').click();
    await page.getByRole('option', { name }).click();
  };

  await rooms.click();
  await sees('Change Room', 'Room 5');
  await choose('Bahasa Melayu');
  await sees('Tukar Bilik', 'Bilik 5');
  // The second click turns rooms back into tables while the language stays Malay, so the two
  // settings are shown to be independent.
  await rooms.click();
  await sees('Tukar Meja', 'Meja 5');

  await button(page, 'Headers').click();
  // English shows a twelve-hour clock such as 9:05 PM; after the change to Chinese the same moment
  // must read 21:05.
  expect(await page.locator('time').textContent()).toMatch(/^\d+:\d\d [AP]M$/);
  await choose('简体中文');
  expect(await page.locator('time').textContent()).toMatch(/^\d\d:\d\d$/);
  expect(await page.locator('html').getAttribute('lang')).toBe('zh-Hans');
  await button(page, 'Leave the gallery').click();
  await eventually(() => tabsOf(page)).toContain('设置');
});

test('a restart in the middle of a payment keeps the bill and the language, and nothing of the checkout', async () => {
  setUpCafe(terminal);
  // The order leaves an unpaid bill in the database, while the payment, discount and member that
  // follow are entered for a checkout that never completes.
  const billId = order(terminal, 4, { itemId: terminal.db.query('ItemV2').keys()[0]!, qty: 1 });
  enterPayment(terminal, CASH, 500);
  for (const action of [
    SET_BILL_DISC({ billDiscFeat: 1, billDiscParam: 10 }),
    SET_LOGGED_IN_MEMBER('member-1'),
    SET_LANGUAGE({ language: 'ms' }),
  ]) {
    terminal.store.dispatch(action);
  }

  const program = await start();
  // The Malay label proves that the language was restored. Waiting for it also makes the next
  // check meaningful, as an unfinished page would have no Gallery button either.
  await button(program.page, 'Tetapan').waitFor();
  expect(await button(program.page, 'Gallery').count()).toBe(0);
  // The window must close with exit code 0, and the folder must be free before it is opened again
  // below.
  expect(await program.closeWindow()).toBe(0);

  const { db, store } = await createTestTerminal({ folder: program.folder });
  expect(db.get('TransactionV2', billId)?.status).toBe('Unpaid');
  // The bill lives on in the database as unpaid, but the checkout starts empty: the discount set
  // to 1 is back at 0 and no payment record is left.
  expect(store.getState()).toMatchObject({
    openTrans: { transactionId: '' },
    paymentPaidAmount: { records: [], billDiscFeat: 0 },
    membership: { loggedInMemberId: null },
  });
});

test('a database that cannot be opened is named as such, and can be set aside for a new one', async () => {
  // A leftover sync position from the old data, which must be gone once new data is begun.
  await terminal.storage.setItem('sync:cursor:old:outlet:transactions', '2026-01-01T00:00:00.000Z');
  terminal.db.close();
  const folder = terminal.shell.paths.realm;
  // Fifteen characters repeated a thousand times: 15,000 bytes that are no database.
  const rubbish = 'not a database '.repeat(1000);
  fs.writeFileSync(path.join(folder, 'default.realm'), rubbish);

  const program = await start();
  await program.page.getByText('The data on this terminal cannot be opened.').waitFor();
  expect(await program.page.getByRole('alert').textContent()).toContain(path.join('logs', 'desktop.log'));
  expect(program.readLog()).toContain('The local database cannot be opened');

  await button(program.page, 'Start with new data').click();
  const page = await program.replacePage((old) => button(old, 'Confirm').click());
  await page.locator('[data-ready=true]').waitFor();

  const setAside = fs.readdirSync(folder).filter((name) => /^set-aside-.*realm$/.test(name));
  // Exactly one file is set aside, with its content untouched, so the old data could still be
  // examined.
  expect(setAside.map((name) => fs.readFileSync(path.join(folder, name), 'utf8'))).toEqual([rubbish]);
  expect(await terminal.storage.getItem('sync:cursor:old:outlet:transactions')).toBeNull();
});
