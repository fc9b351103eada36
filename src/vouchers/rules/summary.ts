/*
 * Evaluates a choice of vouchers against the facts of a bill and shapes the result into one
 * summary. The totals come straight from the evaluation, while each line is first joined with its
 * voucher and the member copy it draws on.
 */
import type { AppliedVoucher, VoucherLine, VoucherSummary } from '@/core/store';
import { evaluateChoice, type VoucherChoice } from './choice';
import type { VoucherFacts } from './facts';
import { remainingUses } from './uses';

/** The discount or the cashback that a line is worth; points are counted apart. */
export const rewardOf = ({ discount, cashback }: VoucherLine) => discount + cashback;

function withHolder(line: VoucherLine, choice: VoucherChoice, facts: VoucherFacts): AppliedVoucher[] {
  const voucher = facts.vouchers.find(({ id }) => id === line.voucherId);
  // The empty list makes `flatMap` drop the line.
  if (!voucher) return [];
  const copy = facts.copies.find(({ id }) => id === choice.appliedCopies[voucher.id]);
  // This bill's own use is taken off in advance, so 3 remaining shows as 2. An unlimited voucher
  // keeps its plain `uses` instead of the huge number that `remainingUses` would give.
  const usesLeft = voucher.isUnlimited ? voucher.uses : Math.max(0, remainingUses(voucher, facts, copy?.id) - 1);
  return [{ ...line, memberId: copy?.memberId ?? facts.memberId, memberVoucherId: copy?.id ?? null, usesLeft }];
}

/** Null when no voucher counts. */
export function summarizeChoice(choice: VoucherChoice, facts: VoucherFacts): VoucherSummary | null {
  const evaluation = evaluateChoice(choice, facts);
  if (!evaluation?.lines.length) return null;
  const { lines, totalDiscount, totalDiscountBeforeTax, totalDiscountAfterTax, totalCashback } = evaluation;
  // The first line that is no discount names the type of the whole summary; with discounts alone
  // it stays 'discount' and the multiplier 1.
  const reward = lines.find(({ campaignType }) => campaignType !== 'discount');
  return {
    eligible: true,
    isApplied: false,
    lines: lines.flatMap((line) => withHolder(line, choice, facts)),
    appliedVoucherIds: lines.map(({ voucherId }) => voucherId),
    totalDiscount,
    totalDiscountBeforeTax,
    totalDiscountAfterTax,
    totalCashback,
    campaignType: reward?.campaignType ?? 'discount',
    title: lines.flatMap(({ title }) => title || []).join(', '),
    finalRewardAmount: totalDiscount + totalCashback,
    pointsEarned: evaluation.voucherPoints ?? 0,
    pointsMultiplier: reward?.campaignType === 'points' ? reward.pointsMultiplier : 1,
    grandTotal: facts.bases?.base ?? 0,
  };
}
