import { redeemPoints } from '@/members/rules/points';
import { amountDue } from '@/sales/rules/payments';

/** What the member on the bill can pay with; all 0 without one. */
export interface MemberMeans {
  credit: number;
  points: number;
  cashback: number;
  pointsRedeemRate: number;
}

interface Wishes {
  pointsUsed: number;
  cashbackSelected: boolean;
  creditSelected: boolean;
}

/** What the wishes come to on this total: points first, then cashback, then credit, which pays all the rest or nothing. */
export function memberShares(grandTotal: number, wishes: Wishes, means: MemberMeans) {
  const { used, discount } = redeemPoints(wishes.pointsUsed, { ...means, grandTotal });
  const pointsDiscountCents = Math.min(discount, Math.max(0, grandTotal));
  const cashbackSelected = wishes.cashbackSelected && means.cashback > 0;
  const afterPoints = amountDue(grandTotal, { pointsDiscountCents });
  const cashbackDiscountCents = cashbackSelected ? Math.min(means.cashback, afterPoints) : 0;
  const due = afterPoints - cashbackDiscountCents;
  const isCreditShort = wishes.creditSelected && means.credit < due;
  return {
    pointsUsed: discount > 0 ? used : 0,
    pointsDiscountCents,
    cashbackSelected,
    cashbackDiscountCents,
    due,
    isCreditShort,
    paidByCredit: wishes.creditSelected && !isCreditShort ? due : 0,
  };
}
