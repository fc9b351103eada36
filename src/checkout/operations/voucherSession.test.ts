import { demoId } from '@standins/index';
import { CARD, order, pay, tender } from '@tests/support/cafe';
import { openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { PATIENT, push } from '@tests/support/twoTerminals';
import { openCheckoutVouchers, openVoucherCafe, REDEEM_PATH } from '@tests/support/vouchers';
import { describe, expect, it, onTestFinished } from 'vitest';
import { transItemsOf } from '@/core/database';
import {
  ADD_SPLIT_TRANSITEM,
  CLEAR_VOUCHER_SUMMARY,
  RESET_PAID_AMOUNT,
  SET_IS_SPLIT,
  SET_LOGGED_IN_MEMBER,
  SET_MEMBERSHIP_ENABLED,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { completeTransaction } from '@/sales/operations/completion';
import { switchOpenTrans } from '@/sales/operations/openBill';
import { handleSyncDataSupabase } from '@/sync/operations/runs/fullPull';
import { pushUnsyncedRedemptionsSupa } from '@/sync/operations/vouchers/redemptionUpload';
import { startVoucherUploads } from '@/sync/operations/vouchers/startVoucherUploads';
import { getAvailableCashback } from '@/vouchers/operations/redemptions';
import { changePaidAmount } from './payments';

const ONCE = { title: 'Once', discountAmount: 500, isUnlimited: false, uses: 1 };
/**
 * One rice costs 10.00, so a quantity of 3 makes a bill of 3000 cents.
 */
const rice = (qty: number) => ({ itemId: 'rice', qty });
const usesOn = ({ db }: Terminal) => db.query('VoucherRedemption').all();
const discountOn = ({ store }: Terminal) => store.getState().membership.voucherDiscountCents;
/**
 * A timer fires only after the queued microtasks, so the feed's bundled `follow` has run by then.
 */
const nextTask = () => new Promise((resolve) => setTimeout(resolve));

/** A bill of 30.00 on which a member has asked for their copy of 5.00 off. The copy has yet to be pulled. */
async function withRequestedCopy() {
  const { a, world, company, voucherId, memberId } = await openVoucherCafe([{ ...ONCE, audience: 'assigned' }]);
  a.store.dispatch(SET_MEMBERSHIP_ENABLED(true));
  onTestFinished(startVoucherUploads(a));
  const billId = order(a, 1, rice(3));
  const held = {
    voucher_id: voucherId,
    member_id: memberId,
    held_by_transaction_id: billId,
    valid_from: '2020-01-01T00:00:00Z',
  };
  // Seeded at the back end after the terminal was opened. The terminal learns of the copy only
  // through a later pull, while the request is written to its own bill below.
  const memberVoucherId = world.seed(company, 'member_vouchers', [held])[0]?.id;
  const requestedVouchers = JSON.stringify([{ memberVoucherId, voucherId, memberId }]);
  a.db.write((tx) => tx.update('TransactionV2', billId, { requestedVouchers }));
  return { a, billId, voucherId, memberId, memberVoucherId };
}

describe('paying with vouchers', () => {
  // The sum runs 2000 - 300 = 1700, with tax 1870, less a tenth (187) = 1683, which the bill
  // rounds to 1685. The tax of 10 % shows in the 2200 that the second redemption records for the
  // undiscounted 2000. Five percent back comes to 84.
  it('stores the discounts and a redemption of each with the bill, from values that were frozen', async () => {
    const { a, ids, memberId } = await openVoucherCafe([
      { title: 'Three', discountAmount: 300, tax_order: 'before_tax' },
      { title: 'Tenth', calculationType: 'percentage', percentageDiscount: 10 },
      { title: 'Back', campaignType: 'cashback', calculationType: 'percentage', percentageDiscount: 5 },
    ]);
    a.db.write((tx) => tx.update('SalesCategoryV2', 1, { taxCode: [1] }));
    order(a, 1, { ...rice(2), salesCategoryId: 1 });
    a.store.dispatch(SET_LOGGED_IN_MEMBER(memberId));
    const vouchers = openCheckoutVouchers(a);
    expect(ids.map(vouchers.addVoucher)).toEqual([null, null, null]);
    // Kept as text and parsed for each completion, so neither the session nor the first attempt
    // can alter what the second one gets.
    const frozen = JSON.stringify(tender(a));
    // Closed before paying: the discounts must come from the frozen values and not from a live
    // session.
    vouchers.close();

    const complete = () => completeTransaction(a, JSON.parse(frozen));
    // An error in the outer write must undo the redemptions along with the bill. The same values
    // can then complete it properly below.
    expect(() =>
      a.db.write(() => {
        complete();
        throw new Error('undone');
      }),
    ).toThrow('undone');
    expect(usesOn(a)).toEqual([]);

    const bill = complete();
    expect(bill).toMatchObject({ grandTotal: 1685, voucherDiscBeforeTax: 300, voucherDiscAfterTax: 187 });
    expect(JSON.parse(bill.voucherDetails ?? '')).toMatchObject([{ amount: 300 }, { amount: 187 }]);
    expect(usesOn(a)).toMatchObject([
      { finalRewardAmount: 300, grandTotal: 2000, cashbackStatus: null, receiptNo: bill.receiptNo },
      { finalRewardAmount: 187, grandTotal: 2200, transactionId: bill.id },
      { cashbackAmount: 84, cashbackStatus: 'pending', cashbackExpiresAt: null, memberId },
    ]);

    // Cashback that is still pending can already be spent. The refund then has to cancel it, or
    // the guest would keep a reward for a bill they got back.
    expect(getAvailableCashback(a.db, memberId, a.now())?.cashbackAmount).toBe(84);
    updateTransactionStatus(a, bill.id, 'Refunded');
    expect(getAvailableCashback(a.db, memberId, a.now())).toBeNull();
    expect(usesOn(a)[2]).toMatchObject({
      rewardStatus: 'reversed',
      reversedBy: 'Cashier',
      cashbackStatus: 'cancelled',
    });
  });

  it('sends the discounts of a bill that the back end has as an open one', async () => {
    const { a, ids, remoteBills, remoteLines } = await openVoucherCafe([
      { title: 'Three', discountAmount: 300, tax_order: 'before_tax' },
      { title: 'Five', discountAmount: 500 },
    ]);
    order(a, 1, rice(3));
    // The first push leaves the back end with an open bill that has no discounts. The second must
    // bring them to that same bill: 3000 - 300 - 500 = 2200.
    await push(a);
    const vouchers = openCheckoutVouchers(a);
    for (const id of ids) vouchers.addVoucher(id);
    pay(a);
    await push(a);
    expect(remoteBills()).toMatchObject([
      { grand_total_amount: 2200, voucher_disc_before_tax: 300, voucher_disc_after_tax: 500 },
    ]);
    expect(remoteLines()).toMatchObject([{ status: 'Paid', voucher_disc_amount: 300 }]);
  });

  it('takes 12.5 % off exactly', async () => {
    const { a, voucherId } = await openVoucherCafe([{ calculationType: 'percentage', percentageDiscount: 12.5 }]);
    order(a, 1, rice(1));
    openCheckoutVouchers(a).addVoucher(voucherId);
    // 1000 less 125. A rate cut to whole percents would give 880 or 870.
    expect(pay(a).grandTotal).toBe(875);
  });

  it('spends a last use without complaining of it, and gives only the first part of a split the discount', async () => {
    const { a, voucherId } = await openVoucherCafe([{ ...ONCE, isMinSpend: true, minSpendAmount: 1000 }]);
    const [line] = transItemsOf(a.db, order(a, 1, rice(3))).all();
    const vouchers = openCheckoutVouchers(a);
    const totals = [];
    for (const part of [1, 2, 3]) {
      a.store.dispatch(RESET_PAID_AMOUNT());
      a.store.dispatch(SET_IS_SPLIT(true));
      // Added while no line is chosen, so there is no base yet to meet the minimum of 1000. It has
      // to survive until the line below brings the part to exactly that.
      if (part === 1) vouchers.addVoucher(voucherId);
      await nextTask();
      if (line) a.store.dispatch(ADD_SPLIT_TRANSITEM({ ...line, qty: 1 }));
      await nextTask();
      totals.push(pay(a).grandTotal);
      // Looked at without waiting: paying itself must clear the discount, or the next part would
      // start with it.
      expect(discountOn(a)).toBe(0);
    }
    // Gives a late refusal the time to show up. The voucher now has no use left, and that must not
    // be announced against the guest who has just spent it.
    await nextTask();
    expect(totals).toEqual([500, 1000, 1000]);
    expect(usesOn(a)).toMatchObject([{ usesLeft: 0 }]);
    expect(vouchers.announced).toEqual([]);
  });

  it('forgets its vouchers when the summary is emptied, and gives way to a checkout opened over it', async () => {
    const { a, ids } = await openVoucherCafe([{ discountAmount: 100 }, { discountAmount: 200 }]);
    const [first = '', second = ''] = ids;
    order(a, 1, rice(1));
    const below = openCheckoutVouchers(a);
    below.addVoucher(first);
    a.store.dispatch(CLEAR_VOUCHER_SUMMARY());
    await nextTask();
    expect([below.view().appliedVoucherIds, discountOn(a)]).toEqual([[], 0]);

    below.addVoucher(first);
    const above = openCheckoutVouchers(a);
    above.addVoucher(second);
    await nextTask();
    // 200 and not 300: the upper session replaces the discount of the lower one and doesn't add to
    // it.
    expect(discountOn(a)).toBe(200);
    above.close();
    // Closing the upper one doesn't bring back the lower one's voucher. It has to be added again,
    // which shows that the lower session still works.
    expect(discountOn(a)).toBe(0);
    below.addVoucher(first);
    expect(discountOn(a)).toBe(100);
  });

  it('opens with the copy that a guest asked for and the bill holds, and a refund gives it back', async () => {
    const { a, billId, memberId, memberVoucherId } = await withRequestedCopy();
    const vouchers = openCheckoutVouchers(a);
    // The discount can only appear once the copy has been pulled, and nobody adds it by hand here.
    await expect.poll(() => discountOn(a), PATIENT).toBe(500);
    expect(await vouchers.checkBeforePayment()).toBe(true);
    pay(a);
    const status = () => a.db.get('MemberVoucher', memberVoucherId)?.status;
    // The status changes through the uploads that `withRequestedCopy` started, so both this and
    // the return to 'active' need polling.
    await expect.poll(status, PATIENT).toBe('used');
    expect(usesOn(a)).toMatchObject([{ memberId, memberVoucherId, isSynced: true }]);
    updateTransactionStatus(a, billId, 'Refunded');
    await expect.poll(status, PATIENT).toBe('active');
    expect(vouchers.announced).toEqual([]);
  });
});

describe('a copy that a guest asked for', () => {
  it('leaves a payment that was entered before it arrived', async () => {
    const { a } = await withRequestedCopy();
    openCheckoutVouchers(a);
    // Tapped while the full 3000 is due. The copy then lowers the bill to 2500, yet the amount
    // entered has to stay as it was.
    changePaidAmount(a, { type: 'tap', method: a.db.get('PaymentMethodV2', CARD.quarnSubFuncId)! });
    await expect.poll(() => discountOn(a), PATIENT).toBe(500);
    expect(a.store.getState().paymentPaidAmount.records).toMatchObject([{ paidAmountInputted: 3000 }]);
  });

  it('counts for nothing at an outlet without membership, where no tile could take it off', async () => {
    const { a, memberVoucherId } = await withRequestedCopy();
    a.store.dispatch(SET_MEMBERSHIP_ENABLED(false));
    openCheckoutVouchers(a);
    // Waits until the copy is really here. Before that, a discount of 0 would prove nothing.
    await expect.poll(() => a.db.get('MemberVoucher', memberVoucherId), PATIENT).toBeDefined();
    await nextTask();
    expect(discountOn(a)).toBe(0);
  });

  it('is there again after a look at the split screen, and once taken off stays off in both', async () => {
    const { a, voucherId } = await withRequestedCopy();
    const checkout = openCheckoutVouchers(a);
    await expect.poll(() => discountOn(a), PATIENT).toBe(500);
    // Opens a second session over the checkout and gives the discount seen in it, then the one
    // left after it closes.
    async function lookAtSplit() {
      const split = openCheckoutVouchers(a);
      await nextTask();
      const there = discountOn(a);
      split.close();
      await nextTask();
      return [there, discountOn(a)];
    }
    expect(await lookAtSplit()).toEqual([500, 500]);
    checkout.removeVoucher(voucherId);
    // The bill still carries the request, so a session that went by the request alone would apply
    // the copy again.
    expect(await lookAtSplit()).toEqual([0, 0]);
  });

  it('comes back without a refusal when the part that used it is voided', async () => {
    const { a, billId, memberVoucherId } = await withRequestedCopy();
    const { dispatch } = a.store;
    const split = openCheckoutVouchers(a);
    dispatch(SET_IS_SPLIT(true));
    dispatch(ADD_SPLIT_TRANSITEM({ ...transItemsOf(a.db, billId).first()!, qty: 1 }));
    await expect.poll(() => discountOn(a), PATIENT).toBe(500);
    const part = pay(a);
    // The copy must be marked 'used' before the void, since the case is about getting a spent copy
    // back.
    await expect.poll(() => a.db.get('MemberVoucher', memberVoucherId)?.status, PATIENT).toBe('used');
    split.close();

    updateTransactionStatus(a, part.id, 'Voided');
    dispatch(RESET_PAID_AMOUNT());
    const checkout = openCheckoutVouchers(a);
    // Until the back end gives the copy back, the feed counts it as spent and doesn't request it.
    // That is why no refusal is announced in between.
    await expect.poll(() => discountOn(a), PATIENT).toBe(500);
    expect(checkout.announced).toEqual([]);
  });
});

it("puts a QR guest's voucher on the bill, and leaves it off once staff have taken it off", async () => {
  const world = await startTestStandins();
  const [voucherId, memberId] = [demoId('voucher', 'Birthday Treat'), demoId('member', 'Nurul Huda')];
  const { transactionId } = world.placeQrOrder(world.demo, {
    tableId: demoId('table', '5'),
    lines: [{ itemId: demoId('item', 'Nasi Lemak'), quantity: 3 }],
    member_id: memberId,
    requested_vouchers: [{ memberVoucherId: demoId('member voucher', 'Nurul Huda'), voucherId, memberId }],
  });
  const terminal = await openSignedInTerminal(world);
  // The guest's order exists only at the back end until this pull, and `switchOpenTrans` needs the
  // bill to be here.
  await handleSyncDataSupabase(terminal);
  switchOpenTrans(terminal, transactionId);
  const vouchers = openCheckoutVouchers(terminal);
  // As the checkout does when it opens.
  terminal.store.dispatch(CLEAR_VOUCHER_SUMMARY());
  await nextTask();
  expect(discountOn(terminal)).toBe(1500);
  expect(await vouchers.checkBeforePayment()).toBe(true);

  vouchers.removeVoucher(voucherId);
  await nextTask();
  // The copy is still held for this bill, so the 0 comes from the removal and not from a lost
  // hold.
  expect([discountOn(terminal), vouchers.view().memberCopies]).toMatchObject([
    0,
    [{ heldByTransactionId: transactionId }],
  ]);
});

describe('the check before payment', () => {
  it('refuses a use that another terminal has taken, until a refund made offline has gone up', async () => {
    const { a, b, world, voucherId } = await openVoucherCafe([ONCE]);
    const [billId] = [order(a, 1, rice(2)), order(b, 2, rice(2))];
    // With both ways of learning about uses cut off, the second terminal can't know that the last
    // one is gone. Only the check before payment can tell it.
    world.addFault({ path: '/rest/v1/rpc/voucher_usage', kind: 'drop' });
    world.addFault({ path: '/rest/v1/voucher_redemption', method: 'GET', kind: 'drop' });
    const [here, there] = [openCheckoutVouchers(a), openCheckoutVouchers(b)];
    // Both terminals accept the single use, as neither has seen the other's.
    for (const vouchers of [here, there]) vouchers.addVoucher(voucherId);
    pay(a);
    await pushUnsyncedRedemptionsSupa(a);
    expect(await there.checkBeforePayment()).toBe(false);
    // The refusal also takes the voucher off, so staff see the full total again.
    expect([there.announced, discountOn(b)]).toEqual([['no_uses_left'], 0]);

    await a.setNetwork('down');
    updateTransactionStatus(a, billId, 'Refunded');
    await a.setNetwork('up');
    // Only this upload tells the back end of the refund. The voucher can then be added once more,
    // and the check lets it pass.
    await pushUnsyncedRedemptionsSupa(a);
    expect(there.addVoucher(voucherId)).toBeNull();
    expect(await there.checkBeforePayment()).toBe(true);
  });

  // Each row gives the reply, whether payment goes on, and what is announced. An error doesn't
  // hold up the guest, but a clear no does, even if it names no voucher. In that case none can be
  // singled out, so the discount stays at 500 in all three.
  it.each([
    ['a missing procedure', 404, { code: '42883', message: 'no' }, true, []],
    ['a failure', 500, { message: 'down' }, true, []],
    ['a no that names no voucher', 200, { ok: false, results: [] }, false, ['unknown']],
  ])('after %s', async (_name, status, body, goesOn, announced) => {
    const { a, world, voucherId } = await openVoucherCafe([ONCE]);
    order(a, 1, rice(1));
    const vouchers = openCheckoutVouchers(a);
    vouchers.addVoucher(voucherId);
    world.addFault({ path: REDEEM_PATH, kind: 'status', status, body });
    expect([await vouchers.checkBeforePayment(), vouchers.announced, discountOn(a)]).toEqual([goesOn, announced, 500]);
  });

  it('lets payment go on when the back end is silent, and the redemption arrives once', {
    timeout: 25_000,
  }, async () => {
    const { a, world, voucherId, remoteUses } = await openVoucherCafe([ONCE]);
    onTestFinished(startVoucherUploads(a));
    order(a, 1, rice(1));
    const vouchers = openCheckoutVouchers(a);
    vouchers.addVoucher(voucherId);
    // Holds the first call only, so a later attempt can get through.
    world.addFault({ path: REDEEM_PATH, kind: 'hold', times: 1 });
    expect(await vouchers.checkBeforePayment()).toBe(true);
    pay(a);
    // `toMatchObject` also compares the length of an array, so a redemption that arrived twice
    // would fail here.
    await expect.poll(remoteUses, PATIENT).toMatchObject([{ finalRewardAmount: 500, isOffline: false }]);
  });
});
