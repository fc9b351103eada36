/*
 * Takes three tills through outages of the realtime server and checks that they end up showing the
 * same held tables. Each till reaches the server over a cable of its own, so one can be kept away
 * longer than the others. In a round the tills serve new tables and settle those of the round
 * before while the server goes down and comes back, and then the till that is still cut off takes
 * one more order. Once it is plugged in, all three must show just the four tables of that round.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { sleep } from '@/core/timers';
import { layCable } from './support/cable';
import { runTerminal } from './support/runningTerminal';
import { eventually } from './support/steps/anyScreen';
import { checkOut, hold } from './support/steps/cart';
import { payWith } from './support/steps/checkout';
import { openCategory, tapItem } from './support/steps/menu';
import { heldTables, openTable } from './support/steps/tables';
import { startTestStandins } from './support/terminal';

// REALTIME_OUTAGES=10 stops the server as often, and then allows the tills no more than five seconds.

const OUTAGES = Number(process.env.REALTIME_OUTAGES ?? 2);
const LIMIT = { timeout: process.env.REALTIME_OUTAGES ? 5000 : 10_000 };

async function order(page: Page, table: string): Promise<void> {
  await openTable(page, table, 2);
  await openCategory(page, 'Coffee & Tea');
  await tapItem(page, 'Americano');
  await hold(page);
}

async function takePayment(page: Page, table: string): Promise<void> {
  await openTable(page, table);
  await checkOut(page);
  await payWith(page, 'Cash');
}

test('three tills show the same tables when the realtime server is back', { timeout: 600_000 }, async () => {
  const world = await startTestStandins();
  const { demo } = world;
  world.update(demo, 'pos_details', {}, { table_layout_type: 'normal_list', tableNumber_auto: false });
  const tills: { page: Page; cable: Awaited<ReturnType<typeof layCable>> }[] = [];
  for (const posId of ['POS1', 'POS2', 'POS3']) {
    const cable = await layCable(world);
    const { REALTIME_URL } = cable.env;
    tills.push({ cable, page: (await runTerminal({ world, posId, env: { REALTIME_URL } })).page });
  }
  // Sorted, because the order in which a till lists its tables is not what is compared.
  const shown = () => Promise.all(tills.map(async ({ page }) => (await heldTables(page)).sort()));

  let served: string[] = [];
  // The two sets of tables take turns, so a table is paid for before it is served again. The first
  // round has nothing to pay.
  for (let round = 0; round < OUTAGES; round++) {
    // Each till serves a table of its own, and takes the payment for one that another till has served before.
    const [paying, tables] = [served, round % 2 ? ['5', '6', '7', '8'] : ['1', '2', '3', '4']];
    const service = Promise.all(
      tills.map(async ({ page }, till) => {
        await order(page, tables[till]!);
        // With tables 1 to 4 to be paid, till 0 takes 2, till 1 takes 3, and till 2 takes 1 and 4.
        for (const table of paying.filter((_, at) => at % 3 === (till + 1) % 3)) await takePayment(page, table);
      }),
    );
    // Moves the outage to a later point of the service with each round: at once, then after 300
    // ms, then after 600 ms.
    await sleep(300 * round);
    const last = tills[round % 3]!;
    // The cable comes out before the server goes down, so that this till stays away when the
    // server is up again.
    last.cable.pull();
    world.setRealtime('down');
    await sleep(2000);
    world.setRealtime('up');
    // Orders and payments have to get through in spite of the outage, and a step that fails in any
    // till surfaces here.
    await service;

    // The last till to be back sells on while the others have already looked for what they missed.
    await eventually(() => world.joined(demo.outletId)).toBe(2);
    await sleep(1000);
    await order(last.page, tables[3]!);
    // One item for each till's own table and one for the fourth table. More would mean that a
    // payment from the round before is still missing.
    await eventually(() => world.rows(demo, 'transaction_items', { status: 'Unpaid' })).toHaveLength(4);
    await sleep(2000);
    last.cable.plugIn();
    await expect.poll(shown, LIMIT).toEqual(tills.map(() => tables));
    served = tables;
  }
});
