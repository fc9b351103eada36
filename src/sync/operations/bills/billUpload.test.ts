/*
 * Drives the upload of bills and lines from two terminals, `a` and `b`, to one simulated back end,
 * and checks both what arrives there and what each terminal keeps. A typical test sells on one
 * terminal, lets the other or `world` change the same bill, pushes, and then reads `remoteBills`,
 * `remoteLines` and the local `db`. Faults put on `world` refuse, drop or hold requests, and stay
 * until they are used up or cleared. Tests of late answers therefore poll until the held request
 * has arrived before they change anything, since the race exists only from then on.
 */
import type { Values } from '@standins/index';
import { CARD, order, pay, TAXED, table } from '@tests/support/cafe';
import { sampleBill, sampleLine } from '@tests/support/database';
import {
  BILLS_PATH,
  cross,
  LINES_PATH,
  openTwoTerminals,
  PATIENT,
  push,
  withSharedBill,
} from '@tests/support/twoTerminals';
import { describe, expect, it } from 'vitest';
import { transItemsOf } from '@/core/database';
import { ENABLE_QUICK_SERVICE_MODE, SET_BILL_DISC, SET_OUTLET } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { SALES_REPORT } from '@/reports/operations/reports';
import { presetDateRange } from '@/reports/rules/periods';
import { finish } from '@/reports/rules/steps';
import { onAnnouncement } from '@/sales/operations/announcements';
import { updateTransactionRemark } from '@/sales/operations/billCorrections';
import { createTransaction } from '@/sales/operations/billCreation';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { openBillsOnTable } from '@/sales/operations/bills';
import { openQuickBill, openTrans } from '@/sales/operations/openBill';
import { deleteTransItem, updateTransItem } from '@/sales/operations/orderLines';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { DISCOUNT } from '@/sales/rules/linePricing';
import { successorIdOf } from '../../rules/strandedLines';
import { endGeneration, StaleRunError } from '../foundations/generation';
import { syncTransactionsSupa_byId } from './billPull';
import {
  hasUnsentSales,
  pushUnsyncedTransactions,
  pushUnsyncedTransItems,
  rescueStrandedLines,
  uploadTransactions,
} from './billUpload';

const RICE = { itemId: 'rice', qty: 1 };
const TEA = { itemId: 'tea', qty: 1 };

/** Lets something happen after an upload has read the back end, and before its change of a line arrives. */
function onLineWrite(happen: () => void) {
  // Takes the real `send` and gives back a `fetch` in its place, as the `fetch` option of
  // `withSharedBill` expects. `happen` is synchronous, so its change is complete before the
  // request goes on.
  return (send: typeof fetch): typeof fetch =>
    (input, init) => {
      // Runs for each matching PATCH and not just the first, so `happen` must bear being repeated.
      // POSTs of new lines pass without it.
      if (init?.method === 'PATCH' && String(input).includes(LINES_PATH)) happen();
      return send(input, init);
    };
}

