import { setTimeout as sleep } from 'node:timers/promises';
import { CARD, CASH, order, pay, payPart, table } from '@tests/support/cafe';
import { type SeededRandom, seededRandom } from '@tests/support/seededRandom';
import { openTwoTerminals, pull, push } from '@tests/support/twoTerminals';
import { expect, it } from 'vitest';
import { type TransactionV2, transItemsOf } from '@/core/database';
import { formatMoney } from '@/core/money';
import type { Terminal } from '@/core/terminal';
import { updateTransactionRemark } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { openBillsOnTable, unpaidLinesOf } from '@/sales/operations/bills';
import { openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { leftToPay } from '@/sales/operations/paidParts';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { besideIdOf } from '@/sales/rules/derivedIds';
import { SalesError } from '@/sales/rules/salesError';
import { syncTransactionsSupa_byId } from './billPull';
import { hasUnsentSales, uploadTransactions } from './billUpload';

// Two terminals serve the same two tables while their pushes and pulls cross on a slow, unsteady line.
// RUSH_SEEDS=200 plays more of it.

const SEEDS = Array.from({ length: Number(process.env.RUSH_SEEDS ?? 3) }, (_, index) => index + 1);
const STEPS = 120;
const ACTIONS = ['pay', 'pay', 'pay', 'part', 'split', 'void', 'voidLine', 'merge', 'merge', 'remark', 'note'] as const;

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
  const payments: TransactionV2[] = [];
  /** A dish stands here once for each time that it was paid or voided, on either terminal. */
  const closings: string[] = [];

  function close(terminal: Terminal, billId: string, status: 'Paid' | 'Voided') {
    const lines = transItemsOf(terminal.db, billId).where('status == $0', status).all();
    closings.push(...lines.map(({ price }) => `${price} ${status}`));
  }

  function take(terminal: Terminal, paid: TransactionV2) {
    payments.push(paid);
    close(terminal, paid.id, 'Paid');
  }

  function act(terminal: Terminal) {
    const number = random.between(1, 2);
    const bill = openBillsOnTable(terminal.db, table(number).tableId).first();
    const line = bill && unpaidLinesOf(terminal.db, bill.id).first();
    if (!bill || !line || random.chance(0.45)) {
      const prices = Array.from({ length: random.between(1, 2) }, (_, index) => 100 * (dishes.length + index + 1));
      order(terminal, number, ...prices.map((price) => ({ itemId: 'rice', qty: 1, price })));
      return void dishes.push(...prices);
    }
    const action = random.pick(ACTIONS);
    if (action === 'remark') return updateTransactionRemark(terminal, bill.id, `Remark ${dishes.length}`);
    if (action === 'note') return updateTransItem(terminal, { ...line, noteRemarks: `Note ${dishes.length}` });
    openTrans(terminal, table(number));
    const method = random.pick([CASH, CARD]);
    const left = leftToPay(terminal.db, bill).map((units) => units.line);
    if (action === 'pay') take(terminal, pay(terminal, method));
    if (action === 'part') take(terminal, payPart(terminal, left.slice(0, 1), method));
    if (action === 'split') for (const one of left) take(terminal, payPart(terminal, [one], method));
    if (action === 'merge') mergeTransactionTable(terminal, [bill.id], table(3 - number).tableId);
    if (action === 'void') updateTransactionStatus(terminal, bill.id, 'Voided');
    if (action === 'voidLine') deleteTransItem(terminal, line);
    if (action === 'void' || action === 'voidLine') close(terminal, bill.id, 'Voided');
  }

  return {
    dishes,
    payments,
    closings,
    serve(terminal: Terminal) {
      try {
        act(terminal);
      } catch (error) {
        if (!(error instanceof SalesError)) throw error;
      }
    },
  };
}

it.for(SEEDS)('loses no dish and no payment, and reopens nothing (seed %i)', { timeout: 60_000 }, async (seed) => {
  const random = seededRandom(seed);
  const line = { isRough: false };
  const [closed, reopened] = [new Set<string>(), new Set<string>()];
  let watch = () => {};
  const setting = await openTwoTerminals({ fetch: unsteady(seededRandom(-seed), line, () => watch()) });
  const { a, b, remoteBills, remoteLines } = setting;
  const billStates = () => remoteBills().map((row) => `${row.transaction_id} ${row.status}`);
  const lineStates = () => remoteLines().map((row) => `${row.id} ${row.status} ${row.transaction_id}`);
  // A line can be owed again, when a part turns out to have paid it. A bill never opens again.
  watch = () => {
    for (const [id = '', status] of billStates().map((state) => state.split(' '))) {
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
  // What a terminal learns from a pull can give it something to send.
  for (const terminal of [a, b, a, b, a]) {
    await pull(terminal);
    await push(terminal);
  }

  const rowOf = (billId: string) => remoteBills().find(({ transaction_id }) => transaction_id === billId);
  const vanished = staff.payments.flatMap((payment) => {
    const { id, posId, grandTotal } = payment;
    const row = rowOf(id);
    const rest = grandTotal - (rowOf(besideIdOf(payment))?.totalPayAmt ?? 0);
    const isOnBill = (row?.status === 'Paid' && row.pos_id === posId && row.totalPayAmt === grandTotal) || rest === 0;
    const note = `${posId}: ${payment.payments[0]?.payMethodName} ${formatMoney(rest)}`;
    const isNoted = Boolean(row?.transaction_remarks?.includes(note));
    return isOnBill === isNoted ? `${note} of ${grandTotal}` : [];
  });
  expect(vanished).toEqual([]);

  // A dish is to pay once, or it is closed, and no more often than staff closed it.
  const toPay = a.db
    .query('TransactionV2')
    .where("status == 'Unpaid'")
    .all()
    .flatMap((bill) => leftToPay(a.db, bill).map(({ line }) => line.price));
  const count = <Entry>(entries: Entry[], wanted: Entry) => entries.filter((entry) => entry === wanted).length;
  const inBooks = remoteLines().map((row) => `${row.item_price} ${row.status}`);
  const miscounted = staff.dishes.filter((price) => {
    const [open, paid, voided] = [count(toPay, price), `${price} Paid`, `${price} Voided`];
    if ([paid, voided].some((closing) => count(inBooks, closing) > count(staff.closings, closing))) return true;
    return open !== (inBooks.includes(paid) || inBooks.includes(voided) ? 0 : 1);
  });
  expect(miscounted).toEqual([]);
  expect([...reopened]).toEqual([]);
  for (const terminal of [a, b]) {
    const [bills, lines] = [terminal.db.query('TransactionV2').all(), terminal.db.query('TransItemV2').all()];
    expect(hasUnsentSales(terminal)).toBe(false);
    expect(new Set(bills.map(({ id, status }) => `${id} ${status}`))).toEqual(new Set(billStates()));
    expect(new Set(lines.map((one) => `${one.id} ${one.status} ${one.transactionId}`))).toEqual(new Set(lineStates()));
  }
});
