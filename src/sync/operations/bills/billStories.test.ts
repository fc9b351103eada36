/*
 * Plays out what two tills do to the same bills while they do not hear of each other, then lets
 * their uploads meet. A test opens a restaurant with one or more scenes, has staff act on till `a`
 * and till `b`, sends in a chosen order and settles before it checks the outcome. Many stories end
 * in `miscounts`, which must come back empty. Some tests go further and let one till send or pull
 * between two writes of the other's upload, or run the realtime listener and the automatic uploads
 * on both tills. An act changes its own till's database first, so the order of pushes and pulls
 * decides who knows what.
 */
import { CARD, checkOpenBill, enterPayment, order, pay, payPart, table } from '@tests/support/cafe';
import { charge, reaches } from '@tests/support/gateways';
import { BILLS_PATH, type CafeTerminal, LINES_PATH, PATIENT, pull, push } from '@tests/support/twoTerminals';
import { type Action, atCheckout, lineOf, ON_OPEN_BILL, payWhole } from '@tests/twoTills/actions';
import { miscounts } from '@tests/twoTills/count';
import { openRestaurant, type Restaurant, type Scene } from '@tests/twoTills/restaurant';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { cancelSplit } from '@/afterSale/operations/split';
import { readPayments } from '@/checkout/operations/payments';
import { transItemsOf } from '@/core/database';
import { ENABLE_PRINTKP_QRORDERING } from '@/core/store';
import { startGateways } from '@/gateways/operations/startGateways';
import { onAnnouncement } from '@/sales/operations/announcements';
import { updateTransactionPayment } from '@/sales/operations/billCorrections';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { unpaidLinesOf } from '@/sales/operations/bills';
import { completeTransaction } from '@/sales/operations/completion';
import { leaveBill, openTrans } from '@/sales/operations/openBill';
import { updateTransItem } from '@/sales/operations/orderLines';
import { leftToPay } from '@/sales/operations/paidParts';
import { qrKey } from '../foundations/syncCursors';
import { startRealtimeListener } from '../realtime/startRealtimeListener';
import { syncVoucherRedemptionsSupa } from '../vouchers/redemptionPull';
import { pushUnsyncedRedemptionsSupa } from '../vouchers/redemptionUpload';
import { syncTransactionsSupa, syncTransactionsSupa_byId } from './billPull';
import { hasUnsentSales } from './billUpload';
import { startBillUploads } from './startBillUploads';

// What happened to two tills in one restaurant, beyond the pairs of `billMatrix.test.ts`.

beforeEach(() => {
  // Some pushes here are meant to fail, and their log lines would bury the test results. The
  // function returned below runs after each test and gives the console back, along with spies that
  // a failed test left behind.
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  return () => vi.restoreAllMocks();
});

/**
 * Leaves the bill once the pies are on it, so that a later step opens it afresh at checkout. The
 * pies go in as one line with a quantity, which lets a part take some of them.
 */
function orderPies(till: CafeTerminal, { tables, items }: Scene, qty: number) {
  order(till, tables.own, { itemId: items.Pie, qty });
  leaveBill(till);
}

/**
 * Spreads the line as it stands and replaces its quantity: with 3 pies ordered and `qty` 2, a part
 * pays two and one stays on the table.
 */
const payPies = (till: CafeTerminal, scene: Scene, qty: number) =>
  atCheckout(till, scene, () => payPart(till, [{ ...lineOf(till, scene, 'Pie'), qty }], CARD));

/**
 * After the merge the dishes sit on the bill of the next table, so the void goes to `nextBillId`.
 * The other till still knows them under `billId`.
 */
function mergeAndVoid(till: CafeTerminal, scene: Scene) {
  ON_OPEN_BILL['merge out'](till, scene);
  updateTransactionStatus(till, scene.nextBillId, 'Voided');
}

