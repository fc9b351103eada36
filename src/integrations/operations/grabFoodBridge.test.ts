/*
 * Runs the bridge on one or two simulated terminals against a simulated forwarder, and checks the
 * bills, kitchen lines, notices and HTTP calls that result. A test places orders and queues faults
 * first, then starts the bridge, whose first cycle runs at once if the outlet is ready. Later
 * cycles come only when the test moves the faked interval on by a minute. That tick returns before
 * the cycle's requests are through, so results are polled for, not read straight away.
 */
import { DEMO_GRAB_OUTLET_ID } from '@standins/integrations/forwarder';
import { CAKE_STOCK, order, pay } from '@tests/support/cafe';
import { openIntegrationCafe } from '@tests/support/integrationCafe';
import { closeShift, moveCash, openShift } from '@tests/support/till';
import { pull, push } from '@tests/support/twoTerminals';
import { expect, it, onTestFinished, vi } from 'vitest';
import { type OutletV2, transItemsOf } from '@/core/database';
import { SET_KDS_DEVICE_MODE, SET_NEW_LOGIN, SET_POSID } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { onAnnouncement } from '@/sales/operations/announcements';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { findItemStock } from '@/sales/operations/stockCounts';
import { requestTillSync } from '@/sync/operations/till/tillSync';
import { readEntryRows, startEntryReadAhead } from '@/till/operations/entryRows';
import { startGrabFoodBridge } from './grabFoodBridge';

const RICE = { items: [{ plu: 'RICE' }] };

/**
 * Writes to the selected outlet's record, which the bridge watches, so a change made while it runs
 * can start or stop its cycles.
 */
function changeOutlet({ db, store }: Terminal, changes: Partial<OutletV2>) {
  db.write((tx) => tx.update('OutletV2', store.getState().generalSetting.selectedOutlet_id, changes));
}

const billsOf = ({ db }: Terminal) => db.query('TransactionV2').all();
const nextMinute = () => vi.advanceTimersByTime(60_000);

async function setUp() {
  const setting = await openIntegrationCafe();
  const { world, a, b } = setting;
  // Only intervals are faked, so the cycle waits for nextMinute while requests and other timeouts
  // go on in real time. It must come before start, since the bridge sets its interval there.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  for (const terminal of [a, b]) changeOutlet(terminal, { isEnableGrabfood: true, grabOutletId: DEMO_GRAB_OUTLET_ID });
  const cooked: string[] = [];
  // Listens on the first terminal alone: what the second sends to its kitchen is not collected.
  onAnnouncement(a, 'linesSent', ({ lines }) => cooked.push(...lines.map(({ titleName }) => titleName)));
  /** The calls so far, each by the word that tells it from the others. */
  const calls = () => world.forwarderRequests().map(({ path }) => /token|heart[\w-]+|update|status=/.exec(path)?.[0]);
  return {
    ...setting,
    cooked,
    calls,
    // Compares the whole list since the test began, so an extra or repeated call fails it too. In
    // that list "status=" is the fetching of waiting orders, and "update" the confirmation of one.
    heard: (...expected: string[]) => expect.poll(calls).toEqual(expected),
    start: (terminal: Terminal = a) => onTestFinished(startGrabFoodBridge(terminal)),
  };
}