describe('a push', () => {
  // Runs once without a schema and once with `app_public`, so neither the upload nor the pull may
  // depend on a default schema.
  it.each([undefined, 'app_public'])('brings a paid bill to the other terminal as it is (%s)', async (schema) => {
    const { a, b, company, remoteLines } = await openTwoTerminals({ schema });
    const uploaded: unknown[] = [];
    // Flattens the announcements into pairs of id and status, so the check below fails if a bill
    // is announced twice or with a status other than the one it was paid with.
    onAnnouncement(a, 'uploaded', ({ bills }) => uploaded.push(...bills.map(({ id, status }) => [id, status])));
    const billId = order(a, 1, { ...RICE, qty: 2, modifiers: ['Egg'], salesCategoryId: TAXED });
    const { payments, taxDtls, grandTotal, receiptNo, endDatetime } = pay(a, CARD);
    await push(a);
    expect([hasUnsentSales(a), uploaded]).toEqual([false, [[billId, 'Paid']]]);
    expect(remoteLines()).toMatchObject([{ status: 'Paid', subtotal_amount: 2300, owned_user_id: company.userId }]);

    // `b` has not seen this bill before, so all that is compared next came through the back end.
    // The expected values are those that `pay` returned on `a`.
    await syncTransactionsSupa_byId(b, billId);
    expect(b.db.get('TransactionV2', billId)).toMatchObject({ payments, taxDtls, grandTotal, receiptNo, endDatetime });
  });

  it('leaves out test bills and empty drafts', async () => {
    const { a, remoteBills } = await openTwoTerminals();
    const test = createTransaction(a, table(1), { isTest: true });
    // Needed for the expectation below: `unsentBillIds` leaves out empty auto-numbered drafts in
    // quick service mode only. With table service such a bill counts as a seated table and would
    // be sent.
    a.store.dispatch(ENABLE_QUICK_SERVICE_MODE({ isEnabled_quickServiceMode: true }));
    openQuickBill(a);
    await push(a);
    // `force` overrides the check for what was uploaded already, but must not let a test bill
    // through even when its id is given outright.
    await uploadTransactions(a, [test.id], { force: true });
    expect([hasUnsentSales(a), remoteBills()]).toEqual([false, []]);
  });

  it("files a line under its bill's outlet, whichever is selected", async () => {
    const { a, company, remoteLines } = await openTwoTerminals();
    order(a, 1, RICE);
    // The selection changes between the order and its push, so a line filed by the current
    // selection would arrive under `elsewhere`.
    a.store.dispatch(SET_OUTLET({ selectedOutlet_id: 'elsewhere', selectedOutlet_name: 'Elsewhere' }));
    await pushUnsyncedTransItems(a);
    expect(remoteLines()).toMatchObject([{ outlet_id: company.outletId }]);
  });

  it('sends in chunks of one shape, and gets past a refused row', async () => {
    const { a, world, company, remoteBills } = await openTwoTerminals();
    // Even indexes have no `posId` and odd ones have `POS1`, which gives 65 bills of each kind.
    // Index 0 is thus a bill without one, and index 129, the refused one, has it.
    const bills = Array.from({ length: 130 }, (_, index) => sampleBill({ posId: index % 2 ? 'POS1' : null }));
    const [withoutPos, refused] = [bills[0]!, bills[129]!];
    a.db.write((tx) => bills.map((bill) => tx.create('TransactionV2', bill)));
    // The back end knows this bill with a `pos_id` that the terminal lacks. The upload must not
    // overwrite `POS2` with the terminal's null.
    world.seed(company, 'transactions', [{ transaction_id: withoutPos.id, status: 'Unpaid', pos_id: 'POS2' }]);
    world.addFault({ path: BILLS_PATH, kind: 'refuseRow', where: { transaction_id: refused.id } });

    await expect(pushUnsyncedTransactions(a)).rejects.toMatchObject({ table: 'transactions' });
    // The push throws, yet 129 of the 130 bills count as synced. Only the refused row stays
    // unsent, so the next push has no need to repeat its neighbours.
    expect(a.db.query('TransactionV2').where('synced == false').keys()).toEqual([refused.id]);
    expect(remoteBills()).toHaveLength(129);
    expect(remoteBills()[0]).toMatchObject({ transaction_id: withoutPos.id, pos_id: 'POS2' });
  });

  it.each([
    ['the read before it fails', 'GET', 0],
    ['the connection drops', 'POST', 1],
  ] as const)('stops when %s', async (_, method, writes) => {
    const { a, world } = await openTwoTerminals();
    // Two bills wait, so the number of POSTs tells whether the push went on after the failure. A
    // failed read allows none, and a dropped POST stays the only one: no retry, and no separate
    // request for the second bill.
    for (const number of [1, 2]) order(a, number, RICE);
    world.addFault({ path: BILLS_PATH, method, kind: 'drop' });
    await expect(pushUnsyncedTransactions(a)).rejects.toMatchObject({ reason: 'network' });
    expect(world.requests(BILLS_PATH).filter((request) => request.method === 'POST')).toHaveLength(writes);
  });

  it('does without the columns that the back end lacks', async () => {
    const { a, world, remoteBills } = await openTwoTerminals();
    order(a, 1, RICE);
    // The index serves as `after`: the first POST is refused for `pos_id` and the second for
    // `pax`. The push must drop one column per refusal and try again, so it takes a third POST to
    // get the bill in.
    for (const [after, column] of ['pos_id', 'pax'].entries()) {
      const body = { code: 'PGRST204', message: `Could not find the '${column}' column of 'transactions'` };
      world.addFault({ path: BILLS_PATH, method: 'POST', kind: 'status', status: 400, body, after, times: 1 });
    }
    await pushUnsyncedTransactions(a);
    expect(remoteBills()).toMatchObject([{ status: 'Unpaid', pos_id: null, pax: null }]);
  });

  it('sends lines once more when their answer is lost, without doubling them', async () => {
    const { a, world, remoteLines } = await openTwoTerminals();
    order(a, 1, RICE, TEA);
    // The rows are stored but the terminal is not told, so it has to send them again. `times: 1`
    // lets the second attempt of `uploadTransItems` through, which comes after its pause of
    // `LINE_RETRY_MS`, two seconds.
    world.addFault({ path: LINES_PATH, method: 'POST', kind: 'loseAnswer', times: 1 });
    await pushUnsyncedTransItems(a);
    expect([hasUnsentSales(a), remoteLines().length]).toEqual([false, 2]);
  });

  it('sends what a payment did to its dishes although the answer to their closing is lost', async () => {
    const { a, world, remoteLines } = await openTwoTerminals();
    order(a, 1, RICE, TEA);
    // The lines go up unpaid first, so the payment below reaches them as a PATCH, which is the
    // request that the fault picks out.
    await push(a);
    a.store.dispatch(SET_BILL_DISC({ billDiscFeat: DISCOUNT.amount, billDiscParam: 200 }));
    pay(a);
    // A function, because the shares are read twice: after the payment, and again after both
    // pushes, to show that the failed one did not alter them.
    const shares = () =>
      a.db
        .query('TransItemV2')
        .all()
        .map(({ billDiscAmount }) => billDiscAmount);
    const before = shares();
    world.addFault({ path: LINES_PATH, method: 'PATCH', kind: 'loseAnswer', times: 1 });
    // Unlike the push of lines, `pushUnsyncedTransactions` makes one attempt, so the lost answer
    // surfaces here and the following push has to finish the work.
    await expect(pushUnsyncedTransactions(a)).rejects.toMatchObject({ reason: 'network' });
    await push(a);
    expect([shares(), remoteLines().map(({ billDiscAmount }) => billDiscAmount)]).toEqual([before, before]);
  });

  it('keeps what a gateway told the back end and the terminal does not know', async () => {
    const { a, world, company, billId, remoteBills } = await withSharedBill();
    // Changes the row on the back end alone. `a` pays without having pulled it, so its upload
    // carries no knowledge of `G-1` and must not clear it.
    world.update(company, 'transactions', { transaction_id: billId }, { paymentGateway_transId: 'G-1' });
    pay(a);
    await push(a);
    expect(remoteBills()).toMatchObject([{ status: 'Paid', paymentGateway_transId: 'G-1' }]);
  });
});

