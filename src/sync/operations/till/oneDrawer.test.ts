/*
 * Plays sales, corrections, cash movements, outages and closings on two terminals with a shared
 * till, then compares the sum over all closed sessions with the money that was really taken. Each
 * test starts from openDrawer, which opens one shift on the first terminal and lets the second
 * learn of it. Between actions the tests call exchange to spread what is known. A closing counts
 * only what its terminal holds at that moment, so where exchange and close stand in a test decides
 * whether an entry is in time or late.
 */
import { CARD, CASH, order, pay, setUpCafe, table } from '@tests/support/cafe';
import { seededRandom } from '@tests/support/seededRandom';
import { closeShift, countShift, inTotal, moveCash, openSessionOf, openShift } from '@tests/support/till';
import { type CafeTerminal, pull, push, shareTill } from '@tests/support/twoTerminals';
import { describe, expect, it, onTestFinished } from 'vitest';
import { confirmReturn, paymentsToReturn, refundBill } from '@/afterSale/operations/paidBills';
import { isRecord } from '@/core/json';
import { formatMoney } from '@/core/money';
import { type Notice, onNotice } from '@/core/notices';
import { sumBy } from '@/core/numbers';
import { updateTransactionPayment } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { openTrans } from '@/sales/operations/openBill';
import { closeRecords, openRecords } from '@/session/operations/keptRecords';
import { catchUpWithTill } from '@/shift/operations/preparation';
import { readEntryRows } from '@/till/operations/entryRows';
import { CLOCKS_DIFFER_MS, fromLastShift } from '@/till/rules/tillSummary';
import { syncTransactionsSupa_byId } from '../bills/billPull';
import { requestTillSync } from './tillSync';

// Two terminals take money into one drawer. What came in must be what the closings say, all of them together.

async function openDrawer() {
  const setting = await shareTill();
  const { a, b, company, sessions } = setting;

  /** Each learns everything, those that the network reaches. */
  async function exchange() {
    // Two rounds are needed: what b sends in the first reaches a only in the second. A terminal
    // that is offline is passed over and keeps its entries for a later exchange.
    for (const terminal of [a, b, a, b]) {
      if (!terminal.backend.isAppOnline()) continue;
      await push(terminal);
      await pull(terminal);
      await requestTillSync(terminal);
    }
  }

  /** As staff do: the terminal asks the others before it counts. */
  async function close(terminal: CafeTerminal) {
    await catchUpWithTill(terminal);
    // Looked up after catching up, because the other terminal may turn out to have closed the
    // shift already. Then there is nothing left to close here.
    if (openSessionOf(terminal)) closeShift(terminal, 0);
  }

  // Closes and reopens the terminal's records, then fetches till and bills again. The random
  // evenings call it only while the terminal is online.
  async function signOutAndIn(terminal: CafeTerminal) {
    closeRecords(terminal.db, company.userId);
    openRecords(terminal.db, company.userId, '');
    setUpCafe(terminal);
    await requestTillSync(terminal);
    await pull(terminal);
  }

  /** What the closings expected to find, beside the floats. */
  function closed() {
    // Adds up the methods that carry the card's title. A summary without a list of methods gives
    // 0, and a payment by another title, such as Voucher, shows up in neither total.
    const cardOf = ({ summary }: { summary: unknown }) => {
      const methods = isRecord(summary) && Array.isArray(summary.methods) ? summary.methods : [];
      return sumBy(
        methods.filter(({ name }) => name === CARD.titleName),
        ({ expected }) => expected,
      );
    };
    const rows = sessions().filter(({ status }) => status === 'closed');
    // The float is in the expected cash but was not earned, so it comes off for each session: 1500
    // expected with a float of 200 would count as 1300.
    return {
      Cash: sumBy(rows, ({ expected_cash, opening_float }) => Number(expected_cash) - Number(opening_float)),
      Card: sumBy(rows, cardOf),
    };
  }

  openShift(a, 0);
  await exchange();
  return { ...setting, exchange, close, signOutAndIn, closed };
}