it('records, cooks and confirms its own orders, names what the menu lacks, and reports a refund', async () => {
  const { world, a, notices, cooked, start } = await setUp();
  a.db.write((tx) => tx.update('ModifierV2', 1, { pluNo: 'egg' }));
  world.placeGrabOrder({ items: [{ plu: 'rice', quantity: 2, remark: 'Mild', modifiers: ['EGG', 'M9'] }] });
  // The forwarder lists this order as well, but the cycle passes over other outlets' orders, so
  // its reports stay empty.
  world.placeGrabOrder({ ...RICE, outletId: 'elsewhere' });
  // The slash and question mark in the id must be encoded, or the confirmation would go to another
  // path.
  world.placeGrabOrder({ items: [{ plu: '999', quantity: 3 }, { plu: 'TEA' }], fields: { order_id: 'a/b?' } });
  start();

  // A cycle clears the mark last, after confirming its own orders, so once it is gone the bills
  // and reports are complete.
  await expect.poll(() => world.isGrabFlagSet()).toBe(false);
  expect([world.grabOrderReports(), cooked]).toEqual([
    [[101], [], [101]],
    ['Fried Rice', 'Tea'],
  ]);
  const [first, second] = billsOf(a);
  expect(transItemsOf(a.db, first!.id).all()).toMatchObject([{ qty: 2, modifiers: ['Egg'], noteRemarks: 'Mild' }]);
  expect(second).toMatchObject({ status: 'Paid', grandTotal: 4000 });
  expect(notices).toEqual([
    'warn: GrabFood #A1-0000001 Order GF-101 has items that are not on the menu: 2 × PLU M9 (Fried Rice)',
    'warn: GrabFood #A1-0000002 Order GF-103 has items that are not on the menu: 3 × PLU 999',
  ]);

  updateTransactionStatus(a, first!.id, 'Refunded');
  // No minute is ticked here: the refund goes out without waiting for a cycle.
  await expect.poll(() => world.grabOrderReports()[0]).toEqual([101, -7]);
});

it('tells of a refund made offline after a restart and a failure, and gives up on an unknown order', async () => {
  const { world, a, start } = await setUp();
  // Refunds still to be told are rows in the database, which is how one outlives the stop of the
  // bridge below.
  const waiting = () => a.db.query('GrabFoodRefundNotice').count();
  world.placeGrabOrder(RICE);
  const stop = startGrabFoodBridge(a);
  await expect.poll(() => world.isGrabFlagSet()).toBe(false);
  world.setNetwork('down');
  await a.backend.checkNetwork();
  updateTransactionStatus(a, billsOf(a)[0]!.id, 'Refunded');
  stop();
  // The forwarder was never given this order, so its notice can only leave the queue by being
  // given up.
  a.db.write((tx) => tx.create('GrabFoodRefundNotice', { orderId: 'forgotten', assignId: '2' }));

  world.addForwarderFault('status', 'refuse');
  start();
  world.setNetwork('up');
  await a.backend.checkNetwork();
  // The single fault can hold back one report, so the first round need not empty the queue. The
  // next minute has to deal with what is left.
  await expect.poll(waiting).toBeLessThan(2);
  nextMinute();
  await expect.poll(waiting).toBe(0);
  expect(world.grabOrderReports()).toEqual([[101, -7]]);
});

// Each fault strikes one call, and the next cycle must make up for it. With "loseAnswer" the
// terminal cannot tell whether its confirmation arrived.
it.each([
  ['token', 'refuse'],
  ['heartbeat', 'refuse'],
  ['heartbeat', 'text'],
  ['listing', 'refuse'],
  ['listing', 'text'],
  ['status', 'refuse'],
  ['status', 'loseAnswer'],
] as const)('loses no order and doubles none when the %s call meets "%s"', async (call, fault) => {
  const { world, a, cooked, calls, start } = await setUp();
  world.placeGrabOrder(RICE);
  world.addForwarderFault(call, fault);
  start();
  await expect.poll(calls).not.toEqual([]);
  nextMinute();

  // Three such calls show that a second cycle has begun. A refused login gives token, token,
  // heart-beat; a refused heartbeat gives token, heart-beat, heart-beat.
  await expect
    .poll(() => calls().filter((name) => name === 'heart-beat' || name === 'token').length)
    .toBeGreaterThan(2);
  await expect.poll(() => world.grabOrderReports()).toEqual([[101]]);
  // The bill is recorded before the order is confirmed, so an order offered again after a failed
  // confirmation must find its bill and not be cooked twice.
  expect([billsOf(a).length, cooked]).toEqual([1, ['Fried Rice']]);
  // Clearing the mark in the failed cycle would hide the order from the next one, so no clearing
  // may precede the last heartbeat check.
  expect(calls().slice(0, calls().lastIndexOf('heart-beat'))).not.toContain('heart-beat-update');
});