describe('a late answer', () => {
  it.each([
    [BILLS_PATH, pushUnsyncedTransactions],
    [LINES_PATH, pushUnsyncedTransItems],
  ])('from %s does not mark a payment made meanwhile as uploaded', async (path, pushPart) => {
    const { a, world, remoteBills, remoteLines } = await openTwoTerminals();
    order(a, 1, RICE);
    world.addFault({ path, method: 'POST', kind: 'hold' });
    const late = pushPart(a);
    // Once the POST is seen, its body is fixed with the unpaid state. Paying any sooner could put
    // the payment into that very request, and the test would prove nothing.
    await expect.poll(() => world.requests(path).map(({ method }) => method), PATIENT).toContain('POST');
    pay(a);
    world.clearFaults();
    await late;
    // The late answer was for the unpaid version. Had it marked the rows as synced, this push
    // would find nothing to send and the back end would stay unpaid.
    await push(a);
    expect([...remoteBills(), ...remoteLines()].map(({ status }) => status)).toEqual(['Paid', 'Paid']);
  });

  it('to a pull does not reopen a bill that was paid and pushed meanwhile', async () => {
    const { a, world, billId } = await withSharedBill();
    // Clears the requests made while the bill was being shared, so that the single one awaited
    // below is the pull's own.
    world.forgetTraffic();
    world.addFault({ path: LINES_PATH, method: 'GET', kind: 'hold', times: 1 });
    const pull = syncTransactionsSupa_byId(a, billId);
    await expect.poll(() => world.requests(LINES_PATH), PATIENT).toHaveLength(1);
    pay(a);
    // Not awaited yet: uploads and pulls of a terminal take turns, so this push waits behind the
    // held pull. Awaiting it before `clearFaults` would never end.
    const pushed = push(a);
    world.clearFaults();
    await Promise.all([pull, pushed]);
    expect(a.db.get('TransactionV2', billId)).toMatchObject({ status: 'Paid', synced: true });
  });

  it('writes nothing after a sign-out', async () => {
    const { b, world, billId } = await withSharedBill();
    world.forgetTraffic();
    world.addFault({ path: LINES_PATH, kind: 'hold' });
    const pull = syncTransactionsSupa_byId(b, billId);
    await expect.poll(() => world.requests(LINES_PATH), PATIENT).toHaveLength(1);
    // The generation ends while the pull waits for its lines. The bill is then deleted locally, so
    // that any write by the pull would show as its return.
    endGeneration(b);
    b.db.write((tx) => tx.delete('TransactionV2', billId));
    world.clearFaults();
    await expect(pull).rejects.toThrow(StaleRunError);
    expect(b.db.get('TransactionV2', billId)).toBeUndefined();
  });
});