/** What the first till does out of touch, and then the second. */
const STORIES: Record<string, [first: Action, second: Action]> = {
  'three pies are ordered and two of them paid, while the other till closes the bill without them': [
    (till, scene) => {
      // One of the three pies stays unpaid here. Nothing is pushed in this act, so the other till
      // closes the bill without having heard of any pie.
      orderPies(till, scene, 3);
      return payPies(till, scene, 2);
    },
    payWhole,
  ],
  'a guest pays for two new pies, and the other till takes all that it knows of': [
    (till, scene) => {
      orderPies(till, scene, 2);
      return payPies(till, scene, 2);
    },
    payWhole,
  ],
  'one till is paid for all with two new pies, and the other for what it knows': [
    (till, scene, restaurant) => {
      orderPies(till, scene, 2);
      return payWhole(till, scene, restaurant);
    },
    payWhole,
  ],
  'a gateway marks a bill as paid, and the other till voids it before the payment with its vouchers arrives': [
    async (till, scene, restaurant) => {
      const { world, company } = restaurant;
      await ON_OPEN_BILL['pay with vouchers'](till, scene, restaurant);
      await pushUnsyncedRedemptionsSupa(till);
      // Sets the status straight in the back end, while the till's own bill with its payments is
      // still unsent. The redemptions went up one line earlier, so the other till can pull a paid
      // bill and its vouchers before it sees the payment.
      world.update(company, 'transactions', { transaction_id: scene.billId }, { status: 'Paid' });
    },
    async (till, { billId }) => {
      await syncTransactionsSupa(till);
      await syncVoucherRedemptionsSupa(till);
      updateTransactionStatus(till, billId, 'Voided');
    },
  ],
  'a guest pays a part, and the other till voids the table when it has heard of that': [
    async (till, scene, restaurant) => {
      await ON_OPEN_BILL['pay a part'](till, scene, restaurant);
      // Belongs to the first act: the second one begins with a pull, which would otherwise find no
      // part, and the void would be of an untouched table.
      await push(till);
    },
    async (till, { billId }) => {
      await pull(till);
      updateTransactionStatus(till, billId, 'Voided');
    },
  ],
  'a guest pays for a cake, and one till voids the table while the other takes off the second cake': [
    async (till, scene) => {
      await atCheckout(till, scene, () => payPart(till, [{ ...lineOf(till, scene, 'Cake'), qty: 1 }], CARD));
      await push(till);
    },
    async (till, scene, { a }) => {
      await pull(till);
      updateTransItem(till, { ...lineOf(till, scene, 'Cake'), qty: 1 });
      // This void happens on till `a`, although the act is the second till's. Both tills thus hold
      // an unsent change to the same bill when the sending starts: `b` a smaller quantity, `a` a
      // void.
      updateTransactionStatus(a, scene.billId, 'Voided');
    },
  ],
  'a guest pays a part for a dish with a new note, and the other till voids it': [
    (till, scene, restaurant) => {
      // The note is changed before the part is paid and is not sent, so the other till voids the
      // dish as it knew it, without the note.
      updateTransItem(till, { ...lineOf(till, scene, 'Cake'), noteRemarks: 'Warm' });
      return ON_OPEN_BILL['pay a part'](till, scene, restaurant);
    },
    ON_OPEN_BILL['void a line'],
  ],
  'all is paid in parts, and the other till voids a dish': [
    async (till, scene) => {
      for (const { id } of unpaidLinesOf(till.db, scene.billId).all()) {
        // Each line is read again by its id, since the payment before it may have changed what the
        // list holds.
        await atCheckout(till, scene, () => payPart(till, [till.db.get('TransItemV2', id)!]));
      }
      await push(till);
    },
    ON_OPEN_BILL['void a line'],
  ],
  'a table is merged into another and voided there, and the other till voids a dish of it': [
    mergeAndVoid,
    ON_OPEN_BILL['void a line'],
  ],
  'a table is merged into another and voided there, and a guest pays a part at the other till': [
    mergeAndVoid,
    ON_OPEN_BILL['pay a part'],
  ],
  'a bill is paid, and refunded where its new pies have not arrived': [
    async (till, scene, restaurant) => {
      orderPies(till, scene, 2);
      await payWhole(till, scene, restaurant);
      await push(till);
    },
    async (till, { billId }) => {
      await syncTransactionsSupa(till);
      updateTransactionStatus(till, billId, 'Refunded');
    },
  ],
};

