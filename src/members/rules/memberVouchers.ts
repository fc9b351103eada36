/*
 * Picks the status to show for a voucher: revoked goes before used, and used before expired.
 */
import type { MemberVoucher } from '@/core/database';

export function memberVoucherDisplayStatus({ status, usesLeft, expiresAt }: MemberVoucher, now: Date) {
  if (status === 'revoked') return 'revoked';
  if (status === 'used' || usesLeft <= 0) return 'used';
  // A voucher expires at the very moment of `expiresAt`; without a date it stays active.
  return expiresAt && expiresAt <= now ? 'expired' : 'active';
}
