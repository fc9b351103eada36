/*
 * Plays random sales on two terminals that share one back end and one fetch, and checks that the
 * stock count ends where the surviving order lines say it should. Each step serves a bill on one
 * terminal while the pushes begun by startStockPush run beside it, and halfway the first terminal
 * is closed and started again from its own folder. Only after the loop do the pushes stop and the
 * line turn smooth, so that the rest can be sent and both terminals can pull the final count.
 */
import { order, pay } from '@tests/support/cafe';
import { seededRandom } from '@tests/support/seededRandom';
import { createTestTerminal } from '@tests/support/terminal';
import { openTwoTerminals } from '@tests/support/twoTerminals';
import { unsteadyLine } from '@tests/support/unsteadyLine';
import { expect, it } from 'vitest';
import { transItemsOf } from '@/core/database';
import { sumBy } from '@/core/numbers';
import type { Terminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { isLive } from '@/sales/rules/billStatus';
import { syncItemStockSupa, syncItemStockSupaByItemId } from './stockPull';
import { startStockPush, updateItemStocks } from './stockPush';

// Two terminals sell cakes from one count over a line that loses requests and answers. STOCK_SEEDS=100 plays more of it.

const SEEDS = Array.from({ length: Number(process.env.STOCK_SEEDS ?? 3) }, (_, index) => index + 1);
const STEPS = 100;
const BAKED = 500;

it.for(SEEDS)('moves the count by what was sold (seed %i)', { timeout: 60_000 }, async (seed) => {
  const random = seededRandom(seed);
  const line = { isRough: false };
  // The line has a generator of its own, so the number of requests does not shift the choices of
  // sales. It shares the line object, which stays smooth until setup and the first pull are done.
  const fetch = unsteadyLine(seededRandom(-seed), line, 0.05);
  const { world, company, a, b } = await openTwoTerminals({ fetch });
  const [stock] = world.seed(company, 'rel_item_stock', [
    { id: 'cake-stock', item_id: 'cake', outlet_id: company.outletId, stock_qty: BAKED },
  ]);
  await Promise.all([a, b].map(syncItemStockSupa));

  const terminals: Terminal[] = [a, b];
  const stops = terminals.map(startStockPush);
  const ownBills: string[][] = [[], []];

  function serve(terminal: Terminal, bills: string[]) {
    const bill = terminal.db.get('TransactionV2', bills.length > 0 ? random.pick(bills) : '');
    // About half of the steps add a bill. The others change an earlier bill of the same terminal,
    // so no bill is changed from both sides.
    if (!bill || random.chance(0.5)) {
      bills.push(order(terminal, bills.length + 1, { itemId: 'cake', qty: random.between(1, 3) }));
      if (random.chance(0.3)) pay(terminal);
      return;
    }
    const dish = transItemsOf(terminal.db, bill.id).where("status == 'Unpaid'").first();
    if (bill.status === 'Paid') updateTransactionStatus(terminal, bill.id, 'Refunded');
    else if (random.chance(0.3)) updateTransactionStatus(terminal, bill.id, 'Voided');
    else if (dish && random.chance(0.5)) updateTransItem(terminal, { ...dish, qty: dish.qty - 1 });
    else if (dish) deleteTransItem(terminal, dish);
  }

  line.isRough = true;
  for (let step = 0; step < STEPS; step++) {
    const which = random.between(0, 1);
    serve(terminals[which]!, ownBills[which]!);
    // Not awaited, so the pull overlaps with sales and pushes. A lost request rejects it, and
    // without the catch that would be an unhandled rejection.
    if (random.chance(0.1)) syncItemStockSupaByItemId(terminals[which]!, 'cake', []).catch(() => {});
    if (step === STEPS / 2) {
      // With whatever is under way.
      stops[0]!();
      await a.close();
      // The new terminal takes slot 0, so the later steps and the final checks use it instead of
      // the closed one.
      terminals[0] = await createTestTerminal({ world, folder: a.shell.folder, fetch });
      stops[0] = startStockPush(terminals[0]);
    }
    await sleep(random.between(0, 20));
  }
  for (const stop of stops) stop();
  line.isRough = false;
  for (const terminal of [...terminals, ...terminals]) await updateItemStocks(terminal);
  for (const terminal of terminals) await syncItemStockSupa(terminal);

  const lines = terminals.flatMap(({ db }) => db.query('TransItemV2').all());
  // Live lines of 3 and 2 cakes would leave 500 - 5 = 495. Lines are added up across both
  // terminals, so one held by both would count twice; only stock is pulled here, not bills.
  const left = BAKED - sumBy(lines.filter(isLive), ({ qty }) => qty);
  expect(world.rows(company, 'rel_item_stock', { id: stock!.id })).toMatchObject([{ stock_qty: left }]);
  for (const { db } of terminals) expect(db.get('ItemStockV2', stock!.id)?.stock_qty).toBe(left);
});
