/*
 * Pays bills with a member's credit, points and cashback, alone and together with vouchers, cash
 * and cards, and follows the balances through completion, refusal, refund and split. The member's
 * funds are set at the back end and pulled, since completion reads them again from there. Choices
 * go into the store, the summary and the payments follow them, and the completion books all of it
 * in one write. The expectations trace the amounts in cents, with one point worth 1.00.
 */
import { CARD, CASH, enterPayment, openTestTill, order } from '@tests/support/cafe';
import { refuseNextWrite } from '@tests/support/refusedWrites';
import { openCheckoutVouchers, openVoucherCafe } from '@tests/support/vouchers';
import { expect, it, onTestFinished } from 'vitest';
import { moneyToHandOver } from '@/afterSale/operations/paidBills';
import { transItemsOf } from '@/core/database';
import * as actions from '@/core/store';
import { reverseMembershipTransaction } from '@/members/operations/reversal';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { checkCompletion } from '@/sales/operations/checkout';
import { completeTransaction } from '@/sales/operations/completion';
import { leaveBill, switchOpenTrans } from '@/sales/operations/openBill';
import { currentPriceSummary, startPriceSummaryUpdater } from '@/sales/operations/priceSummaryUpdater';
import { syncMembershipSupa } from '@/sync/operations/members/memberPull';
import { pullNewestRedemptions } from '@/sync/operations/vouchers/redemptionPull';
import { completeOrder } from './completeOrder';
import { applyPointsRedemption, loginMemberOfBill, logoutMember, selectCashback, selectCredit } from './memberChoices';
import { setBillDiscount, startPaymentsFollowing, withPaymentsFollowing } from './payments';

/**
 * The order matters, as the ids are taken apart by position in `openCheckout`.
 */
const CAMPAIGNS = [
  { campaignType: 'cashback', discountAmount: 400 },
  { campaignType: 'points', pointsMultiplier: 2 },
  { discountAmount: 500, isMinSpend: true, minSpendAmount: 2000 },
];

/** Rice at 10.00, for a member with 100.00 of credit, 50 points and perhaps old cashback. Both rates are 1. */
async function openCheckout(qty: number, cashbackAmount = 0) {
  const { world, company, a: terminal, memberId, ids } = await openVoucherCafe(CAMPAIGNS);
  const { db, store } = terminal;
  const [cashbackVoucher = '', pointsVoucher = '', minSpendVoucher = ''] = ids;
  // Written at the back end and not locally: a balance changed on the terminal alone would be at
  // odds with what completion reads again.
  world.update(company, 'membership', { id: memberId }, { memberCredit: 10_000, memberPoints: 50 });
  const earned = { memberId, voucherId: cashbackVoucher, campaignType: 'cashback', rewardStatus: 'success' };
  const [reward] = world.seed(company, 'voucher_redemption', [
    { ...earned, cashbackStatus: 'pending', cashbackAmount, redeemedAt: '2020-01-01T00:00:00Z' },
  ]);
  // Both must be in before the member logs in, so that the balances are there to choose from.
  await Promise.all([syncMembershipSupa(terminal), pullNewestRedemptions(terminal)]);
  openTestTill(terminal);
  const billId = order(terminal, 1, { itemId: 'rice', qty });
  store.dispatch(actions.SET_LOGGED_IN_MEMBER(memberId));
  onTestFinished(startPriceSummaryUpdater(terminal));
  onTestFinished(startPaymentsFollowing(terminal, () => {}));
  const vouchers = openCheckoutVouchers(terminal);
  // Looked up on each call, so that expectations see the balances as they are after a write.
  const member = () => db.get('Membership', memberId)!;
  return {
    ...{ world, company, terminal, billId, cashbackVoucher, pointsVoucher, minSpendVoucher },
    funds: () => [member().memberCredit, member().memberPoints],
    reward: () => db.get('VoucherRedemption', reward!.id)!,
    entry: () => db.query('MembershipTransaction').first()!,
    bill: () => db.get('TransactionV2', billId)!,
    entered: () => store.getState().paymentPaidAmount.records.map((record) => record.paidAmountInputted),
    addVoucher: (id: string) => withPaymentsFollowing(terminal, () => vouchers.addVoucher(id)),
    enter: (method: typeof CASH, amount?: number) => enterPayment(terminal, method, amount),
    async complete() {
      // A timer fires after the pending microtasks, so the summary and the payments have followed
      // the last choice.
      await new Promise((resolve) => setTimeout(resolve));
      return completeOrder(terminal, { billId, isInFront: () => true, checkVouchers: vouchers.checkBeforePayment });
    },
  };
}

/**
 * Builds the expected payments in the order in which they must be booked.
 */
