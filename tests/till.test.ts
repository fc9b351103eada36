/*
 * Takes a kiosk's till through whole shifts in the running program, with PINs, cash movements,
 * counting and closing. The first test follows the money: each amount entered on screen comes back
 * in the printed report, so its figures depend on all steps before it. The second switches PINs on
 * at the back end during a shift and checks when the program begins to ask for them. Both start
 * with a closed till, which has to be opened before anything can be sold.
 */
import { DEMO_STAFF } from '@standins/index';
import { expect, it } from 'vitest';
import { SET_SAVED_PRINTERS } from '@/core/store';
import { requestTillSync } from '@/sync/operations/till/tillSync';
import { SMALLEST_WINDOW } from './support/program';
import { runTerminal } from './support/runningTerminal';
import { button, eventually, field, openTab, sees, tap } from './support/steps/anyScreen';
import { checkOut, orderedLines } from './support/steps/cart';
import { payWith } from './support/steps/checkout';
import { QUICK_SERVICE, scan, tapItem } from './support/steps/menu';
import { countNotes, enterAmount, kioskOf, openTillWith, tapCard, tillScreen, typePin } from './support/steps/till';
import { openSignedInTerminal, startTestStandins } from './support/terminal';
import { moveCash } from './support/till';

const { cashier, manager } = DEMO_STAFF;
const SAMBAL_BARCODE = '2000000011011';

it('keeps the kiosk’s till from the locked order tab to the signed report', async () => {
  const world = await startTestStandins();
  const company = kioskOf(world);
  // Closing then prints the report by itself; the test never asks for it.
  world.update(company, 'till_settings', { outlet_id: company.outletId }, { print_on_close: true });
  const { page } = await runTerminal({
    world,
    company,
    pin: '',
    window: SMALLEST_WINDOW,
    state: { generalSetting: { ...QUICK_SERVICE, isEnabled_externalBarcodeScanner: true } },
    prepare: ({ store }) => store.dispatch(SET_SAVED_PRINTERS(world.savedPrinters('Receipt'))),
  });

  await sees(page, 'Front Counter is closed');
  await page.keyboard.press('Escape');
  // Scanned while the order tab is locked. The empty cart after opening shows that the scan was
  // not kept for later.
  await scan(page, SAMBAL_BARCODE);
  await openTillWith(page, 4, cashier.pin);

  await openTab(page, 'Order');
  expect(await orderedLines(page)).toEqual([]);
  await scan(page, SAMBAL_BARCODE);
  await eventually(() => orderedLines(page)).toHaveLength(1);
  await checkOut(page);
  await payWith(page, 'Cash');

  await openTab(page, 'Till');
  await tapCard(page, 'Cash in / out');
  await tapCard(page, 'Cash out');
  await typePin(page, cashier.pin);
  // The digits are read as cents, so this is the RM15.00 of cash out in the report.
  await enterAmount(page, 'Amount', '1500');
  await tap(page, 'Ice delivery');
  await tap(page, 'Continue');
  // A valid PIN is not enough here. The cashier's is refused, and the same prompt then takes the
  // manager's.
  await typePin(page, cashier.pin, 'Manager PIN');
  await sees(page, 'That PIN is not a manager.');
  await typePin(page, manager.pin, 'Manager PIN');
  await tap(tillScreen(page, 'Live Till Summary'), 'Close till');

  // Another card drops the flow; another tab does not.
  await typePin(page, manager.pin);
  await tap(page, 'Start counting');
  await tapCard(page, 'Closure history');
  await tapCard(page, 'Close till');
  // The visit to the history dropped the flow, so the PIN is asked for again.
  await typePin(page, cashier.pin);
  await tap(page, 'Start counting');
  // Three notes of RM50.00 make RM150.00. They have to outlast the visit to the reports.
  await countNotes(page, { 'RM50.00': 3 });
  await openTab(page, 'Reports');
  await sees(page, 'Pick a report to view your figures.');
  await openTab(page, 'Till');
  await tap(page, 'Continue', 'See result');
  // The count's "Cancel" comes to lie under the second tap.
  await button(page, 'Recount').dblclick();
  // The recount keeps the first count and these are added: 150.00 + 50.00 + 4.00 + 0.10 =
  // RM204.10, the counted cash in the report.
  await countNotes(page, { 'RM10.00': 5, 'RM1.00': 4, 'RM0.10': 1 });
  await tap(page, 'Continue', 'See result', 'Continue');

  // Cash goes into the same till at another terminal, after the count.
  await tillScreen(page, 'Leave in till').waitFor();
  const other = await openSignedInTerminal(world, company);
  // The other terminal needs the open session before it can book into it, and the second sync
  // sends the booking up.
  await requestTillSync(other);
  // Again in cents, so RM10.00. Until now the till was balanced: 200.00 + 19.10 - 15.00 =
  // RM204.10, just what was counted.
  moveCash(other, 'cash_in', 1000, 'Change from the bank');
  await requestTillSync(other);
  // The expected cash has risen since the result was shown, so this does not close the till. It
  // leads back to the result, which is now short and needs a reason and a manager.
  await tap(tillScreen(page, 'Leave in till'), 'Close till');
  await sees(tillScreen(page, 'Result'), /^Short/);
  await field(page, 'Why is it over or short?').fill('The change from the bank is still in the office');
  await tap(page, 'Continue');
  await typePin(page, manager.pin, 'Manager PIN');
  await tap(tillScreen(page, 'Leave in till'), 'Close till');

  const reports = () => world.papers('Receipt').filter((paper) => paper.includes('Till Closure Report'));
  await eventually(reports).toHaveLength(1);
  await tap(page.getByRole('dialog'), 'Back');
  await openTab(page, 'Order');
  // The order tab is locked again as soon as the till is closed.
  await sees(page, 'Front Counter is closed');
  await openTab(page, 'Till');
  await tap(page, 'Done');
  await tapCard(page, 'Closure history');
  await sees(page, /Ben$/);

  // Looking at the history must not have printed a second report.
  expect(reports()).toHaveLength(1);
  expect(reports().join()).toMatch(/^Credit Card +RM0.00\n {2}Entered +RM0.00\n {2}Variance +Balanced$/m);
  const lines = reports().join().replace(/ +/g, ' ').split('\n');
  // The eight lines after the opening float, with runs of spaces reduced to one. Expected cash is
  // 200.00 + 19.10 + 10.00 - 15.00 = RM214.10, and RM204.10 counted leaves it RM10.00 short.
  expect(lines.slice(lines.indexOf('Opening float RM200.00')).slice(1, 9)).toEqual([
    '+ Cash sales RM19.10',
    '+ Cash in RM10.00',
    '- Cash out RM15.00',
    '- Cash drop RM0.00',
    '- Refunds and voids RM0.00',
    'Expected cash RM214.10',
    'Counted cash RM204.10',
    'Variance Short RM10.00',
  ]);
  // Counts over all papers of the receipt printer, not the report alone.
  expect(
    world
      .papers('Receipt')
      .join()
      .match(/\[drawer\]/g),
  ).toHaveLength(4);
  // Being sent back by the late cash is not a recount; only the one asked for is counted.
  await eventually(() => world.rows(company, 'till_sessions')).toMatchObject([
    { status: 'closed', approved_by_name: 'Aisha', summary: { bills: 1, recounts: 1, unpaidBillsAtClose: 0 } },
  ]);
});