// Each story runs twice, with the acts in the same order but the uploads swapped. The result must
// not depend on whose upload arrives first.
describe.each(['first', 'second'])('when the %s till sends first,', (early) => {
  it.each(Object.entries(STORIES))('%s', async (_, [first, second]) => {
    const restaurant = await openRestaurant();
    const { a, b, staff } = restaurant;
    const [scene] = await restaurant.openScenes(1);
    await staff.act(() => first(a, scene!, restaurant));
    await staff.act(() => second(b, scene!, restaurant));
    // A push that fails must not end the story, because the other till still has to send and
    // `settle` follows. What counts is the state at the end.
    for (const till of early === 'first' ? [a, b] : [b, a]) await push(till).catch(() => {});
    await restaurant.settle();
    const found = miscounts(restaurant, scene!);
    if (found.length > 0) expect.fail(found.join('\n'));
  });
});

/**
 * The quantity from `leftToPay` replaces the line's own, so that dishes a part has already paid
 * are not charged again.
 */
const payRest: Action = (till, scene) => {
  const left = leftToPay(till.db, till.db.get('TransactionV2', scene.billId)!);
  return atCheckout(till, scene, () =>
    payPart(
      till,
      left.map(({ line, qty }) => ({ ...line, qty })),
    ),
  );
};

it.each<[string, Action]>([
  ['is voided', (till, { billId }) => updateTransactionStatus(till, billId, 'Voided')],
  ['is paid up', payRest],
])('dishes and stock are right when one till takes a part back while its table %s at the other', async (_, close) => {
  const restaurant = await openRestaurant();
  const { a, b, staff } = restaurant;
  // Before the tills drift apart, one cake of each scene is paid as a part. That part is what till
  // `a` takes back below.
  const scenes = await restaurant.openScenes(8, (scene) =>
    atCheckout(a, scene, () => payPart(a, [{ ...lineOf(a, scene, 'Cake'), qty: 1 }])),
  );
  for (const [index, scene] of scenes.entries()) {
    // Eight scenes cover all combinations of three choices, one bit each. Index 5 is binary 101:
    // the part is refunded, `b` sends first, and `a` breaks in at the first write of that upload.
    // The values are 0, 1, 2 or 4, so use them as true or false and do not compare them with 1.
    const [isRefunded, isFirst, isOvertaken] = [index & 1, index & 2, index & 4];
    const [partId = ''] = a.db.get('TransactionV2', scene.billId)!.paidSplitTransIds;
    await staff.act(() => {
      if (isRefunded) updateTransactionStatus(a, partId, 'Refunded');
      else cancelSplit(a, scene.billId);
    });
    await staff.act(() => close(b, scene, restaurant));
    const [first, second] = isFirst ? [a, b] : [b, a];
    // Infinity less one is still infinity, so the countdown in `pushAround` never reaches zero and
    // the second till waits until the first has finished.
    await pushAround(restaurant, first, second, isOvertaken ? 0 : Number.POSITIVE_INFINITY);
  }
  await restaurant.settle();
  expect(scenes.flatMap((scene) => miscounts(restaurant, scene))).toEqual([]);
});

