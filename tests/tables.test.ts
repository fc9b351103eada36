import { demoId } from '@standins/index';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { createTransaction } from '@/sales/operations/billCreation';
import { runTerminal } from './support/runningTerminal';
import {
  button,
  centreOf,
  doubleTap,
  eventually,
  field,
  noDialog,
  sees,
  setClockAhead,
  tap,
} from './support/steps/anyScreen';
import { cart, chooseOption, hold, orderedLines } from './support/steps/cart';
import { openCategory, tapItem } from './support/steps/menu';
import {
  AUTO_TABLE_POS,
  GRID_POS,
  heldTables,
  listedTables,
  openTable,
  showView,
  tableCard,
  tableOnPlan,
} from './support/steps/tables';
import { startTestStandins } from './support/terminal';

const dialog = (page: Page) => page.getByRole('dialog');
const placeOf = (name: string) => ({ tableId: demoId('table', name), tableName: name, quarnTableId: 0 });

test('two terminals share their tables: opening, moving and merging', async () => {
  const counter = await runTerminal();
  const { page, world } = counter;
  // The same world makes this a second terminal of the same outlet.
  const bar = (await runTerminal({ world, posId: GRID_POS })).page;
  // Gives strings such as "8: 4", for four guests at table 8.
  const openBills = () =>
    world.rows(world.demo, 'transactions', { status: 'Unpaid' }).map((row) => `${row.table_number}: ${row.pax}`);

  // The headcount starts at one each time, takes two digits, and opens nothing unless it is confirmed.
  await tableCard(bar, '7').dblclick();
  await sees(dialog(bar), 'Table 7');
  // A locator is looked up anew at each use, so this one also serves the dialog that is opened
  // after the Escape.
  const count = field(bar, 'Pax').getByRole('textbox');
  await count.click();
  await bar.keyboard.type('1x23');
  // The "x" is dropped and the "3" would be a third digit, which leaves 12.
  expect(await count.inputValue()).toBe('12');
  await bar.keyboard.press('Escape');
  await noDialog(bar);
  await openTable(bar, '7');
  expect(await count.inputValue()).toBe('1');
  // Typed without a click. The preset 1 has to be replaced by the first key; if it stayed, the
  // field would end at 11 and not at 12.
  await bar.keyboard.type('123', { delay: 80 });
  await eventually(() => count.inputValue()).toBe('12');
  // The 4 replaces the typed 12, as the back end's "8: 4" shows further down.
  await tap(dialog(bar), '4', 'Confirm');
  await openCategory(bar, 'Coffee & Tea');
  await tapItem(bar, 'Americano');
  await tap(cart(bar), 'Options');
  await doubleTap(button(bar, 'Change Table'), () => sees(bar, 'Current: 7'));
  // A bill cannot be moved to the table where it already is.
  expect(await button(dialog(bar), '7').isDisabled()).toBe(true);
  await tap(dialog(bar), '8');
  await sees(bar, 'Changed Table to Table 8');
  await hold(bar);

  await openTable(page, '5', 3);
  // Table 5 was opened at the other terminal and reaches this one by sync.
  await eventually(() => heldTables(bar)).toEqual(['5', '8']);
  await eventually(() => openBills().sort()).toEqual(['5: 3', '8: 4']);
  // Table 8 comes before table 5 because its bill is older: it was opened as table 7 and kept its
  // time through the move. Free tables follow by number.
  await tap(bar, 'Table List Sort By', 'Held Table Time First');
  await eventually(async () => (await listedTables(bar)).slice(0, 4)).toEqual(['8', '5', '1', '2']);

  // What is still in the cart goes along.
  await openCategory(page, 'Coffee & Tea');
  // Tapped twice and not held, so these two exist only in the cart when the merge begins.
  await tapItem(page, 'Cappuccino', 'Cappuccino');
  await chooseOption(page, 'Merge Table');
  // Table 6 has no open bill to merge with.
  expect(await button(dialog(page), '6').isDisabled()).toBe(true);
  await tap(dialog(page), '8');
  await sees(page, 'Merged Table from Table 5 to Table 8');
  await button(page, 'Table 5, Available').waitFor();
  await eventually(() => heldTables(bar)).toEqual(['8']);
  await openTable(bar, '8');
  // One Americano from table 8 and two Cappuccinos from table 5's cart. Sorted, since the order of
  // the lines is not what is tested.
  await eventually(async () => (await orderedLines(bar)).sort()).toEqual(['1 × Americano', '2 × Cappuccino']);
  await hold(bar);

  // The network stays up and the back end answers with an error, which must be reported and not
  // pass for an empty result.
  world.addFault({ path: '/rest/v1/transactions', method: 'GET', kind: 'status', status: 400 });
  await button(bar, 'Refresh').press('Enter');
  await sees(bar, /^Couldn't get the latest data/);
}, 240_000);

test('auto-numbered bills count up daily, and no open bill is left without a card', async () => {
  // Without the headcount question, a double click on "New Bill" leads straight to the cart.
  const generalSetting = { isEnabled_headcountSelection: false };
  const { page } = await runTerminal({
    posId: AUTO_TABLE_POS,
    state: { generalSetting },
    prepare(terminal) {
      const order = (tableName: string) =>
        createTransaction(terminal, { tableId: tableName, tableName, quarnTableId: 0, headCount: 1 });
      // The bill has the table ID of B1 but a name that differs from it. It must still get a card,
      // which shows the bill's own name.
      createTransaction(terminal, { ...placeOf('B1'), tableName: 'Bar', headCount: 2 });
      // A paid bill loses its card but keeps its number, so the next new bill is 8 and not 7.
      terminal.db.write((tx) => tx.update('TransactionV2', order('7').id, { status: 'Paid' }));
    },
  });
  await eventually(() => listedTables(page)).toEqual(['New Bill', 'Table Bar']);
  await tableCard(page, 'New Bill').dblclick();
  await cart(page).waitFor();
  expect(await orderedLines(page)).toEqual([]);
  await tap(cart(page), 'Options');
  expect(await button(page, 'Merge Table').isDisabled()).toBe(true);
  await page.keyboard.press('Escape');
  await hold(page);
  // The new bill has no lines, yet holding it gives it a card.
  await eventually(() => listedTables(page)).toEqual(['8', 'New Bill', 'Table Bar']);

  await openTable(page, 'Table Bar');
  await openCategory(page, 'Coffee & Tea');
  await tapItem(page, 'Americano');
  await hold(page);
  // A day later, with the grid in front all the time.
  await setClockAhead(page, 24 * 3_600_000);
  // Yesterday's open bill is still listed and can be opened and voided.
  await openTable(page, '8');
  await chooseOption(page, 'Void Table');
  await tap(dialog(page), 'Confirm');
  await openTable(page, 'New Bill');
  await hold(page);
  // Counting starts again at 1 on the new day, where the old count would have given 9. The bill
  // named "Bar" stays, as it is still open.
  await eventually(() => listedTables(page)).toEqual(['1', 'New Bill', 'Table Bar']);
});

test('the floor plan is tapped, pinched and pulled, and follows the dashboard', async () => {
  const world = await startTestStandins();
  const { demo } = world;
  // The ID comes from the name, so a second call with the same name replaces the section's layout.
  // The Yard is changed that way below.
  const section = (name: string, sort_order: number, layout_json: { [name: string]: string | number | number[] }[]) =>
    world.seed(demo, 'table_sections', [
      { id: demoId('section', name), outlet_id: demo.outletId, name, sort_order, layout_json },
    ]);
  section('Cellar', 5, []);
  // Layout data that the plan must cope with: a kind it does not draw, and a wall with five
  // numbers. The last, 7, has no partner and is dropped, which leaves "10 10 300 10".
  section('Yard', 6, [{ kind: 'fountain' }, { kind: 'wall', points: [10, 10, 300, 10, 7] }]);
  // Has a horizontal position only. T8 adds the vertical one; T9 does not, and so must not appear
  // on the plan.
  const bare = { outlet_id: demo.outletId, section_id: demoId('section', 'Terrace'), pos_x: 500 };
  world.seed(demo, 'tables', [
    { ...bare, table_number: 'T8', pos_y: 150 },
    { ...bare, table_number: 'T9' },
  ]);
  const { page } = await runTerminal({ world });
  const zoom = () => page.getByRole('status').filter({ hasText: '%' }).textContent();
  // Playwright's own touchscreen can only tap, so the pinch is sent as raw touch events over the
  // DevTools protocol.
  const screen = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    screen.send('Input.dispatchTouchEvent', { type, touchPoints });

  await tap(page, 'Cellar');
  await sees(page, 'No tables placed in this section yet.');
  await tap(page, 'Yard');
  const wall = () => page.locator('polyline').getAttribute('points');
  expect(await wall()).toBe('10 10 300 10');
  section('Yard', 6, [{ kind: 'wall', points: [10, 90, 300, 90] }]);
  // Names the changed table, and the open page redraws the wall without a reload.
  world.announce([demo.outletId], 'update_data', { dbTable: ['table_sections'] });
  await eventually(wall).toBe('10 90 300 90');

  await tap(page, 'Terrace');
  expect(await tableOnPlan(page, 'T9').count()).toBe(0);
  // Repeated at several zoom levels and after a pull, to show that the middle of a drawn table
  // still hits that table.
  async function tapEveryTable() {
    for (const name of ['T1', 'T2', 'T3', 'T4', 'T5', 'T6', 'T7', 'T8']) {
      // The keyboard's focus fetches a table that is out of sight.
      await page.keyboard.press('Shift');
      await tableOnPlan(page, name).focus();
      // The centre is measured after the focus, since focusing may have moved the plan.
      await touch('touchStart', await centreOf(tableOnPlan(page, name)));
      // DevTools wants an empty list of points when the fingers lift.
      await touch('touchEnd');
      await sees(dialog(page), `Table ${name}`);
      await page.keyboard.press('Escape');
      await noDialog(page);
    }
  }
  await tapEveryTable();
  await tap(page, 'Zoom out', 'Zoom out');
  // Two steps out reach the lower limit, where the button is disabled.
  expect([await zoom(), await button(page, 'Zoom out').isDisabled()]).toEqual(['50%', true]);
  await tapEveryTable();

  await tap(page, 'Reset');
  const { x, y } = await centreOf(tableOnPlan(page, 'T6'));
  // The fingers start 80 pixels apart with T6 midway. They end 320 apart, four times as far, but
  // the zoom stops at its upper limit of 300%.
  await touch('touchStart', { x: x - 40, y }, { x: x + 40, y });
  for (const spread of [80, 120, 160]) await touch('touchMove', { x: x - spread, y }, { x: x + spread, y });
  // The figure changes only when the fingers lift, so it still shows the value from before the
  // pinch.
  expect(await zoom()).toBe('100%');
  await touch('touchEnd');
  await eventually(zoom).toBe('300%');

  const before = await centreOf(tableOnPlan(page, 'T6'));
  await page.mouse.move(before.x, before.y);
  await page.mouse.down();
  // At 300% the plan must still follow the pointer one to one: 30 right and 20 up, not a multiple
  // of that. Rounding absorbs fractions of a pixel.
  await page.mouse.move(before.x + 30, before.y - 20, { steps: 4 });
  await page.mouse.up();
  const after = await centreOf(tableOnPlan(page, 'T6'));
  expect([after.x - before.x, after.y - before.y].map(Math.round)).toEqual([30, -20]);
  // The pull began and ended on a table, and must not count as a tap on it.
  expect(await dialog(page).count()).toBe(0);
  await tapEveryTable();

  // Section and zoom are still there after a bill.
  await tableOnPlan(page, 'T8').press('Enter');
  await tap(dialog(page), 'Confirm');
  await hold(page);
  await button(page, 'Table T8, Hold').waitFor();
  expect(await zoom()).toBe('300%');
  // The grid shows the bill that was opened on the plan, so both views read the same bills.
  await showView(page, 'Grid');
  await eventually(() => heldTables(page)).toEqual(['T8']);
}, 240_000);
