/*
 * Plays whole payments on a test terminal: a bill of rice is opened, payments, vouchers and points
 * are entered in the store, and `completeOrder` or `checkBeforeGateway` then has to close the
 * bill, refuse it or stop. Data runs from the store through the price summary updater to the
 * frozen figures, and the tests compare what ends up in the database with what was entered. As the
 * summary and the payments follow a change with a short delay, the tests wait between a change and
 * the step that relies on it. Amounts are in cents, so rice at 10.00 counts 1000.
 */
import { setImmediate } from 'node:timers/promises';
import { CARD, CASH, enterPayment, openTestTill, order, setUpCafe } from '@tests/support/cafe';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { sampleMember, samplePaymentMethod } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { openCheckoutVouchers } from '@tests/support/vouchers';
import { expect, it, onTestFinished } from 'vitest';
import { transItemsOf, type Voucher } from '@/core/database';
import * as actions from '@/core/store';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { leaveBill } from '@/sales/operations/openBill';
import { currentPriceSummary, startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { checkBeforeGateway, completeOrder, type Visit } from './completeOrder';
import {
  followPaymentMethods,
  removeBillDiscount,
  setBillDiscount,
  startPaymentsFollowing,
  withPaymentsFollowing,
} from './payments';

/**
 * The terminal's clock stands still at this moment, so an expiry 30 days on is exactly
 * 2026-04-09T12:00:00Z.
 */
const NOW = new Date('2026-03-10T12:00:00Z');
/**
 * The title and function id come back as `paymentGateway` and `funcId` once this method is
 * entered, and `quarnSubFuncId` is the key under which its record is later deleted.
 */
const GATEWAY = { quarnSubFuncId: 3, titleName: 'Fiuu', quarnFuncId: 3, hasChange: false };

/** At the checkout of a bill of rice, at 10.00 each, with the till open. */
async function openCheckout(qty = 2.5, { isTest = false } = {}) {
  const terminal = await createTestTerminal({ now: () => NOW });
  const { db, store } = terminal;
  setUpCafe(terminal);
  openTestTill(terminal);
  db.write((tx) => tx.create('PaymentMethodV2', samplePaymentMethod(GATEWAY)));
  // The default of 2.5 makes a bill of 2500.
  const billId = order(terminal, 1, { itemId: 'rice', qty });
  db.write((tx) => tx.update('TransactionV2', billId, { isTest }));
  onTestFinished(startPriceSummaryUpdater(terminal));
  const vouchers = openCheckoutVouchers(terminal);
  // `isInFront` stays true here, so a run with this visit is stopped by another open bill or a
  // refused voucher, not by staff leaving.
  const visit: Visit = { billId, isInFront: () => true, checkVouchers: vouchers.checkBeforePayment };

  return {
    terminal,
    billId,
    visit,
    vouchers,
    bill: () => db.get('TransactionV2', billId)!,
    // These are the amounts as entered, before change: 5000 in cash on a smaller bill reads as
    // 5000.
    entered: () => store.getState().paymentPaidAmount.records.map((record) => record.paidAmountInputted),
    /** Awaited, the price summary has followed. */
    enter: async (method: typeof CASH, amount?: number) => enterPayment(terminal, method, amount),
    async useVoucher(fields: Partial<Voucher>) {
      // The given fields come last and so override the defaults; `createdAt` matches the
      // terminal's clock.
      const campaign = { id: crypto.randomUUID(), title: 'Offer', isAllowStacking: true, createdAt: NOW, ...fields };
      db.write((tx) => tx.create('Voucher', campaign));
      // Gives the price summary a turn to take in earlier changes before the voucher is weighed
      // against the bill.
      await Promise.resolve();
      // Null means that the voucher was accepted. The wrapper lets payments entered earlier follow
      // the new total, which a bare `addVoucher` is not shown to do.
      expect(withPaymentsFollowing(terminal, () => vouchers.addVoucher(campaign.id))).toBeNull();
      return campaign.id;
    },
    /** With 100 points, of which 30 pay 3.00. */
    logMemberIn() {
      // A new id per call lets one test log in a second member after the first.
      const id = crypto.randomUUID();
      db.write((tx) => tx.create('Membership', sampleMember({ id, memberPoints: 100, isSynced: true })));
      store.dispatch(actions.SET_POINTS_REDEEM_RATE(10));
      store.dispatch(actions.SET_LOGGED_IN_MEMBER(id));
      store.dispatch(actions.SET_MEMBERSHIP_POINTS_USED(30));
      store.dispatch(actions.SET_MEMBERSHIP_POINTS_DISCOUNT(300));
      // Returns a reader instead of the record, so that an expectation sees the member as stored
      // at that moment.
      return () => db.get('Membership', id)!;
    },
    // The order of the three counts matters to the expectations: till entries, member
    // transactions, voucher uses.
    counts: () =>
      (['TillEntryV2', 'MembershipTransaction', 'VoucherRedemption'] as const).map((type) => db.query(type).count()),
  };
}

// Rice for 3000 less a voucher of 500 makes 2500. Points pay 300 of that, which leaves 2200 for
// the cash of 5000 and gives 2800 in change.
it('stores bill, till entry, redemption, points and journal in one write, or none of them', async () => {
  const { terminal, visit, bill, enter, entered, logMemberIn, useVoucher, counts } = await openCheckout(3);
  const member = logMemberIn();
  terminal.store.dispatch(actions.SET_POINTS_EXPIRY_EXTENSION_DAYS(30));
  const voucherId = await useVoucher({ discountAmount: 500 });
  await enter(CASH, 5000);

  // Just one write is refused, so the same call can succeed on the second try. Had the completion
  // used several writes, some of these values would already have moved after the first try.
  refuseNextWrite(terminal);
  expect(await completeOrder(terminal, visit)).toMatchObject({ type: 'failed' });
  // The cash is still entered after the failure, so staff can try again without typing it anew.
  expect([bill().status, member().memberPoints, counts(), entered()]).toEqual(['Unpaid', 100, [0, 0, 0], [5000]]);

  const outcome = await completeOrder(terminal, visit);
  expect(outcome).toEqual({ type: 'completed', bill: bill() });
  expect(bill()).toMatchObject({ status: 'Paid', grandTotal: 2500, changeAmt: 2800 });
  // 100 points less 30 spent plus 22 earned make 92. The 22 come from the 2200 that the points did
  // not pay. `isSynced` turns false so that the change still has to reach the back end.
  expect(member()).toMatchObject({ memberPoints: 92, isSynced: false, pointsExpiry: new Date('2026-04-09T12:00:00Z') });
  expect(terminal.db.query('MembershipTransaction').first()).toMatchObject({
    ...{ receiptNo: bill().receiptNo, grandTotal: 2500, pointsEarned: 22, pointsSpent: 30 },
    ...{ rewardType: 'voucher', voucherId, finalRewardAmount: 500, rewardStatus: 'successful' },
    payments: [{ payMethodName: 'Cash', payAmt: 5000 }],
  });
  // Points left in the store would be offered as payment for whatever is opened next.
  expect(terminal.store.getState().membership.pointsUsed).toBe(0);

  // A second tap on the same visit must not book again: points and counts stay as the first run
  // left them.
  expect((await completeOrder(terminal, visit)).type).not.toBe('completed');
  expect([member().memberPoints, counts()]).toEqual([92, [1, 1, 1]]);
});

// Completion from frozen figures has to work when the store already shows someone else's bill and
// member.
it('books the member from the frozen figures, and leaves alone the bill that is open by then', async () => {
  const { terminal, billId, enter, logMemberIn, useVoucher } = await openCheckout();
  const member = logMemberIn();
  await useVoucher({ campaignType: 'points', pointsMultiplier: 2 });
  await enter(CARD);
  // The round trip through JSON proves that the figures are plain data: they hold no live record
  // or function that completion would need and that would be lost when they are stored.
  const checked = JSON.parse(JSON.stringify(checkCompletion(terminal, billId, currentPriceSummary(terminal))));
  leaveBill(terminal);
  order(terminal, 2, { itemId: 'tea', qty: 1 });
  // The second member also has 30 points chosen. If completion read the store, it would take them
  // from this member.
  const nextMember = logMemberIn();

  completeTransaction(terminal, checked);
  // The first member ends at 120: 100 less the 30 spent plus 50 earned with the doubling voucher.
  // The second keeps 100.
  expect([member().memberPoints, nextMember().memberPoints]).toEqual([120, 100]);
  // The choice made for the bill now open survives, so completing an older bill does not clear the
  // store.
  expect(terminal.store.getState().membership.pointsUsed).toBe(30);
});

// A test bill can be closed at the counter, but it leaves no till entry, no member transaction and
// no change in points.
it('keeps a test bill from the gateway and from the points', async () => {
  const { terminal, visit, enter, logMemberIn, counts } = await openCheckout(1, { isTest: true });
  const member = logMemberIn();
  await enter(GATEWAY);
  // The bill is covered in full at this point. The test flag is the last thing `obstacleTo` asks
  // about, so an unpaid bill would have been refused as `notPaid` instead.
  expect(await checkBeforeGateway(terminal, visit)).toEqual({ type: 'refused', reason: 'testBillAtGateway' });
  // With the cash entered, nothing awaits the gateway any more; otherwise the next call would be
  // refused with `gatewayNotCharged`.
  await enter(CASH, 1000);
  expect((await completeOrder(terminal, visit)).type).toBe('completed');
  expect([member().memberPoints, counts()]).toEqual([100, [0, 0, 0]]);
});

it('closes no bill that is short, or whose gateway has not charged', async () => {
  const { terminal, visit, bill, enter } = await openCheckout();
  // 2000 against 2500 leaves 500 open, which the gateway is entered for two lines further on.
  await enter(CASH, 2000);
  expect(await completeOrder(terminal, visit)).toEqual({ type: 'refused', reason: 'notPaid' });
  await enter(GATEWAY);
  expect(terminal.store.getState().paymentPaidAmount).toMatchObject({ paymentGateway: 'Fiuu', funcId: 3 });
  // The same entries give two answers. At the counter the gateway's share counts as money not yet
  // received, while the check before the gateway accepts them, since charging is what comes next.
  expect(await completeOrder(terminal, visit)).toEqual({ type: 'refused', reason: 'gatewayNotCharged' });
  expect(await checkBeforeGateway(terminal, visit)).toMatchObject({ type: 'checked', checked: { grandTotal: 2500 } });
  // `checkBeforeGateway` hands out frozen figures but writes nothing, so the bill is still open.
  expect(bill().status).toBe('Unpaid');
});

// An overpaid bill still counts as paid, so `isPaid` alone would let the gateway charge 2500 where
// 2200 is left.
it('sends no gateway more than a total that has fallen', async () => {
  const { terminal, visit, enter } = await openCheckout();
  await enter(GATEWAY);
  // Dispatched directly, without a helper that makes payments follow, so the entry stays at the
  // old total.
  terminal.store.dispatch(actions.SET_MEMBERSHIP_POINTS_DISCOUNT(300));
  expect(await checkBeforeGateway(terminal, visit)).toEqual({ type: 'refused', reason: 'totalChanged' });
});

// Cash of 2200 and 300 at the gateway cover 2500. Once points take 300 off, the cash is enough by
// itself and a charge of 300 would be money the guest does not owe.
it('asks no gateway for a bill that has fallen to what the cash covers', async () => {
  const { terminal, visit, enter } = await openCheckout();
  await enter(CASH, 2200);
  await enter(GATEWAY);
  terminal.store.dispatch(actions.SET_MEMBERSHIP_POINTS_DISCOUNT(300));
  expect(await checkBeforeGateway(terminal, visit)).toEqual({ type: 'refused', reason: 'totalChanged' });
});

it('closes no bill on a gateway that the back office has switched off since it was entered', async () => {
  const { terminal, visit, enter, entered } = await openCheckout();
  // Without this follower, the entry would outlive the method that was deleted.
  onTestFinished(followPaymentMethods(terminal));
  await enter(CASH, 2000);
  await enter(GATEWAY);
  terminal.db.write((tx) => tx.delete('PaymentMethodV2', GATEWAY.quarnSubFuncId));
  // Polled, because the follower reacts to the deletion some time after the write. The 500 at the
  // gateway goes and the cash of 2000 stays, so the bill is short again.
  await expect.poll(entered).toEqual([2000]);
  expect(await completeOrder(terminal, visit)).toEqual({ type: 'refused', reason: 'notPaid' });
});

// The event happens inside the voucher check, which lies between the two calls of `obstacleTo`.
// What was fine before the wait has to be asked again after it.
it.each(['left', 'another bill', 'a line more', 'voucher refused'])('ends a run that waits: %s', async (event) => {
  const { terminal, billId, bill, enter } = await openCheckout();
  // Far more than the bill needs, so that a dearer bill is still paid and the refusal has to come
  // from the comparison with the total.
  await enter(CASH, 10_000);
  let isInFront = true;
  async function checkVouchers() {
    isInFront = event !== 'left';
    // The other bill has the same dishes and the same total, so nothing but its id can give it
    // away.
    if (event === 'another bill') order(terminal, 2, { itemId: 'rice', qty: 2.5 });
    // Table 1 again, so the tea joins the bill that is being paid.
    if (event === 'a line more') order(terminal, 1, { itemId: 'tea', qty: 1 });
    return event !== 'voucher refused';
  }
  const outcome = await completeOrder(terminal, { billId, isInFront: () => isInFront, checkVouchers });
  // A changed total needs a word to staff and is refused with a reason. The other events stop
  // silently, because staff have moved on or the voucher check has told them.
  expect(outcome).toMatchObject(
    event === 'a line more' ? { type: 'refused', reason: 'totalChanged' } : { type: 'stopped' },
  );
  expect(bill().status).toBe('Unpaid');
});

// Credit, a gateway and a discount each take over from what was entered before, so no amount is
// counted twice.
it('lets a method take the place of credit, and a discount that of the payments', async () => {
  const { terminal, visit, bill, enter, entered } = await openCheckout(3);
  const { dispatch, getState } = terminal.store;
  dispatch(actions.SET_CREDIT_SELECTED(true));
  dispatch(actions.UPDATE_PAID_AMOUNT({ quarnSubFuncId: -98, paidAmountInputted: 3000, hasChange: false }));
  await enter(GATEWAY);
  // Still 3000, not 6000: the gateway replaced the credit's record and also cleared the selection.
  expect([entered(), getState().membership.creditSelected]).toEqual([[3000], false]);

  // A discount of 5000 on a bill of 3000 is capped at 3000, so the total stops at 0.
  setBillDiscount(terminal, { billDiscFeat: 1, billDiscParam: 5000 });
  await Promise.resolve();
  // The gateway's name and function id must go together with its record. Left behind, they could
  // hold up a bill that needs no payment at all.
  expect(getState().paymentPaidAmount).toMatchObject({ records: [], funcId: 0, paymentGateway: '' });
  expect((await completeOrder(terminal, visit)).type).toBe('completed');
  expect(bill()).toMatchObject({ grandTotal: 0, billDiscAmount: 3000, payments: [] });
});

// The card starts at 2500 and falls to 2000 with the first voucher. The large one brings the total
// to 0, which removes the entry and leaves the bill paid.
it('charges a card the total that the vouchers leave, also when one was on its last use', async () => {
  const { terminal, visit, vouchers, bill, enter, entered, useVoucher, counts } = await openCheckout();
  await enter(CARD);
  await useVoucher({ discountAmount: 500, uses: 1 });
  expect(entered()).toEqual([2000]);
  const large = await useVoucher({ discountAmount: 3000 });
  expect([entered(), currentPriceSummary(terminal).isPaid]).toEqual([[], true]);
  withPaymentsFollowing(terminal, () => vouchers.removeVoucher(large));
  // Removing the voucher does not bring the card back, so it is entered again, now for 2000.
  await enter(CARD);

  await completeOrder(terminal, visit);
  expect(bill()).toMatchObject({ grandTotal: 2000, totalPayAmt: 2000, changeAmt: 0 });
  // One till entry, no member and one voucher use. Nothing is announced, although this bill itself
  // takes the voucher's last use.
  expect([counts(), vouchers.announced]).toEqual([[1, 0, 1], []]);
});

it("lets a card follow a discount together with a voucher's percentage, and tells staff of no change", async () => {
  const { terminal, enter, entered, useVoucher } = await openCheckout(3);
  const told: number[][] = [];
  onTestFinished(startPaymentsFollowing(terminal, (...totals) => told.push(totals)));
  await useVoucher({ calculationType: 'percentage', percentageDiscount: 20 });
  setBillDiscount(terminal, { billDiscFeat: 1, billDiscParam: 500 });
  // Waits beyond the microtasks, so that both summary and payments have followed the discount.
  await setImmediate();
  await enter(CARD);
  // The discount comes first: 3000 less 500 is 2500, and 20 percent off leaves 2000. In the other
  // order it would be 1900.
  expect(entered()).toEqual([2000]);
  removeBillDiscount(terminal);
  await setImmediate();
  // Without the discount, 20 percent off 3000 leaves 2400. `told` stays empty because these
  // changes were made at this terminal.
  expect([entered(), told]).toEqual([[2400], []]);
});

it('pays a split part by part, with a voucher on the first alone', async () => {
  const { terminal, billId, visit, bill, enter, useVoucher, counts } = await openCheckout(3);
  // One line of three portions serves all parts; each round picks a quantity of 1 from it.
  const { id, _id } = transItemsOf(terminal.db, billId).first()!;
  const totals = [];
  for (const part of [1, 2, 3]) {
    // Clears the entry of the part before, so that the card is entered for this part's own total.
    terminal.store.dispatch(actions.RESET_PAID_AMOUNT());
    terminal.store.dispatch(actions.SET_IS_SPLIT(true));
    terminal.store.dispatch(actions.ADD_SPLIT_TRANSITEM({ id, _id, qty: 1 }));
    // Added after the part is chosen, so it lowers 1000 to 500 and not the whole bill.
    if (part === 1) await useVoucher({ discountAmount: 500 });
    await enter(CARD);
    // Read before completion, to hold what the screen showed against what is then booked.
    const shown = currentPriceSummary(terminal).grandTotal;
    expect(await completeOrder(terminal, visit)).toMatchObject({ bill: { totalPayAmt: shown } });
    totals.push(shown);
  }
  // Three till entries, one per part, but a single voucher use. The main bill ends as `Split`, not
  // `Paid`.
  expect([totals, bill().status, counts()]).toEqual([[500, 1000, 1000], 'Split', [3, 0, 1]]);
});
