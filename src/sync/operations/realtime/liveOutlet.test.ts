/*
 * Runs two terminals against one simulated back end and checks that bills, payments, order numbers
 * and guests' QR orders come to agree on both. A typical test acts on one terminal, lets its
 * upload and notice travel through the simulated world, and polls the other terminal's database
 * until the result is there. Injected faults hold, drop or lose traffic at a chosen step, so each
 * test first waits for the state that its fault needs and then goes on. Worlds, terminals and
 * listeners are made anew through `openOutlet`, and the cleanups registered there stop the workers
 * when a test ends.
 */
import type { Standins } from '@standins/index';
import { CASH, openTestTill, order, pay, table } from '@tests/support/cafe';
import { createTestTerminal, type TestTerminal } from '@tests/support/terminal';
import { BILLS_PATH, openTwoTerminals, PATIENT, push } from '@tests/support/twoTerminals';
import { describe, expect, it, onTestFinished } from 'vitest';
import { TABLE_LAYOUT_AUTO_TABLE, transItemsOf } from '@/core/database';
import { type Notice, onNotice } from '@/core/notices';
import { ENABLE_PRINTKP_QRORDERING, ENABLE_QUICK_SERVICE_MODE, RESET_REDUX, SET_OUTLET } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { onAnnouncement } from '@/sales/operations/announcements';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { openBillId, openQuickBill, openTrans, switchOpenTrans } from '@/sales/operations/openBill';
import { nextOrderNumber } from '@/sales/operations/quickDrafts';
import { syncTransactionsSupa, syncTransItemsSupa } from '../bills/billPull';
import { inBillTurn } from '../bills/billTraffic';
import { hasUnsentSales, pushUnsyncedTransactions, pushUnsyncedTransItems } from '../bills/billUpload';
import { startBillUploads } from '../bills/startBillUploads';
import { qrKey } from '../foundations/syncCursors';
import { broadcastDataUpdate } from './realtimeNotices';
import { type NoticePulls, startRealtimeListener } from './startRealtimeListener';

/** Two terminals with their workers running. Only the first is given the `pulls`. */
async function openOutlet(pulls: NoticePulls = new Map()) {
  const setting = await openTwoTerminals();
  const { world, company, a, b } = setting;
  const stopListener = startRealtimeListener(a, pulls);
  // The same stop function is also returned, because the restart test calls it early. It then runs
  // a second time at cleanup, so stopping a listener twice has to be harmless.
  onTestFinished(stopListener);
  onTestFinished(startRealtimeListener(b, new Map()));
  for (const terminal of [a, b]) onTestFinished(startBillUploads(terminal));
  // Counts the terminals in the outlet's realtime room. Tests wait on it after a network change,
  // since a notice sent before a terminal has left or rejoined would prove something else.
  const joined = (count: number) => expect.poll(() => world.joined(company.outletId), PATIENT).toBe(count);
  await joined(2);
  return { ...setting, joined, stopListener };
}

/** Waits until the bill and then its lines show these statuses. */
function shows({ db }: Terminal, billId: string, ...statuses: string[]) {
  // The bill comes first and its lines follow, so the list also fixes how many lines there are:
  // 'Unpaid', 'Unpaid' means a bill with exactly one line, and a lone 'Unpaid' means a bill
  // without any. A bill that has not arrived gives undefined and keeps the poll waiting.
  const records = () => [db.get('TransactionV2', billId), ...transItemsOf(db, billId).all()];
  return expect.poll(() => records().map((record) => record?.status), PATIENT).toEqual(statuses);
}

/**
 * Switches the terminal's own settings to automatic tables, the layout in which the tests below
 * expect new bills to be called '1', '2' and so on. It is a local write, so each till needs its
 * own call.
 */
function numberOrders({ db }: Terminal) {
  db.write((tx) => {
    for (const id of tx.query('PosDetailsV2').keys())
      tx.update('PosDetailsV2', id, { TblLayoutType: TABLE_LAYOUT_AUTO_TABLE });
  });
}