describe('a corrected payment', () => {
  async function withPaidBill() {
    const setting = await openDrawer();
    const { a, b, exchange, close, closed } = setting;
    order(a, 1, { itemId: 'rice', qty: 1 });
    const { id } = pay(a);
    // Only the bill travels to b here, without a till sync. So b can correct a payment whose sale
    // entry it may not have yet.
    await push(a);
    await pull(b);
    return {
      ...setting,
      id,
      // The first exchange brings the corrections of both terminals to a before it counts. The
      // second sends the closing out, since closed() reads the sessions.
      async closings() {
        await exchange();
        await close(a);
        await exchange();
        return closed();
      },
    };
  }

  it('counts where the sale is still on its way from the other terminal', async () => {
    const { b, id, closings } = await withPaidBill();
    updateTransactionPayment(b, id, CARD);
    // One rice costs 1000. It was paid in cash, so the correction must take 1000 out of cash and
    // put it on the card, not merely add a card amount.
    expect(await closings()).toEqual({ Cash: 0, Card: 1000 });
  });

  // In the second case a says card and b says voucher. The card stands, with the 1000 counted
  // once; had the voucher won, Card would be 0.
  it.each([
    ['the same', CARD, { Cash: 0, Card: 1000 }],
    ['another', { ...CARD, quarnSubFuncId: 3, titleName: 'Voucher' }, { Cash: 0, Card: 1000 }],
  ])('counts once when both terminals correct it, the other to %s method', async (_, method, expected) => {
    const { a, b, id, closings } = await withPaidBill();
    updateTransactionPayment(a, id, CARD);
    updateTransactionPayment(b, id, method);
    expect(await closings()).toEqual(expected);
  });
});

it('a correction by a terminal that missed the close changes nothing in the next shift, unless its sale comes along', async () => {
  const { a, b, exchange, close, closed } = await openDrawer();
  const notices: Notice[] = [];
  onTestFinished(onNotice((notice) => notices.push(notice)));
  order(a, 1, { itemId: 'rice', qty: 1 });
  const { id } = pay(a);
  await exchange();
  await b.setNetwork('down');
  updateTransactionPayment(b, id, CARD);
  moveCash(b, 'cash_out', 700);
  order(b, 2, { itemId: 'rice', qty: 2 });
  updateTransactionPayment(b, pay(b).id, CARD);
  // This closing knows only the first sale as it was paid: 1000 in cash. The correction, the cash
  // taken out and the second sale are still on b.
  await close(a);
  await exchange();
  // The new shift has to be open before b returns, since moveLateEntries moves nothing without an
  // open session to take the entries.
  openShift(a, 0);
  await b.setNetwork('up');
  await exchange();
  await close(b);
  await exchange();
  // The first closing has 1000 in cash. The second has 700 out and 2000 by card, so cash comes to
  // 1000 - 700 = 300. The correction of the counted sale moves no money, while that of the late
  // sale does, because its sale moves along with it.
  expect(closed()).toEqual({ Cash: 300, Card: 2000 });
  // The second word of the title tells the two notices apart. Amounts above and below zero are
  // announced separately, and the 700 taken out is shown without its sign.
  expect(notices.map(({ title, description }) => [title.split(' ')[1], description?.split(': ')[1]])).toEqual([
    ['more', `Card ${formatMoney(2000)}`],
    ['less', `Cash ${formatMoney(700)}`],
  ]);
});

it('counts a correction where both terminals opened the till during an outage', async () => {
  const { a, b, close, exchange, closed } = await openDrawer();
  await close(a);
  await exchange();
  await b.setNetwork('down');
  openShift(a, 0);
  order(a, 1, { itemId: 'rice', qty: 1 });
  const { id } = pay(a);
  // Being offline, b cannot see the shift that a has just opened, so the till now has two open
  // sessions.
  openShift(b, 0);
  await b.setNetwork('up');
  await exchange();
  updateTransactionPayment(a, id, CARD);
  await exchange();
  // More than one session may be open, and closing one can bring up the next. The loop ends when a
  // finds none, so the sum covers them all.
  while (openSessionOf(a)) {
    await close(a);
    await exchange();
  }
  expect(closed()).toEqual({ Cash: 0, Card: 1000 });
});

