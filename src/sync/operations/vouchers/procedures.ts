/*
 * Calls the back end's voucher procedures within a company scope. The redeeming and the reversing
 * call share one caller, which gives a marker value when the procedure is not there and throws on
 * other errors, so that callers can choose another way of storing. The redeeming call also checks
 * the shape of the answer, while the reversing one ignores what comes back, the marker included.
 */
import * as v from 'valibot';
import { dataOrThrow, REQUEST_TIMEOUT_HEADER, SupabaseRequestError } from '@/core/backend';
import type { Row } from '../../rules/columns';
import type { CompanyScope } from '../foundations/companyScope';

/** What a call gives on a back end that lacks the procedure. */
export const MISSING = Symbol('missing');

const isMissingRpcError = ({ code, message }: { code?: string; message?: string }) =>
  code === 'PGRST202' || code === '42883' || /could not find the function/i.test(message ?? '');

/** Throws `SupabaseRequestError`. */
export async function callProcedure(scope: CompanyScope, name: string, args: Row, limitMs?: number): Promise<unknown> {
  const call = scope.rpc(name, args);
  const result = await (limitMs ? call.setHeader(REQUEST_TIMEOUT_HEADER, String(limitMs)) : call);
  // The scope can go out of date during the wait, so this comes before the answer, even an error,
  // is looked at.
  scope.generation.assertCurrent();
  return result.error && isMissingRpcError(result.error) ? MISSING : dataOrThrow(name, result);
}

/**
 * Null and absent both read as false, so a verdict without `ok` is a refusal.
 */
const flag = v.nullish(v.boolean(), false);
const verdicts = v.object({
  ok: flag,
  saved: flag,
  results: v.nullish(
    v.array(v.object({ id: v.string(), ok: flag, existing: flag, reason: v.nullish(v.string()) })),
    [],
  ),
});

/** With `check` nothing is stored. With `offline` the rows are facts, and are stored even when they are refused. */
export async function redeemVouchers(
  scope: CompanyScope,
  rows: Row[],
  { offline = false, check = false, limitMs }: { offline?: boolean; check?: boolean; limitMs?: number },
) {
  const answer = await callProcedure(scope, 'redeem_vouchers', { p: { offline, check, rows } }, limitMs);
  if (answer === MISSING) return MISSING;
  const read = v.safeParse(verdicts, answer);
  // An empty object passes as "not ok, no results"; null or a result without a string id ends
  // here.
  if (!read.success) throw new SupabaseRequestError('redeem_vouchers', 'The answer holds no verdicts');
  return read.output;
}

export async function reverseVoucherRedemptions(scope: CompanyScope, billId: string, by: string | null): Promise<void> {
  await callProcedure(scope, 'reverse_voucher_redemptions', { p_transaction_id: billId, p_by: by, p_reason: null });
}