/** A tap on "New Bill". */
const openNewBill = (terminal: Terminal) =>
  openTrans(terminal, { tableId: crypto.randomUUID(), headCount: 1, ...nextOrderNumber(terminal) }).billId;

describe('two terminals', { timeout: 60_000 }, () => {
  it('A orders with a priced modifier, B takes the full amount, A shows it paid', async () => {
    const { a, b } = await openOutlet();
    const billId = order(a, 1, { itemId: 'rice', qty: 2, modifiers: ['Egg'] });
    await shows(b, billId, 'Unpaid', 'Unpaid');

    // B must find A's bill on table 1 instead of starting a second one; the payment on the next
    // line goes to the bill opened here.
    expect(openTrans(b, table(1)).billId).toBe(billId);
    // One portion of rice comes to 1000 in the next test, so two make 2000 and the egg adds 300
    // for both.
    expect(pay(b, CASH).grandTotal).toBe(2300);
    await shows(a, billId, 'Paid', 'Paid');
    expect(a.db.get('TransactionV2', billId)?.payments).toEqual([{ payMethodName: 'Cash', payAmt: 2300 }]);
  });

  it('a payment whose answer is lost with the network arrives exactly once', async () => {
    const { a, b, world, joined, remoteBills, remoteLines } = await openOutlet();
    openTestTill(a);
    const billId = order(a, 1, { itemId: 'rice', qty: 1 });
    await shows(b, billId, 'Unpaid', 'Unpaid');

    // The back end carries out the PATCH and only the answer is lost. It therefore holds the
    // payment while A must still count it as unsent, which is the state that invites a second
    // payment on the retry.
    world.addFault({ path: BILLS_PATH, method: 'PATCH', kind: 'loseAnswer' });
    pay(a);
    await expect.poll(() => remoteBills()[0]?.status, PATIENT).toBe('Paid');
    // The network goes only after the back end shows the bill as paid; cut earlier, the payment
    // might not have arrived at all and the repeat would be an ordinary first upload.
    await a.setNetwork('down');
    await joined(1);
    expect(hasUnsentSales(a)).toBe(true);

    world.clearFaults();
    await a.setNetwork('up');
    await joined(2);
    // Sends again what A believes to be unsent. Repeating it must change nothing at the back end:
    // still one bill, a total of 1000 and a single payment entry.
    await pushUnsyncedTransactions(a);
    await pushUnsyncedTransItems(a);
    await shows(b, billId, 'Paid', 'Paid');
    expect(remoteBills()).toMatchObject([{ totalPayAmt: 1000, payment_details: [expect.any(String)] }]);
    // In order: one line at the back end, one till entry for the one payment, and nothing left to
    // send.
    expect([remoteLines().length, a.db.query('TillEntryV2').count(), hasUnsentSales(a)]).toEqual([1, 1, false]);
  });

  it('a payment made while the other one was cut off shows there when it is back', async () => {
    const { a, b, joined, remoteBills } = await openOutlet();
    const billId = order(a, 1, { itemId: 'rice', qty: 1 });
    await shows(b, billId, 'Unpaid', 'Unpaid');
    await b.setNetwork('down');
    // B has to be out of the room before A takes the payment, or the notice could still reach it
    // and the catching up would go untested.
    await joined(1);
    pay(a);
    // The payment must be at the back end before B returns, so that B has to fetch what it did not
    // hear of.
    await expect.poll(() => remoteBills()[0]?.status, PATIENT).toBe('Paid');
    await b.setNetwork('up');
    await shows(b, billId, 'Paid', 'Paid');
  });

  it('a whole sale and a refund made while the other one was cut off show there when it is back', async () => {
    const { a, b, joined, remoteBills } = await openOutlet();
    const sell = () => {
      order(a, 1, { itemId: 'rice', qty: 1 });
      return pay(a).id;
    };
    const refundedId = sell();
    await shows(b, refundedId, 'Paid', 'Paid');
    await b.setNetwork('down');
    await joined(1);
    updateTransactionStatus(a, refundedId, 'Refunded');
    const soldId = sell();
    // The refund changes the first bill in place and the second sale adds a row, hence two bills
    // in this order and not three.
    await expect.poll(() => remoteBills().map(({ status }) => status), PATIENT).toEqual(['Refunded', 'Paid']);
    await b.setNetwork('up');
    await shows(b, soldId, 'Paid', 'Paid');
    await shows(b, refundedId, 'Refunded', 'Refunded');
  });

  it('two tills that tap "New Bill" at the same moment call each guest by a number of his own', async () => {
    const { a, b, remoteBills } = await openOutlet();
    const tills = [a, b];
    for (const till of tills) numberOrders(till);
    const sold: string[] = [];
    for (let guest = 0; guest < 3; guest++) {
      // Both bills are opened without a wait in between, so neither till can know of the other's
      // when it picks a number.
      const billIds = tills.map(openNewBill);
      for (const [index, till] of tills.entries()) {
        // `1 - index` picks the other till's bill: till 0 looks at bill 1, and till 1 at bill 0.
        // The single status stands for a bill that has no lines yet.
        await shows(till, billIds[1 - index]!, 'Unpaid');
        addToCart(till, { itemId: 'tea', qty: 1 });
        submitCart(till, billIds[index]!);
        // Takes the number from the paid bill, as the guest would hear it, not the one given at
        // opening, which may have changed since.
        sold.push(pay(till).tableName);
      }
      // Both tills must know of both sales before the next round, so that each round starts from
      // the same knowledge.
      for (const [index, till] of tills.entries()) await shows(till, billIds[1 - index]!, 'Paid', 'Paid');
    }
    // Three rounds on two tills make six sales, and a number used twice would shrink the set.
    expect(new Set(sold).size).toBe(6);
    expect(
      remoteBills()
        .map(({ table_number }) => table_number)
        .toSorted(),
    ).toEqual(sold.toSorted());
  });

  it.each([
    ['with "New Bill"', false],
    ['in quick service', true],
  ])('two tills that send within a second %s give two numbers, before anything is uploaded', async (_, isQuick) => {
    const { a, b, world } = await openOutlet();
    for (const till of [a, b]) {
      till.store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: isQuick }));
      numberOrders(till);
    }
    // Bill uploads hang from here on, so the tills can settle their numbers only by what they tell
    // each other directly.
    world.addFault({ path: BILLS_PATH, method: 'POST', kind: 'hold' });
    const open = (till: Terminal) => (isQuick ? openQuickBill(till).billId : openNewBill(till));
    // Opened in one go with no await, so both tills choose '1'. The next check makes sure that
    // this clash really happened.
    const [first, second] = [open(a), open(b)];
    const numbers = () => [a.db.get('TransactionV2', first)?.tableName, b.db.get('TransactionV2', second)?.tableName];
    expect(numbers()).toEqual(['1', '1']);
    addToCart(a, { itemId: 'tea', qty: 1 });
    submitCart(a, first);
    // The order that was sent keeps its number and the one still unsent gives way: A stays at '1'
    // and B moves to '2' while the upload is still held.
    await expect.poll(numbers, PATIENT).toEqual(['1', '2']);
    addToCart(b, { itemId: 'tea', qty: 1 });
    submitCart(b, second);
    expect(numbers()).toEqual(['1', '2']);
    world.clearFaults();
    await shows(b, first, 'Unpaid', 'Unpaid');
    await shows(a, second, 'Unpaid', 'Unpaid');
    // A's copy of B's bill must carry '2' as well; agreeing only on each till's own bill would not
    // be enough.
    expect([a.db.get('TransactionV2', second)?.tableName, ...numbers()]).toEqual(['2', '1', '2']);
  });

  it.each<[string, (setting: Awaited<ReturnType<typeof openOutlet>>, billId: string) => unknown]>([
    [
      'a waiter at another till sends its first dishes',
      ({ b }, billId) => {
        // B works on the bill that A opened, so the dishes go out under a number that A gave and
        // still holds as its own.
        switchOpenTrans(b, billId);
        addToCart(b, { itemId: 'tea', qty: 1 });
        submitCart(b, billId);
      },
    ],
    [
      'its guest orders by phone, and another till feeds the kitchen',
      ({ b, world, company }, transactionId) => {
        // With this setting on, B's QR queue hands the guest's lines to the kitchen, which raises
        // the `linesSent` announcement that the test listens for.
        b.store.dispatch(ENABLE_PRINTKP_QRORDERING({ isEnabled_printKp_QrOrdering: true }));
        const itemId = world.seed(company, 'items', [{ title_name: 'Satay', price: 900 }])[0]!.id;
        // Names the bill that is already open, so the guest's dish joins it instead of starting a
        // bill of its own.
        world.placeQrOrder(company, { transactionId, lines: [{ itemId }] });
      },
    ],
  ])('an open order keeps the number that the kitchen has when %s', async (_, feedKitchen) => {
    const setting = await openOutlet();
    const { a, b, remoteBills } = setting;
    for (const till of [a, b]) numberOrders(till);
    const billId = openNewBill(a);
    await shows(b, billId, 'Unpaid');
    const cooked: string[] = [];
    onAnnouncement(b, 'linesSent', ({ bill }) => cooked.push(bill.tableName));
    // A slow till hears of its order's dishes before it has them.
    await inBillTurn(a, async () => {
      feedKitchen(setting, billId);
      await expect.poll(() => cooked, PATIENT).toEqual(['1']);
      // Waits, still inside A's turn, until B's lines count as synced. A then finds them at the
      // back end as soon as its turn ends.
      await expect.poll(() => b.db.query('TransItemV2').where('synced == false').count(), PATIENT).toBe(0);
    });
    await shows(a, billId, 'Unpaid', 'Unpaid');
    // A uploads its own view of the bill last. Had it picked a new number meanwhile, this push
    // would carry that over the one the kitchen cooks under.
    await push(a);
    expect([a.db.get('TransactionV2', billId)?.tableName, remoteBills()[0]?.table_number]).toEqual(['1', '1']);
  });

  it('two counters, each with its next order open, give every guest a number of his own', async () => {
    const { a, b, remoteBills } = await openOutlet();
    const counters = [a, b];
    for (const { store } of counters) store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
    for (const counter of counters) openQuickBill(counter);
    const numbers: string[] = [];
    // Pairs each counter with the other one and goes round three times: a, b, a, b, a, b.
    for (const [counter, other] of [...counters, ...counters, ...counters].map((one) => [one, one === a ? b : a])) {
      const billId = openBillId(counter!);
      addToCart(counter!, { itemId: 'tea', qty: 1 });
      submitCart(counter!, billId);
      numbers.push(pay(counter!).tableName);
      openQuickBill(counter!);
      await shows(other!, billId, 'Paid', 'Paid');
      // What the other one's staff read out is no longer the number of this guest.
      const shown = counters.map((one) => one.db.get('TransactionV2', openBillId(one))?.tableName);
      // After the first sale both open drafts must read '2'. They may share a number while neither
      // is sold; the next sale takes it and moves the other draft on.
      expect(shown).toEqual([String(numbers.length + 1), String(numbers.length + 1)]);
    }
    expect(numbers).toEqual(['1', '2', '3', '4', '5', '6']);
    // The drafts stay where they are.
    expect(remoteBills().map(({ table_number }) => table_number)).toEqual(numbers);
  });
});

