/*
 * Decides which vouchers a bill accepts and works out what each is worth. `evaluateVouchers`
 * checks the rules in the order given, each on its own and then beside those already passed. Each
 * accepted rule is paired with a line that starts at zero and is filled in place: discounts first,
 * then rewards on what remains to be paid. The order of the rules matters, since it settles both
 * who is refused and what amount a percentage is taken from.
 */
import { proportion } from '@/core/money';
import { clamp, sumBy } from '@/core/numbers';
import type { VoucherCampaignType, VoucherLine } from '@/core/store';
import { pointsAtRate } from '@/members/rules/points';
import { isBeforeTaxDiscount, periodRefusal, type VoucherRule, voucherRequiresMember } from './voucherRule';

export type VoucherRefusalReason =
  | 'inactive'
  | 'member_required'
  | 'not_started'
  | 'expired'
  | 'other_outlet'
  | 'no_uses_left'
  | 'min_spend'
  | 'unknown_type'
  | 'duplicate'
  | 'not_stackable'
  | 'one_points_voucher'
  | 'one_cashback_voucher'
  | 'cashback_with_points';

/** The back end's check has codes of its own beside the terminal's. */
export interface VoucherRefusal {
  voucherId: string;
  reason: string;
}

/** What vouchers may take off a bill, with its exclusive tax and without. */
export interface VoucherBases {
  /**
   * May be Infinity where only eligibility is asked, which satisfies any minimum spend.
   */
  base: number;
  baseBeforeTax: number;
}

export interface VoucherContext extends VoucherBases {
  hasMember: boolean;
  outletId: string;
  now: Date;
  remainingUses(rule: VoucherRule): number;
  /** Points for 100 minor units. */
  pointsRate: number;
}

export interface VoucherEvaluation {
  /** One for each accepted voucher, in the order given. */
  lines: VoucherLine[];
  totalDiscount: number;
  totalDiscountBeforeTax: number;
  totalDiscountAfterTax: number;
  totalCashback: number;
  /**
   * Null when no points voucher was accepted; 0 when one was but earned nothing.
   */
  voucherPoints: number | null;
  /**
   * Includes tax. Cashback and points do not lower it.
   */
  paidAfterVouchers: number;
  /** Only the first: without it, later ones may pass. */
  refused: VoucherRefusal | null;
}

const CAMPAIGN_TYPES: readonly VoucherCampaignType[] = ['discount', 'cashback', 'points'];
const CALCULATION_TYPES: readonly VoucherLine['calculationType'][] = ['fixed', 'percentage', 'multiplier'];

const campaignTypeOf = (rule: VoucherRule) => CAMPAIGN_TYPES.find((type) => type === rule.campaignType);

const baseOf = (rule: VoucherRule, bases: VoucherBases) =>
  Math.max(0, isBeforeTaxDiscount(rule) ? bases.baseBeforeTax : bases.base);

/**
 * The first failing check names the reason, so an inactive voucher that has also expired is
 * reported as 'inactive'.
 */
export function checkVoucherEligibility(rule: VoucherRule, context: VoucherContext): VoucherRefusalReason | null {
  if (!rule.isActive) return 'inactive';
  if (voucherRequiresMember(rule) && !context.hasMember) return 'member_required';
  const outOfPeriod = periodRefusal(rule, context.now);
  if (outOfPeriod) return outOfPeriod;
  // An empty list admits every outlet.
  if (rule.outletId.length > 0 && !rule.outletId.includes(context.outletId)) return 'other_outlet';
  if (context.remainingUses(rule) <= 0) return 'no_uses_left';
  // Reaching the minimum exactly is enough.
  if (rule.isMinSpend && baseOf(rule, context) < rule.minSpendAmount) return 'min_spend';
  return campaignTypeOf(rule) ? null : 'unknown_type';
}

/**
 * Looking at the first reward among `accepted` suffices, provided that list was built through this
 * check: it can then hold no second one.
 */
export function checkVoucherStacking(accepted: readonly VoucherRule[], rule: VoucherRule): VoucherRefusalReason | null {
  if (accepted.some(({ id }) => id === rule.id)) return 'duplicate';
  // A voucher that forbids stacking may stand alone, but refuses company whether it came first or
  // second.
  if (accepted.length > 0 && ![rule, ...accepted].every((each) => each.isAllowStacking)) return 'not_stackable';
  const reward = accepted.find(({ campaignType }) => campaignType !== 'discount');
  if (!reward || rule.campaignType === 'discount') return null;
  if (reward.campaignType !== rule.campaignType) return 'cashback_with_points';
  return rule.campaignType === 'points' ? 'one_points_voucher' : 'one_cashback_voucher';
}

/** Not `percentage`, which throws past 100: a campaign's figure is the back office's, and is clamped where it is used. */
const percentOf = (amount: number, percent: number) => proportion(amount, percent, 100);