it('asks for PINs that come into force during a shift, but not in the middle of an order or a count', async () => {
  const world = await startTestStandins();
  const company = kioskOf(world);
  const { page } = await runTerminal({ world, company, pin: '', state: { generalSetting: QUICK_SERVICE } });
  // The dialog does not exist yet. The locator is looked up when it is used.
  const request = page.getByRole('dialog', { name: 'Log in with your PIN' });
  await openTillWith(page, 4, cashier.pin);
  await tap(tillScreen(page, 'Live Till Summary'), 'Close till');
  await typePin(page, manager.pin);
  await tap(page, 'Start counting');
  // Left unfinished on purpose, to be found again after the login.
  await countNotes(page, { 'RM50.00': 3 });

  await openTab(page, 'Order');
  // The order has begun before the PINs are switched on.
  await tapItem(page, 'Granola Bowl');
  world.update(company, 'outlets', { id: company.outletId }, { isEnableOperator: true });
  world.announce([company.outletId], 'update_data', { dbTable: ['outlets'] });
  await openTab(page, 'User');
  // This text shows that the new setting has arrived. Without the wait, the checkout could pass
  // merely because the terminal did not know of it yet.
  await sees(page, 'Logged in as:');
  await openTab(page, 'Order');
  await checkOut(page);
  await button(page, 'Split').waitFor();
  await payWith(page, 'Cash');

  // With the order paid, nothing holds the request back any longer.
  await request.waitFor();
  await page.keyboard.type(cashier.pin);
  await page.keyboard.press('Enter');
  await request.waitFor({ state: 'detached' });
  await openTab(page, 'Till');
  // The login has not cost the count: the three notes are still entered. The filter picks the
  // input among the elements that match the label.
  expect(await field(page, 'RM50.00').and(page.locator('input')).inputValue()).toBe('3');
  await openTab(page, 'User');
  await sees(page, 'Logged in as: Ben');
});
