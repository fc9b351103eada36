/*
 * Judges voucher redemptions, stores them, and later reverses them or frees held copies by
 * transaction. Uses are kept in two ways: a plain voucher is limited by counting its redemptions
 * with status "success", while a member's copy carries its own counter, uses_left. redeemVouchers
 * judges each entry before it stores the new rows and takes a use from their copies;
 * reverseRedemptions gives that use back through the same helper. Copies are looked up only
 * outside the shared schema.
 */
import { asList, asObject, asText, type Json, type JsonObject } from '../http';
import { stamp } from './columns';
import { SHARED_SCHEMA } from './declaration';
import type { Records } from './records';
import type { Row } from './tables';

/**
 * A hold of exactly this age still blocks other transactions, because the comparison is strict.
 */
const HOLD_MS = 24 * 60 * 60 * 1000;

/**
 * A missing id and the shared schema both give undefined, which objectionToCopy turns into a
 * refusal and changeUsesLeft into doing nothing.
 */
function copyOf(records: Records, id: Json | undefined): Row<'member_vouchers'> | undefined {
  if (!id || records.tenant.schema === SHARED_SCHEMA) return undefined;
  return records.first('member_vouchers', { id: asText(id) });
}

/**
 * Reversed redemptions drop out of the count, so a plain voucher regains its use without any
 * counter being changed.
 */
function usesOf(records: Records, voucherId: string, memberId?: string): number {
  return records.rows('voucher_redemption', { voucherId, memberId, rewardStatus: 'success' }).length;
}

/**
 * The first objection wins, so a revoked copy is reported as revoked even when it has no uses
 * left.
 */
function objectionToCopy(copy: Row<'member_vouchers'> | undefined, row: JsonObject): string | null {
  if (!copy || copy.voucher_id !== row.voucherId) return 'unknown_member_voucher';
  if (copy.member_id !== row.memberId) return 'not_their_voucher';
  if (copy.status === 'revoked') return 'member_voucher_revoked';
  if (copy.status === 'used' || !copy.uses_left) return 'member_voucher_used';
  // A copy held by the redemption's own transaction passes; only a hold by another one can block.
  const isHeldElsewhere = copy.held_by_transaction_id && copy.held_by_transaction_id !== row.transactionId;
  // A hold taken 25 hours ago is 90,000,000 ms old, more than 86,400,000, and no longer blocks. A
  // hold without a time never lapses.
  const hasLapsed = copy.held_at && Date.now() - Date.parse(copy.held_at) > HOLD_MS;
  if (isHeldElsewhere && !hasLapsed) return 'no_uses_left';
  return copy.expires_at && Date.parse(copy.expires_at) <= Date.now() ? 'expired' : null;
}

/**
 * The dates count only when isVoucherInDuration is exactly false; true, null or a missing value
 * skips them.
 */
function objectionToPeriod(voucher: Row<'vouchers'>, row: JsonObject): string | null {
  const { isVoucherInDuration, voucherPeriodFrom: from, voucherPeriodTo: to } = voucher;
  if (isVoucherInDuration !== false) return null;
  // The period is judged at the time of the redemption itself, so one that arrives late is
  // measured by when it was made. A time that does not parse gives NaN and falls back to now.
  const time = Date.parse(asText(row.redeemedAt)) || Date.now();
  if (from && time < Date.parse(from)) return 'not_started';
  return to && time <= Date.parse(to) ? null : 'expired';
}

/** The refusal code for a redemption, or null when it may stand. */
function objectionTo(records: Records, row: JsonObject): string | null {
  const voucher = records.first('vouchers', { id: asText(row.voucherId) });
  if (!voucher) return 'unknown_voucher';
  if (voucher.isActive === false) return 'inactive';
  const outOfPeriod = objectionToPeriod(voucher, row);
  if (outOfPeriod) return outOfPeriod;
  // An empty or missing outlet list admits each outlet.
  if (voucher.outletId?.length && !voucher.outletId.includes(asText(row.outletId))) return 'other_outlet';
  const isFixed = (voucher.calculationType ?? 'fixed') === 'fixed';
  if (isFixed && Number(row.finalRewardAmount) > (voucher.discountAmount ?? 0)) return 'amount_too_high';
  // With a member's copy, the copy's own counter decides, and the voucher's audience and use
  // limits below are not consulted.
  if (row.memberVoucherId) return objectionToCopy(copyOf(records, row.memberVoucherId), row);
  if (voucher.audience === 'assigned') return 'needs_member_voucher';
  if (voucher.isUnlimited) return null;
  // Per customer, only this member's redemptions count. With uses at 2 and two successful ones
  // stored, 2 < 2 fails and the voucher is used up; a missing limit counts as 1.
  const counted = voucher.usesType === 'per-customer' ? asText(row.memberId) : undefined;
  return usesOf(records, voucher.id, counted) < (voucher.uses ?? 1) ? null : 'no_uses_left';
}

