import type { RootState } from '@/core/store';
import { pointsEarnedOn } from '@/members/rules/points';
import { amountDue } from '@/sales/rules/payments';

export type TotalsState = Pick<RootState, 'priceSummary' | 'paymentPaidAmount' | 'membership' | 'voucherSummary'>;

export const totalsStateOf = ({ priceSummary, paymentPaidAmount, membership, voucherSummary }: RootState) => ({
  priceSummary,
  paymentPaidAmount,
  membership,
  voucherSummary,
});

/** The figures of the checkout that the price summary has no text for, in minor units and points. */
export function checkoutFigures(state: Omit<TotalsState, 'paymentPaidAmount'>) {
  const { priceSummary, membership, voucherSummary } = state;
  const finalTotal = amountDue(priceSummary.grandTotal, priceSummary);
  const change = Math.max(0, priceSummary.change);
  const earnsPoints = membership.loggedInMemberId !== null && !membership.creditSelected;
  return {
    finalTotal,
    outstanding: Math.max(0, -priceSummary.change),
    change,
    /** A gift voucher was worth more than the bill, or a dish has gone since the card was charged. */
    overpaid: Math.max(0, priceSummary.paidAmount - finalTotal - change),
    pointsEstimate: earnsPoints ? pointsEarnedOn(finalTotal, membership, voucherSummary.summary) : 0,
  };
}

/** What the member has to spend next time: the credit that this bill leaves, and the cashback that it earns. */
export function creditAfter(state: TotalsState, memberCredit: number): number {
  const spent = state.membership.creditSelected ? checkoutFigures(state).finalTotal : 0;
  return Math.max(0, memberCredit - spent) + state.voucherSummary.creditEarned;
}