describe('a stale terminal', () => {
  it('leaves a paid bill paid, and learns of the payment', async () => {
    const { a, b, billId, remoteBills, remoteLines } = await withSharedBill();
    updateTransactionRemark(a, billId, 'By the window');
    // Written straight to the database as an unsent change. Both the bill and its line are now
    // stale on `a`, and the quantity must be back at 1 on both sides after its push.
    a.db.write((tx) => tx.update('TransItemV2', transItemsOf(tx, billId).keys()[0]!, { qty: 0.5, synced: false }));
    pay(b);
    await push(b);

    await push(a);
    expect(remoteBills()).toMatchObject([{ status: 'Paid', totalPayAmt: 1000 }]);
    expect(remoteLines()).toMatchObject([{ status: 'Paid', quantity: 1 }]);
    expect(a.db.get('TransactionV2', billId)).toMatchObject({ status: 'Paid', totalPayAmt: 1000, synced: true });
    expect(transItemsOf(a.db, billId).all()).toMatchObject([{ status: 'Paid', qty: 1, synced: true }]);
  });

  it.each(['payment', 'order'])(
    'moves a line that a payment missed to a new bill, whose guests count once (the %s goes up first)',
    async (first) => {
      const { a, b, billId, remoteBills, remoteLines } = await withSharedBill();
      // `b` never hears of the tea before it pays, so the payment covers the rice alone.
      order(a, 1, TEA);
      pay(b);
      const [early, late] = first === 'payment' ? [b, a] : [a, b];
      await push(early);

      await push(late);
      // Looked up on the terminal that pushed last and without a pull, so its push must also have
      // written the new bill to its own database.
      const next = openBillsOnTable(late.db, 'table-1').first()!;
      expect(remoteBills()).toMatchObject([
        { transaction_id: billId, status: 'Paid' },
        { transaction_id: next.id, status: 'Unpaid', table_id: 'table-1' },
      ]);
      expect(remoteLines()).toMatchObject([
        { item_id: 'rice', transaction_id: billId, status: 'Paid' },
        { item_id: 'tea', transaction_id: next.id, status: 'Unpaid' },
      ]);
      expect(hasUnsentSales(late)).toBe(false);

      openTrans(late, table(1));
      pay(late);
      const { selectedOutlet_id: outletId } = late.store.getState().generalSetting;
      const scope = { outletId, range: presetDateRange('Today'), countsTestBills: false };
      // The paid bill and its successor make two transactions, but the same guests sat at both.
      // The head count therefore stays at 2.
      expect(finish(SALES_REPORT.read(late, scope))).toMatchObject({ totalTransactions: 2, totalHeadCount: 2 });
    },
  );

  it('follows a line to the bill that it was moved to, with its edit', async () => {
    const { a, b, billId, remoteLines } = await withSharedBill();
    order(a, 1, TEA);
    await push(a);
    pay(b);
    await push(b);
    // `a` still has the tea on the paid bill, since only `b` moved it. The edit is thus sent with
    // the old bill's id, which must not pull the line back.
    updateTransItem(a, { ...transItemsOf(a.db, billId).all()[1]!, noteRemarks: 'No sugar' });
    await push(a);
    const next = openBillsOnTable(b.db, 'table-1').first()!;
    expect(remoteLines()[1]).toMatchObject({ transaction_id: next.id, status: 'Unpaid', remarks: 'No sugar' });
  });

  it('does not charge again what was paid before its merge arrived', async () => {
    const { a, b, billId, remoteLines } = await withSharedBill();
    order(a, 1, TEA);
    const targetId = order(a, 2, { itemId: 'beer', qty: 1 });
    mergeTransactionTable(a, [billId], 'table-2');
    pay(b);
    // The payment goes up before the merge, which exists on `a` alone until the next push. The
    // rice is then paid, so only the tea may follow the beer to the bill of table 2.
    await push(b);
    await push(a);
    const toPay = remoteLines().filter(({ status }) => status === 'Unpaid');
    expect(toPay.map((line) => `${line.item_id} ${line.transaction_id}`).sort()).toEqual([
      `beer ${targetId}`,
      `tea ${targetId}`,
    ]);
  });

  it('sends its payment although a line can be neither sent nor read', async () => {
    const { a, world, company, remoteBills } = await withSharedBill();
    // The empty filter matches every line of the company. The odd status and the unreadable tax
    // details spoil the line for both directions, while the bill itself stays sound.
    world.update(company, 'transaction_items', {}, { status: 'Refunded', tax_amount_details: ['not JSON'] });
    pay(a);
    await expect(pushUnsyncedTransactions(a)).rejects.toThrow('The back end did not take');
    expect(remoteBills()).toMatchObject([{ status: 'Paid' }]);
  });

  it('moves no line of a bill that was paid elsewhere while its edit was on the way', async () => {
    // The wrapper must be handed over before `billId` is known, so it starts as a no-op. The arrow
    // around it reads the variable at each call and thus picks up the later assignment.
    let beforeLineWrite = () => {};
    const { a, world, company, billId, remoteBills } = await withSharedBill({
      fetch: onLineWrite(() => beforeLineWrite()),
    });
    const paid = { status: 'Paid', quarnSubFuncId: [1], subtotal_amount: 1000 };
    beforeLineWrite = () => world.update(company, 'transactions', { transaction_id: billId }, paid);
    updateTransItem(a, { ...transItemsOf(a.db, billId).first()!, noteRemarks: 'Mild' });
    await push(a);
    // `toMatchObject` also compares the length of an array, so a successor bill opened for the
    // edited line would fail here.
    expect(remoteBills()).toMatchObject([{ status: 'Paid' }]);
  });

  it('keeps the parts that were paid elsewhere on the bill', async () => {
    const { a, world, company, billId, remoteBills } = await withSharedBill();
    // Only the back end knows of this part. The remark makes `a` send its own copy of the bill,
    // which must not replace the list.
    world.update(company, 'transactions', { transaction_id: billId }, { paidSplitTransIds: ['part'] });
    updateTransactionRemark(a, billId, 'By the window');
    await push(a);
    expect(remoteBills()).toMatchObject([{ paidSplitTransIds: ['part'], transaction_remarks: 'By the window' }]);
  });

  it.each([
    ['a split bill', { status: 'Split' }],
    ['a gateway payment that awaits its completion', { status: 'Paid', gatewayAttempt: '{}' }],
  ] as const)('leaves the unpaid lines of %s where they are', async (_, values) => {
    const { a, remoteBills, remoteLines } = await openTwoTerminals();
    const { id } = a.db.write((tx) => tx.create('TransactionV2', sampleBill(values)));
    a.db.write((tx) => tx.create('TransItemV2', sampleLine({ transactionId: id })));
    await push(a);
    // One bill means that no successor was opened, although an unpaid line on a bill with such a
    // status looks like one left behind.
    expect([remoteBills().length, remoteLines()]).toMatchObject([1, [{ transaction_id: id, status: 'Unpaid' }]]);
  });
});