const paid = (...payments: [string, number][]) =>
  payments.map(([payMethodName, payAmt]) => ({ payMethodName, payAmt }));

it('lets credit pay what points and cashback leave, in one write, and gives all of it back once', async () => {
  const { terminal, billId, bill, entry, funds, reward, enter, entered, complete } = await openCheckout(2.5, 1000);
  enter(CASH, 500);
  enter(CARD);
  selectCredit(terminal, true);
  applyPointsRedemption(terminal, 3);
  selectCashback(terminal, true);
  // Cash and card are gone, and credit pays the rest: 2500 less 300 in points and 1000 in cashback
  // is 1200. The points and the cashback were chosen after the credit, so its amount has followed
  // them.
  expect(entered()).toEqual([1200]);

  await Promise.resolve();
  const checked = checkCompletion(terminal, billId, currentPriceSummary(terminal));
  refuseNextWrite(terminal);
  // Called directly, the completion throws; it is `completeOrder` that turns such an error into an
  // outcome.
  expect(() => completeTransaction(terminal, checked)).toThrow();
  expect([bill().status, funds(), reward().cashbackAmount]).toEqual(['Unpaid', [10_000, 50], 1000]);

  await complete();
  // The cashback is booked under the name `Credit` too, as an entry of its own.
  expect(bill().payments).toEqual(paid(['Credit', 1200], ['Points', 300], ['Credit', 1000]));
  // The 22 points are earned on 2200, which is the bill less what the points paid; credit and
  // cashback both count.
  expect(entry()).toMatchObject({ grandTotal: 1200, creditSpent: 1200, pointsSpent: 3, pointsEarned: 22 });
  // Credit falls by 1200 to 8800, and the points go from 50 by -3 and +22 to 69.
  expect([funds(), reward().cashbackStatus]).toEqual([[8800, 69], 'spent']);

  reverseMembershipTransaction(terminal, entry().id);
  // The refund comes after the member's entry was already reversed. Given back twice, the credit
  // would stand at 11,200 instead of 10,000.
  updateTransactionStatus(terminal, billId, 'Refunded');
  expect([funds(), entry().status, reward().cashbackAmount]).toEqual([[10_000, 50], 'Refunded', 1000]);
});

// Of 4500, cashback pays 1000 and the card 500. The cash owed is therefore 3000, and the other
// 2000 of the 5000 went back as change.
it('names for a refund what staff hand over, without cashback and change', async () => {
  const { terminal, bill, enter, complete } = await openCheckout(4.5, 1000);
  selectCashback(terminal, true);
  enter(CARD, 500);
  enter(CASH, 5000);
  await complete();
  const amounts = moneyToHandOver(terminal.db, bill()).map(({ method, amount }) => [method, amount]);
  expect(amounts).toEqual([
    ['Card', 500],
    ['Cash', 3000],
  ]);
});

it('pays 12.30 with 13 points and no change, and caps them anew when the total falls', async () => {
  const { terminal, bill, funds, complete } = await openCheckout(3);
  expect(applyPointsRedemption(terminal, 0)).toBe('invalidPointsError');
  applyPointsRedemption(terminal, 99);
  // The member has 50 points, but a bill of 3000 takes no more than 30 of them.
  expect(terminal.store.getState().membership.pointsUsed).toBe(30);
  // The total falls to 1230. Whole points are spent, so it takes 13, but they are booked at 1230
  // and not 1300, since points give no change.
  setBillDiscount(terminal, { billDiscFeat: 1, billDiscParam: 1770 });
  await complete();
  expect(bill()).toMatchObject({ payments: paid(['Points', 1230]), changeAmt: 0 });
  // 50 less 13 leaves 37: what points have paid earns no new ones.
  expect(funds()).toEqual([10_000, 37]);
});

it('spends the cashback that was shown, not the one that the bill earns, also from frozen figures', async () => {
  const { terminal, billId, bill, reward, addVoucher, cashbackVoucher } = await openCheckout(2.5, 3000);
  // This voucher lowers no price; it gives the member 400 in new cashback for this bill.
  addVoucher(cashbackVoucher);
  selectCashback(terminal, true);
  const checked = JSON.parse(JSON.stringify(checkCompletion(terminal, billId, currentPriceSummary(terminal))));
  // With the bill left, completion has just the frozen figures to tell it which cashback was
  // chosen.
  leaveBill(terminal);
  completeTransaction(terminal, checked);
  expect(bill()).toMatchObject({ payments: paid(['Credit', 2500]), changeAmt: 0 });
  // The old cashback falls from 3000 to 500 and stays `pending`, as some is left. The 400 earned
  // by this bill is untouched.
  expect(reward()).toMatchObject({ cashbackAmount: 500, cashbackStatus: 'pending' });
  expect(terminal.db.query('VoucherRedemption').where('transactionId == $0', billId).first()?.cashbackAmount).toBe(400);
});

