import dayjs from 'dayjs';
import type { Membership } from '@/core/database';
import type { MembershipSettings, VoucherSummary } from '@/core/store';

/** What the vouchers on a bill mean for its member's journal. */
export type MemberReward = Pick<
  VoucherSummary,
  'campaignType' | 'pointsEarned' | 'calculatedRewardAmount' | 'finalRewardAmount' | 'eligible'
> & { readonly voucherId: string | null };

/** The member on a bill and what was chosen for them, as plain values. */
export interface MemberOnBill {
  readonly id: string;
  readonly pointsUsed: number;
  readonly reward: MemberReward | null;
}

type EarningSettings = Pick<MembershipSettings, 'isAutoAddPointsPayment' | 'isDisablePoints' | 'pointsEarnRate'>;

/**
 * The points that paying `amount` earns; a points voucher takes the rate's place. Rates count for 100 minor units in
 * every currency, as they do where points are redeemed.
 */
export function pointsEarnedOn(
  amount: number,
  settings: EarningSettings,
  reward: Pick<MemberReward, 'campaignType' | 'pointsEarned'> | null,
): number {
  if (!settings.isAutoAddPointsPayment || settings.isDisablePoints || amount <= 0) return 0;
  if (reward?.campaignType === 'points' && reward.pointsEarned > 0) return reward.pointsEarned;
  return Math.max(0, Math.floor((amount / 100) * settings.pointsEarnRate));
}

export function computePointsActive(points: number, expiry: Date | null, isExpiryEnabled: boolean, now: Date): boolean {
  return !isExpiryEnabled || points <= 0 || !expiry || expiry > now;
}

/** A sale that leaves points renews them, where the outlet has a term for that. */
export function pointsAfterSale(
  member: Pick<Membership, 'memberPoints' | 'pointsExpiry'>,
  { used, earned }: { used: number; earned: number },
  settings: Pick<MembershipSettings, 'pointsExpiryExtensionDays' | 'isPointsExpiryEnabled'>,
  now: Date,
): Pick<Membership, 'memberPoints' | 'pointsExpiry' | 'isPointsActive'> {
  const memberPoints = Math.max(0, member.memberPoints - used) + earned;
  const days = settings.pointsExpiryExtensionDays;
  const pointsExpiry = memberPoints > 0 && days > 0 ? dayjs(now).add(days, 'day').toDate() : member.pointsExpiry;
  const isPointsActive = computePointsActive(memberPoints, pointsExpiry, settings.isPointsExpiryEnabled, now);
  return { memberPoints, pointsExpiry, isPointsActive };
}
