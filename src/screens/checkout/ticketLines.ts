/*
 * Turns the checkout state into text lines for the bill summary, the staff's totals and the
 * customer display. The three share the rows that lead to the total; the latter two add member
 * balances, the payment and the rewards. Everything comes in as arguments, including the
 * translator and, where a date is needed, the current time, so nothing is stored here. Optional
 * lines are written as a condition and a line, and the unmet ones are filtered out at the end.
 */
import dayjs from 'dayjs';
import { checkoutFigures, creditAfter, type TotalsState } from '@/checkout/rules/totals';
import { type LineText, totalTexts } from '@/components/bill';
import { formatMoney } from '@/core/money';
import { dateText, type Translate } from '@/resources/texts';
import { memberRows, openBillRows } from '@/sales/rules/totalRows';

const DIVIDER: LineText = { type: 'Divider' };
const ACCENT = 'var(--text-accent)';

const normal = (label: string, value: string, color?: string): LineText => ({ type: 'Normal', label, value, color });
const bold = (label: string, value: string, color?: string): LineText => ({ type: 'Bold', label, value, color });
/**
 * Drops exactly false. Conditions must therefore be real booleans: a bare amount of 0 in front of
 * && would pass the filter as a line.
 */
const present = (lines: (LineText | false)[]) => lines.filter((line) => line !== false);

/** How the lines of a bill, or of a split part, come to its total. */
export function billSummaryLines({ priceSummary, paymentPaidAmount }: TotalsState, t: Translate): LineText[] {
  // A guest's own voucher comes on without a tap, its tile out of sight.
  return totalTexts(openBillRows(priceSummary, paymentPaidAmount), t, { hasBoldVouchers: true });
}

/** As above, and what the member's balances leave of it. */
function dueLines({ priceSummary, paymentPaidAmount, membership }: TotalsState, t: Translate): LineText[] {
  // With membership off, the balances are left out even if the price summary still carries figures
  // for them.
  const ofMember = membership.isMembershipEnabled ? memberRows(priceSummary) : [];
  return totalTexts([...openBillRows(priceSummary, paymentPaidAmount), ...ofMember], t);
}

/**
 * Cashback takes two lines, the amount and then its term, which has no value of its own. Points
 * follow on their own condition, so either reward can appear without the other. The caller checks
 * that membership is enabled.
 */
function rewardLines({ membership, voucherSummary }: TotalsState, points: number, t: Translate, now: Date) {
  const { creditEarned } = voucherSummary;
  const days = membership.cashbackExpiryDays;
  // Counted from the given time: 7 days from the 1st gives the 8th. It is worked out for 0 days
  // too, but then the wording for the next visit is used instead.
  const date = dateText(dayjs(now).add(days, 'day'), 'DD MMM YYYY');
  const term = days > 0 ? t('checkout.cashbackUseBy', { date }) : t('checkout.cashbackNextVisit');
  return [
    creditEarned > 0 && normal(t('checkout.cashbackEarned'), `+ ${formatMoney(creditEarned)}`, ACCENT),
    creditEarned > 0 && normal(term, '', ACCENT),
    points > 0 && normal(t('payment.totalPointsEarned'), `+ ${points} ${t('payment.ptsUnit')}`, ACCENT),
  ];
}

/**
 * Appears only when membership is enabled, credit is selected and the bill is paid. The amount is
 * the final total, after the member's balances. If a condition fails the result is false, which
 * the callers filter out.
 */
const creditLine = ({ membership, priceSummary }: TotalsState, finalTotal: number, t: Translate) =>
  membership.isMembershipEnabled &&
  membership.creditSelected &&
  priceSummary.isPaid &&
  normal(t('payment.credit'), formatMoney(finalTotal), ACCENT);

/** How the total is paid. */
export function checkoutTotalsLines(state: TotalsState, t: Translate, now: Date): LineText[] {
  // There are two change figures: the one from the price summary, renamed here, is printed, while
  // the one from the checkout figures only picks a colour.
  const { paidAmount, change: returned, isPaid } = state.priceSummary;
  const { finalTotal, change, overpaid, pointsEstimate } = checkoutFigures(state);
  // Applies to a paid bill: accent when there is change, green when there is none. An unpaid bill
  // shows its paid amount in the danger colour instead.
  const paidColor = change > 0 ? ACCENT : 'var(--text-success)';
  return present([
    ...dueLines(state, t),
    creditLine(state, finalTotal, t),
    DIVIDER,
    bold(t('payment.paidAmount'), formatMoney(paidAmount), isPaid ? paidColor : 'var(--text-danger)'),
    normal(t('payment.change'), formatMoney(returned)),
    overpaid > 0 && normal(t('payment.overpaid'), formatMoney(overpaid), 'var(--text-warning)'),
    ...(state.membership.isMembershipEnabled ? rewardLines(state, pointsEstimate, t, now) : []),
  ]);
}

/** What the guest reads on the customer display. A bill of nothing has no ticket. */
export function customerTotalsLines(state: TotalsState, memberCredit: number, t: Translate): LineText[] {
  const { priceSummary, membership, voucherSummary } = state;
  // Returns before any figures are worked out, so a total of 0 gives an empty list, not a lone
  // divider.
  if (priceSummary.grandTotal === 0) return [];
  const { finalTotal, pointsEstimate } = checkoutFigures(state);
  // Earned credit counts here only if the campaign in the summary is a cashback one. With 500
  // earned under another type this is 0, and both cashback lines below are left out.
  const cashback = voucherSummary.summary?.campaignType === 'cashback' ? voucherSummary.creditEarned : 0;
  // Puts a group of lines behind one condition. The lines are built before the call even when it
  // fails, so they must not rely on it to be valid.
  const when = (holds: boolean, ...lines: (LineText | false)[]) => (holds ? lines : []);
  // The payment group appears as soon as something is paid, even if the bill is not settled yet.
  // The balance after cashback is derived from the member's credit that the caller passes in.
  return present([
    ...dueLines(state, t),
    creditLine(state, finalTotal, t),
    ...when(
      priceSummary.paidAmount > 0,
      DIVIDER,
      bold(t('payment.paidAmount'), formatMoney(priceSummary.paidAmount)),
      bold(t('payment.change'), formatMoney(priceSummary.change)),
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