it('confirms the good order beside a broken one, names that once, and leaves the mark', async () => {
  const { world, a, heard, notices, start } = await setUp();
  world.placeGrabOrder({ ...RICE, fields: { other_info: null } });
  world.placeGrabOrder(RICE);
  start();
  await heard('token', 'heart-beat', 'status=', 'update');
  nextMinute();
  // The second cycle lists the broken order again but confirms nothing, and neither cycle reaches
  // "heart-beat-update".
  await heard('token', 'heart-beat', 'status=', 'update', 'heart-beat', 'status=');
  expect([world.grabOrderReports(), billsOf(a).length]).toEqual([[[], [101]], 1]);
  expect(notices).toEqual([expect.stringContaining('GrabFood GF-101 Order GF-101 has been paid')]);
});

it('fetches an order that came between "none" and the clearing of the mark', async () => {
  const { world, a, heard, start } = await setUp();
  const fetch: Terminal['fetch'] = (address, request) => {
    // Places the order just before the clearing call is passed on, and only once, as by then no
    // order exists. The answer to that call then makes the next cycle fetch without asking for the
    // mark.
    if (String(address).endsWith('-update') && world.grabOrderReports().length === 0) world.placeGrabOrder(RICE);
    return a.fetch(address, request);
  };
  start({ ...a, fetch });
  await heard('token', 'heart-beat', 'heart-beat-update');
  nextMinute();
  await expect.poll(() => world.grabOrderReports()).toEqual([[101]]);
});

it('logs in again once when its token has expired, and no more often', async () => {
  const { world, heard, start } = await setUp();
  const quiet = ['token', 'heart-beat', 'heart-beat-update'];
  start();
  await heard(...quiet);
  world.expireForwarderTokens();
  nextMinute();
  // The expired token costs one refused heart-beat, then a login and the same call again.
  await heard(...quiet, 'heart-beat', ...quiet);
  // Two refusals, one for the call and one for its repetition after the login. The cycle then
  // fails instead of logging in a second time.
  world.addForwarderFault('heartbeat', 'unauthorized');
  world.addForwarderFault('heartbeat', 'unauthorized');
  nextMinute();
  const refused = [...quiet, 'heart-beat', ...quiet, 'heart-beat', 'token', 'heart-beat'];
  await heard(...refused);
  nextMinute();
  // The token from the last login was kept through the failed cycle, so no login comes first.
  await heard(...refused, 'heart-beat', 'heart-beat-update');
});

it("knows another version's bill by its exact number, and its own by the id alone", async () => {
  const { world, a, start } = await setUp();
  // Ordinary paid bills are given the details that another version would leave. Order 77 must
  // match its bill, while 12 must not be taken for 1200.
  for (const grabDetails of ['""', '{"order_number":"1200","price":12}', '{"order_id":1,"order_number":"77"}']) {
    order(a, 1, { itemId: 'tea', qty: 1 });
    const { id } = pay(a);
    a.db.write((tx) => tx.update('TransactionV2', id, { grabDetails }));
  }
  for (const number of ['77', '12', '12']) world.placeGrabOrder({ ...RICE, number });
  start();

  await expect.poll(() => world.grabOrderReports()).toEqual([[101], [101], [101]]);
  const imported = billsOf(a).filter(({ grabOutletId }) => grabOutletId);
  // Both orders numbered 12 become bills, since their ids differ, and 77 adds none.
  expect(imported.map(({ grabDetails }) => JSON.parse(grabDetails!).order_number)).toEqual(['12', '12']);
});

it('makes one bill of an order that two terminals take in the same second', async () => {
  const { world, a, b, notices, remoteBills, remoteLines, start } = await setUp();
  world.placeGrabOrder({ items: [{ plu: 'RICE' }, { plu: 'TEA' }] });
  for (const terminal of [a, b]) {
    // A refused confirmation leaves the order waiting, so the other terminal is offered it too.
    world.addForwarderFault('status', 'refuse');
    start(terminal);
  }
  await expect.poll(() => [billsOf(a).length, billsOf(b).length]).toEqual([1, 1]);
  // Both push before either pulls, so each has sent its own record before it sees the other's.
  for (const step of [push, pull]) await Promise.all([step(a), step(b)]);

  expect(remoteBills()).toMatchObject([{ status: 'Paid' }]);
  expect(remoteLines()).toMatchObject([{ status: 'Paid' }, { status: 'Paid' }]);
  const { receiptNo } = billsOf(a)[0]!;
  expect([...billsOf(a), ...billsOf(b)]).toMatchObject(
    Array(2).fill({ receiptNo, synced: true, transactionRemark: '' }),
  );
  expect(notices).toEqual([]);
});

