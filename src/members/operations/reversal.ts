import type { Membership } from '@/core/database';
import { requireOpenTill } from '@/till/operations/openSession';
import { recordTillTopUpRefund } from '@/till/operations/tillEntries';
import { returnCashback } from '@/vouchers/operations/redemptions';
import { type Funds, gainOf, isReversed } from '../rules/balance';
import { isTopUp } from '../rules/journal';
import { changeMember, entriesOfBill, type MemberKeeper } from './memberRecords';

export function takeBack(terminal: MemberKeeper, member: Membership, { credit, points }: Funds): void {
  if (credit === 0 && points === 0) return;
  changeMember(terminal, member, {
    memberCredit: member.memberCredit - credit,
    ...(points !== 0 && { memberPoints: member.memberPoints - points, isPointsActive: true }),
  });
}

interface Reversal {
  /** Staff give the cashback of a payment that came second back by hand. */
  keepsCashback?: boolean;
}

/** Gives back what an entry took and takes back what it gave, once. What was paid for credit leaves the till again. */
export function reverseMembershipTransaction(
  terminal: MemberKeeper,
  entryId: string,
  { keepsCashback = false }: Reversal = {},
): void {
  terminal.db.write((tx) => {
    const entry = tx.get('MembershipTransaction', entryId);
    if (!entry || isReversed(entry)) return;
    if (isTopUp(entry)) {
      requireOpenTill(terminal);
      recordTillTopUpRefund(terminal, entry);
    }
    const member = tx.get('Membership', entry.memberId);
    if (member) takeBack(terminal, member, gainOf(entry));
    const payments = entry.payments.map((payment) => {
      if (!payment.cashbackId || keepsCashback) return payment;
      returnCashback(terminal, payment.cashbackId, payment.payAmt);
      return { ...payment, isReturned: true };
    });
    tx.update('MembershipTransaction', entryId, {
      payments,
      status: 'Refunded',
      rewardStatus: 'refund',
      rewardReversedAt: terminal.now(),
      reversedRewardAmount: entry.finalRewardAmount ?? 0,
      isSynced: false,
    });
  });
}

/** It belongs in the write that refunds or voids the bill. */
export function reverseEntriesOfBill(terminal: MemberKeeper, billId: string): void {
  for (const id of entriesOfBill(terminal.db, billId).keys()) reverseMembershipTransaction(terminal, id);
}

/** Where the payment may have come second: the other terminal's entry stands. Gives how many were still in force. */
export function reverseOwnEntriesOfBill(
  terminal: MemberKeeper,
  billId: string,
  reversal: Reversal = { keepsCashback: true },
): number {
  const inForce = entriesOfBill(terminal.db, billId)
    .all()
    .filter((entry) => entry.wasMadeHere && !isReversed(entry));
  for (const { id } of inForce) reverseMembershipTransaction(terminal, id, reversal);
  return inForce.length;
}