it('names what comes after the close, once, and moves nothing when some of what was counted is gone', async () => {
  const { a, b, close, exchange, closed } = await openDrawer();
  const notices: Notice[] = [];
  onTestFinished(onNotice((notice) => notices.push(notice)));
  await b.setNetwork('down');
  moveCash(a, 'cash_in', 500);
  moveCash(b, 'cash_in', 700);
  order(b, 1, { itemId: 'rice', qty: 1 });
  pay(b, CARD);
  await close(a);
  await exchange();
  const { id, openedAt } = openShift(a, 0);
  await b.setNetwork('up');
  await exchange();
  // This belongs to the new shift from the start, so it must not cause a second notice.
  moveCash(b, 'cash_in', 300);
  await exchange();
  const amounts = `Cash ${formatMoney(700)}, Card ${formatMoney(1000)}`;
  expect(notices).toMatchObject([{ description: expect.stringContaining(amounts) }]);
  const lateOn = (terminal: CafeTerminal, opening: number) =>
    fromLastShift(readEntryRows(terminal, id), new Date(opening));
  // An entry counts as late only when it is older than the opening by more than the allowed clock
  // difference. Moving the opening on by that margin puts the 700 and the 1000 before it, while
  // the 300, entered after the shift opened, stays out.
  const whenClocksDiffer = openedAt.getTime() + CLOCKS_DIFFER_MS;
  for (const terminal of [a, b])
    expect(lateOn(terminal, whenClocksDiffer)).toEqual([{ amount: 700 }, { name: 'Card', amount: 1000 }]);
  // It could be of this shift, by a slow clock.
  expect(lateOn(a, openedAt.getTime())).toEqual([]);

  // Takes a counted entry from a, which then holds fewer entries than its closing noted.
  // countedSessions leaves such a session out; otherwise the 500 would look late and be moved into
  // the open shift, making cash 2000.
  a.db.write((tx) => tx.deleteAll(tx.query('TillEntryV2').where('cashAmount == 500')));
  await exchange();
  await close(b);
  await exchange();
  // Cash is 500 from the first closing plus 700 and 300 from the second. The number of notices is
  // still 1, so nothing was announced again.
  expect([closed(), notices.length]).toEqual([{ Cash: 1500, Card: 1000 }, 1]);
});

it('lets go of a second payment once staff have given it back, also before the bill is refunded', async () => {
  const { a, b, exchange } = await openDrawer();
  const billId = order(a, 1, { itemId: 'rice', qty: 1 });
  await push(a);
  // b needs the bill while it is still unpaid, so that both terminals can take a payment for it
  // without knowing of the other's.
  await syncTransactionsSupa_byId(b, billId);
  openTrans(b, table(1));
  pay(a, CARD);
  pay(b, CASH);
  await exchange();
  const expectedCash = () => [a, b].map((terminal) => countShift(terminal, inTotal(0)).shown.expectedCash);
  const toReturn = () =>
    [a, b].map((terminal) => paymentsToReturn(terminal, terminal.db.get('TransactionV2', billId)!));
  const cash = `Cash ${formatMoney(1000)}`;
  // The card payment stands and the cash is the surplus. Until staff hand it back it lies in the
  // drawer, so both terminals still expect 1000.
  expect([expectedCash(), toReturn()]).toEqual([
    [1000, 1000],
    [[cash], [cash]],
  ]);

  // Both are asked, and both say so.
  for (const terminal of [a, b]) expect(confirmReturn(terminal, billId)).toBeUndefined();
  await exchange();
  // Two confirmations of one return must count once: 1000 - 1000 = 0, not -1000.
  expect([expectedCash(), toReturn()]).toEqual([
    [0, 0],
    [[], []],
  ]);
  expect(refundBill(a, billId, 'Cold')).toBeUndefined();
  await exchange();
  // The refund on a takes back the card payment too. Checking on b shows that it has travelled,
  // and that the cash is not subtracted a second time.
  expect(countShift(b, inTotal(0)).shown.methods).toMatchObject([{ expected: 0 }, { expected: 0 }]);
});