/**
 * A revoked copy is left alone, since writing the status here would make it active again when its
 * redemption is reversed. In other cases the hold ends together with the change.
 */
function changeUsesLeft(records: Records, copyId: Json | undefined, change: number): void {
  const copy = copyOf(records, copyId);
  if (!copy || copy.status === 'revoked') return;
  // Keeps the counter between 0 and uses_total: 0 left with -1 stays 0, and 3 of 3 with +1 stays
  // 3.
  const left = Math.min(Math.max((copy.uses_left ?? 0) + change, 0), copy.uses_total ?? 1);
  records.update(
    'member_vouchers',
    { id: copy.id },
    {
      uses_left: left,
      status: left ? 'active' : 'used',
      held_by_transaction_id: null,
      held_at: null,
      updated_at: stamp(),
    },
  );
}

/** Judges redemptions. Those made offline are facts and are stored even when refused; others only all together. */
export function redeemVouchers(records: Records, args: JsonObject): Json {
  const { rows, check, offline } = asObject(args.p);
  const judged = asList(rows).map((entry) => {
    const row = asObject(entry);
    // A redemption whose id is already stored passes unjudged, so sending it again neither fails
    // nor takes a second use.
    const existing = records.first('voucher_redemption', { id: asText(row.id) }) !== undefined;
    const reason = existing ? null : objectionTo(records, row);
    return { row, result: { id: asText(row.id), ok: reason === null, existing, reason } };
  });
  const ok = judged.every(({ result }) => result.ok);
  // With check set to true this is a trial run that only reports. Otherwise one refusal among
  // several rows keeps them all out, unless they were made offline.
  const saved = check !== true && (ok || offline === true);
  if (saved) {
    // A redemption of an unknown voucher is not stored even when made offline.
    const fresh = judged.filter(({ result }) => !result.existing && result.reason !== 'unknown_voucher');
    const stored = records.seed(
      'voucher_redemption',
      fresh.map(({ row }) => ({ ...row, isOffline: offline === true })),
    );
    // Only newly stored rows take a use; those without a member's copy pass through without
    // effect.
    for (const { memberVoucherId } of stored) changeUsesLeft(records, memberVoucherId, -1);
  }
  return { ok, saved, results: judged.map(({ result }) => result) };
}

/** Its counts come as texts, as the database's large integers do. */
export function voucherUsage(records: Records, { p_voucher_ids, p_member_id }: JsonObject): Json {
  // Without a member the second count is a fixed 0, because usesOf without one would give the
  // total again.
  return asList(p_voucher_ids).map((id) => ({
    voucher_id: id,
    used_total: String(usesOf(records, asText(id))),
    used_by_member: String(p_member_id ? usesOf(records, asText(id), asText(p_member_id)) : 0),
  }));
}

export function reverseRedemptions(records: Records, { p_transaction_id, p_by }: JsonObject): Json {
  // Matching only successful rows makes a repeated call find nothing, so no use is given back
  // twice.
  const reversed = records.update(
    'voucher_redemption',
    { transactionId: asText(p_transaction_id), rewardStatus: 'success' },
    { rewardStatus: 'reversed', reversedAt: stamp(), reversedBy: asText(p_by) || null },
  );
  for (const { id, voucherType, memberVoucherId } of reversed) {
    if (voucherType === 'cashback') records.update('voucher_redemption', { id }, { cashbackStatus: 'cancelled' });
    changeUsesLeft(records, memberVoucherId, 1);
  }
  return reversed.length;
}

/**
 * Ends the hold only; uses_left and status stay as they are, unlike after a redemption or its
 * reversal.
 */
export function releaseMemberVouchers(records: Records, { p_transaction_id }: JsonObject): Json {
  const free = { held_by_transaction_id: null, held_at: null, updated_at: stamp() };
  return records.update('member_vouchers', { held_by_transaction_id: asText(p_transaction_id) }, free).length;
}
