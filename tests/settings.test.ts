/*
 * Two long stories drive a running terminal through its own screens and compare the result with
 * the rows and events of the back end in `world`. In the first, each step relies on the bills and
 * settings that the steps before it left, so their order cannot be changed freely. The second
 * watches the customer display while a sale goes on at the terminal, and takes the clock as the
 * sign that the display is idle. Faults and network state are set on `world` just before the step
 * that has to meet them. Screens and uploads catch up in their own time, so such results are
 * polled with `eventually` or waited for.
 */
import fs from 'node:fs';
import path from 'node:path';
import { demoId } from '@standins/index';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { runTerminal } from './support/runningTerminal';
import { eventually, noDialog, openTab, sees, tap } from './support/steps/anyScreen';
import { checkOut, hold, reopenOrder } from './support/steps/cart';
import { payWith } from './support/steps/checkout';
import { cancelPayment, proceedWith } from './support/steps/gateway';
import { QUICK_SERVICE, searchFor, tapItem } from './support/steps/menu';
import { pressRow } from './support/steps/printerSettings';
import {
  addDisplayMedia,
  chooseSetting,
  customerDisplay,
  openSettings,
  toggleSetting,
  WITH_DISPLAY,
} from './support/steps/settings';
import { GRID_POS, heldTables, openTable, tableCard } from './support/steps/tables';
import { BILLS_PATH } from './support/twoTerminals';

/** A whole story, on a machine that may be busy with others. */
const LONG = { timeout: 300_000 };

async function orderNasiLemak(page: Page): Promise<void> {
  await searchFor(page, 'Nasi Lemak');
  await tapItem(page, 'Nasi Lemak');
}

test('a manager tries the terminal out, sets it up, uploads by hand and deletes its bills', LONG, async () => {
  const { page, world } = await runTerminal({ posId: GRID_POS });
  // Looks at the back end's rows and not at the terminal's own, so a bill counts here once its
  // upload has been accepted.
  const billsAt = (name: string) => world.rows(world.demo, 'transactions', { table_id: demoId('table', name) });

  await openSettings(page, 'General');
  await toggleSetting(page, 'Testing mode');
  await openTab(page, 'Order');
  await openTable(page, '5', 2);
  await orderNasiLemak(page);
  await openSettings(page, 'General');
  // The second toggle switches the mode off again, and the bill just ordered at table 5 has to go
  // with it.
  await toggleSetting(page, 'Testing mode');
  await openTab(page, 'Order');
  // The grid must be drawn first, because a list of held tables read too early would be empty as
  // well and prove nothing.
  await tableCard(page, '5').waitFor();
  await eventually(() => heldTables(page)).toEqual([]);

  // Two real bills wait for their upload, and the back end will refuse one.
  world.addFault({ path: BILLS_PATH, method: 'POST', kind: 'drop' });
  // Both bills are made while POSTs are dropped, so neither is on the back end before the manual
  // push.
  for (const name of ['5', '6']) {
    await openTable(page, name, 2);
    await orderNasiLemak(page);
    await hold(page);
  }
  await openSettings(page, 'General');
  // The two held tables must block this change, which is why it is tried before they are cleared.
  await chooseSetting(page, 'POS ID', 'POS1');
  await sees(page, 'Close tables first to switch POS ID');
  await openSettings(page, 'Connectivity');
  // Without this the first fault would still be in force, and table 5's bill would fail along with
  // table 6's.
  world.clearFaults();
  world.addFault({ path: BILLS_PATH, kind: 'refuseRow', where: { table_id: demoId('table', '6') } });
  await pressRow(page, 'Push Unsynced Data Manually');
  await sees(page, 'Failed to upload unsynced data');
  // One refused row must not hold back the other: table 5 has its row and table 6 has none,
  // although the screen reports a failure.
  expect([billsAt('5').length, billsAt('6').length]).toEqual([1, 0]);

  await openSettings(page, 'Display');
  await chooseSetting(page, 'Table Layout Mode', 'Auto Table');
  await sees(page, 'Table layout mode saved');
  expect(world.rows(world.demo, 'pos_details', { pos_id: GRID_POS })).toMatchObject([
    { table_layout_type: 'auto_table', tableNumber_auto: true },
  ]);
  // Takes the newest event, so no other `update_data` may be sent between the save and this check.
  expect(world.events('update_data').at(-1)?.payload).toMatchObject({ dbTable: ['pos_details'] });
  await openSettings(page, 'General');
  await sees(page, /^Table Mode: Auto Table/, 'Daily Table Numbering');
  await openTab(page, 'Order');
  // The held bills outlive the change of layout and merely get new names, "5" becoming "Table 5".
  await eventually(() => heldTables(page)).toEqual(['Table 5', 'Table 6']);
  // Counted once without polling, which works because the line before has already waited for the
  // new layout.
  expect(await tableCard(page, '7').count()).toBe(0);

  await openSettings(page, 'About');
  const application = page.getByRole('region', { name: 'Application' }).filter({ hasText: 'Version' });
  // Ten clicks in a row on this heading bring up the dialog that is confirmed next.
  await application.getByRole('heading').click({ clickCount: 10 });
  await tap(page.getByRole('dialog'), 'Confirm');
  await sees(page, 'Deleted all transactions data');
  await openTab(page, 'Order');
  await eventually(() => heldTables(page)).toEqual([]);

  await openSettings(page, 'Connectivity');
  await pressRow(page, 'Sync All Data Manually');
  await sees(page, 'Sync completed!');
  await tap(page.getByRole('dialog'), 'Back');
  await noDialog(page);
  await openTab(page, 'Order');
  // The deletion emptied the terminal, so what returns comes from the back end: table 5 was
  // uploaded, while the refused bill of table 6 was never there.
  await eventually(() => heldTables(page)).toEqual(['Table 5']);

  await openSettings(page, 'Connectivity');
  world.setNetwork('down');
  await pressRow(page, 'Sync All Data Manually');
  await eventually(() => page.getByText('Disconnected').count()).toBe(2);
});