describe('two uploads that cross', () => {
  it('leave a paid bill and its lines paid', async () => {
    const { a, b, world, billId, remoteBills, remoteLines } = await withSharedBill();
    updateTransactionRemark(a, billId, 'By the window');
    updateTransItem(a, { ...transItemsOf(a.db, billId).first()!, noteRemarks: 'Mild' });
    pay(b);
    // The unsent edits of `a` are overtaken by the payment from `b`. Both kinds are needed,
    // because the bill and its line are written by separate requests.
    await cross(world, a, b, LINES_PATH);
    expect([...remoteBills(), ...remoteLines()]).toMatchObject([{ status: 'Paid' }, { status: 'Paid' }]);
    expect([a.db.get('TransactionV2', billId)?.status, hasUnsentSales(a)]).toEqual(['Paid', false]);
  });

  it.each(['payment', 'order'])('leave no unpaid line on a paid bill (the %s is overtaken)', async (overtaken) => {
    const { a, b, world, remoteBills, remoteLines } = await withSharedBill();
    order(a, 1, TEA);
    pay(b);
    // The first terminal given is the one overtaken: `a` holds the order and `b` the payment.
    // Either sequence must end with the same two bills.
    await (overtaken === 'order' ? cross(world, a, b, LINES_PATH) : cross(world, b, a, LINES_PATH));
    expect(remoteBills()).toMatchObject([{ status: 'Paid' }, { status: 'Unpaid', table_id: 'table-1' }]);
    expect(remoteLines()[1]).toMatchObject({ item_id: 'tea', transaction_id: remoteBills()[1]?.transaction_id });
  });

  // In the next two no line closes together with its bill, so the rows alone do not tell that a line was missed.

  it.each<[string, (terminal: Terminal, billId: string) => unknown]>([
    ['payment', (terminal) => pay(terminal)],
    ['void', (terminal, billId) => updateTransactionStatus(terminal, billId, 'Voided')],
  ])('leave the search for the lines that a %s missed to the next push when the line drops', async (_, close) => {
    let isSearchLost = false;
    const { a, b, billId, remoteLines } = await withSharedBill({
      fetch: (send) => (input, init) =>
        isSearchLost && String(input).includes('transactions.status')
          ? Promise.reject(new TypeError('fetch failed'))
          : send(input, init),
    });
    order(a, 1, TEA);
    deleteTransItem(a, transItemsOf(a.db, billId).first()!);
    await push(a);
    close(b, billId);
    isSearchLost = true;
    await push(b);
    // `push` does not fail, since `attempt` only logs a failed rescue. The bill goes on awaiting
    // its search, and that alone keeps `hasUnsentSales` true, so the next push takes it up again.
    expect([remoteLines()[1]?.transaction_id, hasUnsentSales(b)]).toEqual([billId, true]);

    isSearchLost = false;
    await push(b);
    expect(remoteLines()[1]).toMatchObject({ item_id: 'tea', status: 'Unpaid', transaction_id: successorIdOf(billId) });
    expect(hasUnsentSales(b)).toBe(false);
  });

  it('move a line on when its new bill is closed while it is on the way', async () => {
    let beforeLineWrite = () => {};
    const { a, b, world, company, billId, remoteBills, remoteLines } = await withSharedBill({
      fetch: onLineWrite(() => beforeLineWrite()),
    });
    // The successor's id follows from the closed bill's id, so it can be named before that bill
    // exists.
    const next = { transaction_id: successorIdOf(billId) };
    order(a, 1, TEA);
    await push(a);
    pay(b);
    beforeLineWrite = () => world.update(company, 'transactions', next, { status: 'Voided' });
    await push(b);
    // The first successor is voided just as the line is sent to it. `rescue` searches again after
    // each round, finds the line on a closed bill once more and opens a third one, all within a
    // single push.
    expect(remoteBills().map(({ status }) => status)).toEqual(['Paid', 'Voided', 'Unpaid']);
    expect(remoteLines()[1]).toMatchObject({ item_id: 'tea', transaction_id: remoteBills()[2]?.transaction_id });
  });

  it('move a missed line although the lines of the payment no longer add up to its bill', async () => {
    const { a, b, world, company, billId, remoteLines } = await withSharedBill();
    const otherId = order(a, 2, { itemId: 'beer', qty: 1 });
    order(a, 1, TEA);
    await push(a);
    pay(b);
    // Takes the rice off the bill on the back end before the payment arrives. The bill keeps its
    // total with no paid line to account for it, and the tea must move all the same.
    world.update(company, 'transaction_items', { item_id: 'rice' }, { status: 'Voided', transaction_id: otherId });
    await push(b);
    expect(remoteLines().find((line) => line.item_id === 'tea')?.transaction_id).toBe(successorIdOf(billId));
  });

  it('cost a payment no request for each line', async () => {
    const { a, world, remoteLines } = await openTwoTerminals();
    // Twelve lines with prices from 100 to 111, so no two are alike.
    order(a, 1, ...Array.from({ length: 12 }, (_, index) => ({ ...RICE, price: 100 + index })));
    await push(a);
    world.forgetTraffic();
    pay(a);
    await push(a);
    // Three writes for the bill and its twelve lines together. One request per line would make at
    // least twelve.
    expect(world.requests('/rest/').filter(({ method }) => method !== 'GET')).toHaveLength(3);
    expect(new Set(remoteLines().map(({ status }) => status))).toEqual(new Set(['Paid']));
  });
});

