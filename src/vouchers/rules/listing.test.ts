import { expect, it } from 'vitest';
import type { Voucher } from '@/core/database';
import { isForMembers, standingOf } from './listing';

it('judges a voucher of single members by the one who is logged in', () => {
  const own = { audience: 'assigned', isVoucherInDuration: true, isProductsEligible: true } as Voucher;
  const sale = { now: new Date(), grandTotal: 0 };
  const standings = [
    { hasMember: false, usesLeft: 0 },
    { hasMember: true, usesLeft: 0 },
    { hasMember: true, usesLeft: 1 },
  ].map((of) => standingOf(own, { ...sale, ...of }));
  expect(standings).toEqual(['noMemberLoggedIn', 'noUsesRemaining', 'eligible']);
  expect(isForMembers(own)).toBe(true);
});