/** Only a percentage has a cap. */
function worthOf(rule: VoucherRule, amount: number, isCapped: boolean, cap: number): number {
  // A fixed worth ignores `amount`. Discounts are limited to what is left by the caller, while
  // fixed cashback is given in full even on a bill paid down to 0.
  if (rule.calculationType !== 'percentage') return Math.max(0, rule.discountAmount);
  return clamp(percentOf(amount, rule.percentageDiscount), 0, isCapped ? cap : Infinity);
}

interface Accepted {
  rule: VoucherRule;
  line: VoucherLine;
}

/**
 * `base` is the amount before any voucher has taken its part. A multiplier of 0 becomes 1, so
 * points are still earned.
 */
function emptyLine(rule: VoucherRule, bases: VoucherBases): VoucherLine {
  return {
    voucherId: rule.id,
    title: rule.title,
    campaignType: campaignTypeOf(rule) ?? 'discount',
    calculationType: CALCULATION_TYPES.find((type) => type === rule.calculationType) ?? 'fixed',
    discount: 0,
    taxOrder: isBeforeTaxDiscount(rule) ? 'before_tax' : 'after_tax',
    base: baseOf(rule, bases),
    cashback: 0,
    points: 0,
    pointsMultiplier: rule.pointsMultiplier || 1,
  };
}

/** Each takes from what the earlier ones left. Gives what they took together. */
function takeDiscounts(accepted: readonly Accepted[], taxOrder: VoucherLine['taxOrder'], amount: number): number {
  let left = amount;
  for (const { rule, line } of accepted) {
    if (line.campaignType !== 'discount' || line.taxOrder !== taxOrder) continue;
    // The limit keeps `left` from going below 0: on 1200, a discount of 5000 takes 1200 and a
    // following 150% takes 0.
    line.discount = Math.min(left, worthOf(rule, left, rule.isDiscountCapped, rule.discountCapAmount));
    left -= line.discount;
  }
  return amount - left;
}

function giveReward({ rule, line }: Accepted, paid: number, pointsRate: number): void {
  if (line.campaignType === 'cashback') {
    line.cashback = worthOf(rule, paid, rule.isCashbackCapped, rule.cashbackCapAmount);
  } else if (line.campaignType === 'points') {
    // With 1822 paid, a rate of 1 and a multiplier of 2 this gives 36 points; the cap applies
    // after multiplying.
    const points = pointsAtRate(paid, pointsRate, line.pointsMultiplier);
    line.points = Math.min(points, rule.isPointsCapped ? rule.pointsCapAmount : Infinity);
  }
}

/** Discounts before tax, then those after tax, then cashback or points on what is left; within each, as given. */
export function evaluateVouchers(rules: readonly VoucherRule[], context: VoucherContext): VoucherEvaluation {
  const passed: VoucherRule[] = [];
  let refused: VoucherRefusal | null = null;
  for (const rule of rules) {
    // Only passed rules are compared, so a refused voucher does not stand in the way of later
    // ones.
    const reason = checkVoucherEligibility(rule, context) ?? checkVoucherStacking(passed, rule);
    // Keeps the first refusal; `dropRefused` in the choice rules removes that voucher and
    // evaluates again.
    if (reason) refused ??= { voucherId: rule.id, reason };
    else passed.push(rule);
  }
  const accepted = passed.map((rule) => ({ rule, line: emptyLine(rule, context) }));

  const [base, net] = [Math.max(0, context.base), Math.max(0, context.baseBeforeTax)];
  const totalDiscountBeforeTax = takeDiscounts(accepted, 'before_tax', net);
  // A discount before tax takes its tax along.
  const taxed = net > 0 ? proportion(base, net - totalDiscountBeforeTax, net) : base;
  // With bases of 2200 and 2000, 300 off before tax leaves 2200 × 1700 / 2000 = 1870 here, and 10%
  // of that is 187. A net of 0 skips the division and starts from `base`.
  const totalDiscountAfterTax = takeDiscounts(accepted, 'after_tax', taxed);
  const paidAfterVouchers = taxed - totalDiscountAfterTax;
  // Has to follow both discount passes, as rewards depend on the final amount, and precede the
  // totals, which read the lines.
  for (const each of accepted) giveReward(each, paidAfterVouchers, context.pointsRate);

  const lines = accepted.map(({ line }) => line);
  return {
    lines,
    totalDiscount: totalDiscountBeforeTax + totalDiscountAfterTax,
    totalDiscountBeforeTax,
    totalDiscountAfterTax,
    totalCashback: sumBy(lines, ({ cashback }) => cashback),
    voucherPoints: lines.find(({ campaignType }) => campaignType === 'points')?.points ?? null,
    paidAfterVouchers,
    refused,
  };
}
