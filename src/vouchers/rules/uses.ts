/*
 * Works out how often a voucher or a member's copy can still be used. Counts from the back end are
 * combined with this terminal's redemptions that have not been synced, so that no use is counted
 * twice.
 */
import type { MemberVoucher } from '@/core/database';
import { DAY_MS } from '@/core/durations';
import type { VoucherFacts } from './facts';
import { UNLIMITED_USES, type VoucherRule } from './voucherRule';

const HOLD_MS = DAY_MS;

/** The back end counts a copy down, so only the uses that it has not heard of come off. */
function copyUsesLeft(copy: MemberVoucher, { countUses }: VoucherFacts): number {
  // With 2 uses left and 1 unsynced redemption, 1 remains.
  return Math.max(0, copy.usesLeft - countUses({ memberVoucherId: copy.id, isSynced: false }));
}

function isHeldElsewhere({ heldByTransactionId, heldAt }: MemberVoucher, { billId, now }: VoucherFacts): boolean {
  if (!heldByTransactionId || heldByTransactionId === billId) return false;
  // A hold by another bill lapses once more than a day has passed; at exactly one day it still
  // blocks. A hold without a time does not lapse.
  return !heldAt || now.getTime() - heldAt.getTime() <= HOLD_MS;
}

export function isCopyUsable(copy: MemberVoucher, facts: VoucherFacts): boolean {
  // The start counts and the expiry does not: a copy that expires at this very moment is out.
  const isInPeriod = copy.validFrom <= facts.now && (!copy.expiresAt || copy.expiresAt > facts.now);
  return copy.status === 'active' && isInPeriod && !isHeldElsewhere(copy, facts) && copyUsesLeft(copy, facts) > 0;
}

export function usableCopies(facts: VoucherFacts): MemberVoucher[] {
  const isRunning = (voucherId: string) => facts.vouchers.some(({ id, isActive }) => id === voucherId && isActive);
  return facts.copies.filter((copy) => isRunning(copy.voucherId) && isCopyUsable(copy, facts));
}

/** By the back end's counts and what it still lacks; without those, by this terminal's records. */
export function remainingUses(voucher: VoucherRule, facts: VoucherFacts, copyId?: string): number {
  // This comes before the check for unlimited use, so an assigned voucher is bound by its copy,
  // and has 0 uses without one.
  if (voucher.audience === 'assigned') {
    const copy = facts.copies.find(({ id }) => id === copyId);
    return copy ? copyUsesLeft(copy, facts) : 0;
  }
  if (voucher.isUnlimited) return UNLIMITED_USES;
  // `undefined` means that the member does not matter, `null` that one is needed but nobody is
  // logged in.
  const memberId = voucher.usesType === 'per-customer' ? facts.memberId : undefined;
  if (memberId === null) return 0;

  const filter = { voucherId: voucher.id, memberId };
  const counted = facts.usage?.get(voucher.id);
  // With 10 uses, 6 counted by the back end and 1 unsynced here, 3 are left.
  const used = counted
    ? (memberId ? counted.member : counted.total) + facts.countUses({ ...filter, isSynced: false })
    : facts.countUses(filter);
  return Math.max(0, voucher.uses - used);
}