/** The second till sends after so many writes of the first one's upload. */
async function pushAround(
  { interruptNextWrite }: Restaurant,
  first: CafeTerminal,
  second: CafeTerminal,
  writes: number,
) {
  // Counts the writes of the first till that may pass. With 2, the first and second write each set
  // the hook again, and the third finds zero and lets the second till send. After that the hook is
  // not set again, so the second till's own writes run undisturbed.
  let writesBefore = writes;
  const interrupt = () =>
    interruptNextWrite(async () => {
      if (writesBefore-- === 0) await push(second);
      else interrupt();
    });
  interrupt();
  await push(first);
  // An upload with fewer writes than the count leaves the hook in place. It would then go off
  // during the push below and make the second till send inside its own upload.
  interruptNextWrite(undefined);
  // Needed even after an interruption: the count may not have been reached, and what the second
  // till could not send in the middle goes now.
  await push(second);
}

it('a payment holds against a void and a merge that are sent between its dishes and its bill', async () => {
  const restaurant = await openRestaurant();
  const { a, b, staff } = restaurant;
  const scenes = await restaurant.openScenes(6);
  for (const [index, scene] of scenes.entries()) {
    await staff.act(() => payWhole(a, scene, restaurant));
    await staff.act(() => ON_OPEN_BILL[index % 2 ? 'void the bill' : 'merge out'](b, scene));
    // Gives 1, 1, 2, 2, 3, 3 for the six scenes, while the deed alternates with the index. The
    // merge and the void are thus each tried after one, two and three writes. It starts at 1
    // because something of the payment must have arrived before the other till cuts in.
    await pushAround(restaurant, a, b, 1 + Math.floor(index / 2));
  }
  await restaurant.settle();
  expect(scenes.flatMap((scene) => miscounts(restaurant, scene))).toEqual([]);
});

/**
 * Parts are bills of their own, so each is refunded by its own id and not through the table's
 * bill.
 */
const refundParts: Action = (till, { billId }) => {
  for (const id of till.db.get('TransactionV2', billId)!.paidSplitTransIds)
    updateTransactionStatus(till, id, 'Refunded');
};

// Each row holds the words for the title, the status that the table's bill must have on both tills
// at the end, and the deed of till `a`.
it.each<[string, string, Action]>([
  [
    'refunds a part and takes the next ones',
    'Unpaid',
    (till, scene, restaurant) => {
      refundParts(till, scene, restaurant);
      // Skips the first unpaid tea and takes the second. The refund above has to come first, as it
      // gives back the tea that the other till's part had paid.
      const [, lastTea] = unpaidLinesOf(till.db, scene.billId).where('itemId == $0', scene.items.Tea).all();
      for (const line of [lineOf(till, scene, 'Cake'), lastTea!]) atCheckout(till, scene, () => payPart(till, [line]));
    },
  ],
  [
    'refunds a part and is paid for the whole table',
    'Paid',
    async (till, scene, restaurant) => {
      refundParts(till, scene, restaurant);
      await payWhole(till, scene, restaurant);
    },
  ],
  ['voids what a part has left', 'Voided', ON_OPEN_BILL['void the bill']],
  [
    'refunds a part and voids the table',
    'Voided',
    (till, scene, restaurant) => {
      refundParts(till, scene, restaurant);
      updateTransactionStatus(till, scene.billId, 'Voided');
    },
  ],
])('a till that hears bit by bit of another that %s closes no bill and tells nobody', async (_, status, deed) => {
  const restaurant = await openRestaurant();
  const { a, b, staff, interruptNextWrite, notices, remoteBills } = restaurant;
  const [scene] = await restaurant.openScenes(1);
  await staff.act(() => atCheckout(b, scene!, () => payPart(b, [lineOf(b, scene!, 'Tea')])));
  await restaurant.settle();
  await staff.act(() => deed(a, scene!, restaurant));
  // What became of its own part it hears last.
  const listen = () =>
    interruptNextWrite(async () => {
      // Leaves out the bills made on `b` itself, whose till is POS2. Otherwise `b` would learn of
      // the refund of its part at once, and the stretch in which the table has changed but the
      // part seems paid would not be tested.
      const news = remoteBills().filter(({ pos_id }) => pos_id !== 'POS2');
      for (const row of news) await syncTransactionsSupa_byId(b, row.transaction_id);
      // The hook serves one write, so it is set again after the pulls. `b` thus looks at the bills
      // after one write of `a` after another, half-finished states included.
      listen();
    });
  listen();
  await push(a);
  // `listen` renews itself without end, so it has to be taken off before `settle` starts writing.
  interruptNextWrite(undefined);
  await restaurant.settle();
  for (const till of [a, b]) expect(till.db.get('TransactionV2', scene!.billId)?.status).toBe(status);
  // A passing state in which the bill looked closed or paid twice would have left a notice for the
  // staff, even if the final status is right.
  expect(notices).toEqual([]);
});

