/*
 * Splits a bill into parts that are paid one by one, and checks what is still offered, what each
 * part costs and when the main bill closes. The usual path is to begin a part, choose units of the
 * bill's lines and pay, which creates a bill of its own for the part while the main bill keeps the
 * total of the whole. The selection and the entered payments live in the store, and lines and
 * parts in the database, so many tests check both. The later tests let parts arrive late, from
 * another terminal or from a gateway.
 */
import {
  CAKE_STOCK,
  CARD,
  enterPayment,
  openTestTill,
  order,
  pay,
  payPart,
  setUpCafe,
  TAXED,
  table,
  tender,
} from '@tests/support/cafe';
import { charge, openGatewayCafe, reaches, runGateways } from '@tests/support/gateways';
import { addOperator } from '@tests/support/operators';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { createTestTerminal } from '@tests/support/terminal';
import { openTwoTerminals, push, withhold } from '@tests/support/twoTerminals';
import { expect, onTestFinished, test } from 'vitest';
import { startPaymentsFollowing } from '@/checkout/operations/payments';
import { transItemsOf } from '@/core/database';
import { SET_BILL_DISC } from '@/core/store';
import { cancelGatewayPayment } from '@/gateways/operations/gatewayPayment';
import { receipt_escCommand } from '@/printing/operations/documents';
import { preparePreSettlementBill } from '@/printing/operations/preSettlement';
import type { Seller } from '@/sales/operations/bills';
import type { ItemChoice } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import { currentPriceSummary, startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { syncTransactionsSupa_byId } from '@/sync/operations/bills/billPull';
import { oneLess, oneMore } from '../rules/splitSelection';
import {
  beginPart,
  cancelSplit,
  chooseUnits,
  dropMissingParts,
  followBill,
  followLateParts,
  prepareSplit,
  readSplit,
} from './split';

/**
 * `second` is undefined when a single item is ordered, despite its type, so use it only with two
 * or more. The till is opened because cancelling paid parts is refused without it.
 */
async function withBill(...items: ItemChoice[]) {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  const sessionId = openTestTill(terminal);
  const billId = order(terminal, 1, ...items);
  const [first, second] = transItemsOf(terminal.db, billId).all();
  return { terminal, db: terminal.db, sessionId, billId, first: first!, second: second! };
}

/**
 * Read from the live price summary, so it is what the cart asks for now and not the total stored
 * on the bill.
 */
const due = (terminal: Seller) => currentPriceSummary(terminal).grandTotal;
const offer = ({ db }: Seller, billId: string) =>
  readSplit(db, billId).offered.map(({ line, left }) => `${left} ${line.itemId}`);

// A tap never goes beyond what is left: 3 of 3 stays 3, and after 1 of 1.3 it takes the remaining
// 0.3. A line marked `isWhole` is taken or dropped in one step, 0 to 1.25 and back.
test.each([
  [{ left: 3, chosen: 2, isWhole: false }, 3, 1],
  [{ left: 3, chosen: 3, isWhole: false }, 3, 2],
  [{ left: 1.25, chosen: 0, isWhole: true }, 1.25, 0],
  [{ left: 1.25, chosen: 1.25, isWhole: true }, 1.25, 0],
  [{ left: 1.3, chosen: 1, isWhole: false }, 1.3, 0],
])('of %j a tap chooses %d and minus leaves %d', (units, more, less) => {
  expect([oneMore(units), oneLess(units)]).toEqual([more, less]);
});

test("a line's discount is shared out among its parts, and the main bill keeps the totals of the whole", async () => {
  const { terminal, db, billId, first } = await withBill({ itemId: 'rice', qty: 3 });
  db.write((tx) => tx.update('TransItemV2', first.id, { itemDiscFeat: 1, itemDiscParam: 500, itemDiscAmount: 500 }));
  terminal.store.dispatch(SET_BILL_DISC({ billDiscFeat: 2, billDiscParam: 50 }));
  prepareSplit(terminal);
  // Three rice at 1000 less the line's 500 make 2500. The bill discount put into the store just
  // before does not show in this total.
  expect(db.get('TransactionV2', billId)?.grandTotal).toBe(2500);

  const parts = [1, 2, 3].map(() => {
    beginPart(terminal);
    chooseUnits(terminal, first, 1);
    return pay(terminal);
  });
  // The shares add up to exactly 500. Rounding a third of it for each part on its own would give
  // 167 three times, which is 501.
  expect(parts.map(({ id }) => transItemsOf(db, id).first()?.itemDiscAmount)).toEqual([167, 166, 167]);
  // 833 and 834 both round to 835, so the parts come to 2505 while the main bill stays at 2500. Do
  // not expect the two to be equal.
  expect(parts.map(({ grandTotal }) => grandTotal)).toEqual([835, 835, 835]);
  expect(db.get('TransactionV2', billId)).toMatchObject({ status: 'Split', grandTotal: 2500 });
});

test('the cart and the pre-settlement bill ask for what is left', async () => {
  const { terminal, db, billId, first } = await withBill({ itemId: 'rice', qty: 5 });
  prepareSplit(terminal);
  // The copy with `qty: 3` says how many units the part takes. The stored line keeps its 5.
  payPart(terminal, [{ ...first, qty: 3 }]);
  expect(due(terminal)).toBe(2000);
  preparePreSettlementBill(terminal);
  const paper = new TextDecoder().decode(receipt_escCommand(terminal, billId, 'Presettlement'));
  expect(paper).toMatch(/2 +Fried Rice +20\.00/);
  // 50.00 is the price of all five, which would ask the guests again for the three already paid.
  expect(paper).not.toContain('50.00');
  // Only the cart and the paper show the rest; the stored total still covers the whole order.
  expect(db.get('TransactionV2', billId)?.grandTotal).toBe(5000);
});

test('new lines are offered, a voided one leaves the selection, and a bill with nothing left closes', async () => {
  const { terminal, db, billId, first } = await withBill({ itemId: 'rice', qty: 1 });
  prepareSplit(terminal);
  // Ordered after the split has begun, so these lines must join the offer without it being
  // prepared again.
  order(terminal, 1, { itemId: 'tea', qty: 2 }, { itemId: 'cake', qty: 1 });
  const [, tea, cake] = transItemsOf(db, billId).all();
  payPart(terminal, [first, cake!]);
  expect(offer(terminal, billId)).toEqual(['2 tea']);

  beginPart(terminal);
  chooseUnits(terminal, tea!, 2);
  // As a pull would store it.
  db.write((tx) => tx.update('TransItemV2', tea!.id, { status: 'Voided' }));
  // Voiding the tea removes the last unpaid line. `followBill` has to take it out of the selection
  // and also close the bill, as no further payment will come to do that.
  followBill(terminal, billId);
  expect(terminal.store.getState().paymentPaidAmount.splitTransItem).toEqual([]);
  // Rice at 1000 and cake at 1200 remain; the voided tea no longer counts.
  expect(db.get('TransactionV2', billId)).toMatchObject({ status: 'Split', grandTotal: 2200 });
  // Once the bill has closed, cancelling is not refused but does nothing: the paid part is still
  // Paid.
  expect(cancelSplit(terminal, billId)).toBeUndefined();
  expect(db.query('TransactionV2').where("status == 'Paid'").count()).toBe(1);
});

test('a payment entered for a part stays when another terminal voids something of it, and the new total is told', async () => {
  const { terminal, db, billId, first, second } = await withBill({ itemId: 'rice', qty: 1 }, { itemId: 'tea', qty: 2 });
  // The updater returns its own stop function, which is handed over so that it ends with the test.
  onTestFinished(startPriceSummaryUpdater(terminal));
  beginPart(terminal);
  for (const line of [first, second]) chooseUnits(terminal, line, line.qty);
  const told: number[][] = [];
  // The listener gets the old and the new total. It starts after the units are chosen, with 1665
  // to pay.
  onTestFinished(startPaymentsFollowing(terminal, (...totals) => told.push(totals)));
  enterPayment(terminal, CARD);
  const entered = () => terminal.store.getState().paymentPaidAmount.records.map((record) => record.paidAmountInputted);
  expect(entered()).toEqual([1665]);
  db.write((tx) => tx.update('TransItemV2', second.id, { status: 'Voided' }));
  followBill(terminal, billId);
  // Polled, because the price summary catches up with the database a little later.
  await expect.poll(() => told).toEqual([[1665, 1000]]);
  // The entered amount is left at 1665 although only 1000 is due now: staff are told, and nothing
  // they typed is changed for them.
  expect(entered()).toEqual([1665]);
});

test('cancelling voids all parts or none, and needs the till', async () => {
  const { terminal, db, sessionId, billId, first } = await withBill({ itemId: 'cake', qty: 3 });
  // Both parts take one unit of the same line, so one of the three cakes stays unpaid.
  const parts = [1, 2].map(() => payPart(terminal, [{ ...first, qty: 1 }]));
  const statuses = () => parts.map(({ id }) => db.get('TransactionV2', id)?.status);
  const setTill = (status: 'open' | 'closed') => db.write((tx) => tx.update('TillSessionV2', sessionId, { status }));
  // Another terminal's older copy of the bill has come back without the second part.
  db.write((tx) => tx.update('TransactionV2', billId, { paidSplitTransIds: [parts[0]!.id] }));
  beginPart(terminal);

  setTill('closed');
  expect(cancelSplit(terminal, billId)).toBe('tillLocked');
  setTill('open');
  // The write fails after the checks have passed. Both parts must stay Paid, and the store must
  // still be in the split, or the screen would show a cancel that never happened.
  refuseNextWrite(terminal);
  expect(() => cancelSplit(terminal, billId)).toThrow();
  expect([...statuses(), terminal.store.getState().paymentPaidAmount.isSplit]).toEqual(['Paid', 'Paid', true]);

  expect(cancelSplit(terminal, billId)).toBeUndefined();
  // The second part is voided although the bill's list lacks it, so the list alone cannot be the
  // source of the parts. All three cakes are due again: 3 × 1200.
  expect([...statuses(), due(terminal)]).toEqual(['Voided', 'Voided', 3600]);
  expect(readSplit(db, billId).paidParts).toBe(0);
  const cash = db.query('TillEntryV2').all();
  // Each voided part gets its own entry that takes its 1200 out again, so the drawer ends at 0.
  expect(cash.map(({ cashAmount }) => cashAmount)).toEqual([1200, 1200, -1200, -1200]);
  // Voiding a part returns money but no stock, since the cakes are still on the main bill.
  expect(db.get('ItemStockV2', 'cake-stock')?.stock_qty).toBe(CAKE_STOCK - 3);
});

test.each([
  [false, 'noRight', 'Paid'],
  [true, undefined, 'Voided'],
])('an operator with the right to split: %s cancels paid parts', async (ableSplitBill, refusal, status) => {
  const { terminal, db, billId, first } = await withBill({ itemId: 'rice', qty: 3 });
  addOperator(db, { pin: '1', operatorNo: 1, isManager: false, ableSplitBill });
  db.write((tx) => tx.update('OutletV2', 'outlet-1', { isEnableOperator: true }));
  // With no part paid yet, cancelling needs no right, so both operators may do it.
  expect(cancelSplit(terminal, billId)).toBeUndefined();
  const part = payPart(terminal, [{ ...first, qty: 1 }]);
  // The array is filled from left to right, so the status is read after the attempt to cancel.
  expect([cancelSplit(terminal, billId), db.get('TransactionV2', part.id)?.status]).toEqual([refusal, status]);
});

test('another terminal takes nothing until a listed part has arrived, and then leaves the right tax to pay', async () => {
  const setting = await openTwoTerminals();
  const { a, b } = setting;
  const billId = order(a, 1, { itemId: 'rice', qty: 1 }, { itemId: 'rice', qty: 1, salesCategoryId: TAXED });
  const [plain, taxed] = transItemsOf(a.db, billId).all();
  // With equal start times only the id tells the two rice lines apart, and just one of them is
  // taxed. Taking the wrong one as paid would leave the wrong tax on the rest.
  a.db.write((tx) => tx.update('TransItemV2', taxed!.id, { startDatetime: plain!.startDatetime }));
  const part = payPart(a, [taxed!]);
  await push(a);
  // Holds back the part while the bill that lists it still arrives. The returned function lets the
  // part through.
  const deliver = withhold(setting, part.id);
  await syncTransactionsSupa_byId(b, billId);
  openTrans(b, table(1));
  onTestFinished(startPriceSummaryUpdater(b));

  // The missing part counts as paid, but what it took is unknown here. Offering any line could
  // charge the guests twice, so nothing is offered.
  expect(readSplit(b.db, billId)).toMatchObject({ paidParts: 1, missingPartIds: [part.id], offered: [] });
  expect(() => payPart(b, [taxed!])).toThrow(expect.objectContaining({ reason: 'partMissing' }));
  // Paying throws the reason, while cancelling returns it.
  expect(cancelSplit(b, billId)).toBe('partMissing');

  deliver();
  await syncTransactionsSupa_byId(b, billId);
  expect(readSplit(b.db, billId)).toMatchObject({ paidParts: 1, offered: [{ line: { id: plain!.id } }] });
  // Only the plain rice is left, so exactly 1000 is due, without tax.
  await expect.poll(() => b.store.getState().priceSummary.grandTotal).toBe(1000);
});

test('staff go on without a part that does not arrive, and what it has paid leaves the bill when it does', async () => {
  const setting = await openTwoTerminals();
  const { a, b } = setting;
  const billId = order(a, 1, { itemId: 'rice', qty: 2 }, { itemId: 'tea', qty: 1 });
  const part = payPart(a, transItemsOf(a.db, billId).where("itemId == 'rice'").all());
  await push(a);
  const deliver = withhold(setting, part.id);
  await syncTransactionsSupa_byId(b, billId);
  // Without the part, its rice looks unpaid again, so both lines are offered in full.
  dropMissingParts(b, billId);
  const offered = () => readSplit(b.db, billId).offered.map(({ line, left }) => `${left} ${line.itemId}`);
  expect(offered().sort()).toEqual(['1 tea', '2 rice']);

  deliver();
  // The part is pulled by its own id, and its arrival alone must take the two rice off the offer,
  // although staff had dropped it.
  await syncTransactionsSupa_byId(b, part.id);
  expect(offered()).toEqual(['1 tea']);
  openTrans(b, table(1));
  const rest = payPart(b, transItemsOf(b.db, billId).where("itemId == 'tea'").all());
  // The bill closes with both parts listed, the late one after the one just paid.
  const closed = { status: 'Split', paidSplitTransIds: [rest.id, part.id] };
  expect(b.db.get('TransactionV2', billId)).toMatchObject(closed);
});

test('a part that the guest pays after a cancel takes its choice and the cash entered for it along', async () => {
  const { a, world, notices } = await openGatewayCafe();
  runGateways(a);
  const billId = order(a, 1, { itemId: 'rice', qty: 3 });
  // Has to run before the gateway ends the payment, as nothing else here brings the late part into
  // the open split.
  onTestFinished(followLateParts(a, billId));
  beginPart(a);
  chooseUnits(a, transItemsOf(a.db, billId).first()!, 1);
  const attempt = charge(a, 'Fiuu');
  await reaches(attempt, 'waiting');
  // Cancelling on the terminal does not stop the guest: the gateway can still report the payment
  // as paid afterwards.
  await cancelGatewayPayment(a, attempt);
  // Staff take cash for the same unit meanwhile, so this part is now at risk of being paid twice.
  tender(a);

  world.endGatewayPayment('paid');
  await reaches(attempt, 'completed');
  expect(offer(a, billId)).toEqual(['2 rice']);
  // The selection and the entered cash are both cleared, as they were meant for the unit the
  // gateway has paid. The split itself goes on for the other two.
  expect(a.store.getState().paymentPaidAmount).toMatchObject({ isSplit: true, splitTransItem: [], records: [] });
  await expect.poll(() => notices).toMatchObject([{ title: expect.stringContaining('one part') }]);
});