describe('an order that the others cannot be told of', () => {
  /** By the time an order has gone over, neither terminal is still looking for what it missed before. */
  async function openSettledOutlet() {
    const setting = await openOutlet();
    // Uses table 2, so that the order under test on table 1 starts a bill of its own.
    await shows(setting.b, order(setting.a, 2, { itemId: 'tea', qty: 1 }), 'Unpaid', 'Unpaid');
    return setting;
  }
  const moveOn = ({ store }: Terminal) =>
    store.dispatch(SET_OUTLET({ selectedOutlet_id: 'other', selectedOutlet_name: 'Other' }));

  it.each<[string, (a: TestTerminal, world: Standins) => unknown]>([
    ['once the connection is back', () => {}],
    ['from the outlet that the terminal has moved on to', moveOn],
    [
      'after a restart',
      async (a, world) => {
        // The new terminal gets the old one's folder and nothing else, so whatever A still owes
        // the others has to have been stored there.
        await a.close();
        const restarted = await createTestTerminal({ world, folder: a.shell.folder });
        onTestFinished(startRealtimeListener(restarted, new Map()));
      },
    ],
  ])('shows there %s', async (_, goOn) => {
    const { a, b, world } = await openSettledOutlet();
    // Closes the transport beneath the socket, which Socket.IO treats as a lost connection and
    // tries to restore by itself. Requests over HTTP are untouched, so the push below still
    // succeeds.
    a.backend.realtimeSocket.io.engine.close();
    const billId = order(a, 1, { itemId: 'rice', qty: 1 });
    await push(a);
    // Guards the premise: had the socket come back by now, the notice could have gone out normally
    // and the test would show nothing.
    expect(a.backend.realtimeSocket.connected).toBe(false);
    await goOn(a, world);
    await shows(b, billId, 'Unpaid', 'Unpaid');
  });

  it('shows there although a dying connection has swallowed the notice', async () => {
    const { a, b, world } = await openSettledOutlet();
    // Empties the record of events first, so that the count of one below belongs to this order and
    // not to the one that settled the outlet.
    world.forgetTraffic();
    world.setRealtimeFault({ drop: true });
    const billId = order(a, 1, { itemId: 'rice', qty: 1 });
    await push(a);
    await expect.poll(() => world.events('update_transaction_item'), PATIENT).toHaveLength(1);
    world.setRealtimeFault({});
    // Only A loses its connection. B stays in the room and has no reconnect to make it look for
    // changes, so the news has to come from A once more.
    a.backend.realtimeSocket.io.engine.close();
    await shows(b, billId, 'Unpaid', 'Unpaid');
  });
});