it.each([1, 2, 3])('closes over evenings as it took the money (%i)', { timeout: 60_000 }, async (seed) => {
  const { a, b, exchange, close, signOutAndIn, closed } = await openDrawer();
  const random = seededRandom(seed);
  // The test's own books, changed with each action and never read from the till. They can drop
  // below zero, as cash may be taken out before any comes in.
  const taken = { Cash: 0, Card: 0 };
  const sales: { id: string; method: typeof CASH; total: number; shift?: string; changedBy?: CafeTerminal }[] = [];
  const nameOf = ({ titleName }: typeof CASH) => titleName as keyof typeof taken;

  function sell(terminal: CafeTerminal) {
    order(terminal, 1 + sales.length, { itemId: 'rice', qty: random.between(1, 4) });
    const method = random.pick([CASH, CARD]);
    const { id, grandTotal: total } = pay(terminal, method);
    taken[nameOf(method)] += total;
    sales.push({ id, method, total, shift: openSessionOf(terminal)?.id });
  }

  /** Both changing one bill is told in stories of its own. */
  async function change(terminal: CafeTerminal) {
    // A sale that nobody has changed is open to either terminal, by the default value; afterwards
    // only the one that changed it may go on. The bill must also be known there as paid.
    const isOffered = ({ id, changedBy = terminal }: (typeof sales)[number]) =>
      changedBy === terminal && terminal.db.get('TransactionV2', id)?.status === 'Paid';
    // Picks one of the last three offered sales. With fewer than the number drawn, at() gives
    // undefined and the step changes nothing.
    const sale = sales.filter(isOffered).at(-random.between(1, 3));
    if (!sale) return;
    sale.changedBy = terminal;
    const before = nameOf(sale.method);
    // A refund is allowed after the sale's shift has closed too. It comes off the method the sale
    // has now, which an earlier correction may have changed.
    if (random.chance(0.5)) {
      updateTransactionStatus(terminal, sale.id, 'Refunded');
      taken[before] -= sale.total;
      return;
    }
    // A closed shift's books stay as they are, also where the other terminal has counted the sale and cannot be asked.
    if (sale.shift !== openSessionOf(terminal)?.id) return;
    const other = terminal === a ? b : a;
    // Only b ever loses its network, so asking b is enough. The other terminal must also still
    // have the sale's shift open.
    const isInTouch = b.backend.isAppOnline() && openSessionOf(other)?.id === sale.shift;
    if (!isInTouch && other.db.query('TillEntryV2').where('transactionId == $0', sale.id).exists()) return;
    sale.method = sale.method === CASH ? CARD : CASH;
    updateTransactionPayment(terminal, sale.id, sale.method);
    taken[before] -= sale.total;
    taken[nameOf(sale.method)] += sale.total;
    // Sent at once, while the other terminal can still learn of it before it closes the shift.
    await requestTillSync(terminal);
  }

  function move(terminal: CafeTerminal) {
    const amount = random.between(1, 9) * 100;
    const type = random.pick(['cash_in', 'cash_out'] as const);
    taken.Cash += type === 'cash_in' ? amount : -amount;
    moveCash(terminal, type, amount);
  }

  for (let step = 0; step < 60; step++) {
    const terminal = random.pick([a, b]);
    if (random.chance(0.1)) await b.setNetwork(b.backend.isAppOnline() ? 'down' : 'up');
    if (random.chance(0.2)) await exchange();
    if (terminal.backend.isAppOnline() && random.chance(0.06)) await signOutAndIn(terminal);
    // Without an open shift the step opens one instead of selling. During an outage both terminals
    // may do so, which leaves two sessions open.
    if (!openSessionOf(terminal)) openShift(terminal, 0);
    else if (random.chance(0.07)) await close(terminal);
    else await random.pick([sell, sell, change, move])(terminal);
    if (random.chance(0.5)) await requestTillSync(terminal);
  }

  await b.setNetwork('up');
  await exchange();
  // One more shift, for what came too late for the last.
  if (!openSessionOf(a)) openShift(a, 0);
  await exchange();
  // Closes what the outages left open, one session after another, with an exchange between so that
  // a sees the next. The comparison holds only when no session is left out.
  while (openSessionOf(a)) {
    await close(a);
    await exchange();
  }
  expect(closed()).toEqual(taken);
});
