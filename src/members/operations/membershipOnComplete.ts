/*
 * Books the member's side of a completed sale. `memberOnBillOf` reads the store's current choices
 * into plain values, and `applyMembershipOnComplete` works from a member and payment terms that
 * come with the checked completion. It first refuses missing credit, then splits the total by
 * means of payment, and last spends cashback, changes the balance and journals the entry in one
 * write.
 */
import type { TransactionV2 } from '@/core/database';
import type { CheckedCompletion } from '@/sales/operations/checkout';
import { amountDue, settle } from '@/sales/rules/payments';
import { SalesError } from '@/sales/rules/salesError';
import { getAvailableCashback, spendCashback } from '@/vouchers/operations/redemptions';
import { type MemberOnBill, type MemberReward, pointsAfterSale, pointsEarnedOn } from '../rules/points';
import { changeMember, type MemberKeeper, uuidOrNull, writeEntry } from './memberRecords';

export function memberOnBillOf({ db, store, now }: MemberKeeper): MemberOnBill | undefined {
  const { membership, voucherSummary } = store.getState();
  const id = membership.loggedInMemberId;
  if (!id) return undefined;
  const { summary, selectedVoucherId } = voucherSummary;
  // Without a voucher summary the reward stays empty, and the journal entry then carries no reward
  // fields.
  const reward = summary && {
    campaignType: summary.campaignType,
    pointsEarned: summary.pointsEarned,
    finalRewardAmount: summary.finalRewardAmount,
    eligible: summary.eligible,
    voucherId: selectedVoucherId,
  };
  // Looked up only when cashback was chosen; otherwise, or where none is available, `cashbackId`
  // is undefined and the sale spends none.
  const cashback = membership.cashbackSelected ? getAvailableCashback(db, id, now()) : null;
  return { id, pointsUsed: membership.pointsUsed, cashbackId: cashback?.id, reward };
}

/**
 * Every campaign but cashback is recorded as a voucher, points campaigns included. `gainOf`
 * depends on this type when an entry is reversed: for `cashback` it counts no credit earned. An
 * ineligible reward keeps its amounts but gets no status or issue time.
 */
function rewardFields(reward: MemberReward, now: Date) {
  return {
    rewardType: reward.campaignType === 'cashback' ? 'cashback' : 'voucher',
    voucherId: uuidOrNull(reward.voucherId),
    calculatedRewardAmount: reward.finalRewardAmount,
    finalRewardAmount: reward.finalRewardAmount,
    ...(reward.eligible && { rewardStatus: 'successful', rewardIssuedAt: now }),
  };
}

/** Points and cashback stand behind the entered payments, and have no method. */
function enteredPaymentsOf({ payments, quarnSubFuncId }: TransactionV2) {
  // Each id belongs to the payment at the same index, so the cut drops what follows the entered
  // ones: of three payments with two ids, the third is left out. A payment without a name is shown
  // by its id.
  return payments.slice(0, quarnSubFuncId.length).map(({ payMethodName, payAmt }, index) => ({
    payMethodName: payMethodName || String(quarnSubFuncId[index]),
    payAmt,
  }));
}

/**
 * Takes the credit, cashback and points that paid a bill, gives the points it earned, and journals it. Joins the
 * completion's write. Only missing credit refuses: beside points and cashback a gateway may have charged already.
 */
export function applyMembershipOnComplete(
  terminal: MemberKeeper,
  bill: TransactionV2,
  checked: CheckedCompletion,
): void {
  const { db, store, now } = terminal;
  const { member, terms } = checked;
  if (bill.isTest) return;
  const stored = db.get('Membership', member?.id);
  const creditSpent = terms.creditSelected ? amountDue(bill.grandTotal, terms) : 0;
  // Checked before a missing member ends the function: with no stored member the balance counts as
  // 0, so 500 due on credit throws, while a sale without credit passes and returns below.
  if (creditSpent > (stored?.memberCredit ?? 0)) throw new SalesError('notEnoughCredit');
  if (!member || !stored) return;

  const settings = store.getState().membership;
  const { paidByPoints, paidByCashback } = settle(bill.grandTotal, terms);
  const used = member.pointsUsed;
  // What points paid earns no new points: a bill of 1000 with 200 paid by points earns on 800. The
  // part paid by cashback still counts.
  const earned = pointsEarnedOn(bill.grandTotal - paidByPoints, settings, member.reward);
  const paid = terms.creditSelected
    ? { grandTotal: creditSpent, payments: [{ payMethodName: 'Credit', payAmt: creditSpent }] }
    : { grandTotal: bill.grandTotal, payments: enteredPaymentsOf(bill) };
  // The id must stay on the payment, since `reverseMembershipTransaction` finds the cashback to
  // return by it.
  const cashback = { payMethodName: 'Cashback', payAmt: paidByCashback, cashbackId: member.cashbackId };
  const payments = member.cashbackId && paidByCashback > 0 ? [...paid.payments, cashback] : paid.payments;

  db.write(() => {
    if (member.cashbackId) spendCashback(terminal, member.cashbackId, paidByCashback);
    // Used and earned points go in as one change: 300 held, 100 used and 20 earned leave 220, and
    // the expiry is judged on that result.
    changeMember(terminal, stored, {
      ...pointsAfterSale(stored, { used, earned }, settings, now()),
      memberCredit: stored.memberCredit - creditSpent,
    });
    // Top-ups bear `CR-` numbers too. `isTopUp` tells this entry from them only by its payment
    // named `Credit`.
    writeEntry(terminal, {
      ...{ ...paid, payments },
      id: checked.memberTransactionId,
      transactionId: bill.id,
      memberId: member.id,
      receiptNo: bill.receiptNo || `${terms.creditSelected ? 'CR' : 'PT'}-${now().getTime()}`,
      creditSpent,
      pointsEarned: earned,
      pointsSpent: used,
      ...(member.reward && rewardFields(member.reward, now())),
    });
  });
}