it('a table is merged with the dish that a part gave back, although the other till hears of its new table first', async () => {
  const restaurant = await openRestaurant();
  const { a, b, staff } = restaurant;
  const [scene] = await restaurant.openScenes(1);
  await staff.act(() => atCheckout(b, scene!, () => payPart(b, [lineOf(b, scene!, 'Cake')])));
  await restaurant.settle();
  await staff.act(() => {
    refundParts(a, scene!, restaurant);
    ON_OPEN_BILL['merge out'](a, scene!);
  });
  await push(a);
  // Pulls the table that the dishes moved to before the one they came from. At this moment `b`
  // still has its own part as paid, with the cake on it.
  await syncTransactionsSupa_byId(b, scene!.nextBillId);
  await restaurant.settle();
  expect(miscounts(restaurant, scene!)).toEqual([]);
});

it.each(['it', 'the other till'])(
  'dishes that one till has just added stay paid, and hold no table, when both are paid and %s sends first',
  async (early) => {
    const restaurant = await openRestaurant();
    const { a, b, staff, remoteBills, remoteLines } = restaurant;
    const scenes = await restaurant.openScenes(6);
    const [first, second] = early === 'it' ? [b, a] : [a, b];
    for (const [index, scene] of scenes.entries()) {
      await staff.act(() => ON_OPEN_BILL['add dishes'](b, scene));
      // Sends the new dishes but lets `a` pull nothing, so in the next line `a` is paid for the
      // bill without them and `b` with them.
      await push(b);
      for (const till of [a, b]) await staff.act(() => payWhole(till, scene, restaurant));
      // The second till breaks in after 0, 2, 4, 6, 8 or 10 writes, which spreads the six scenes
      // over the length of the first upload.
      await pushAround(restaurant, first, second, 2 * index);
    }
    await restaurant.settle();
    expect(scenes.flatMap((scene) => miscounts(restaurant, scene))).toEqual([]);
    // Collects the bills that still have an unpaid line. An open bill outside this set would keep
    // its table occupied with nothing left to pay.
    const served = new Set(remoteLines().flatMap((line) => (line.status === 'Unpaid' ? line.transaction_id : [])));
    const open = remoteBills().filter(({ status }) => status === 'Unpaid');
    expect(open.filter(({ transaction_id }) => !served.has(transaction_id))).toEqual([]);
  },
  60_000,
);

it('a table that is ordered, paid in part and voided before any of it is sent leaves no other bill behind', async () => {
  const restaurant = await openRestaurant();
  const { a, b, staff } = restaurant;
  const [scene] = await restaurant.openScenes(1);
  const { tables, items } = scene!;
  await staff.act(() => {
    const billId = order(a, tables.free, { itemId: items.Cake, qty: 3 }, { itemId: items.Tea, qty: 1 });
    const [cakes, tea] = unpaidLinesOf(a.db, billId).all();
    // Pays one of three cakes and the tea, so two cakes are left for the void. All of this happens
    // before the first push.
    payPart(a, [{ ...cakes!, qty: 1 }, tea!]);
    updateTransactionStatus(a, billId, 'Voided');
    leaveBill(a);
  });
  await restaurant.settle();
  const bills = b.db.query('TransactionV2').where('tableName == $0', String(tables.free)).all();
  // One bill for the part and one for the table. Sorting makes the check independent of the order
  // in which the query gives them.
  expect(bills.map(({ status }) => status).sort()).toEqual(['Paid', 'Voided']);
  expect(miscounts(restaurant, scene!)).toEqual([]);
});

