/*
 * Two terminals, the bar and the counter, work on the same tables against one back end, and the
 * tests check that their bills agree again after a break in the connection. The cable belongs to
 * the bar alone, through `cable.env`, so pulling it leaves the counter online. Both tests first
 * wait until the bar knows the present state, then pull the cable, act on both sides, plug it in
 * and compare the screens with the back end's rows.
 */
import { demoId } from '@standins/index';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { createTransaction } from '@/sales/operations/billCreation';
import { layCable } from './support/cable';
import { runTerminal } from './support/runningTerminal';
import { button, eventually, openTab, sees, tap } from './support/steps/anyScreen';
import { actOnLine, checkOut, chooseOption, hold, line, orderedLines } from './support/steps/cart';
import { payWith } from './support/steps/checkout';
import { openCategory, tapItem } from './support/steps/menu';
import { GRID_POS, heldTables, openTable, showView, tableCard, tableOnPlan } from './support/steps/tables';
import { billDetail, listedBills, openBill } from './support/steps/transactions';
import { startTestStandins } from './support/terminal';

const choice = (page: Page) => page.getByRole('dialog', { name: 'Choose a bill' });

async function addCoffee(page: Page, name: string): Promise<void> {
  await openCategory(page, 'Coffee & Tea');
  await tapItem(page, name);
  await hold(page);
}

async function takePayment(page: Page): Promise<void> {
  await checkOut(page);
  await payWith(page, 'Cash');
}

test('what was ordered at one table by two terminals and a phone is in sight everywhere, and all is paid', async () => {
  const world = await startTestStandins();
  const { demo } = world;
  const openBills = () => world.rows(demo, 'transactions', { status: 'Unpaid' });
  const cable = await layCable(world);
  const bar = await runTerminal({ world, posId: GRID_POS, env: cable.env });
  const counter = await runTerminal({
    world,
    // An order that quick service has held, under the number of a table.
    prepare: (terminal) =>
      createTransaction(
        terminal,
        { tableId: crypto.randomUUID(), tableName: '1', quarnTableId: 1, headCount: 1 },
        { isAutoTable: true },
      ),
  });
  await eventually(openBills).toHaveLength(1);
  // The bar must have learnt of this order before the cable is pulled, or it could not be told
  // apart from what arrives later.
  await eventually(() => heldTables(bar.page)).toEqual(['No. 1']);

  cable.pull();
  await openTable(bar.page, '5', 2);
  await addCoffee(bar.page, 'Americano');
  const lines = [{ itemId: demoId('item', 'Nasi Lemak') }];
  world.placeQrOrder(demo, { tableId: demoId('table', '5'), lines });
  // Waits for the phone's order to reach the counter, so that the Cappuccino joins that bill. The
  // bar, cut off, has meanwhile begun a bill of its own with the Americano, which makes two for
  // table 5.
  await button(counter.page, 'Table 5, Hold').waitFor();
  await openTable(counter.page, '5');
  await addCoffee(counter.page, 'Cappuccino');
  cable.plugIn();

  for (const { page } of [bar, counter]) {
    await showView(page, 'Grid');
    await eventually(() => heldTables(page)).toEqual(['5', 'No. 1']);
    await eventually(() => tableCard(page, '5').locator('bdi').textContent()).toBe('2 open bills');
    await showView(page, 'Floor Plan');
    await button(page, 'Table 5, Hold, 2 open bills').waitFor();
    await button(page, 'Other open bills: 1').waitFor();
  }

  // With two bills at the table, opening it asks which one is meant; the Americano picks out the
  // bar's.
  await tableOnPlan(bar.page, '5').press('Enter');
  await tap(choice(bar.page), /Americano/);
  expect(await orderedLines(bar.page)).toEqual(['1 × Americano']);
  await chooseOption(bar.page, 'Merge Table');
  // The target is the same table number, so the bar's bill is joined with the other one there.
  await tap(bar.page.getByRole('dialog'), '5');
  await button(counter.page, 'Table 5, Hold').waitFor();
  await openTable(counter.page, '5');
  // Sorted, because the order of the lines after a merge is not what is being checked.
  await eventually(async () => (await orderedLines(counter.page)).sort()).toEqual([
    '1 × Americano',
    '1 × Cappuccino',
    '1 × Nasi Lemak',
  ]);
  // The bar has the bill open before the counter takes the money, so that the closing reaches a
  // screen still showing it.
  await openTable(bar.page, '5');
  await takePayment(counter.page);
  await tap(bar.page.getByRole('dialog', { name: 'Table 5 is closed' }), 'OK');

  // The order held by quick service has no place on the plan and is reached through this button.
  await tap(bar.page, 'Other open bills: 1');
  await tap(choice(bar.page), /No\. 1/);
  await openCategory(bar.page, 'Coffee & Tea');
  await tapItem(bar.page, 'Americano');
  await takePayment(bar.page);
  await eventually(openBills).toEqual([]);
}, 240_000);

test('what a waiter took off while the table was paid is told at the counter, and marked until the money is given back', async () => {
  const world = await startTestStandins();
  const paidBills = () => world.rows(world.demo, 'transactions', { status: 'Paid' });
  const cable = await layCable(world);
  const { page: counter } = await runTerminal({ world });
  const { page: bar } = await runTerminal({ world, posId: GRID_POS, env: cable.env });
  await openTable(counter, '5', 2);
  await openCategory(counter, 'Coffee & Tea');
  await tapItem(counter, 'Americano', 'Cappuccino');
  await hold(counter);
  await eventually(() => heldTables(bar)).toEqual(['5']);
  await openTable(bar, '5');
  // Both lines must be at the bar before the cable is pulled, otherwise there would be nothing to
  // void there.
  await eventually(() => orderedLines(bar)).toHaveLength(2);

  cable.pull();
  await actOnLine(line(bar, 'Americano'), 'Void');
  await openTable(counter, '5');
  await takePayment(counter);
  // The payment has to be on the back end before the bar reconnects, so that the void arrives for
  // a bill already paid in full.
  await eventually(paidBills).toHaveLength(1);
  cable.plugIn();

  const what = /^1 × Americano \(MYR\s[\d.]+\): give the money back/;
  await sees(counter, what);
  // Only the counter, which took the money, is told. This is counted after the notice has appeared
  // there.
  expect(await bar.getByText(what).count()).toBe(0);
  await openTab(counter, 'Transactions');
  await eventually(() => listedBills(counter)).toEqual(['#A1-0000001 Give money back?']);
  await openBill(counter, '#A1-0000001');
  await tap(billDetail(counter), 'Given back in cash');
  await eventually(() => listedBills(counter)).toEqual(['#A1-0000001']);
  expect(await counter.getByText(what).count()).toBe(0);
  // The bill stays paid, and its remarks keep a record ending in "(given back)".
  await eventually(() => paidBills()[0]?.transaction_remarks).toMatch(/Americano .*\(given back\)$/);
}, 240_000);
