import dayjs from 'dayjs';
import type { BillDiscount } from '@/checkout/rules/billDiscounts';
import { checkoutFigures, creditAfter, type TotalsState } from '@/checkout/rules/totals';
import type { LineText } from '@/components/bill';
import { formatMoney, parseMoneyCents } from '@/core/money';
import type { PriceSummary } from '@/core/store';
import type { Translate } from '@/resources/texts';
import { DISCOUNT } from '@/sales/rules/linePricing';

const DIVIDER: LineText = { type: 'Divider' };
const ACCENT = 'var(--text-accent)';

const normal = (label: string, value: string, color?: string): LineText => ({ type: 'Normal', label, value, color });
const bold = (label: string, value: string, color?: string): LineText => ({ type: 'Bold', label, value, color });
const deduction = (label: string, amount: number) => amount > 0 && normal(label, `- ${formatMoney(amount)}`, ACCENT);
const present = (lines: (LineText | false)[]) => lines.filter((line) => line !== false);

const taxLines = ({ allTaxDtls }: PriceSummary) =>
  allTaxDtls.map(({ titleName, amount }) => normal(titleName, formatMoney(amount)));

/** How the lines of a bill, or of a split part, come to its total. */
export function billSummaryLines(state: TotalsState, discount: BillDiscount, t: Translate): LineText[] {
  const { priceSummary } = state;
  const rate = discount.billDiscFeat === DISCOUNT.percentage ? ` ${discount.billDiscParam} %` : '';
  const { voucherDiscount } = checkoutFigures(state);
  return present([
    normal(t('payment.subtotal'), priceSummary.subTotal),
    discount.billDiscFeat > 0 && normal(t('checkout.billDiscountTitle') + rate, `-${priceSummary.billDiscAmount}`),
    // Bold, so that the closed ticket shows it: a guest's own voucher comes on without a tap, its tile out of sight.
    voucherDiscount > 0 && bold(t('checkout.voucherDiscount'), `- ${formatMoney(voucherDiscount)}`, ACCENT),
    ...taxLines(priceSummary),
    DIVIDER,
    normal(t('payment.roundOff'), priceSummary.roundOff),
    bold(t('payment.grandTotal'), priceSummary.grandTotal),
  ]);
}

function rewardLines({ membership, voucherSummary }: TotalsState, points: number, t: Translate, now: Date) {
  const { creditEarned } = voucherSummary;
  const days = membership.cashbackExpiryDays;
  const date = dayjs(now).add(days, 'day').format('ll');
  const term = days > 0 ? t('checkout.cashbackUseBy', { date }) : t('checkout.cashbackNextVisit');
  return [
    creditEarned > 0 && normal(t('checkout.cashbackEarned'), `+ ${formatMoney(creditEarned)}`, ACCENT),
    creditEarned > 0 && normal(term, '', ACCENT),
    points > 0 && normal(t('payment.totalPointsEarned'), `+ ${points} ${t('payment.ptsUnit')}`, ACCENT),
  ];
}

/** How the total is paid. */
export function checkoutTotalsLines(state: TotalsState, t: Translate, now: Date): LineText[] {
  const { priceSummary, membership } = state;
  const { isPaid, pointsDiscountCents, cashbackDiscountCents } = priceSummary;
  const { finalTotal, change, voucherDiscount, pointsEstimate } = checkoutFigures(state);
  const forMembers = (...lines: (LineText | false)[]) => (membership.isMembershipEnabled ? lines : []);
  const isReduced = pointsDiscountCents > 0 || cashbackDiscountCents > 0 || voucherDiscount > 0;
  const paidColor = change > 0 ? ACCENT : 'var(--text-success)';
  return present([
    normal(t('payment.subtotal'), priceSummary.subTotal),
    ...forMembers(deduction(t('checkout.voucherDiscount'), voucherDiscount)),
    ...taxLines(priceSummary),
    DIVIDER,
    bold(t('payment.grandTotal'), priceSummary.grandTotal),
    ...forMembers(
      deduction(t('checkout.cashbackUsed'), cashbackDiscountCents),
      deduction(t('checkout.pointsRedeemed'), pointsDiscountCents),
      isReduced && bold(t('checkout.finalTotal'), formatMoney(finalTotal)),
      membership.creditSelected && isPaid && normal(t('payment.credit'), formatMoney(finalTotal), ACCENT),
    ),
    DIVIDER,
    bold(t('payment.paidAmount'), priceSummary.paidAmount, isPaid ? paidColor : 'var(--text-danger)'),
    normal(t('payment.change'), priceSummary.change),
    ...forMembers(...rewardLines(state, pointsEstimate, t, now)),
  ]);
}

/** What the guest reads on the customer display. A bill of nothing has no ticket. */
export function customerTotalsLines(state: TotalsState, memberCredit: number, t: Translate): LineText[] {
  const { priceSummary, membership, voucherSummary } = state;
  if (parseMoneyCents(priceSummary.grandTotal) === 0) return [];
  const { finalTotal, voucherDiscount, pointsEstimate } = checkoutFigures(state);
  const cashback = voucherSummary.summary?.campaignType === 'cashback' ? voucherSummary.creditEarned : 0;
  const when = (holds: boolean, ...lines: (LineText | false)[]) => (holds ? lines : []);
  const deductions = [
    deduction(t('checkout.cashbackUsed'), priceSummary.cashbackDiscountCents),
    deduction(t('checkout.pointsRedeemed'), priceSummary.pointsDiscountCents),
    deduction(t('checkout.voucher'), voucherDiscount),
  ];
  return present([
    normal(t('payment.subtotal'), priceSummary.subTotal),
    ...taxLines(priceSummary),
    DIVIDER,
    normal(t('payment.roundOff'), priceSummary.roundOff),
    bold(t('payment.grandTotal'), priceSummary.grandTotal),
    ...when(
      membership.isMembershipEnabled,
      ...deductions,
      deductions.some(Boolean) && bold(t('checkout.finalTotal'), formatMoney(finalTotal)),
      membership.creditSelected && priceSummary.isPaid && normal(t('payment.credit'), formatMoney(finalTotal), ACCENT),
    ),
    ...when(
      parseMoneyCents(priceSummary.paidAmount) > 0,
      DIVIDER,
      bold(t('payment.paidAmount'), priceSummary.paidAmount),
      bold(t('payment.change'), priceSummary.change),
    ),
    ...when(
      membership.isMembershipEnabled,
      cashback > 0 && normal(t('checkout.cashbackEarned'), `+ ${formatMoney(cashback)}`, ACCENT),
      cashback > 0 && normal(t('checkout.creditAfter'), formatMoney(creditAfter(state, memberCredit)), ACCENT),
      pointsEstimate > 0 &&
        normal(t('payment.totalPointsEarned'), `+ ${pointsEstimate} ${t('payment.ptsUnit')}`, ACCENT),
    ),
  ]);
}