describe('the listener', () => {
  it('is back in the room after a cut, follows the outlet, and leaves at sign-out', async () => {
    const { a, world, joined } = await openOutlet();
    world.cutRealtime();
    await joined(2);
    // B stays behind, so one terminal is expected in each room afterwards.
    a.store.dispatch(SET_OUTLET({ selectedOutlet_id: 'other', selectedOutlet_name: 'Other' }));
    await expect.poll(() => world.joined('other'), PATIENT).toBe(1);
    await joined(1);
    a.store.dispatch(RESET_REDUX());
    // `active` tells whether the socket would still connect again by itself, so false means more
    // than being offline at the moment.
    expect(a.backend.realtimeSocket.active).toBe(false);
  });

  it('pulls the tables of a notice in turn, past a failure and whatever else comes', async () => {
    const pulled: unknown[] = [];
    const pull = (name: string) =>
      [
        name,
        async (_: Terminal, changed: unknown) => {
          // Logged before the throw, so that a refused pull leaves its trace too.
          pulled.push([name, changed]);
          if (name === 'items') throw new Error('refused');
        },
      ] as const;
    const { a, b, world, company } = await openOutlet(new Map(['items', 'tax', 'membership_transaction'].map(pull)));
    const announce = (event: string, payload: Parameters<typeof world.announce>[2]) =>
      world.announce(company.outletId, event, payload);

    // Notices without a payload must be survived without a pull; the exact list expected below
    // would show one.
    for (const event of ['update_data', 'update_transaction', 'receive_new_order']) announce(event, null);
    // Carries A's own socket id as the sender. A must not answer its own notice, so 'tax' stays
    // out of the first result.
    announce('update_data', { dbTable: 'tax', senderId: a.backend.realtimeSocket.id! });
    for (const ids of [['a'], undefined, 'b'])
      announce('update_membership_transaction', ids ? { membershipTransactionIds: ids } : {});
    // Three notices become one pull: the list ['a'] and the bare 'b' are joined, and the empty
    // payload adds no id.
    await expect.poll(() => pulled, PATIENT).toEqual([['membership_transaction', { ids: ['a', 'b'], outletIds: [] }]]);

    // Table names come as comma lists inside an array. 'items' is named twice but pulled once,
    // 'constructor' has no pull and is passed over, and 'tax' still follows although 'items'
    // throws.
    broadcastDataUpdate(b, { schema: company.schema, dbTable: ['items, constructor', 'tax,items'], id: '7' });
    const changed = { id: '7', outletIds: [] };
    await expect
      .poll(() => pulled.slice(1), PATIENT)
      .toEqual([
        ['items', changed],
        ['tax', changed],
      ]);
  });
});