it('gives the points of a points voucher on a bill paid from credit, and names the entry in its use', async () => {
  // 1850 doubled gives 37 points. Rounding down to 18 before doubling would give 36, so this
  // amount tells the two apart.
  const { terminal, billId, entry, funds, addVoucher, pointsVoucher, complete } = await openCheckout(1.85);
  addVoucher(pointsVoucher);
  selectCredit(terminal, true);
  await complete();
  expect(funds()).toEqual([8150, 87]);
  const use = terminal.db.query('VoucherRedemption').where('transactionId == $0', billId).first();
  // The voucher's use has to point to the member's entry that was made in the same completion.
  expect(use?.memberTransactionId).toBe(entry().id);
});

it('keeps a voucher with a minimum spend under credit, and turns no part payment into a full one', async () => {
  const { terminal, entered, enter, addVoucher, minSpendVoucher, bill, complete } = await openCheckout(2.5);
  enter(CASH, 1000);
  applyPointsRedemption(terminal, 5);
  // Points lower what is left to 2000, yet the typed 1000 stays a part payment and is not raised
  // to cover it.
  expect(entered()).toEqual([1000]);
  addVoucher(minSpendVoucher);
  selectCredit(terminal, true);
  await complete();
  // The voucher brings 2500 down to 2000, points pay 500 and credit 1500. That credit share lies
  // below the minimum spend of 2000, and the voucher holds all the same.
  expect(bill()).toMatchObject({ grandTotal: 2000, payments: paid(['Credit', 1500], ['Points', 500]) });
});

it.each([
  ['credit', 'notEnoughCredit'],
  ['points', 'balanceChanged'],
  ['cashback', 'balanceChanged'],
])('stops when another terminal has spent the %s meanwhile', async (spent, reason) => {
  // Points pay 500 and cashback 1000, which leaves 1000 for credit. A balance of 999 is thus one
  // cent short.
  const { world, company, terminal, bill, reward, complete } = await openCheckout(2.5, 1000);
  applyPointsRedemption(terminal, 5);
  selectCashback(terminal, true);
  selectCredit(terminal, true);
  // Pulled before the balance is spent elsewhere, so the completion's own reading is what has to
  // find out.
  await pullNewestRedemptions(terminal);
  const gone = { cashbackStatus: 'spent', cashbackAmount: 0 };
  if (spent === 'cashback') world.update(company, 'voucher_redemption', { id: reward().id }, gone);
  else world.update(company, 'membership', {}, spent === 'credit' ? { memberCredit: 999 } : { memberPoints: 2 });
  // Points and cashback are compared with what was shown right after the reading. Short credit is
  // found by the obstacle check that follows the waits.
  expect(await complete()).toEqual({ type: 'refused', reason });
  expect(bill().status).toBe('Unpaid');
});

it('takes a split part from credit, and gives it back when the part is cancelled', async () => {
  const { terminal, billId, bill, funds, complete } = await openCheckout(3);
  const { id, _id } = transItemsOf(terminal.db, billId).first()!;
  terminal.store.dispatch(actions.SET_IS_SPLIT(true));
  terminal.store.dispatch(actions.ADD_SPLIT_TRANSITEM({ id, _id, qty: 1 }));
  selectCredit(terminal, true);
  await complete();
  // The part costs 1000, so credit falls to 9000 and 10 points are earned.
  expect(funds()).toEqual([9000, 60]);
  // The paid part is a bill of its own, listed on the main bill, so it can be voided by itself.
  updateTransactionStatus(terminal, bill().paidSplitTransIds[0]!, 'Voided');
  expect(funds()).toEqual([10_000, 50]);
});

it('logs a guest who ordered as a member in at every visit to the checkout, until staff log them out', async () => {
  const { terminal, billId } = await openCheckout(1);
  const loggedIn = () => terminal.store.getState().membership.loggedInMemberId;
  const memberId = loggedIn();
  terminal.store.dispatch(actions.SET_MEMBERSHIP_ENABLED(true));
  terminal.db.write((tx) => tx.update('TransactionV2', billId, { memberId }));
  // Leaves the bill and opens it again, as a new visit to the checkout would.
  function comeBack() {
    leaveBill(terminal);
    switchOpenTrans(terminal, billId);
    loginMemberOfBill(terminal);
    return loggedIn();
  }
  // Two visits, because a login that used up the member on the bill would pass the first and fail
  // the second.
  expect([comeBack(), comeBack()]).toEqual([memberId, memberId]);
  logoutMember(terminal);
  // Logging out has to outlast the visit; cleared from the store alone, the member would be back
  // at the next one.
  expect(comeBack()).toBeNull();
});
