import type { Voucher } from '@/core/database';

/** The uses left of a voucher without a limit. No count is shown for it. */
export const UNLIMITED_USES = Number.MAX_SAFE_INTEGER;

/** A campaign as it is judged: with its exact percentage, and its period under one name. */
export type VoucherRule = Omit<Voucher, 'percentageExact' | 'startDate' | 'endDate'>;

function ruleOf({ percentageExact, startDate, endDate, ...voucher }: Voucher): VoucherRule {
  return {
    ...voucher,
    percentageDiscount: percentageExact || voucher.percentageDiscount,
    voucherPeriodFrom: voucher.voucherPeriodFrom ?? startDate,
    voucherPeriodTo: voucher.voucherPeriodTo ?? endDate,
  };
}

/** Every tap at the checkout judges all campaigns. A changed record is another object, so none goes stale. */
const rules = new WeakMap<Voucher, VoucherRule>();

export function normalizeVoucher(voucher: Voucher): VoucherRule {
  const rule = rules.get(voucher) ?? ruleOf(voucher);
  rules.set(voucher, rule);
  return rule;
}

/** Both ends of a period count. One without an end never runs. */
export function periodRefusal(rule: VoucherRule, now: Date): 'not_started' | 'expired' | null {
  const { isVoucherInDuration: isAlwaysValid, voucherPeriodFrom: from, voucherPeriodTo: to } = rule;
  if (isAlwaysValid) return null;
  if (from && now < from) return 'not_started';
  return to && now <= to ? null : 'expired';
}

export const isVoucherValidNow = (voucher: Voucher, now: Date) => !periodRefusal(normalizeVoucher(voucher), now);

export function voucherRequiresMember(rule: Pick<Voucher, 'isMemberOnly' | 'campaignType' | 'usesType'>): boolean {
  return rule.isMemberOnly || ['cashback', 'points'].includes(rule.campaignType) || rule.usesType === 'per-customer';
}

export const isBeforeTaxDiscount = (rule: VoucherRule) =>
  rule.campaignType === 'discount' && rule.taxOrder === 'before_tax';
