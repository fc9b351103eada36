import type { Membership } from '@/core/database';
import { proportion } from '@/core/money';
import type { MembershipSettings, VoucherSummary } from '@/core/store';
import { daysFromNow } from './dates';

/** What the vouchers on a bill mean for its member's journal. */
export type MemberReward = Pick<VoucherSummary, 'campaignType' | 'pointsEarned' | 'finalRewardAmount' | 'eligible'> & {
  readonly voucherId: string | null;
};

/** The member on a bill and what was chosen for them, as plain values. */
export interface MemberOnBill {
  readonly id: string;
  readonly pointsUsed: number;
  /** The cashback that was shown, and that the bill spends: not one that it earns. */
  readonly cashbackId?: string;
  readonly reward: MemberReward | null;
}

type EarningSettings = Pick<MembershipSettings, 'isAutoAddPointsPayment' | 'isDisablePoints' | 'pointsEarnRate'>;

/** The minor units that both rates count for, in every currency. */
export const POINTS_UNIT = 100;

/** On whole numbers: in floating point, 1.15 at 100 would earn 114. */
export function pointsAtRate(amount: number, rate: number, multiplier = 1): number {
  const perUnit = Number((rate * multiplier).toPrecision(12));
  return Math.max(0, proportion(amount, perUnit, POINTS_UNIT, 'DOWN'));
}

/** The points that paying `amount` earns; a points voucher takes the rate's place. */
export function pointsEarnedOn(
  amount: number,
  settings: EarningSettings,
  reward: Pick<MemberReward, 'campaignType' | 'pointsEarned'> | null,
): number {
  if (!settings.isAutoAddPointsPayment || settings.isDisablePoints || amount <= 0) return 0;
  if (reward?.campaignType === 'points' && reward.pointsEarned > 0) return reward.pointsEarned;
  return pointsAtRate(amount, settings.pointsEarnRate);
}

/** The points for credit that was paid for; a bonus earns none. */
export function pointsOnCredit(paid: number, settings: MembershipSettings): number {
  return settings.isAutoAddPointsCredit && !settings.isDisablePoints ? pointsAtRate(paid, settings.pointsEarnRate) : 0;
}

export function computePointsActive(points: number, expiry: Date | null, isExpiryEnabled: boolean, now: Date): boolean {
  return !isExpiryEnabled || points <= 0 || !expiry || expiry > now;
}

/** Unchanged where the outlet has no term. */
function renewedExpiry(
  { pointsExpiry }: Pick<Membership, 'pointsExpiry'>,
  { pointsExpiryExtensionDays: days }: Pick<MembershipSettings, 'pointsExpiryExtensionDays'>,
  now: Date,
): Date | null {
  return days > 0 ? daysFromNow(days, now) : pointsExpiry;
}

/** A sale that leaves points renews them. Those that a refund took below 0 are earned back first. */
export function pointsAfterSale(
  member: Pick<Membership, 'memberPoints' | 'pointsExpiry'>,
  { used, earned }: { used: number; earned: number },
  settings: Pick<MembershipSettings, 'pointsExpiryExtensionDays' | 'isPointsExpiryEnabled'>,
  now: Date,
): Pick<Membership, 'memberPoints' | 'pointsExpiry' | 'isPointsActive'> {
  const memberPoints = member.memberPoints - used + earned;
  const pointsExpiry = memberPoints > 0 ? renewedExpiry(member, settings, now) : member.pointsExpiry;
  const isPointsActive = computePointsActive(memberPoints, pointsExpiry, settings.isPointsExpiryEnabled, now);
  return { memberPoints, pointsExpiry, isPointsActive };
}

type PointsHolder = Pick<Membership, 'memberPoints' | 'pointsExpiry' | 'isPointsActive'>;

/** A top-up prolongs no term. But under one that is over its points would lapse at once, so it begins a new one. */
export function pointsAfterTopUp(member: PointsHolder, earned: number, settings: MembershipSettings, now: Date) {
  const memberPoints = member.memberPoints + earned;
  const isRunning = computePointsActive(memberPoints, member.pointsExpiry, settings.isPointsExpiryEnabled, now);
  const pointsExpiry = isRunning ? member.pointsExpiry : renewedExpiry(member, settings, now);
  return { memberPoints, pointsExpiry, isPointsActive: true };
}

/** Also when the term has passed since the member was last pulled. */
export function havePointsLapsed(member: PointsHolder, settings: MembershipSettings, now: Date): boolean {
  const { memberPoints, pointsExpiry, isPointsActive } = member;
  return !isPointsActive || !computePointsActive(memberPoints, pointsExpiry, settings.isPointsExpiryEnabled, now);
}

export function spendablePoints(member: PointsHolder, settings: MembershipSettings, now: Date): number {
  return settings.isDisablePoints || havePointsLapsed(member, settings, now) ? 0 : Math.max(0, member.memberPoints);
}

export interface RedemptionTerms {
  /** The member's. */
  points: number;
  pointsRedeemRate: number;
  grandTotal: number;
}

/** Points pay whole units, up to the one that covers the total. Those left over from a unit are used up with it. */
export function redeemPoints(entered: number, { points, pointsRedeemRate, grandTotal }: RedemptionTerms) {
  const cap = Math.ceil(grandTotal / POINTS_UNIT) * pointsRedeemRate;
  const used = Math.max(0, Math.floor(Math.min(entered, points, cap)));
  return { used, discount: used > 0 ? Math.floor(used / pointsRedeemRate) * POINTS_UNIT : 0 };
}

const PRESET_UNITS = [5, 10, 20];

/** The fixed amounts, and last the most that can be redeemed. */
export function redemptionPresets(terms: RedemptionTerms): { amount?: number; points: number; isPossible: boolean }[] {
  const most = redeemPoints(Infinity, terms).used;
  const fixed = PRESET_UNITS.map((units) => ({ amount: units * POINTS_UNIT, points: units * terms.pointsRedeemRate }));
  return [...fixed, { points: most }].map((preset) => ({ ...preset, isPossible: most > 0 && preset.points <= most }));
}
