/*
 * Works out what the logged-in member puts towards the bill and stores it where pricing and the
 * payments read it. The means (credit, spendable points, cashback left) come from the database as
 * of now, `memberShares` sets them against a freshly priced total and the member's choices, and
 * `storeMemberShares` writes back the result. It keeps no state of its own, so it can run again
 * after each change to the bill or the member.
 */
import {
  REMOVE_PAID_AMOUNT,
  SET_CASHBACK_DISCOUNT_CENTS,
  SET_CASHBACK_SELECTED,
  SET_MEMBERSHIP_POINTS_DISCOUNT,
  SET_MEMBERSHIP_POINTS_USED,
  UPDATE_PAID_AMOUNT,
} from '@/core/store';
import type { MemberKeeper } from '@/members/operations/memberRecords';
import { spendablePoints } from '@/members/rules/points';
import { MEMBER_CREDIT_PAYMENT_METHOD_ID as CREDIT } from '@/payments/rules/paymentMethods';
import { currentPriceSummary } from '@/sales/operations/priceSummaryUpdater';
import { cashbackLeftOf, getAvailableCashback } from '@/vouchers/operations/redemptions';
import { type MemberMeans, memberShares } from '../rules/memberChoices';

export function readMemberMeans({ db, store, now }: MemberKeeper): MemberMeans {
  const { membership } = store.getState();
  // With nobody logged in, or a member the database doesn't have, credit, points and cashback all
  // come to 0.
  const member = db.get('Membership', membership.loggedInMemberId);
  const reward = getAvailableCashback(db, member?.id ?? null, now());
  return {
    credit: member?.memberCredit ?? 0,
    points: member ? spendablePoints(member, membership, now()) : 0,
    cashback: reward ? cashbackLeftOf(reward) : 0,
    pointsRedeemRate: membership.pointsRedeemRate,
  };
}

/** From the bill and the member as they are now. */
export function currentMemberShares(terminal: MemberKeeper) {
  const grandTotal = currentPriceSummary(terminal).grandTotal;
  return memberShares(grandTotal, terminal.store.getState().membership, readMemberMeans(terminal));
}

/** Puts points, cashback and the payment from credit where pricing reads them. It changes only what differs. */
export function storeMemberShares(terminal: MemberKeeper): void {
  const { dispatch, getState } = terminal.store;
  const { membership, paymentPaidAmount } = getState();
  // All shares are worked out before the first dispatch, so they rest on one state and not on one
  // half changed.
  const shares = currentMemberShares(terminal);
  if (shares.pointsUsed !== membership.pointsUsed) dispatch(SET_MEMBERSHIP_POINTS_USED(shares.pointsUsed));
  if (shares.pointsDiscountCents !== membership.pointsDiscountCents)
    dispatch(SET_MEMBERSHIP_POINTS_DISCOUNT(shares.pointsDiscountCents));
  if (shares.cashbackSelected !== membership.cashbackSelected) dispatch(SET_CASHBACK_SELECTED(shares.cashbackSelected));
  if (shares.cashbackDiscountCents !== membership.cashbackDiscountCents)
    dispatch(SET_CASHBACK_DISCOUNT_CENTS(shares.cashbackDiscountCents));

  const entered = paymentPaidAmount.records.find(({ quarnSubFuncId }) => quarnSubFuncId === CREDIT);
  // No record counts as 0. With a share of 0 and nothing entered, this returns, and no needless
  // removal is dispatched.
  if (shares.paidByCredit === (entered?.paidAmountInputted ?? 0)) return;
  const payment = { quarnSubFuncId: CREDIT, paidAmountInputted: shares.paidByCredit, hasChange: false };
  dispatch(shares.paidByCredit > 0 ? UPDATE_PAID_AMOUNT(payment) : REMOVE_PAID_AMOUNT(CREDIT));
}
