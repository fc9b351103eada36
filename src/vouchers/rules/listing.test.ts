/*
 * Checks that a campaign search matches the type word of each language as well as the stored one,
 * and that an assigned voucher depends on the login first and on the uses left second.
 */
import { expect, it } from 'vitest';
import type { Voucher } from '@/core/database';
import { i18n } from '@/resources/texts';
import { isForMembers, listedCampaigns, standingOf } from './listing';

it.each([
  ['en', 'Points'],
  ['ms', 'mata'],
  ['cn', '积分'],
  ['tw', '點數'],
])('finds a type in %s by the word on its card, and by the stored one', (language, shown) => {
  const vouchers = ['discount', 'cashback', 'points'].map(
    (campaignType) => ({ campaignType, isActive: true }) as Voucher,
  );
  // The capitals show that case is ignored. No voucher here has a title, so a match can only come
  // from the type.
  for (const search of [shown, 'POINTS'])
    expect(listedCampaigns(vouchers, search, i18n.getFixedT(language))).toEqual([vouchers[2]]);
});

it('judges a voucher of single members by the one who is logged in', () => {
  // `isVoucherInDuration` passes the period check without dates, so the three sales differ by
  // login and uses alone.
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
