import { setTimeout as sleep } from 'node:timers/promises';
import { order, pay, table } from '@tests/support/cafe';
import { type SeededRandom, seededRandom } from '@tests/support/seededRandom';
import { openTwoTerminals, push } from '@tests/support/twoTerminals';
import { expect, it } from 'vitest';
import type { Terminal } from '@/core/terminal';
import { updateTransactionRemark } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { openBillsOnTable, unpaidLinesOf } from '@/sales/operations/bills';
import { openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { SalesError } from '@/sales/rules/salesError';
import { syncTransactionsSupa, syncTransactionsSupa_byId, syncTransItemsSupa } from './billPull';
import { hasUnsentSales, uploadTransactions } from './billUpload';

// Two terminals serve the same two tables while their pushes and pulls cross on a slow, unsteady line.
// RUSH_SEEDS=200 plays more of it.

const SEEDS = Array.from({ length: Number(process.env.RUSH_SEEDS ?? 3) }, (_, index) => index + 1);
const STEPS = 120;

async function pull(terminal: Terminal) {
  await syncTransItemsSupa(terminal);
  await syncTransactionsSupa(terminal);
}

/** Requests and answers each take their time, and while `line.isRough` some are lost. */
function unsteady(random: SeededRandom, line: { isRough: boolean }, afterRequest: () => void) {
  async function travel() {
    if (!line.isRough) return;
    await sleep(random.chance(0.1) ? 80 : random.between(0, 8));
    if (random.chance(0.01)) throw new TypeError('fetch failed');
  }
  return (send: typeof fetch): typeof fetch =>
    async (input, init) => {
      await travel();
      const answer = await send(input, init);
      afterRequest();
      await travel();
      return answer;
    };
}

/** What the staff do. Every dish gets a price of its own, by which it is known through moves and merges. */
function createStaff(random: SeededRandom) {
  const dishes: number[] = [];
  // Guests leave once: a table that one waiter has paid or voided is not merged by the other, nor the other way round.
  const [left, merged] = [new Set<string>(), new Set<string>()];

  function act(terminal: Terminal) {
    const number = random.between(1, 2);
    const bill = openBillsOnTable(terminal.db, table(number).tableId).first();
    const line = bill && unpaidLinesOf(terminal.db, bill.id).first();
    if (!bill || !line || random.chance(0.45)) {
      const prices = Array.from({ length: random.between(1, 2) }, (_, index) => 100 * (dishes.length + index + 1));
      order(terminal, number, ...prices.map((price) => ({ itemId: 'rice', qty: 1, price })));
      return void dishes.push(...prices);
    }
    const action = random.pick(['pay', 'pay', 'pay', 'void', 'voidLine', 'merge', 'remark', 'note'] as const);
    if (action === 'remark') return updateTransactionRemark(terminal, bill.id, `Remark ${dishes.length}`);
    if (action === 'note') return updateTransItem(terminal, { ...line, noteRemarks: `Note ${dishes.length}` });
    const prices = unpaidLinesOf(terminal.db, bill.id).all();
    const touched = [bill.id, ...(action === 'voidLine' ? [line] : prices).map(({ id }) => id)];
    if (touched.some((id) => merged.has(id) || (action === 'merge' && left.has(id)))) return;
    openTrans(terminal, table(number));
    if (action === 'pay') pay(terminal);
    if (action === 'void') updateTransactionStatus(terminal, bill.id, 'Voided');
    if (action === 'voidLine') deleteTransItem(terminal, line);
    if (action === 'merge') mergeTransactionTable(terminal, [bill.id], table(3 - number).tableId);
    for (const id of touched) (action === 'merge' ? merged : left).add(id);
  }

  return {
    dishes,
    serve(terminal: Terminal) {
      try {
        act(terminal);
      } catch (error) {
        if (!(error instanceof SalesError)) throw error;
      }
    },
  };
}

it.for(SEEDS)('loses no dish and reopens nothing (seed %i)', { timeout: 60_000 }, async (seed) => {
  const random = seededRandom(seed);
  const line = { isRough: false };
  const [closed, reopened] = [new Set<string>(), new Set<string>()];
  let watch = () => {};
  const setting = await openTwoTerminals({ fetch: unsteady(seededRandom(-seed), line, () => watch()) });
  const { a, b, remoteBills, remoteLines } = setting;
  const billStates = () => remoteBills().map((row) => `${row.transaction_id} ${row.status}`);
  const lineStates = () => remoteLines().map((row) => `${row.id} ${row.status} ${row.transaction_id}`);
  watch = () => {
    for (const [id = '', status] of [...billStates(), ...lineStates()].map((state) => state.split(' '))) {
      if (status !== 'Unpaid') closed.add(id);
      else if (closed.has(id)) reopened.add(id);
    }
  };

  const staff = createStaff(random);
  const underWay = new Map<string, Promise<unknown>>();
  function start(name: string, work: () => Promise<unknown>) {
    const done = () => underWay.delete(name);
    if (!underWay.has(name)) underWay.set(name, work().then(done, done));
  }
  line.isRough = true;
  for (let step = 0; step < STEPS; step++) {
    const [name, terminal] = random.pick(Object.entries({ a, b }));
    const noticed = remoteBills().at(-random.between(1, 3))?.transaction_id;
    if (random.chance(0.8)) staff.serve(terminal);
    start(`push ${name}`, () => uploadTransactions(terminal, terminal.db.query('TransactionV2').keys()));
    if (random.chance(0.1)) start(`pull ${name}`, () => pull(terminal));
    if (noticed && random.chance(0.3)) start(`notice ${name}`, () => syncTransactionsSupa_byId(terminal, noticed));
    await sleep(random.between(0, 40));
  }
  line.isRough = false;
  await Promise.all(underWay.values());
  for (const terminal of [a, b]) {
    // A last order, as any later upload looks for what a lost request left undone.
    order(terminal, 9, { itemId: 'tea', qty: 1 });
    await push(terminal);
  }
  for (const terminal of [a, b]) await pull(terminal);

  const openBills = remoteBills().flatMap((row) => (row.status === 'Unpaid' ? row.transaction_id : []));
  const accountedFor = remoteLines()
    .filter((row) => row.item_id === 'rice' && row.status !== 'Transferred')
    .filter((row) => row.status !== 'Unpaid' || openBills.includes(String(row.transaction_id)))
    .map((row) => Number(row.item_price));
  expect(accountedFor.toSorted((one, other) => one - other)).toEqual(staff.dishes);
  expect([...reopened]).toEqual([]);
  for (const terminal of [a, b]) {
    const [bills, lines] = [terminal.db.query('TransactionV2').all(), terminal.db.query('TransItemV2').all()];
    expect(hasUnsentSales(terminal)).toBe(false);
    expect(new Set(bills.map(({ id, status }) => `${id} ${status}`))).toEqual(new Set(billStates()));
    expect(new Set(lines.map((one) => `${one.id} ${one.status} ${one.transactionId}`))).toEqual(new Set(lineStates()));
  }
});