describe('a QR order', { timeout: 60_000 }, () => {
  /** Terminal A feeds the kitchen; B has that switched off. */
  async function openKitchen() {
    const setting = await openOutlet();
    const { world, company, a, b } = setting;
    a.store.dispatch(ENABLE_PRINTKP_QRORDERING({ isEnabled_printKp_QrOrdering: true }));
    const itemId = world.seed(company, 'items', [{ title_name: 'Satay', price: 900 }])[0]!.id;
    const [seat] = world.seed(company, 'tables', [{ outlet_id: company.outletId, table_number: '5' }]);
    const cooked: string[] = [];
    for (const [name, terminal] of Object.entries({ a, b })) {
      onAnnouncement(terminal, 'linesSent', ({ origin, lines }) => {
        // The terminal's name is part of each entry, so a dish sent to the kitchen by B would show
        // up as 'b qr ...' and fail the test.
        if (origin === 'qr') cooked.push(...lines.map((line) => `${name} ${origin} ${line.noteRemarks}`));
      });
    }
    // With `announce` false the rows reach the back end but no notice goes out, which stands for a
    // notice that got lost.
    const place = (remarks: string, announce = true, quantity = 1) =>
      world.placeQrOrder(company, { tableId: seat!.id, lines: [{ itemId, remarks, quantity }], announce });
    // Compares the whole list since the start, so a dish cooked twice fails as surely as one not
    // cooked.
    const cooks = (...remarks: string[]) =>
      expect.poll(() => cooked, PATIENT).toEqual(remarks.map((remark) => `a qr ${remark}`));
    const pullsOfBills = () => world.requests(BILLS_PATH).filter(({ query }) => query.includes('transaction_id=in.'));
    const pullStarted = () => expect.poll(() => pullsOfBills().length, PATIENT).toBeGreaterThan(1);
    const stored = (name: 'since' | 'waiting') => a.storage.getItem(qrKey(company, name));
    const onDuty = () => expect.poll(() => stored('since'), PATIENT).not.toBeNull();
    // The mark 'since' is set to the newest QR line at that time and later searches take only
    // newer ones. An order placed before the mark is stored could count as another terminal's and
    // stay uncooked.
    await onDuty();
    return { ...setting, place, cooks, pullStarted, stored, onDuty };
  }

  it('shows a banner and reaches the kitchen once, also when another pull brought it first', async () => {
    const { a, b, world, company, place, cooks } = await openKitchen();
    const banners: Notice[] = [];
    onTestFinished(onNotice((notice) => banners.push(notice)));
    const first = place('first', false);
    // Brings the lines in by an ordinary pull before the notice comes. The kitchen must still get
    // them, because the hand-over goes by `kitchenSentAt` and not by whether a line is new here.
    await syncTransItemsSupa(a);
    await syncTransactionsSupa(a);
    world.announce(company.outletId, 'receive_new_order', first);
    await cooks('first');
    await shows(b, first.transactionId, 'Unpaid', 'Unpaid');
    const description = `Outlet: ${first.outletName} • Table: 5 • 1 item`;
    expect(banners[0]).toEqual({ title: 'New QR Order #QR-0000001', description, alertType: 'info' });

    world.announce(company.outletId, 'receive_new_order', first);
    // The second order doubles as a marker: once it is cooked, a repeat of the first would stand
    // in the list.
    place('second');
    await cooks('first', 'second');
  });

  it('is not cooked when no guest could order it like that, whoever its rows say has made it', async () => {
    const { world, company, place, cooks } = await openKitchen();
    place('minus three', true, -3);
    place('paid by its own word', true);
    // Makes the rows look like a terminal's own finished work. Such words in a row must not get
    // the line cooked.
    const ofTerminal = { source_platform: 'POS App', completed_at: '2100-01-01T00:00:00Z' };
    world.update(company, 'transaction_items', { remarks: 'minus three' }, ofTerminal);
    world.update(company, 'transaction_items', { remarks: 'paid by its own word' }, { ...ofTerminal, status: 'Paid' });
    // An ordinary order as a control, proving that the queue still runs after the refused ones.
    place('one');
    await cooks('one');
  });

  it('reaches the kitchen from the bill that its lines have moved to', async () => {
    const { world, company, place, cooks } = await openKitchen();
    const notice = place('moved', false);
    const [next] = world.seed(company, 'transactions', [{ outlet_id: company.outletId, status: 'Unpaid' }]);
    // The empty filter matches every line, here just the one. The notice sent next still names the
    // old bill, so the run has to look up the line's present bill by the line's id.
    world.update(company, 'transaction_items', {}, { transaction_id: next!.transaction_id });
    world.announce(company.outletId, 'receive_new_order', notice);
    await cooks('moved');
  });

  it('is not lost when it arrives during the pull of the one before', async () => {
    const { world, place, cooks, pullStarted } = await openKitchen();
    world.addFault({ path: BILLS_PATH, kind: 'hold' });
    place('first');
    await pullStarted();
    // A run copies its line ids at the start and removes just those at the end, so this order
    // keeps its place in the queue and gets its own run.
    place('second');
    world.clearFaults();
    await cooks('first', 'second');
  });

  it('is found after a cut that swallowed its notice, while no other line is cooked', async () => {
    const { a, b, world, company, place, cooks, onDuty, remoteLines } = await openKitchen();
    // Turning the setting off and on again begins a new duty with a new mark. The order placed in
    // between is then the newest line so far, and the search takes only what is later.
    a.store.dispatch(ENABLE_PRINTKP_QRORDERING({ isEnabled_printKp_QrOrdering: false }));
    place('before the duty began', false);
    a.store.dispatch(ENABLE_PRINTKP_QRORDERING({ isEnabled_printKp_QrOrdering: true }));
    await onDuty();
    place('noticed');
    await cooks('noticed');

    order(b, 1, { itemId: 'tea', qty: 1 });
    // Three lines: the one before the duty, 'noticed' and B's tea. The tea did not come from a
    // guest, so the search must leave it alone.
    await expect.poll(remoteLines, PATIENT).toHaveLength(3);
    const [voided] = place('voided', false).itemIds;
    world.update(company, 'transaction_items', { id: voided }, { status: 'Voided' });
    place('missed', false);
    // Coming back after the cut makes A ask for unnoticed orders. Of the candidates, 'noticed'
    // already has its `kitchenSentAt` and the voided line fails the status filter, which leaves
    // 'missed'.
    world.cutRealtime();
    await cooks('noticed', 'missed');
  });

  it('is still waiting after a restart, also when another terminal has taken the payment meanwhile', async () => {
    const { a, world, company, place, cooks, stored, stopListener } = await openKitchen();
    world.addFault({ path: BILLS_PATH, kind: 'drop' });
    const { transactionId } = place('first');
    // The order has to be in storage before the listener stops, as the next listener's queue
    // starts from what is stored.
    await expect.poll(() => stored('waiting'), PATIENT).toContain(transactionId);
    stopListener();
    // The line no longer looks like a guest's, so the search by source would pass it over; only
    // the stored queue can still bring it to the kitchen.
    world.update(company, 'transaction_items', {}, { status: 'Paid', source_platform: 'POS App' });
    world.update(company, 'transactions', {}, { status: 'Paid' });
    world.clearFaults();
    onTestFinished(startRealtimeListener(a, new Map()));
    await cooks('first');
  });

  it('waits out a network that drops before it is pulled', async () => {
    const { a, world, place, cooks, pullStarted } = await openKitchen();
    world.addFault({ path: BILLS_PATH, kind: 'drop' });
    place('first');
    await pullStarted();
    await a.setNetwork('down');
    // Cleared while A is offline, so that from here the network alone stands between the order and
    // its pull.
    world.clearFaults();
    await a.setNetwork('up');
    await cooks('first');
  });
});