describe('an unpaid line on a closed bill', () => {
  const CASH_PAID = { status: 'Paid', quarnSubFuncId: [1], subtotal_amount: 500 };
  // A minute before the bill's own `completed_at`, so the voided line in that case was closed on
  // its own and not along with the bill.
  const EARLIER = new Date(Date.now() - 60_000).toISOString();

  // Each row gives the closed bill, a second line on it, changes to the unpaid line, and the
  // number of bills expected afterwards. In the first, the paid line of 500 accounts for the whole
  // bill of 500, so the unpaid 500 was missed and moves to a new bill. In the second, neither line
  // is paid yet, so the same amounts prove nothing and the count stays at 1.
  it.each<[string, Values<'transactions'>, Values<'transaction_items'>, Values<'transaction_items'>, number]>([
    ['is moved once when a payment missed it', CASH_PAID, { status: 'Paid' }, {}, 2],
    ['stays while the lines of the payment are on their way', CASH_PAID, { status: 'Unpaid' }, {}, 1],
    ['stays when a gateway marked the bill', { status: 'Paid' }, { status: 'Voided' }, {}, 1],
    ['stays when the bill alone was voided', { status: 'Voided' }, { status: 'Voided', completed_at: EARLIER }, {}, 1],
    ['stays when it is history', CASH_PAID, { status: 'Paid' }, { created_at: '2020-01-01T00:00:00Z' }, 1],
  ])('%s', async (_, bill, otherLine, unpaidLine, billCount) => {
    const { a, b, world, company, remoteBills } = await openTwoTerminals();
    const closed = { ...bill, outlet_id: company.outletId, completed_at: new Date().toISOString() };
    const line = {
      transaction_id: world.seed(company, 'transactions', [closed])[0]!.transaction_id,
      subtotal_amount: 500,
    };
    // Both lines share the bill and the amount of 500. The spreads come last, so a case can
    // override any of these values.
    world.seed(company, 'transaction_items', [
      { ...line, ...otherLine },
      { ...line, status: 'Unpaid', ...unpaidLine },
    ]);
    // Both terminals search at the same time. The count of 2 in the first case covers the closed
    // bill and one successor, so they must not open one each.
    await Promise.all([a, b].map(rescueStrandedLines));
    expect(remoteBills()).toHaveLength(billCount);
  });
});
