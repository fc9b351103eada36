/*
 * Asks the back end, within a time limit, whether a bill's vouchers would be accepted and how
 * often vouchers have been used. Both questions run through `askInTime` and hand the same limit on
 * to the procedure call. Null stands for "no answer", which callers must keep apart from a refusal
 * or a count of zero.
 */
import { isRecord } from '@/core/json';
import { toFiniteNumber } from '@/core/money';
import type { AppliedVoucher } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import type { VoucherRefusal } from '@/vouchers/rules/evaluation';
import type { ServerUsage } from '@/vouchers/rules/facts';
import { rewardOf } from '@/vouchers/rules/summary';
import { textOf } from '../../rules/columns';
import { ANSWER_LIMIT_MS, askInTime } from '../foundations/askInTime';
import { callProcedure, MISSING, redeemVouchers } from './procedures';

/** The dry run before payment; null when it cannot run. `billId` is the bill that holds copies: in a split, the main one. */
export function checkRedemptions(
  terminal: Terminal,
  billId: string,
  vouchers: readonly AppliedVoucher[],
): Promise<{ ok: boolean; refused: VoucherRefusal[] } | null> {
  return askInTime(terminal, async (scope) => {
    // The ids are made for this question alone. They tie each verdict to its line, which
    // `voucherId` could not do if two lines shared a voucher.
    const rows = vouchers.map((line) => ({
      id: crypto.randomUUID(),
      voucherId: line.voucherId,
      memberId: line.memberId,
      memberVoucherId: line.memberVoucherId,
      outletId: scope.outletId || null,
      campaignType: line.campaignType,
      finalRewardAmount: rewardOf(line),
      grandTotal: line.base,
      redeemedAt: terminal.now().toISOString(),
      transactionId: billId,
    }));
    const answer = await redeemVouchers(scope, rows, { check: true, limitMs: ANSWER_LIMIT_MS });
    if (answer === MISSING) return null;
    // A row that the back end already holds is no refusal: of `ok`, `existing` without `ok`, and
    // neither, just the last is listed.
    const refused = answer.results
      .filter(({ ok, existing }) => !ok && !existing)
      .map(({ id, reason }) => ({
        voucherId: rows.find((row) => row.id === id)?.voucherId ?? '',
        reason: reason || 'unknown',
      }));
    return { ok: answer.ok, refused };
  });
}

/** Null when the back end does not tell. */
export async function fetchVoucherUsage(
  terminal: Terminal,
  voucherIds: readonly string[],
  memberId: string | null,
): Promise<ServerUsage | null> {
  if (voucherIds.length === 0) return null;
  const args = { p_voucher_ids: voucherIds, p_member_id: memberId };
  const rows = await askInTime(terminal, (scope) => callProcedure(scope, 'voucher_usage', args, ANSWER_LIMIT_MS));
  // The `MISSING` marker is no array either, so it ends here too.
  if (!Array.isArray(rows)) return null;
  // A voucher without a row is absent from the map, not zero; of two rows for one voucher the
  // later wins.
  return new Map(
    rows
      .filter(isRecord)
      .map((row) => [
        textOf(row.voucher_id),
        { total: toFiniteNumber(row.used_total), member: toFiniteNumber(row.used_by_member) },
      ]),
  );
}