/**
 * Runs inside the page, so it may use nothing from this module. An untouched canvas holds only 0,
 * and plain black and white only 0 and 255, so neither counts; a single colour value such as 60 is
 * enough.
 */
const countPainted = (canvases: HTMLCanvasElement[]) =>
  canvases.filter((canvas) =>
    canvas
      .getContext('2d')
      ?.getImageData(0, 0, canvas.width, canvas.height)
      .data.some((byte) => byte > 0 && byte < 99),
  ).length;

/** A moment of colour, recorded by the browser itself. */
async function recordVideo(page: Page): Promise<Buffer> {
  const bytes = await page.evaluate(async () => {
    const canvas = document.createElement('canvas');
    const recorder = new MediaRecorder(canvas.captureStream(), { mimeType: 'video/webm' });
    const pieces: Blob[] = [];
    recorder.ondataavailable = ({ data }) => pieces.push(data);
    recorder.start(100);
    // Each turn shifts the hue by 5 and waits for a frame, since the stream gets new pictures only
    // when the canvas changes. It ends once three pieces exceed 10 bytes, so that there is real
    // content to play.
    for (let hue = 0; pieces.filter(({ size }) => size > 10).length < 3; hue += 5) {
      Object.assign(canvas.getContext('2d')!, { fillStyle: `hsl(${hue} 80% 50%)` }).fillRect(0, 0, 300, 150);
      await new Promise(requestAnimationFrame);
    }
    // `Object.assign` returns the recorder, so `onstop` is in place before `stop()` runs. The last
    // piece is delivered before that event, which makes `pieces` complete afterwards.
    await new Promise((resolve) => Object.assign(recorder, { onstop: resolve }).stop());
    // The result crosses from the browser as plain data, so the bytes travel as an array of
    // numbers and become a `Buffer` again outside.
    return [...new Uint8Array(await new Blob(pieces).arrayBuffer())];
  });
  return Buffer.from(bytes);
}

test('the customer display follows a sale and its payment, and shows the chosen media in between', LONG, async () => {
  const { page, world, folder } = await runTerminal({ ...WITH_DISPLAY, state: { generalSetting: QUICK_SERVICE } });
  const display = customerDisplay(page);
  const clock = display.locator('time');
  const lines = () => display.getByRole('listitem').allTextContents();

  await clock.waitFor();
  await orderNasiLemak(page);
  await orderNasiLemak(page);
  await hold(page);
  await eventually(lines).toEqual([]);
  await reopenOrder(page, /Nasi Lemak/);
  await orderNasiLemak(page);
  // Two portions were held and one was added after reopening, so they must merge into one line: 3
  // at 12.90 make 38.70. `\s` also accepts a no-break space after the currency.
  await eventually(lines).toEqual([expect.stringMatching(/^Nasi Lemak3MYR\s38\.70/)]);

  await checkOut(page);
  await proceedWith(page, 'Fiuu');
  await display.locator('canvas').waitFor();
  await sees(display, /^Scan QR Code to Pay - /);
  await cancelPayment(page);
  await clock.waitFor();

  await proceedWith(page, 'Revenue Monster');
  await eventually(() => page.locator('canvas').evaluateAll(countPainted)).toBe(2);
  // The refusal clears the display but leaves the checkout open, as the cash payment below goes on
  // without another `checkOut`.
  world.endGatewayPayment('refused');
  await clock.waitFor();

  await payWith(page, 'Cash');
  await eventually(lines).toEqual([]);

  async function add(name: string, bytes: Buffer | string) {
    fs.writeFileSync(path.join(folder, name), bytes);
    await addDisplayMedia(page, path.join(folder, name));
  }
  await openSettings(page, 'Display');
  // This page is bundled into other chunks than the application alone, so its stylesheets come in another order.
  const card = page.getByRole('region', { name: 'Table Settings' });
  expect(await card.evaluate((own) => getComputedStyle(own).paddingLeft)).not.toBe('0px');
  await add('Menu #1.png', await page.screenshot({ clip: { x: 0, y: 0, width: 320, height: 200 } }));
  // A picture that failed to load has a natural width of 0, so 320, the width of the clip, shows
  // that it was really decoded despite the space and "#" in its name.
  await eventually(() => display.locator('img').evaluate((picture: HTMLImageElement) => picture.naturalWidth)).toBe(
    320,
  );
  await add('logo.svg', '<svg/>');
  await sees(page, 'Unable to load that media for the external display. Please try a different file.');
  await page.keyboard.press('Escape');
  // The name passes as a video but the content cannot be played, and the display has to fall back
  // to the clock.
  await add('broken.mp4', 'no video');
  await clock.waitFor();
  await add('clip.webm', await recordVideo(page));
  // `played` lists the stretches of time already played, so it stays empty for a video that is
  // loaded but never starts.
  await eventually(() => display.locator('video').evaluate((video: HTMLVideoElement) => video.played.length)).toBe(1);
  await pressRow(page, 'Clear Media for Customer Display');
  await clock.waitFor();
});
