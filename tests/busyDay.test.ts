/*
 * Kills a simulated day of sales several times at random moments, lets a last run finish in the
 * same folder, and then compares what all the runs left behind. The runs are separate processes,
 * so a kill is a real one and only what reached the disk survives. Afterwards the terminal's
 * database and the backend's rows are opened from that folder and checked against each other:
 * amounts per bill, uploaded bills and lines, and stock.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Standins } from '@standins/index';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { expect, it, onTestFinished } from 'vitest';
import { transItemsOf } from '@/core/database';
import { sumQuantities } from '@/sales/rules/quantities';
import { createTestTerminal, startTestStandins } from './support/terminal';

const KILLS = Number(process.env.BUSY_DAY_KILLS ?? 3);
/**
 * With the default of 3 kills the last run is asked for 70 bills; with 0 kills it would be 40.
 */
const BILLS = 40 + 10 * KILLS;

function startDay(folder: string, bills: number) {
  const script = ['--import', 'tsx', 'scripts/demoDay/main.ts'];
  const day = spawn(process.execPath, [...script, '--json', '--folder', folder, '--bills', String(bills)]);
  onTestFinished(() => void day.kill('SIGKILL'));
  let log = '';
  // `close` comes after the output streams have ended, so `log` is complete when it is read here.
  const ended = once(day, 'close').then(([code]) => ({ code, log }));
  const isSelling = new Promise((resolve) =>
    day.stderr.on('data', (chunk) => {
      log += chunk;
      if (log.includes('Selling')) resolve(undefined);
    }),
  );
  return { day, ended, isSelling };
}

async function killWhileSelling(folder: string): Promise<void> {
  // With no end to the bills, the run can't finish its work before it is killed.
  const { day, ended, isSelling } = startDay(folder, Infinity);
  // `isSelling` never resolves if the process dies early; racing it against `ended` keeps the test
  // from hanging then.
  await Promise.race([isSelling.then(() => sleep(Math.random() * 800)), ended]);
  day.kill('SIGKILL');
  const { code, log } = await ended;
  // A process ended by a signal has no exit code. A number here means that it stopped by itself,
  // and the log is shown with the failure.
  expect(code, log).toBeNull();
}

const stockIn = (world: Standins) =>
  Object.fromEntries(
    world
      .rows(world.demo, 'rel_item_stock', { outlet_id: world.demo.outletId })
      .map((row) => [String(row.item_id), Number(row.stock_qty)]),
  );

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);

it('a busy day agrees to the cent, however often the program is killed', {
  timeout: 60_000 * (KILLS + 1),
}, async () => {
  const folder = temporaryFolder();
  for (let kill = 0; kill < KILLS; kill++) await killWhileSelling(folder);
  const { day, ended } = startDay(folder, BILLS);
  // Output is collected while the process runs, because waiting for its end first would leave
  // nothing to read.
  const [output, { code, log }] = await Promise.all([text(day.stdout), ended]);
  expect(code, log).toBe(0);
  const figures = JSON.parse(output);
  expect(figures.bills).toBeGreaterThan(BILLS / 2);
  expect([figures.till, figures.backend]).toEqual([figures.takings, figures.takings]);

  const world = await startTestStandins({ folder: path.join(folder, 'backend') });
  const { db } = await createTestTerminal({ folder: path.join(folder, 'terminal') });
  const bills = db.query('TransactionV2').all();
  const lines = db.query('TransItemV2').all();
  // Receipt numbers must not repeat, even across the restarts.
  expect(new Set(bills.map(({ receiptNo }) => receiptNo)).size).toBe(bills.length);

  for (const bill of bills.filter(({ status }) => status === 'Paid')) {
    const sold = transItemsOf(db, bill.id).where("status != 'Voided'").all();
    const taxes = sold.flatMap(({ taxDtls }) => taxDtls);
    const net = sum(sold.map((line) => line.subtotal - line.itemDiscAmount - line.billDiscAmount));
    // Inclusive tax is already within the subtotal, so only tax on top is added. A line of 1000
    // less 100 discount with 54 tax on top gives 954; a round-off of 1 makes the total 955.
    const added = sum(taxes.map((tax) => (tax.isInclusive ? 0 : tax.amount)));
    expect(net + added + bill.roundOff).toBe(bill.grandTotal);
    expect(sum(bill.payments.map(({ payAmt }) => payAmt)) - bill.changeAmt).toBe(bill.grandTotal);
    // Exactly one entry: a kill may neither lose the sale from the till nor book it twice.
    expect(db.query('TillEntryV2').where("transactionId == $0 AND entryType == 'sale'", bill.id).count()).toBe(1);
  }

  const remoteBills = world.rows(world.demo, 'transactions');
  const remoteLines = world.rows(world.demo, 'transaction_items');
  // Both sides are sorted, since rows may come in a different order; bills of every status are
  // compared.
  expect(remoteBills.map((row) => `${row.transaction_id} ${row.status} ${row.grand_total_amount}`).sort()).toEqual(
    bills.map((bill) => `${bill.id} ${bill.status} ${bill.grandTotal}`).sort(),
  );
  expect(remoteLines.map((row) => `${row.id} ${row.status} ${row.quantity} ${row.subtotal_amount}`).sort()).toEqual(
    lines.map((line) => `${line.id} ${line.status} ${line.qty} ${line.subtotal}`).sort(),
  );

  // A new backend without the folder supplies the stock as it was before the day.
  const opening = stockIn(await startTestStandins());
  const left = { ...opening };
  for (const { itemId, qty, status } of lines) {
    // Only paid lines take stock, and items without a stock row are passed over.
    if (status === 'Paid' && itemId in left) left[itemId] = sumQuantities(left[itemId]!, -qty);
  }
  const counts = db.query('ItemStockV2').where('outlet_id == $0', world.demo.outletId).all();
  // Makes sure that something was sold from stock; without it the two comparisons below could hold
  // although nothing was counted.
  expect(left).not.toEqual(opening);
  expect(Object.fromEntries(counts.map(({ item_id, stock_qty }) => [item_id, stock_qty]))).toEqual(left);
  expect(stockIn(world)).toEqual(left);
});