// The numbers are the bills that each closing counts, the first terminal's before the second's. As
// POS2 the second drops the sale once synced; as POS1 it goes on showing it.
it.each([
  ['POS2', [1, 0]],
  ['POS1', [1, 1]],
])('counts such an order in one till and once in stock (the second is %s)', async (posId, sales) => {
  const { world, company, a, b, start } = await setUp();
  b.store.dispatch(SET_POSID({ isSelected_POSID: posId, isSelected_POSTitle: posId }));
  b.db.write((tx) => tx.update('PosDetailsV2', tx.query('PosDetailsV2').first()!.id, { POSID: posId }));
  world.seed(company, 'till_settings', [{ outlet_id: company.outletId, enabled: true }]);
  const stockAt = ({ db }: Terminal) => findItemStock(db, 'cake', company.outletId)!.stock_qty;
  await requestTillSync(a);
  const sessions = [openShift(a, 0)];
  // The first shift is synced before the second terminal opens its own.
  for (const terminal of [a, b]) await requestTillSync(terminal);
  sessions.push(openShift(b, 0));
  onTestFinished(startEntryReadAhead(b));

  world.placeGrabOrder({ items: [{ plu: 'CAKE' }] });
  for (const terminal of [a, b]) {
    world.addForwarderFault('status', 'refuse');
    start(terminal);
    await expect.poll(() => billsOf(terminal)).toHaveLength(1);
  }
  const shownAtB = () => readEntryRows(b, sessions[1]!.id).map(({ entry_type }) => entry_type);
  // Until the sync, the second till shows the sale in both cases.
  expect(shownAtB()).toEqual(['sale']);
  for (const terminal of [a, b]) await Promise.all([push(terminal), requestTillSync(terminal)]);
  moveCash(b, 'cash_in', 100);

  expect(shownAtB()).toEqual([...Array(sales[1]).fill('sale'), 'cash_in']);
  expect(world.rows(company, 'till_entries')).toMatchObject([{ entry_type: 'sale', session_id: sessions[0]!.id }]);
  expect([closeShift(a, 0), closeShift(b, 100)]).toMatchObject(
    sales.map((bills) => ({ closing: { summary: { bills } } })),
  );
  expect([stockAt(a), stockAt(b)]).toEqual([CAKE_STOCK - 1, CAKE_STOCK]);
});

it('waits while it is not a selling terminal of a GrabFood outlet, and then starts at once', async () => {
  const { world, a, calls, heard, start } = await setUp();
  const obstacles = [
    (isThere: boolean) => a.store.dispatch(SET_KDS_DEVICE_MODE(isThere ? 'kds' : 'pos')),
    (isThere: boolean) => a.store.dispatch(SET_NEW_LOGIN({ newLogin: isThere })),
    (isThere: boolean) => changeOutlet(a, { isEnableGrabfood: !isThere }),
    (isThere: boolean) => changeOutlet(a, { grabOutletId: isThere ? '' : DEMO_GRAB_OUTLET_ID }),
  ];
  obstacles[0]!(true);
  start();
  // Each pass raises the next obstacle before lifting the one before it, so at no moment is the
  // way free. After the loop only the empty outlet id still stands.
  for (const [index, obstacle] of obstacles.slice(1).entries()) {
    obstacle(true);
    obstacles[index]!(false);
    nextMinute();
    await a.backend.checkNetwork();
  }
  expect(calls()).toEqual([]);

  // Lifting the last obstacle starts a cycle with no minute ticked. The slash in the assign id
  // must arrive encoded, as one part of the path.
  changeOutlet(a, { grabOutletId: DEMO_GRAB_OUTLET_ID, grabAssignId: '7/1' });
  await heard('token', 'heart-beat', 'heart-beat-update');
  expect(world.forwarderRequests()[1]?.path).toBe('/orders/7%2F1/heart-beat');
});
