import { newRecordId, type TransactionV2 } from '@/core/database';
import type { RootState } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { isUuid } from '@/sync/rules/voucherRows';
import { type MemberOnBill, type MemberReward, pointsAfterSale, pointsEarnedOn } from '../rules/points';

export function memberOnBillOf({ membership, voucherSummary }: RootState): MemberOnBill | undefined {
  if (!membership.loggedInMemberId) return undefined;
  const { summary, selectedVoucherId } = voucherSummary;
  const reward = summary && {
    campaignType: summary.campaignType,
    pointsEarned: summary.pointsEarned,
    calculatedRewardAmount: summary.calculatedRewardAmount,
    finalRewardAmount: summary.finalRewardAmount,
    eligible: summary.eligible,
    voucherId: selectedVoucherId,
  };
  return { id: membership.loggedInMemberId, pointsUsed: membership.pointsUsed, reward };
}

const uuidOrNull = (id: string | null) => (isUuid(id) ? id : null);

function rewardFields(reward: MemberReward, now: Date) {
  return {
    rewardType: reward.campaignType === 'cashback' ? 'cashback' : 'voucher',
    voucherId: uuidOrNull(reward.voucherId),
    calculatedRewardAmount: reward.calculatedRewardAmount,
    finalRewardAmount: reward.finalRewardAmount,
    ...(reward.eligible && { rewardStatus: 'successful', rewardIssuedAt: now }),
  };
}

/** Points and cashback stand behind the entered payments, and have no method. */
function enteredPaymentsOf({ payments, quarnSubFuncId }: TransactionV2) {
  return payments.slice(0, quarnSubFuncId.length).map(({ payMethodName, payAmt }, index) => ({
    payMethodName: payMethodName || String(quarnSubFuncId[index]),
    payAmt,
  }));
}

interface MemberSale {
  /** Just paid. */
  bill: TransactionV2;
  member: MemberOnBill | undefined;
  pointsDiscountCents: number;
}

/** Takes the points that a sale used, gives those it earned, and journals it. Joins the completion's write. */
export function applyMembershipOnComplete(
  { db, store, now }: Pick<Terminal, 'db' | 'store' | 'now'>,
  { bill, member, pointsDiscountCents }: MemberSale,
): void {
  const stored = db.get('Membership', member?.id);
  if (!member || !stored || bill.isTest) return;
  const { membership: settings, generalSetting, userAuth } = store.getState();
  const time = now();
  const used = member.pointsUsed;
  const earned = pointsEarnedOn(bill.grandTotal - pointsDiscountCents, settings, member.reward);

  db.write((tx) => {
    const points = pointsAfterSale(stored, { used, earned }, settings, time);
    tx.update('Membership', member.id, { ...points, memberUpdatedAt: time, isSynced: false });
    tx.create('MembershipTransaction', {
      id: newRecordId(),
      transactionId: bill.id,
      memberId: member.id,
      receiptNo: bill.receiptNo || `PT-${time.getTime()}`,
      startDatetime: time,
      grandTotal: bill.grandTotal,
      status: 'Paid',
      payments: enteredPaymentsOf(bill),
      currency: bill.currency || 'SGD',
      paymentUserName: userAuth.userName,
      isSynced: false,
      outletId: uuidOrNull(generalSetting.selectedOutlet_id),
      creditEarned: 0,
      creditSpent: 0,
      pointsEarned: earned,
      pointsSpent: used,
      ...(member.reward && rewardFields(member.reward, time)),
    });
  });
}