it('the other till takes the rest of a bill on which an online payment waits, since dishes were added meanwhile', async () => {
  const restaurant = await openRestaurant();
  const { a, b, world, staff } = restaurant;
  const [scene] = await restaurant.openScenes(1);
  onTestFinished(startGateways(a, { pollMs: 20, afterEventMs: 5, warningDelayMs: 0 }));
  openTrans(a, table(scene!.tables.own));
  const attempt = charge(a, 'Fiuu');
  await reaches(attempt, 'waiting');
  // The charge has to be waiting before the pie is added. Its amount was fixed without the pie, so
  // when it is paid the bill stays open with a rest.
  await staff.act(() => orderPies(a, scene!, 1));
  world.endGatewayPayment('paid');
  await reaches(attempt, 'paid');
  await restaurant.settle();

  openTrans(b, table(scene!.tables.own));
  // The other till must find the online payment already entered, with the exact amount charged, or
  // the guest would be asked for it again.
  expect(readPayments(b).records.map(({ paidAmountInputted }) => paidAmountInputted)).toEqual([
    attempt.current().amount,
  ]);
  enterPayment(b, CARD);
  await staff.act(() => completeTransaction(b, checkOpenBill(b)));
  await restaurant.settle();
  expect(attempt.current()).toMatchObject({ phase: 'completed', paidBillId: scene!.billId });
  // The array must match in length too: one payment at the gateway, kept and not refunded.
  expect(world.gatewayPayments()).toMatchObject([{ state: 'paid', refunded: 0 }]);
  const found = miscounts(restaurant, scene!);
  if (found.length > 0) expect.fail(found.join('\n'));
});

