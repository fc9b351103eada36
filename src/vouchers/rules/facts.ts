import * as v from 'valibot';
import type { MemberVoucher, Voucher } from '@/core/database';
import { parseJson } from '@/core/json';
import type { VoucherPriorityOrder } from '@/core/store';
import type { VoucherBases } from './evaluation';

/** The back end's counts of uses by voucher id: all of them, and those of the member that was asked about. */
export type ServerUsage = ReadonlyMap<string, { total: number; member: number }>;

/** Picks among this terminal's redemptions in force. */
export interface UseFilter {
  voucherId?: string;
  memberId?: string;
  memberVoucherId?: string;
  isSynced?: false;
}

/** All that the choice of vouchers for one bill depends on, at one moment. */
export interface VoucherFacts {
  /** Oldest first. */
  vouchers: readonly Voucher[];
  /** Those of the logged-in member and of the members who asked for one on this bill. */
  copies: readonly MemberVoucher[];
  /** The copies that guests asked for with their orders, and that no paid part of the bill has used. */
  requestedCopyIds: readonly string[];
  billId: string;
  /** Null while there is nothing to pay for, as in a split before anything is selected. */
  bases: VoucherBases | null;
  memberId: string | null;
  outletId: string;
  now: Date;
  pointsRate: number;
  priorityOrder: VoucherPriorityOrder;
  usage: ServerUsage | null;
  countUses(filter: UseFilter): number;
}

const named = v.pipe(v.string(), v.nonEmpty());
const request = v.object({ memberVoucherId: named, voucherId: named, memberId: v.nullish(v.string()) });

/** Reads a bill's `requestedVouchers`, passing over whatever is no request. */
export function parseRequestedVouchers(text: string | null | undefined): v.InferOutput<typeof request>[] {
  const entries = parseJson(text);
  return Array.isArray(entries) ? entries.filter((entry) => v.is(request, entry)) : [];
}
