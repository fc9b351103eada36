import { type DatabaseReader, newRecordId, type TransactionV2, type VoucherRedemption } from '@/core/database';
import { DAY_MS } from '@/core/durations';
import type { AppliedVoucher } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import type { UseFilter } from '../rules/facts';
import { rewardOf } from '../rules/summary';

type Redeemer = Pick<Terminal, 'db' | 'store' | 'now'>;
type Reverser = Pick<Terminal, 'db' | 'now'>;

/** A redemption counts as a use only until it is reversed. */
const redemptionsInForce = (db: DatabaseReader) => db.query('VoucherRedemption').where("rewardStatus == 'success'");

export function usesOf(db: DatabaseReader, filter: UseFilter) {
  return Object.entries(filter).reduce(
    (query, [property, value]) => (value === undefined ? query : query.where(`${property} == $0`, value)),
    redemptionsInForce(db),
  );
}

/** Stores a use of each voucher that a bill was paid with. It belongs in the write that pays the bill. */
export function recordRedemptions(
  { db, store, now }: Redeemer,
  bill: TransactionV2,
  vouchers: readonly AppliedVoucher[],
  memberTransactionId?: string,
): void {
  if (bill.isTest || vouchers.length === 0) return;
  const { generalSetting, membership } = store.getState();
  const redeemedAt = now();
  const days = membership.cashbackExpiryDays;
  const cashbackExpiresAt = days > 0 ? new Date(redeemedAt.getTime() + days * DAY_MS) : null;
  db.write((tx) => {
    for (const line of vouchers) {
      // The back end would never take a use of a campaign that has been deleted.
      const voucher = tx.get('Voucher', line.voucherId);
      if (!voucher) continue;
      const { voucherId, memberId, memberVoucherId, campaignType, calculationType, usesLeft } = line;
      tx.create('VoucherRedemption', {
        ...{ voucherId, memberId, memberVoucherId, campaignType, calculationType, usesLeft },
        id: newRecordId(),
        outletId: generalSetting.selectedOutlet_id || null,
        voucherType: voucher.voucherType,
        usesType: voucher.usesType,
        usesLimit: voucher.uses,
        voucherTitle: line.title || null,
        calculatedRewardAmount: rewardOf(line),
        finalRewardAmount: rewardOf(line),
        pointsEarned: line.points,
        grandTotal: line.base,
        redeemedAt,
        transactionId: bill.id,
        receiptNo: bill.receiptNo,
        memberTransactionId,
        wasMadeHere: true,
        ...(campaignType === 'cashback'
          ? { cashbackStatus: 'pending', cashbackAmount: line.cashback, cashbackExpiresAt }
          : { cashbackStatus: null }),
      });
      tx.update('Voucher', voucherId, { rewardStatus: 'success', rewardIssuedAt: redeemedAt, rewardReversedAt: null });
    }
  });
}

function reverse({ db, now }: Reverser, redemptions: readonly VoucherRedemption[], reversedBy: string | null): void {
  if (redemptions.length === 0) return;
  const reversal = { rewardStatus: 'reversed', reversedAt: now(), reversedBy, isSynced: false };
  db.write((tx) => {
    for (const { id, campaignType } of redemptions) {
      const cashbackStatus = campaignType === 'cashback' ? 'cancelled' : undefined;
      tx.update('VoucherRedemption', id, { ...reversal, cashbackStatus });
    }
  });
}

/** Gives a bill's vouchers back and cancels its cashback. It belongs in the write that refunds or voids the bill. */
export function reverseRedemptionsForTransaction(terminal: Reverser, billId: string, reversedBy: string | null): void {
  reverse(terminal, redemptionsInForce(terminal.db).where('transactionId == $0', billId).all(), reversedBy);
}

/** The same for the uses of this terminal's payment alone. */
export function reverseOwnRedemptions(terminal: Reverser, billId: string, reversedBy: string | null): void {
  const own = redemptionsInForce(terminal.db).where('transactionId == $0 AND wasMadeHere == true', billId);
  reverse(terminal, own.all(), reversedBy);
}

/** The `reversedBy` of a use whose payment came second. The other uses of its bill stand. */
export const BY_SECOND_PAYMENT = 'Second payment';

/** Reverses this terminal's uses alone, also where their refund has yet to go up. Gives how many were still in force. */
export function withdrawOwnRedemptions(terminal: Reverser, billId: string): number {
  const ofBill = terminal.db.query('VoucherRedemption').where('transactionId == $0', billId).all();
  const own = ofBill.filter((use) => use.wasMadeHere && (use.rewardStatus === 'success' || !use.isSynced));
  reverse(terminal, own, BY_SECOND_PAYMENT);
  return own.filter(({ rewardStatus }) => rewardStatus === 'success').length;
}

export function renewedExpiry(
  { redeemedAt, cashbackExpiresAt }: Pick<VoucherRedemption, 'redeemedAt' | 'cashbackExpiresAt'>,
  now: Date,
): Date | null {
  if (!cashbackExpiresAt || cashbackExpiresAt > now) return cashbackExpiresAt;
  return new Date(now.getTime() + cashbackExpiresAt.getTime() - redeemedAt.getTime());
}

export const cashbackLeftOf = (reward: VoucherRedemption) => reward.cashbackAmount ?? reward.finalRewardAmount;

/** The member's newest cashback that can still be spent. */
export function getAvailableCashback(db: DatabaseReader, memberId: string | null, now: Date): VoucherRedemption | null {
  if (!memberId) return null;
  const pending = usesOf(db, { memberId })
    .where("campaignType == 'cashback' AND cashbackStatus == 'pending'")
    .where('cashbackExpiresAt == nil OR cashbackExpiresAt > $0', now)
    .sort('redeemedAt', 'desc');
  return pending.all().find((reward) => cashbackLeftOf(reward) > 0) ?? null;
}

/** It belongs in the write that pays the bill. The member's entry names it, and carries it to the back end. */
export function spendCashback({ db }: Pick<Terminal, 'db'>, redemptionId: string, amount: number): void {
  db.write((tx) => {
    const reward = tx.get('VoucherRedemption', redemptionId);
    if (reward?.rewardStatus !== 'success' || !(amount > 0)) return;
    const cashbackAmount = Math.max(0, cashbackLeftOf(reward) - amount);
    const cashbackStatus = cashbackAmount > 0 ? 'pending' : 'spent';
    tx.update('VoucherRedemption', redemptionId, { cashbackAmount, cashbackStatus });
  });
}

/** For a refund. A term that has passed meanwhile begins anew, or the cashback would be lost. */
export function returnCashback({ db, now }: Reverser, redemptionId: string, amount: number): void {
  db.write((tx) => {
    const reward = tx.get('VoucherRedemption', redemptionId);
    if (reward?.rewardStatus !== 'success') return;
    tx.update('VoucherRedemption', redemptionId, {
      cashbackAmount: cashbackLeftOf(reward) + amount,
      cashbackStatus: 'pending',
      cashbackExpiresAt: renewedExpiry(reward, now()),
    });
  });
}