describe('with both tills at work,', { timeout: 60_000 }, () => {
  async function openWorkingRestaurant() {
    const restaurant = await openRestaurant();
    const { a, b, world, company } = restaurant;
    const [scene] = await restaurant.openScenes(1);
    // Switched on for `a` alone, which plays the kitchen in the phone order test.
    a.store.dispatch(ENABLE_PRINTKP_QRORDERING({ isEnabled_printKp_QrOrdering: true }));
    for (const till of [a, b]) {
      onTestFinished(startRealtimeListener(till, new Map()));
      onTestFinished(startBillUploads(till));
    }
    const joined = (count: number) => expect.poll(() => world.joined(company.outletId), PATIENT).toBe(count);
    await joined(2);
    // The start-up of `a` goes on after it has joined. Waiting for this key keeps a test from
    // cutting the network or placing an order too early.
    await expect.poll(() => a.storage.getItem(qrKey(company, 'since')), PATIENT).not.toBeNull();
    return { ...restaurant, scene: scene!, joined };
  }

  it('an order shows on the other till although the realtime connection was down when it was sent', async () => {
    const { a, b, scene, joined } = await openWorkingRestaurant();
    const socket = a.backend.realtimeSocket;
    // Keeps the socket from connecting again by itself while the order is sent. The rest of the
    // network stays up, so the upload goes through. The spy has to be lifted before `connect` is
    // called below, or that call would do nothing.
    const reconnecting = vi.spyOn(socket, 'connect').mockReturnValue(socket);
    socket.disconnect();
    await joined(1);
    const billId = order(a, scene.tables.free, { itemId: scene.items.Pie, qty: 2 });
    await expect.poll(() => hasUnsentSales(a), PATIENT).toBe(false);
    reconnecting.mockRestore();
    socket.connect();
    await expect.poll(() => unpaidLinesOf(b.db, billId).count(), PATIENT).toBe(1);
  });

  it.each<[string, Action]>([
    ['a new dish', (till, scene) => orderPies(till, scene, 1)],
    ["a dish's note", (till, scene) => updateTransItem(till, { ...lineOf(till, scene, 'Tea'), noteRemarks: 'Iced' })],
    ['a payment', payWhole],
  ])('%s shows on the other till although the answers to its upload are lost', async (_, deed) => {
    const restaurant = await openWorkingRestaurant();
    const { a, b, world, scene } = restaurant;
    // Lines are reduced to sorted text, so the two tills compare equal whatever order their
    // databases return them in.
    const stateOn = ({ db }: CafeTerminal) => [
      db.get('TransactionV2', scene.billId)?.status,
      ...transItemsOf(db, scene.billId)
        .all()
        .map(({ id, status, noteRemarks }) => `${id} ${status} ${noteRemarks}`)
        .sort(),
    ];
    let uploadedAsPaid = 0;
    onTestFinished(
      onAnnouncement(a, 'uploaded', ({ bills }) => {
        uploadedAsPaid += bills.filter(({ status }) => status === 'Paid').length;
      }),
    );
    // Four faults, one for each pair of path and method, so new rows and changed rows of both
    // bills and lines are hit.
    for (const path of [BILLS_PATH, LINES_PATH])
      for (const method of ['POST', 'PATCH'] as const) world.addFault({ path, method, kind: 'loseAnswer' });
    await deed(a, scene, restaurant);
    const finish = async () => {
      // A push may fail on a lost answer, so the failure is swallowed and the poll tries again
      // until nothing is left unsent.
      await push(a).catch(() => {});
      return hasUnsentSales(a);
    };
    await expect.poll(finish, PATIENT).toBe(false);
    await expect.poll(() => stateOn(b), PATIENT).toEqual(stateOn(a));
    // Sending a bill again must not announce it as paid a second time. The other two deeds close
    // no bill and expect 0.
    expect(uploadedAsPaid).toBe(deed === payWhole ? 1 : 0);
  });

  it('a correction reaches a till that was cut off when it was made', async () => {
    const { a, b, scene, joined } = await openWorkingRestaurant();
    atCheckout(a, scene, () => pay(a));
    const methodOnB = () => b.db.get('TransactionV2', scene.billId)?.payments[0]?.payMethodName;
    await expect.poll(methodOnB, PATIENT).toBe('Cash');
    await b.setNetwork('down');
    await joined(1);
    updateTransactionPayment(a, scene.billId, CARD);
    // The correction must be in the back end before `b` returns. It then missed the live event and
    // has to catch up by itself.
    await expect.poll(() => a.db.get('TransactionV2', scene.billId)?.synced, PATIENT).toBe(true);
    await b.setNetwork('up');
    await expect.poll(methodOnB, PATIENT).toBe('Card');
  });

  it('a phone order is cooked once although another till was paid for it while the kitchen was cut off', async () => {
    const { a, b, world, company, scene, staff, joined, remoteBills } = await openWorkingRestaurant();
    // A dish made for this test has no earlier entry among the cooked ones, so the count at the
    // end comes from this order alone.
    const [dish] = world.seed(company, 'items', [{ title_name: 'Satay', price: 900 }]);
    await a.setNetwork('down');
    await joined(1);
    world.placeQrOrder(company, { transactionId: scene.billId, lines: [{ itemId: dish!.id }] });
    // The ordered dish is the fourth line of the bill. Waiting for it makes sure that `b` is paid
    // for it as well.
    await expect.poll(() => transItemsOf(b.db, scene.billId).count(), PATIENT).toBe(4);
    atCheckout(b, scene, () => pay(b));
    await expect
      .poll(() => remoteBills().find((row) => row.transaction_id === scene.billId)?.status, PATIENT)
      .toBe('Paid');
    // The kitchen comes back to a bill that is already paid. The dish must still be cooked, and
    // its being paid must not hide it.
    await a.setNetwork('up');
    await expect.poll(() => staff.deeds.cooked.get(dish!.id), PATIENT).toBe(1);
  });
});
