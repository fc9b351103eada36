import { demoId, type Standins } from '@standins/index';
import { order, pay } from '@tests/support/cafe';
import { startProgram } from '@tests/support/program';
import { runTerminal } from '@tests/support/runningTerminal';
import { button, eventually, sees } from '@tests/support/steps/anyScreen';
import { checkOutBreakfast, dueFigure, paymentPanel, payWith } from '@tests/support/steps/checkout';
import { QUICK_SERVICE } from '@tests/support/steps/menu';
import { openSignedInTerminal, settingsFor, startTestStandins, type TestTerminal } from '@tests/support/terminal';
import type { Page } from 'playwright-core';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { SET_NEW_LOGIN } from '@/core/store';

let world: Standins;
let terminal: TestTerminal;

beforeEach(async () => {
  world = await startTestStandins();
  world.update(world.demo, 'outlets', {}, { isEnableOperator: false });
  terminal = await openSignedInTerminal(world);
});

async function start(): Promise<Page> {
  // Closed first, because the program then works on the same folder.
  await terminal.close();
  const program = await startProgram({
    folder: terminal.shell.folder,
    env: { ...settingsFor(world), KELVORA_SPLASH: '0' },
  });
  // Registered before the page is touched, so the program is disposed of even if a later step
  // fails.
  onTestFinished(program.dispose);
  await program.page.setViewportSize({ width: 1024, height: 680 });
  return program.page;
}

test('the first sync waits for the network, names what it reads, can be retried, and leads to the tabs', async () => {
  terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
  world.setNetwork('down');
  const page = await start();
  await page.getByText('No Internet').waitFor();

  // Two requests for items pass and the next one is held, which keeps the progress text at 50
  // items until releaseAnswers. Both faults are set while the network is still down; set later,
  // they could miss the sync.
  world.addFault({ path: '/rest/v1/items', kind: 'hold', after: 2, times: 1 });
  // Refused once only, so the retry below can succeed.
  world.addFault({ path: '/rest/v1/tax', kind: 'status', status: 403, times: 1 });
  world.setNetwork('up');
  await page.getByText(/^\d+ % · Items: 50 so far$/).waitFor();
  world.releaseAnswers();
  await page.getByText(/^Some data could not be fetched/).waitFor();
  // The raw error stays hidden until "Details" is clicked.
  expect(await page.getByText(/tax: tax: /).isVisible()).toBe(false);
  await page.getByText('Details', { exact: true }).click();
  await page.getByText(/^Sync failed\.\s+tax: tax: /).waitFor();

  await button(page, 'Retry').click();
  await page.getByText('Your POS is ready').waitFor();
  await button(page, 'Enter POS').click();
  await button(page, 'Settings').click();
  // The array has to match in length too, so a second start event would fail here.
  await expect.poll(() => world.rows(world.demo, 'activity_logs')).toMatchObject([{ event_action: 'app_started' }]);
});

test('a network that goes down during the first sync brings the offline view, and the sync goes on by itself', async () => {
  terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
  // The test never releases this answer. The sync has to get past it after the network's return,
  // without a click on "Retry".
  world.addFault({ path: '/rest/v1/items', kind: 'hold', after: 2, times: 1 });
  const page = await start();
  await sees(page, /Items: 50 so far$/);
  world.setNetwork('down');
  await sees(page, 'No Internet');
  world.setNetwork('up');
  await sees(page, 'Your POS is ready');
});

test('offline, the first sync offers the way back to the login', async () => {
  terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
  world.setNetwork('down');
  const page = await start();
  await button(page, 'Back').click();
  await button(page, 'Login').waitFor();
});

test('a terminal whose session has ended asks for the password, and then catches up', async () => {
  // Neither the session nor its tokens are left to go on with, so only the password helps.
  world.endSessions();
  world.expireTokens();
  const page = await start();
  await page.getByText(`Sign in again to reconnect ${world.demo.email}.`).waitFor();
  // No password has been typed yet.
  expect(await button(page, 'Login').isDisabled()).toBe(true);

  // Nothing is clicked first, so this also needs the password field to have the focus. The newline
  // submits.
  await page.keyboard.type('not the password\n');
  await page.getByText('Invalid login credentials').waitFor();
  // Makes entry [0] below the first such request after the right password. Until it arrives, the
  // status is undefined and the poll goes on.
  world.forgetTraffic();
  await page.getByPlaceholder('Password').fill(world.demo.password);
  await button(page, 'Login').click();
  await expect.poll(() => world.requests('/rest/v1/promotional_codes')[0]?.status, { timeout: 30_000 }).toBe(200);
  await button(page, 'Settings').click();
});

test('a mistyped currency, stored by an earlier release, stops neither the start nor sales nor their upload', async () => {
  const setCurrency = (currency: string) =>
    world.update(world.demo, 'companies', { id: world.demo.companyId }, { currency });
  const paidBills = () => world.rows(world.demo, 'transactions', { status: 'Paid' }).length;
  const program = await runTerminal({
    world,
    state: { generalSetting: QUICK_SERVICE },
    prepare(earlier) {
      // The same value goes into the back end's row and the local database, so a pull does not
      // correct it. "RM" is not a three-letter code, and the amount below appears without a
      // currency.
      setCurrency('RM');
      earlier.db.write((tx) => tx.update('Company', world.demo.companyId, { currency: 'RM' }));
      order(earlier, 1, { itemId: demoId('item', 'Nasi Lemak'), qty: 1 });
      pay(earlier);
    },
  });
  // This is the bill paid in prepare. The two checkouts on screen bring the count to 3.
  await eventually(paidBills).toBe(1);
  await checkOutBreakfast(program.page);
  await eventually(() => dueFigure(program.page)).toBe('Outstanding 45.00');
  await payWith(program.page, 'Cash');

  // Wrong only in case and by a trailing space, this value is expected to show as MYR after the
  // restart.
  setCurrency('myr ');
  await program.closeWindow();
  const { page } = await program.restart();
  await checkOutBreakfast(page);
  await eventually(() => paymentPanel(page).locator('output').textContent()).toMatch(/MYR\s45\.00$/);
  await payWith(page, 'Cash');
  await eventually(paidBills).toBe(3);
});
